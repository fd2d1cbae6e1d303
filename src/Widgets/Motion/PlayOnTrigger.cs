namespace Zvk.Widgets.Motion;

/// <summary>What makes a play trigger go off.</summary>
public enum PlayTrigger
{
    OnClick,
    OnDoubleClick,
    OnHover,
    OnPress,
    OnSelect,

    /// <summary>When the trigger's own object becomes active.</summary>
    OnActivate,
}

public enum PlayDirection
{
    Forward,
    Reverse,
    Toggle,
}

/// <summary>Shared by what plays something when its object is used. Hover, press and select play back when they end.</summary>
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

    private void Go(PlayTrigger what, bool begins)
    {
        if (trigger == what && IsActive)
            Play(begins);
    }
}
