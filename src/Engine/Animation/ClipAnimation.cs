using Zvk.Engine.Objects;

namespace Zvk.Engine.Animation;

/// <summary>
/// Plays clips on its object, one at a time. To show a certain time of a clip, set the <see cref="ClipState.Time"/> of its state and call
/// <see cref="Sample"/>: that applies the pose without calling any events.
/// </summary>
public sealed class ClipAnimation : Animated
{
    private readonly List<ClipState> _states = [];

    /// <summary>The default clip, which plays when no name is given.</summary>
    public AnimationClip? Clip { get; set; }

    /// <summary>Further clips, played by their names.</summary>
    public List<AnimationClip> Clips { get; set; } = [];

    public bool PlayAutomatically { get; set; } = true;

    public bool IsPlaying => _states.Exists(static state => state.Enabled);

    /// <summary>The playback state of each clip, the default one first.</summary>
    public IReadOnlyList<ClipState> States
    {
        get
        {
            AddState(Clip);
            foreach (var clip in Clips)
                AddState(clip);
            return _states;
        }
    }

    /// <summary>Null when there is no clip of that name.</summary>
    public ClipState? this[string name] => States.FirstOrDefault(state => state.Name == name);

    /// <summary>Plays a clip from the beginning, instead of any other; false when there is no such clip.</summary>
    public bool Play(string? name = null) => CrossFade(name, 0);

    /// <summary>
    /// The same, but blends from the present pose into the clip over some seconds. This can also restart the clip that is playing.
    /// </summary>
    public bool CrossFade(string? name, float seconds)
    {
        if ((name ?? Clip.Alive()?.Name) is not { } wanted || this[wanted] is not { } state)
            return false;
        Stop();
        state.Start(seconds);
        return true;
    }

    /// <summary>Stops all clips. The pose stays as it is.</summary>
    public void Stop()
    {
        foreach (var state in _states)
            (state.Enabled, state.Time) = (false, 0);
    }

    /// <summary>Applies the pose of every enabled clip at its time.</summary>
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

    private void AddState(AnimationClip? clip)
    {
        if (clip.IsAlive() && !_states.Exists(state => state.Clip == clip))
            _states.Add(new(clip, Owner));
    }
}
