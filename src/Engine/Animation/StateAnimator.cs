using Zvk.Engine.Templates;

namespace Zvk.Engine.Animation;

/// <summary>A state of a <see cref="StateAnimator"/>: its name, its clip, and the state that follows.</summary>
[OwnedData]
public sealed class AnimatorState
{
    public string Name = "";
    public AnimationClip? Clip;
    public float Speed = 1;

    /// <summary>The state to enter when the clip ends; empty to stay in this one.</summary>
    public string Next = "";
}

/// <summary>A state machine that plays the clip of its current state. It begins with the first state.</summary>
public sealed class StateAnimator : Animated
{
    private AnimatorState? _state;
    private ClipState? _playing;

    public List<AnimatorState> States { get; set; } = [];

    /// <summary>The name of the current state; empty before the first one is entered.</summary>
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
