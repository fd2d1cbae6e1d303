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

/// <summary>A key that does to this object what a finger would.</summary>
public sealed class KeyBinding : Component
{
    public Key keyCode;
    public KeyModifier modifier;
    public KeyAction action;

    private bool _down;

    protected override void OnFrame()
    {
        if (keyCode == Key.None)
            return;
        if (Keyboard.WasPressed(keyCode) && !EventCamera.IsUsed(keyCode) && Fits() && !TextInput.IsActive && EventCamera.IsReady(Owner))
        {
            if (action == KeyAction.Select)
            {
                EventCamera.selectedObject = Owner;
                return;
            }
            _down = true;
            EventCamera.Notify(Owner, PointerEvents.Press, true);
        }
        if (!_down || !Keyboard.WasReleased(keyCode))
            return;
        _down = false;
        EventCamera.Use(keyCode);
        EventCamera.Notify(Owner, PointerEvents.Press, false);
        EventCamera.Notify(Owner, PointerEvents.Click);
    }

    protected override void OnDisabled() => _down = false;

    private bool Fits() => modifier switch
    {
        KeyModifier.None => !Keyboard.Shift && !Keyboard.Command && !Keyboard.Alt,
        KeyModifier.Shift => Keyboard.Shift,
        KeyModifier.Control => Keyboard.Command,
        KeyModifier.Alt => Keyboard.Alt,
        _ => true,
    };
}
