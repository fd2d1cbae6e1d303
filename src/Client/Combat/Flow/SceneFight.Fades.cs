using System.Numerics;
using Zvk.Client.Stage.Pad;
using Zvk.Client.Stage.Places;

namespace Zvk.Client.Combat.Flow;

// What actions do to the whole picture.
public sealed partial class SceneFight
{
    /// <summary>A fade shows at once that it has begun.</summary>
    private const float FirstStep = 0.03f;
    private const int Shakes = 2;
    private const float ShakeSpeed = 90;

    /// <param name="Speed">In a second; 0 for one that has ended.</param>
    /// <param name="Type">For whoever hears of it.</param>
    private readonly record struct Fade(bool Visible, float Speed, int Type, float Alpha)
    {
        public static readonly Fade None = new(Visible: true, 0, 0, 1);

        public Fade Begin(bool visible, float duration, int type) => new(visible, duration == 0 ? 1 : 1 / duration, type, Alpha);

        public Fade Step(float delta)
        {
            var alpha = Alpha + (Visible ? Speed : -Speed) * delta;
            return this with { Alpha = Math.Clamp(alpha, 0, 1), Speed = alpha is < 0 or > 1 ? 0 : Speed };
        }
    }

    private Fade _front = Fade.None;
    private Fade _actors = Fade.None;

    /// <param name="range">Hundredths of a unit.</param>
    public void OnShakeCamera(Vector2 range, Vector2 rate) =>
        mFightCamera.ShakeCamera(Shakes, range.X / 100, range.Y / 100, rate.X, rate.Y, ShakeSpeed);

    public void OnCameraFov(float fov, float duration) => mFightCamera.SetCameraFov(fov, duration);

    /// <summary>What stands before the fighters comes or goes, and the pad with it.</summary>
    public void OnSceneFade(bool visible, float duration, int type)
    {
        _front = _front with { Speed = 0 };
        if (visible == _front.Visible)
            return;
        if (LoaderStage.g_RootFront is { } front)
            front.Active = visible;
        _front = _front.Begin(visible, duration, type);
    }

    public void OnActorFade(bool visible, float duration, int type)
    {
        _actors = _actors.Begin(visible, duration, type);
        UpdateActorFade(FirstStep);
    }

    private void UpdateSceneFade(float delta)
    {
        if (_front.Speed == 0)
            return;
        _front = _front.Step(delta);
        FightEvents.SceneAlpha.Broadcast(_front.Alpha, _front.Type);
        PadInputManager.Instance?.SetInputAlpha(_front.Alpha);
    }

    private void UpdateActorFade(float delta)
    {
        if (_actors.Speed == 0)
            return;
        _actors = _actors.Step(delta);
        FightEvents.ActorAlpha.Broadcast(_actors.Alpha, _actors.Type);
    }
}
