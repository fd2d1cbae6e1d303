using System.Numerics;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Controls;

/// <summary>Moves, scales or turns an object a little while the pointer hovers over this one or presses it.</summary>
public abstract class ButtonEffect : Component
{
    /// <summary>The object to change; null for this one.</summary>
    public SceneObject? target;

    public Vector3 hover;
    public Vector3 pressed;
    public float duration = 0.1f;

    private Vector3? _restValue;
    private bool _isHovered;
    private bool _isPressed;
    private bool _isChanged;

    public void OnHover(bool over)
    {
        _isHovered = over;
        Go(!over ? null : _isPressed ? pressed : hover);
    }

    public void OnPress(bool down)
    {
        _isPressed = down;
        Go(down ? pressed : _isHovered ? hover : null);
    }

    private protected abstract Tween<Vector3> Find(SceneObject target);

    private protected abstract Vector3 Apply(Vector3 rest, Vector3 change);

    protected override void BaseDisabled()
    {
        if (_restValue is { } rest && (target ?? Owner).IsAlive())
            Find(target ?? Owner).Go(rest, 0);
        _restValue = null;
        _isHovered = _isPressed = false;
    }

    private void Go(Vector3? change)
    {
        if (!IsActive)
            return;
        var tween = Find(target.Alive() ?? Owner);
        // Only read while the object rests: a value from the middle of a tween would make it drift away with each hover.
        if (_restValue is null || !tween.Enabled && !_isChanged)
            _restValue = tween.value;
        _isChanged = change is not null;
        tween.Go(change is { } value ? Apply(_restValue.Value, value) : _restValue.Value, duration);
    }
}

/// <summary>Scales the object: the values are factors.</summary>
public sealed class ButtonScale : ButtonEffect
{
    public ButtonScale() => (hover, pressed) = (new(1.1f, 1.1f, 1), new(1.05f, 1.05f, 1));

    private protected override Tween<Vector3> Find(SceneObject target) => Tween.Own<TweenScale>(target);

    private protected override Vector3 Apply(Vector3 rest, Vector3 change) => rest * change;
}

/// <summary>Moves the object: the values are offsets in units.</summary>
public sealed class ButtonOffset : ButtonEffect
{
    public ButtonOffset() => pressed = new(0, -4, 0);

    private protected override Tween<Vector3> Find(SceneObject target) => Tween.Own<TweenPosition>(target);

    private protected override Vector3 Apply(Vector3 rest, Vector3 change) => rest + change;
}

/// <summary>Turns the object: the values are Euler angles in degrees.</summary>
public sealed class ButtonRotation : ButtonEffect
{
    private protected override Tween<Vector3> Find(SceneObject target) => Tween.Own<TweenRotation>(target);

    private protected override Vector3 Apply(Vector3 rest, Vector3 change) => rest + change;
}

/// <summary>Switches another object on or off when this one is clicked.</summary>
public sealed class ButtonActivate : Component
{
    public SceneObject? target;
    public bool state = true;

    public void OnClick() => WidgetTools.SetActive(target, state);
}

/// <summary>Calls a method by its name on another object when the chosen event happens to this one.</summary>
public sealed class ButtonMessage : PlayOnTrigger
{
    /// <summary>The object whose method is called; null for this one.</summary>
    public SceneObject? target;

    public string method = "";
    public bool includeChildren;

    public override void Play(bool forward)
    {
        if (method == "" || !forward)
            return;
        var receiver = target.Alive() ?? Owner;
        if (includeChildren)
            receiver.SendDown(method, Owner);
        else
            receiver.Send(method, Owner);
    }
}
