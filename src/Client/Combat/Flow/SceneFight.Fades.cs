/*
 * Passes camera shakes and changes of the field of view on to the fight camera, and fades the pad
 * together with the front of the stage.
 */
using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Stage.Pad;

namespace Zvk.Client.Combat.Flow;

// Camera effects of actions.
public sealed partial class SceneFight
{
    private const int Shakes = 2;
    private const float ShakeSpeed = 90;

    /// <param name="range">Hundredths of a unit.</param>
    public void OnShakeCamera(Vector2 range, Vector2 rate) =>
        mFightCamera.ShakeCamera(Shakes, range.X / ActionVectors.PerUnit, range.Y / ActionVectors.PerUnit, rate.X, rate.Y, ShakeSpeed);

    public void OnCameraFov(float fov, float duration) => mFightCamera.SetCameraFov(fov, duration);

    /// <summary>
    /// UpdateSceneFade calls this after each step, until the fade has ended.
    /// </summary>
    protected override void ShowFront(float alpha) => PadInputManager.Instance?.SetInputAlpha(alpha);
}
