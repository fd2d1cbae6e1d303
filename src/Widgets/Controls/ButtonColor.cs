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

/// <summary>Colours a widget by what the pointer does to this object.</summary>
public class ButtonColor : Component
{
    /// <summary>The widget's object; this one, when none is set.</summary>
    public SceneObject? target;

    public Color hover = new(0.95f, 0.95f, 0.95f);
    public Color pressed = new(0.8f, 0.8f, 0.8f);
    public Color disabledColor = new(0.6f, 0.6f, 0.6f);

    /// <summary>Seconds from one colour to the next.</summary>
    public float duration = 0.1f;

    /// <summary>The sound of a click: "" for the usual one, "empty" for none.</summary>
    public string soundName = "";

    /// <summary>Tells buttons apart for whoever counts clicks.</summary>
    public uint uid;

    private Widget? _widget;
    private bool _initialized;
    private bool _over;
    private bool _down;

    [Momentary]
    public ButtonState state { get; private set; }

    /// <summary>The colour while nothing happens: that of the widget when the button was initialised, unless it is set.</summary>
    public Color? defaultColor;

    /// <summary>A disabled button shows so and hears nothing.</summary>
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

    /// <summary>Finds the widget and remembers its colour. It happens by itself; windows do it before anything fades them.</summary>
    public void Initialize()
    {
        if (_initialized)
            return;
        _initialized = true;
        _widget = (target.Alive() ?? Owner).Get<Widget>();
        // A copy of a pressed button knows what it looked like before.
        if (_widget is not null && defaultColor is { } rest)
            _widget.color = rest with { A = _widget.alpha };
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
        _over = over;
        if (state != ButtonState.Disabled)
            SetState(!over ? ButtonState.Normal : _down ? ButtonState.Pressed : ButtonState.Hover, instant: false);
    }

    public void OnPress(bool down)
    {
        _down = down;
        if (state != ButtonState.Disabled)
            SetState(down ? ButtonState.Pressed : _over && EventCamera.controlScheme == ControlScheme.Mouse ? ButtonState.Hover : ButtonState.Normal, instant: false);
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
        // The alpha belongs to whoever fades the window.
        tween.keepsAlpha = true;
        tween.Go(color, instant || !IsActive ? 0 : duration);
    }

    protected override void BaseStart() => Initialize();

    protected override void BaseDisabled()
    {
        _over = _down = false;
        if (_initialized && state is ButtonState.Hover or ButtonState.Pressed)
            SetState(ButtonState.Normal, instant: true);
    }
}
