namespace Zvk.Engine.Audio;

/// <summary>One frame is a sample of each channel.</summary>
internal readonly record struct AudioFormat(int Channels, int Rate, long Frames)
{
    /// <summary>False for values that only damaged files contain. Most of them would take up all memory.</summary>
    public bool IsSound => Channels is > 0 and <= 8 && Rate is >= 1000 and <= 384000 && Frames > 0 && Frames < int.MaxValue / Channels;

    public float Seconds => (float)((double)Frames / Rate);
}
