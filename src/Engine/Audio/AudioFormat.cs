namespace Zvk.Engine.Audio;

/// <summary>One frame is a sample of each channel.</summary>
internal readonly record struct AudioFormat(int Channels, int Rate, long Frames)
{
    public float Seconds => (float)((double)Frames / Rate);
}
