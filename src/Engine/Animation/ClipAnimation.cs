using Zvk.Engine.Objects;

namespace Zvk.Engine.Animation;

/// <summary>
/// Plays clips on its object, one at a time. Whoever wants to step a clip by hand sets its state's time and calls
/// <see cref="Sample"/>: that shows the pose and makes no calls.
/// </summary>
public sealed class ClipAnimation : Animated
{
    private readonly List<ClipState> _states = [];

    /// <summary>The one that plays when no other is named.</summary>
    public AnimationClip? Clip { get; set; }

    /// <summary>More of them, by their names.</summary>
    public List<AnimationClip> Clips { get; set; } = [];

    public bool PlayAutomatically { get; set; } = true;

    public bool IsPlaying => _states.Exists(static state => state.Enabled);

    /// <summary>One for each clip, the default one first.</summary>
    public IReadOnlyList<ClipState> States
    {
        get
        {
            Know(Clip);
            foreach (var clip in Clips)
                Know(clip);
            return _states;
        }
    }

    /// <summary>Null when there is no clip of that name.</summary>
    public ClipState? this[string name] => States.FirstOrDefault(state => state.Name == name);

    /// <summary>From the beginning, in place of any other; false when there is no such clip.</summary>
    public bool Play(string? name = null) => CrossFade(name, 0);

    /// <summary>
    /// The same without a jump: however it stands now, it goes over into the clip in so many seconds. A clip can follow itself.
    /// </summary>
    public bool CrossFade(string? name, float seconds)
    {
        if ((name ?? Clip.Alive()?.Name) is not { } wanted || this[wanted] is not { } state)
            return false;
        Stop();
        state.Start(seconds);
        return true;
    }

    /// <summary>Leaves the pose as it is.</summary>
    public void Stop()
    {
        foreach (var state in _states)
            (state.Enabled, state.Time) = (false, 0);
    }

    /// <summary>Shows the pose of every enabled clip at its time.</summary>
    public void Sample()
    {
        foreach (var state in _states)
        {
            if (state.Enabled)
                state.Apply();
        }
    }

    public override void Advance(float seconds)
    {
        for (var i = 0; i < _states.Count; i++)
            _states[i].Advance(seconds);
    }

    protected override void OnEnabled()
    {
        if (PlayAutomatically)
            Play();
    }

    private void Know(AnimationClip? clip)
    {
        if (clip.IsAlive() && !_states.Exists(state => state.Clip == clip))
            _states.Add(new(clip, Owner));
    }
}
