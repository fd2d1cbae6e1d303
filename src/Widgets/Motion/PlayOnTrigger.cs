namespace Zvk.Widgets.Motion;

/// <summary>The event that starts a <see cref="PlayOnTrigger"/>.</summary>
public enum PlayTrigger
{
    OnClick,
    OnDoubleClick,
    OnHover,
    OnPress,
    OnSelect,

    /// <summary>When the component's object becomes active for the first time.</summary>
    OnActivate,
}

public enum PlayDirection
{
    Forward,
    Reverse,
    Toggle,
}

/// <summary>
/// Base of components that play something when an event happens to their object. When a hover, press or selection ends, they play it
/// backward.
/// </summary>
public abstract class PlayOnTrigger : Component
{
    public PlayTrigger trigger;
    public PlayDirection playDirection;
    public CallbackList onFinished = new();

    public abstract void Play(bool forward);

    public void OnClick() => Go(PlayTrigger.OnClick, true);
    public void OnDoubleClick() => Go(PlayTrigger.OnDoubleClick, true);
    public void OnHover(bool over) => Go(PlayTrigger.OnHover, over);
    public void OnPress(bool down) => Go(PlayTrigger.OnPress, down);
    public void OnSelect(bool on) => Go(PlayTrigger.OnSelect, on);

    protected override void BaseStart() => Go(PlayTrigger.OnActivate, true);

    private void Go(PlayTrigger happened, bool forward)
    {
        if (trigger == happened && IsActive)
            Play(forward);
    }
}
