using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Animation;

/// <summary>The playback of a clip on one object: its time, speed and wrap mode. Only an enabled one changes the object.</summary>
public sealed class ClipState
{
    /// <summary>The most loops of a clip within one frame whose events are called. If there are more, only the last ones count.</summary>
    private const int MostLoops = 1000;

    private readonly SceneObject _root;
    private float _fade;
    private float _faded;
    private List<(AnimationTrack Track, EngineObject Owner, Vector4 Before, AnimationTrack.Setter Set)>? _targets;

    internal ClipState(AnimationClip clip, SceneObject root, string? name = null)
    {
        _root = root;
        Clip = clip;
        Name = name ?? clip.Name;
        Wrap = clip.Wrap;
    }

    public AnimationClip Clip { get; }
    public string Name { get; }
    public float Length => Clip.Length;
    public WrapMode Wrap { get; set; }
    public bool Enabled { get; set; }
    public float Speed { get; set; } = 1;

    private bool Loops => Wrap == WrapMode.Loop && Length >= AnimationClip.ShortestLoop;

    /// <summary>In seconds. Clips that hold or loop go on beyond their length.</summary>
    public float Time { get; set; }

    /// <param name="fade">Seconds over which the present pose blends into the clip.</param>
    internal void Start(float fade = 0)
    {
        Time = 0;
        Enabled = true;
        (_fade, _faded) = (fade, 0);
        // To be found again, since the objects below may have changed since the last time.
        _targets = null;
    }

    /// <summary>Advances the time, applies the pose, and calls the events that are due.</summary>
    internal void Advance(float seconds)
    {
        if (!Enabled)
            return;
        var from = Time;
        Time += seconds * Speed;
        _faded += seconds;
        var hasEnded = Wrap == WrapMode.Once && (Time >= Length || Speed < 0 && Time <= 0);
        if (hasEnded)
            Time = Math.Clamp(Time, 0, Length);
        Apply();
        if (seconds * Speed > 0)
            CallEvents(from, hasEnded);
        if (hasEnded && (Speed < 0 || Time >= Length))
            Enabled = false;
    }

    /// <summary>Applies the pose at the current time.</summary>
    internal void Apply()
    {
        _targets ??= FindTargets();
        var time = Loops ? Time - MathF.Floor(Time / Length) * Length : Math.Clamp(Time, 0, Length);
        foreach (var (track, owner, before, set) in _targets)
        {
            if (owner.IsDestroyed)
                continue;
            var value = track.Evaluate(time, before);
            set(_faded < _fade ? track.Mix(before, value, _faded / _fade) : value);
        }
    }

    /// <summary>
    /// Calls the events from the last frame's time up to the current time; those at exactly the current time only at the clip's end.
    /// </summary>
    private void CallEvents(float from, bool atEnd)
    {
        if (Clip.Events.Count == 0)
            return;
        // As doubles, since floats can't tell one loop from the next after some hours.
        var last = Loops ? Math.Floor(Time / (double)Length) : 0;
        // The last frame may have stopped exactly at the end of a loop: the events there are due now.
        var first = Loops ? Math.Floor(from / (double)Length) - (from > 0 ? 1 : 0) : 0;
        for (var loops = Math.Min(last - first, MostLoops); loops >= 0; loops--)
        {
            var start = (last - loops) * Length;
            foreach (var call in Clip.Events)
            {
                var time = (float)(start + call.Time);
                if (time < from || time > Time || time == Time && !atEnd)
                    continue;
                if (!Enabled || _root.IsDestroyed)
                    return;
                _root.Send(call.Function, call.Object ?? (call.Text == "" ? null : (object)call.Text));
            }
        }
    }

    private List<(AnimationTrack, EngineObject, Vector4, AnimationTrack.Setter)> FindTargets()
    {
        var targets = new List<(AnimationTrack, EngineObject, Vector4, AnimationTrack.Setter)>();
        foreach (var track in Clip.Tracks)
        {
            if (track.Find(_root) is var (owner, current, set))
                targets.Add((track, owner, current, set));
            else
                Log.Warning($"The clip {Clip.Name} finds no {track.Path} {track.Member} to move", _root);
        }
        return targets;
    }
}
