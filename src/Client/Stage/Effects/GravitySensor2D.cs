using System.Numerics;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>Lets a picture sway when the device is tilted, and drift back when it is held still.</summary>
public sealed class GravitySensor2D : Component
{
    /// <summary>How many units the picture moves when gravity changes by its full strength.</summary>
    private const float Reach = 100;
    private const float Speed = 8;

    /// <summary>A change whose square is below this counts as held still.</summary>
    private const float Stillness = 0.05f;

    /// <summary>For this many seconds after a movement it adapts slowly to the new position.</summary>
    private const float SlowSeconds = 1.5f;
    private const float SlowSmoothing = 1.2f;
    private const float QuickSmoothing = 0.4f;

    public float m_rate = 1;

    private Transform? _target;
    private Vector3 _rest;
    private Vector3 _followed;
    private Vector3 _gravity;
    private Vector3 _velocity;
    private float _stillFor;

    /// <summary>Sets what sways, about the place where it is now.</summary>
    public void SetTarget(Transform target, float rate) => (_target, m_rate, _rest) = (target, rate, target.LocalPosition);

    protected override void OnStart() => SetTarget(Transform, m_rate);

    protected override void OnFrame()
    {
        if (_target is not { Owner.IsDestroyed: false } target)
            return;
        var gravity = Accelerometer.Acceleration;
        _stillFor = Vector3.DistanceSquared(gravity, _gravity) <= Stillness ? _stillFor + GameTime.deltaTime : 0;
        _gravity = gravity;
        var smoothing = _stillFor is 0 or >= SlowSeconds ? QuickSmoothing : SlowSmoothing;
        _followed = Follow.Toward(_followed, gravity, ref _velocity, smoothing, Clock.Delta);
        var aside = new Vector3(gravity.X - _followed.X, gravity.Y - _followed.Y, 0);
        var goal = _rest + aside * Reach * m_rate;
        // Without a sensor the position never changes, and the widget needs no new vertices.
        if (target.LocalPosition != goal)
            target.LocalPosition = Vector3.Lerp(target.LocalPosition, goal, Math.Clamp(GameTime.deltaTime * Speed, 0, 1));
    }
}
