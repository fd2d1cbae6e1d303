/*
 * Turns a finger on the picture into a held state that others poll with IsButtonDown. ManualUpdate
 * drives it: the base class finds the finger and calls Hold or Release, which set the flag that
 * the scale then follows. Picture and linked widget share that scale.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Pad;

/// <summary>One of the two arrow buttons, for left and right. It grows while a finger holds it.</summary>
public sealed class PadInputButton : PadControl
{
    private const float AtRest = 1;
    private const float Held = 1.2f;
    private const float GrowRate = 20;

    private Vector2 _size;
    private float _scale = AtRest;
    private bool _isDown;
    private bool _isEnabled = true;
    private int _direction;
    private Transform? _widget;

    public void ManualUpdate(float delta)
    {
        // Covers a share of the remaining way: at 0.016 s that is 0.32, so 1 becomes 1.064. The
        // clamp stops it overshooting in frames longer than 0.05 s.
        _scale = float.Lerp(_scale, _isDown ? Held : AtRest, Math.Clamp(GrowRate * delta, 0, 1));
        UpdateFingers();
        Image.Area = Around(Vector2.Zero, _size * _scale);
        UpdateWidgetBtn();
    }

    /// <summary>
    /// Disabling only masks the answer: the finger stays latched and the button still grows.
    /// </summary>
    public bool IsButtonDown() => _isEnabled && _isDown;
    public void SetButtonEnable(bool enabled) => _isEnabled = enabled;
    public bool IsHitButton(Vector3 touchPos) => GameLogic.g_InputMode == INPUT_MODE.IM_Button && Image.HitTest(new(touchPos.X, touchPos.Y));
    public void ResetButton() => Release();

    /// <summary>Links a widget of the window, which is shown, hidden and scaled with the button.</summary>
    public void OnInitWidgetBtn(Transform widget)
    {
        _widget = widget;
        // The button may have been enabled before the widget was linked, so its state is caught up
        // here.
        SetLinkBtn(IsActive);
    }

    public void SetLinkBtn(bool active) => _widget.Alive()?.Owner.Active = active;
    public void UpdateWidgetBtn() => _widget.Alive()?.LocalScale = new(_scale);

    /// <inheritdoc cref="PadInputJoystick.OnSizeUpdate"/>
    public void OnSizeUpdate(Vector2 newPos, Vector2 newSize)
    {
        // Reaches the picture only with the next ManualUpdate.
        _size = newSize;
        Transform.LocalPosition = new(newPos, Transform.LocalPosition.Z);
    }

    protected override void Prepare() => _direction = Name == "ButtonLeft" ? -1 : 1;

    protected override void OnStart()
    {
        if (GameLogic.g_InputMode == INPUT_MODE.IM_Button)
            Image.Picture = ResourceManager.Instance?.GetTexture($"Texture/Input/Arrow{(_direction < 0 ? "Left" : "Right")}");
    }

    protected override void OnEnabled() => SetLinkBtn(true);
    protected override void OnDisabled() => SetLinkBtn(false);
    protected override int DirectionOf(Vector2 point) => _direction;
    protected override void Hold(Vector2 point) => _isDown = true;

    protected override void Release()
    {
        base.Release();
        // The scale is left alone, so the button shrinks back gradually.
        _isDown = false;
    }
}
