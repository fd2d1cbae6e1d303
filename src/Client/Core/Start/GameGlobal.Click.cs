using Zvk.Client.Content;
using Zvk.Client.Core.Objects;
using Zvk.Client.Ui.Windows;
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

    /// <summary>Puts it out at once, as where a picture is taken that stays.</summary>
    internal void HideClick() => _clickEffect.Alive()?.Active = false;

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

    /// <summary>Puts out the light under the finger; false when there was none.</summary>
    private bool EndClick()
    {
        var parts = _clickEffect.Alive()?.GetAllBelow<ParticleSystem>() ?? [];
        if (!parts.Exists(static part => part.ParticleCount > 0))
            return false;
        parts.ForEach(static part => part.Clear());
        return true;
    }
}
