using Zvk.Client.Content;
using Zvk.Client.Core.Objects;
using Zvk.Client.Ui;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;

namespace Zvk.Client.Core.Start;

// The light that goes on under each touch.
public sealed partial class GameGlobal
{
    public bool ShowClickEffect = true;

    private SceneObject? _clickEffect;

    protected override void OnFrame()
    {
        if (ShowClickEffect && Pointer.WasPressed && !IsInScene<ScenePatch>())
            ShowClick();
    }

    /// <summary>Puts it out at once, for a picture that stays; false when there was none.</summary>
    internal bool HideClick()
    {
        if (_clickEffect.Alive() is not { Active: true } light)
            return false;
        light.Active = false;
        return true;
    }

    private void ShowClick()
    {
        if (UIBaseProcess.Instance?.GetOriginalCamera() is not { } camera)
            return;
        var place = camera.ScreenToWorld(GameUtility.DeviceToUIPoint(new(Pointer.Position, 0)));
        if (!_clickEffect.IsAlive())
        {
            _clickEffect = ResourceManager.Instance?.GetUIEffect("P_click_01_L", place, System.Numerics.Quaternion.Identity, 0, "HUD");
            _clickEffect?.SetParent(Owner);
        }
        if (_clickEffect is null)
            return;
        _clickEffect.Transform.Position = place with { Z = 0 };
        _clickEffect.Active = true;
        EffectKit.Replay(_clickEffect);
    }
}
