using Zvk.Client.Ui.Windows;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Events;

namespace Zvk.Client.Ui.Keys;

/// <summary>
/// Lets an object react to a key of the device, such as Back. Of all visible ones that wait for the key, only the topmost gets it.
/// </summary>
public sealed class UIKeyResponser : Component, IComparable<UIKeyResponser>
{
    public Key m_keyCode;

    internal bool IsReleased => Keyboard.WasReleased(m_keyCode) && !EventCamera.IsUsed(m_keyCode);

    public void SetKeyCode(Key kc) => m_keyCode = kc;

    /// <summary>Sends the key to all components of the object, as if the object were selected and the key pressed.</summary>
    public void Trigger() => EventCamera.Notify(Owner, PointerEvents.Key, m_keyCode);

    /// <summary>Sorts the topmost to the front.</summary>
    public int CompareTo(UIKeyResponser? other) => other is null ? -1 : other.Depths.CompareTo(Depths);

    protected override void OnEnabled() => UIWindowManager.Instance?.RegisterKeyResponse(this);

    protected override void OnDisabled() => UIWindowManager.Instance?.UnregisterKeyResponse(this);

    private (int Panel, int Widget) Depths => Get<Widget>() is { } widget ? (widget.panel?.depth ?? -1, widget.depth) : (-1, -1);
}
