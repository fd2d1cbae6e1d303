/*
 * While the input field is selected, polls the keyboard height each frame and moves the panel only
 * when it differs from the stored one; deselecting the field, or a height of 0, restores the
 * position read at start.
 */
using System.Numerics;
using Zvk.Client.Core.Host;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Widgets.Controls;

namespace Zvk.Client.Ui.Lists;

/// <summary>Lifts a panel above the device's on-screen keyboard while the player writes. Without such a keyboard it does nothing.</summary>
public sealed class ChatViewAdaptMobileKeyBoard : Component
{
    /// <summary>By default the one on this object.</summary>
    public InputField? _inputField;

    public Transform? m_adaptTransform;
    public float RESOULUTION_HEIGHT = UIBaseProcess.DesignHeight;

    private Vector3 _adaptPanelOriginPos;
    /// <summary>
    /// The height last applied, in screen pixels; 0 while the panel is not lifted.
    /// </summary>
    private int _height;

    /// <summary>In pixels of the screen.</summary>
    public int AndroidGetKeyboardHeight() => NativeInterface.External_GetKeyboardHeight();

    public float IOSGetKeyboardHeight() => NativeInterface.External_GetKeyboardHeight();

    protected override void OnStart()
    {
        _inputField = _inputField.Alive() ?? Get<InputField>();
        _inputField?.onDeselect.Add(OnEndEdit);
        _adaptPanelOriginPos = m_adaptTransform?.LocalPosition ?? default;
    }

    protected override void OnFrame()
    {
        if (_inputField.Alive() is not { isSelected: true } || AndroidGetKeyboardHeight() is var height && height == _height)
            return;
        if (height == 0)
        {
            OnEndEdit();
            return;
        }
        _height = height;
        // Scales screen pixels to the panel's units: if RESOULUTION_HEIGHT is 720, a 600-pixel
        // keyboard on a 1440-pixel screen gives 300.
        var lift = RESOULUTION_HEIGHT * height / Screen.Height;
        Log.Info($"输入框已获得焦点，键盘高度：{lift}，屏幕高度：{Screen.Height}");
        // An absolute position, so successive height changes do not add up.
        m_adaptTransform?.LocalPosition = new(0, lift, 0);
    }

    private void OnEndEdit()
    {
        // Without this, an equally high keyboard would not lift the panel at the next selection.
        _height = 0;
        m_adaptTransform?.LocalPosition = _adaptPanelOriginPos;
    }
}
