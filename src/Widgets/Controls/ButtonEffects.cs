using System.Numerics;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Controls;

/// <summary>Moves an object a little while the pointer is over this one or presses it.</summary>
public abstract class ButtonEffect : Component
{
    /// <summary>What moves; this object, when none is set.</summary>
    public SceneObject? target;

    public Vector3 hover;
    public Vector3 pressed;
    public float duration = 0.1f;

    private Vector3? _rest;
    private bool _over;
    private bool _down;
    private bool _isAway;

    public void OnHover(bool over)
    {
        _over = over;
        Go(!over ? null : _down ? pressed : hover);
    }

    public void OnPress(bool down)
    {
        _down = down;
        Go(down ? pressed : _over ? hover : null);
    }

    private protected abstract Tween<Vector3> Find(SceneObject target);

    private protected abstract Vector3 Change(Vector3 rest, Vector3 by);

    protected override void BaseDisabled()
    {
        if (_rest is { } rest && (target ?? Owner).IsAlive())
            Find(target ?? Owner).Go(rest, 0);
        _rest = null;
        _over = _down = false;
    }

    private void Go(Vector3? by)
    {
        if (!IsActive)
            return;
        var tween = Find(target.Alive() ?? Owner);
        // A rest taken while it still swings back would make it wander.
        if (_rest is null || !tween.Enabled && !_isAway)
            _rest = tween.value;
        _isAway = by is not null;
        tween.Go(by is { } change ? Change(_rest.Value, change) : _rest.Value, duration);
    }
}

/// <summary>Grows or shrinks by factors.</summary>
public sealed class ButtonScale : ButtonEffect
{
    public ButtonScale() => (hover, pressed) = (new(1.1f, 1.1f, 1), new(1.05f, 1.05f, 1));

    private protected override Tween<Vector3> Find(SceneObject target) => Tween.Own<TweenScale>(target);

    private protected override Vector3 Change(Vector3 rest, Vector3 by) => rest * by;
}

/// <summary>Moves by units.</summary>
public sealed class ButtonOffset : ButtonEffect
{
    public ButtonOffset() => pressed = new(0, -4, 0);

    private protected override Tween<Vector3> Find(SceneObject target) => Tween.Own<TweenPosition>(target);

    private protected override Vector3 Change(Vector3 rest, Vector3 by) => rest + by;
}

/// <summary>Turns by degrees.</summary>
public sealed class ButtonRotation : ButtonEffect
{
    private protected override Tween<Vector3> Find(SceneObject target) => Tween.Own<TweenRotation>(target);

    private protected override Vector3 Change(Vector3 rest, Vector3 by) => rest + by;
}

/// <summary>Switches another object on or off when this one is clicked.</summary>
public sealed class ButtonActivate : Component
{
    public SceneObject? target;
    public bool state = true;

    public void OnClick() => WidgetTools.SetActive(target, state);
}

/// <summary>Calls a method by its name on another object when this one is used.</summary>
public sealed class ButtonMessage : PlayOnTrigger
{
    /// <summary>This object, when none is set.</summary>
    public SceneObject? target;

    public string method = "";
    public bool includeChildren;

    public override void Play(bool forward)
    {
        if (method == "" || !forward)
            return;
        var place = target.Alive() ?? Owner;
        if (includeChildren)
            place.SendDown(method, Owner);
        else
            place.Send(method, Owner);
    }
}
