using Zvk.Engine.Assets;

namespace Zvk.Engine.Animation;

/// <summary>What happens after the last moment of a clip.</summary>
public enum WrapMode
{
    /// <summary>The clip ends, and the pose stays.</summary>
    Once,
    Loop,

    /// <summary>The clip goes on playing its last moment until it is stopped.</summary>
    Hold,
}

/// <summary>A call by name while a clip plays. It gives the asset, else the text, to whoever has such a method.</summary>
public sealed record AnimationEvent(float Time, string Function, string Text = "", Asset? Object = null);

/// <summary>
/// Values over time for an object and those below it, and calls at certain moments. How it is written, see
/// <see cref="ClipText"/>.
/// </summary>
public sealed class AnimationClip : Asset
{
    /// <summary>In seconds. What is shorter stands still: nobody could see it move, and its calls would come without an end.</summary>
    internal const float ShortestLoop = 0.001f;

    public AnimationClip(string name, IReadOnlyList<AnimationTrack> tracks, IReadOnlyList<AnimationEvent>? events = null, float length = 0, WrapMode wrap = WrapMode.Once)
    {
        Name = name;
        Tracks = tracks;
        Events = [.. (events ?? []).OrderBy(static it => it.Time)];
        Length = length > 0 ? length : Math.Max(
            tracks.Select(static track => track.End).DefaultIfEmpty().Max(),
            Events.Select(static it => it.Time).DefaultIfEmpty().Max());
        Wrap = wrap;
    }

    public float Length { get; }
    public WrapMode Wrap { get; }
    public IReadOnlyList<AnimationTrack> Tracks { get; }

    /// <summary>In the order of their times.</summary>
    public IReadOnlyList<AnimationEvent> Events { get; }

    internal static Finish? Read(BundleFile file)
    {
        var text = ClipText.Parse(file.AssetName, System.Text.Encoding.UTF8.GetString(file.Payload.Span));
        return () => text.Build(file.AssetName, file.Refer);
    }
}
