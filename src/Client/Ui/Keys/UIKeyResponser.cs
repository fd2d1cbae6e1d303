using Zvk.Client.Ui.Windows;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Events;

namespace Zvk.Client.Ui.Keys;

/// <summary>
/// Answers a key of the device, such as Back. Of all that are to be seen only the uppermost one that waits for the key
/// hears of it.
/// </summary>
public sealed class UIKeyResponser : Component, IComparable<UIKeyResponser>
{
    public Key m_keyCode;

    internal bool IsReleased => Keyboard.WasReleased(m_keyCode) && !EventCamera.IsUsed(m_keyCode);

    public void SetKeyCode(Key kc) => m_keyCode = kc;

    /// <summary>Tells every component of the object, as if it had been selected and the key struck.</summary>
    public void Trigger() => EventCamera.Notify(Owner, PointerEvents.Key, m_keyCode);

    /// <summary>Sorts the uppermost to the front.</summary>
    public int CompareTo(UIKeyResponser? other) => other is null ? -1 : other.Place.CompareTo(Place);

    protected override void OnEnabled() => UIWindowManager.Instance?.RegisterKeyResponse(this);

    protected override void OnDisabled() => UIWindowManager.Instance?.UnregisterKeyResponse(this);

    private (int Panel, int Widget) Place => Get<Widget>() is { } widget ? (widget.panel?.depth ?? -1, widget.depth) : (-1, -1);
}
