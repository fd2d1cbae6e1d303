using Zvk.Engine.Templates;

namespace Zvk.Engine.Animation;

/// <summary>A clip under the name that code knows it by, and what follows it.</summary>
[OwnedData]
public sealed class AnimatorState
{
    public string Name = "";
    public AnimationClip? Clip;
    public float Speed = 1;

    /// <summary>The state after the clip's end; none stays.</summary>
    public string Next = "";
}

/// <summary>Is always in one of its states, the first to begin with, and plays that state's clip.</summary>
public sealed class StateAnimator : Animated
{
    private AnimatorState? _state;
    private ClipState? _playing;

    public List<AnimatorState> States { get; set; } = [];

    /// <summary>Empty before the first one.</summary>
    public string Current => _state?.Name ?? "";

    /// <summary>How long the current state's clip takes at its speed, in seconds.</summary>
    public float CurrentLength => _playing is { Speed: not 0 } clip ? clip.Length / MathF.Abs(clip.Speed) : 0;

    public bool HasState(string name) => Find(name) is not null;

    /// <summary>Enters a state at the beginning of its clip; false when there is none of that name.</summary>
    public bool Play(string name)
    {
        if (Find(name) is not { } state)
            return false;
        Enter(state);
        return true;
    }

    public override void Advance(float seconds)
    {
        if (_playing is not { } clip)
            return;
        clip.Advance(seconds);
        if (clip == _playing && !clip.Enabled && Find(_state!.Next) is { } next)
            Enter(next);
    }

    protected override void OnEnabled()
    {
        if (_state is null && States is [var first, ..])
            Enter(first);
    }

    private AnimatorState? Find(string name) => name == "" ? null : States.Find(state => state.Name == name);

    private void Enter(AnimatorState state)
    {
        _state = state;
        _playing = state.Clip is { IsDestroyed: false } clip ? new(clip, Owner, state.Name) { Speed = state.Speed } : null;
        _playing?.Start();
    }
}
