using Zvk.Engine.Animation;

namespace Zvk.Widgets.Motion;

/// <summary>Plays an animation clip forward or backward, and calls back when it has ended.</summary>
public sealed class ActiveAnimation : Component
{
    public CallbackList onFinished = new();

    private ClipState? _state;

    public bool isPlaying => _state is { Enabled: true };

    /// <summary>Returns null when the animation has no clip of that name; "" stands for its default clip.</summary>
    public static ActiveAnimation? Play(ClipAnimation animation, string clipName = "", bool forward = true)
    {
        if (!animation.Play(clipName == "" ? null : clipName))
            return null;
        var player = animation.Owner.GetOrAdd<ActiveAnimation>();
        player._state = animation.States.First(static state => state.Enabled);
        player._state.Speed = forward ? 1 : -1;
        if (!forward)
            player._state.Time = player._state.Length;
        player.Enabled = true;
        return player;
    }

    protected override void OnLateFrame()
    {
        if (_state is not { } state || state.Enabled && (state.Speed > 0 || state.Time > 0))
            return;
        state.Enabled = false;
        _state = null;
        onFinished.Run();
    }
}

/// <summary>Plays an animation clip when the chosen event happens to its object.</summary>
public sealed class PlayAnimation : PlayOnTrigger
{
    /// <summary>Null for the animation on this object.</summary>
    public ClipAnimation? target;

    /// <summary>Empty for the default clip.</summary>
    public string clipName = "";

    public override void Play(bool forward)
    {
        if ((target.Alive() ?? Get<ClipAnimation>()) is not { } animation)
            return;
        animation.Owner.Active = true;
        ActiveAnimation.Play(animation, clipName, forward == (playDirection != PlayDirection.Reverse))?.onFinished.Add(onFinished.Run, oneShot: true);
    }
}
