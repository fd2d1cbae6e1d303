using Zvk.Engine.Templates;
using Zvk.Widgets.Events;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Controls;

public enum ButtonState
{
    Normal,
    Hover,
    Pressed,
    Disabled,
}

/// <summary>Tints a widget while this object is hovered, pressed or disabled.</summary>
public class ButtonColor : Component
{
    /// <summary>The object with the widget to tint; null for this one.</summary>
    public SceneObject? target;

    public Color hover = new(0.95f, 0.95f, 0.95f);
    public Color pressed = new(0.8f, 0.8f, 0.8f);
    public Color disabledColor = new(0.6f, 0.6f, 0.6f);

    /// <summary>Seconds from one colour to the next.</summary>
    public float duration = 0.1f;

    /// <summary>The sound of a click: "" for the usual one, "empty" for none.</summary>
    public string soundName = "";

    /// <summary>Identifies the button in click statistics.</summary>
    public uint uid;

    private Widget? _widget;
    private bool _initialized;
    private bool _isHovered;
    private bool _isPressed;

    [Momentary]
    public ButtonState state { get; private set; }

    /// <summary>The colour of the normal state. Unless it is set, the one that the widget has when the button is initialised.</summary>
    public Color? defaultColor;

    /// <summary>A disabled button has its disabled colour and ignores the player.</summary>
    [Momentary]
    public bool isEnabled
    {
        get => Enabled && state != ButtonState.Disabled && Get<BoxCollider2D>() is not { Enabled: false };
        set
        {
            Get<BoxCollider2D>()?.Enabled = value;
            SetState(value ? ButtonState.Normal : ButtonState.Disabled, instant: false);
        }
    }

    /// <summary>
    /// Finds the widget and remembers its colour. This happens at the latest at the first change of state; windows call it before they fade
    /// their widgets.
    /// </summary>
    public void Initialize()
    {
        if (_initialized)
            return;
        _initialized = true;
        _widget = (target.Alive() ?? Owner).Get<Widget>();
        // The clone of a pressed button starts with the normal colour.
        if (_widget is not null && defaultColor is { } normal)
            _widget.color = normal with { A = _widget.alpha };
        defaultColor ??= _widget?.color;
    }

    public void SetState(ButtonState next, bool instant)
    {
        Initialize();
        if (state == next && !instant)
            return;
        state = next;
        Show(next, instant);
    }

    public void OnHover(bool over)
    {
        _isHovered = over;
        if (state != ButtonState.Disabled)
            SetState(!over ? ButtonState.Normal : _isPressed ? ButtonState.Pressed : ButtonState.Hover, instant: false);
    }

    public void OnPress(bool down)
    {
        _isPressed = down;
        if (state != ButtonState.Disabled)
            SetState(down ? ButtonState.Pressed : _isHovered && EventCamera.controlScheme == ControlScheme.Mouse ? ButtonState.Hover : ButtonState.Normal, instant: false);
    }

    protected virtual void Show(ButtonState next, bool instant)
    {
        if (!_widget.IsAlive())
            return;
        var color = defaultColor!.Value * next switch
        {
            ButtonState.Hover => hover,
            ButtonState.Pressed => pressed,
            ButtonState.Disabled => disabledColor,
            _ => Color.White,
        };
        var tween = Tween.Own<TweenColor>(_widget.Owner);
        // The window may be fading the alpha meanwhile.
        tween.keepsAlpha = true;
        tween.Go(color, instant || !IsActive ? 0 : duration);
    }

    protected override void BaseStart() => Initialize();

    protected override void BaseDisabled()
    {
        _isHovered = _isPressed = false;
        if (_initialized && state is ButtonState.Hover or ButtonState.Pressed)
            SetState(ButtonState.Normal, instant: true);
    }
}
