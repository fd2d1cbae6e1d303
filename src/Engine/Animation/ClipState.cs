using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Animation;

/// <summary>A clip on one object: where it stands and how it goes on. Only an enabled one moves anything.</summary>
public sealed class ClipState
{
    /// <summary>In one frame. Of a clip that is hurried beyond that, only the last ones make their calls.</summary>
    private const int MostRounds = 1000;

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

    /// <summary>In seconds; beyond the length for clips that hold or loop.</summary>
    public float Time { get; set; }

    /// <param name="fade">Seconds in which the pose of this moment goes over into the clip.</param>
    internal void Start(float fade = 0)
    {
        Time = 0;
        Enabled = true;
        (_fade, _faded) = (fade, 0);
        // The objects below may be others than last time.
        _targets = null;
    }

    /// <summary>Plays on, sets the pose, and makes the calls that have come due.</summary>
    internal void Advance(float seconds)
    {
        if (!Enabled)
            return;
        var from = Time;
        Time += seconds * Speed;
        _faded += seconds;
        var over = Wrap == WrapMode.Once && (Time >= Length || Speed < 0 && Time <= 0);
        if (over)
            Time = Math.Clamp(Time, 0, Length);
        Apply();
        if (seconds * Speed > 0)
            Call(from, over);
        if (over && Time >= Length)
            Enabled = false;
    }

    /// <summary>Sets the pose of this moment.</summary>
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

    /// <summary>Makes the calls between the last moment and this one; at the very end, those of this moment too.</summary>
    private void Call(float from, bool atEnd)
    {
        if (Clip.Events.Count == 0)
            return;
        // In doubles: after hours the next round would begin where this one does.
        var last = Loops ? Math.Floor(Time / (double)Length) : 0;
        // The round before may have ended with the last frame: the calls at its very end are due now.
        var first = Loops ? Math.Floor(from / (double)Length) - (from > 0 ? 1 : 0) : 0;
        for (var rounds = Math.Min(last - first, MostRounds); rounds >= 0; rounds--)
        {
            var start = (last - rounds) * Length;
            foreach (var it in Clip.Events)
            {
                var time = (float)(start + it.Time);
                if (time < from || time > Time || time == Time && !atEnd)
                    continue;
                if (!Enabled || _root.IsDestroyed)
                    return;
                _root.Send(it.Function, it.Object ?? (it.Text == "" ? null : (object)it.Text));
            }
        }
    }

    private List<(AnimationTrack, EngineObject, Vector4, AnimationTrack.Setter)> FindTargets()
    {
        var targets = new List<(AnimationTrack, EngineObject, Vector4, AnimationTrack.Setter)>();
        foreach (var track in Clip.Tracks)
        {
            if (track.Find(_root) is var (owner, now, set))
                targets.Add((track, owner, now, set));
            else
                Log.Warning($"The clip {Clip.Name} finds no {track.Path} {track.Member} to move", _root);
        }
        return targets;
    }
}
