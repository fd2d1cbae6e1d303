using Zvk.Engine.Input;

namespace Zvk.Widgets.Events;

public enum KeyModifier
{
    Any,
    None,
    Shift,
    Control,
    Alt,
}

public enum KeyAction
{
    PressAndClick,
    Select,
}

/// <summary>A key that presses and clicks this object, or selects it.</summary>
public sealed class KeyBinding : Component
{
    public KeyModifier modifier;
    public KeyAction action;

    private bool _isPressed;

    /// <summary>If this key is down already, such as when the player has just chosen it, it counts from the next press on.</summary>
    public Key keyCode
    {
        get;
        set
        {
            field = value;
            EventCamera.Use(value);
        }
    }

    protected override void OnFrame()
    {
        if (keyCode == Key.None)
            return;
        if (Keyboard.WasPressed(keyCode) && !EventCamera.IsUsed(keyCode) && HasModifier() && !TextInput.IsActive && EventCamera.IsReady(Owner))
        {
            if (action == KeyAction.Select)
            {
                EventCamera.selectedObject = Owner;
                return;
            }
            _isPressed = true;
            EventCamera.Notify(Owner, PointerEvents.Press, true);
        }
        if (!_isPressed || !Keyboard.WasReleased(keyCode))
            return;
        _isPressed = false;
        EventCamera.Use(keyCode);
        EventCamera.Notify(Owner, PointerEvents.Press, false);
        EventCamera.Notify(Owner, PointerEvents.Click);
    }

    protected override void OnDisabled() => _isPressed = false;

    private bool HasModifier() => modifier switch
    {
        KeyModifier.None => !Keyboard.Shift && !Keyboard.Command && !Keyboard.Alt,
        KeyModifier.Shift => Keyboard.Shift,
        KeyModifier.Control => Keyboard.Command,
        KeyModifier.Alt => Keyboard.Alt,
        _ => true,
    };
}
