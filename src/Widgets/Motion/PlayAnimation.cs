using Zvk.Engine.Animation;

namespace Zvk.Widgets.Motion;

/// <summary>Plays a clip in either direction and tells when it has ended.</summary>
public sealed class ActiveAnimation : Component
{
    public CallbackList onFinished = new();

    private ClipState? _state;

    public bool isPlaying => _state is { Enabled: true };

    /// <summary>Null when the animation has no clip of that name; "" stands for its usual one.</summary>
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

/// <summary>Plays a clip on an object when this one is used.</summary>
public sealed class PlayAnimation : PlayOnTrigger
{
    /// <summary>This object's, when none is set.</summary>
    public ClipAnimation? target;

    /// <summary>The animation's usual one, when none is named.</summary>
    public string clipName = "";

    public override void Play(bool forward)
    {
        if ((target.Alive() ?? Get<ClipAnimation>()) is not { } animation)
            return;
        animation.Owner.Active = true;
        ActiveAnimation.Play(animation, clipName, forward == (playDirection != PlayDirection.Reverse))?.onFinished.Add(onFinished.Run, oneShot: true);
    }
}
