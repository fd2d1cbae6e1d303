using Zvk.Engine.Assets;

namespace Zvk.Engine.Animation;

/// <summary>What happens at the end of a clip.</summary>
public enum WrapMode
{
    /// <summary>The clip ends, and the pose stays.</summary>
    Once,
    Loop,

    /// <summary>The clip keeps its last pose, and counts as playing until it is stopped.</summary>
    Hold,
}

/// <summary>
/// A call of a method by name, at a time in a clip, on all components of the animated object that have it. The argument is the asset, else
/// the text.
/// </summary>
public sealed record AnimationEvent(float Time, string Function, string Text = "", Asset? Object = null);

/// <summary>
/// An animation: values over time for an object and those below it, and calls of methods at certain times. <see cref="ClipText"/> shows
/// the text form.
/// </summary>
public sealed class AnimationClip : Asset
{
    /// <summary>In seconds. Shorter clips don't loop: nobody could see them move, and a frame would contain countless calls.</summary>
    internal const float ShortestLoop = 0.001f;

    public AnimationClip(string name, IReadOnlyList<AnimationTrack> tracks, IReadOnlyList<AnimationEvent>? events = null, float length = 0, WrapMode wrap = WrapMode.Once)
    {
        Name = name;
        Tracks = tracks;
        Events = [.. (events ?? []).OrderBy(static call => call.Time)];
        Length = length > 0 ? length : Math.Max(
            tracks.Select(static track => track.End).DefaultIfEmpty().Max(),
            Events.Select(static call => call.Time).DefaultIfEmpty().Max());
        Wrap = wrap;
    }

    public float Length { get; }
    public WrapMode Wrap { get; }
    public IReadOnlyList<AnimationTrack> Tracks { get; }

    /// <summary>Sorted by time.</summary>
    public IReadOnlyList<AnimationEvent> Events { get; }

    internal static Finish? Read(BundleFile file)
    {
        var text = ClipText.Parse(file.AssetName, System.Text.Encoding.UTF8.GetString(file.Payload.Span));
        return () => text.Build(file.AssetName, file.Refer);
    }
}
