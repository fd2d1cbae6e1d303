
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

    protected override void OnStart() => Go(PlayTrigger.OnActivate, true);

    private void Go(PlayTrigger what, bool begins)
    {
        if (trigger == what && IsActive)
            Play(begins);
    }
}

/// <summary>Plays the tweens of a group on an object when this one is used.</summary>
public sealed class PlayTween : PlayOnTrigger
{
    /// <summary>This object, when none is set.</summary>
    public SceneObject? target;

    public int group;
    public bool includeChildren;

    /// <summary>Begins anew instead of going on from where they stand.</summary>
    public bool resetOnPlay;

    private int _running;

    public override void Play(bool forward)
    {
        var place = target.Alive() ?? Owner;
        place.Active = true;
        var tweens = includeChildren ? place.GetAllBelow<Tween>(includeInactive: true) : [.. place.Components.OfType<Tween>()];
        _running = 0;
        foreach (var tween in tweens)
        {
            if (tween.group != group)
                continue;
            _running++;
            tween.onFinished.Add(EndOne, oneShot: true);
            if (playDirection == PlayDirection.Toggle)
            {
                tween.Toggle();
                continue;
            }
            var ahead = forward == (playDirection == PlayDirection.Forward);
            tween.Play(ahead);
            if (resetOnPlay)
                tween.ResetToBeginning();
        }
    }

    private void EndOne()
    {
        if (--_running == 0)
            onFinished.Run();
    }
}
