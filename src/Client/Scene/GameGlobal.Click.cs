using Zvk.Client.Content;
using Zvk.Client.Core.Objects;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;

namespace Zvk.Client.Scene;

// The effect that plays wherever the player touches or clicks.
public sealed partial class GameGlobal
{
    public bool ShowClickEffect = true;

    private SceneObject? _clickEffect;

    protected override void OnFrame()
    {
        if (ShowClickEffect && Pointer.WasPressed && !IsInScene<ScenePatch>())
            ShowClick();
    }

    /// <summary>Hides the touch effect at once, so that a picture that is held doesn't show it.</summary>
    internal void HideClick() => _clickEffect.Alive()?.Active = false;

    private void ShowClick()
    {
        if (UIBaseProcess.Instance?.GetOriginalCamera() is not { } camera)
            return;
        var point = camera.ScreenToWorld(GameUtility.DeviceToUIPoint(new(Pointer.Position, 0)));
        if (!_clickEffect.IsAlive())
        {
            _clickEffect = ResourceManager.Instance?.GetUIEffect("P_click_01_L", point, System.Numerics.Quaternion.Identity, 0, "HUD");
            _clickEffect?.SetParent(Owner);
        }
        if (_clickEffect is null)
            return;
        _clickEffect.Transform.Position = point with { Z = 0 };
        _clickEffect.Active = true;
        new EffectParts(_clickEffect).Replay();
    }

    /// <summary>Removes the particles of the touch effect. False when there were none.</summary>
    private bool ClearClick()
    {
        var systems = _clickEffect.Alive()?.GetAllBelow<ParticleSystem>() ?? [];
        if (!systems.Exists(static system => system.ParticleCount > 0))
            return false;
        systems.ForEach(static system => system.Clear());
        return true;
    }
}
