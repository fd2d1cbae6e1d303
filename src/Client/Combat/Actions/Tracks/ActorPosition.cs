using System.Numerics;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>
/// Moves the actor. An action sets the speed once, along the facing; what accelerates against it can only brake, and never turns it
/// round.
/// </summary>
public sealed class ActorPosition : ActorLogicImpl
{
    /// <summary>An action with this acceleration stands still on that axis.</summary>
    private const float Hold = -1;

    /// <summary>The share of their braking that actors have in the air.</summary>
    private const float AirBrake = 0.1f;

    private bool _started;

    protected override void Init() => _started = false;

    protected override void Tick(float time, float delta)
    {
        if (mManager.mActorFreeze.IsFreezedMotion())
            return;
        if (!_started && time >= mLogicData.speedStart)
            Start();

        var (speed, action) = (mManager.mCurSpeed, mLogicData.acceleration);
        ref var brake = ref mManager.mCurAcceleration;
        brake.X = Rub(speed.X, brake.X, mLogicData.speed.X, mLogicData.inheritSpeedX);
        brake.Z = Rub(speed.Z, brake.Z, mLogicData.speed.Z, mLogicData.inheritSpeedZ);
        var grip = mManager.IsAirMove() ? AirBrake : 1;
        speed.X = action.X == Hold ? 0 : Brake(speed.X, brake.X, delta * grip);
        speed.Z = action.Z == Hold ? 0 : Brake(speed.Z, brake.Z, delta * grip);
        speed.Y = action.Y == Hold ? 0 : speed.Y + brake.Y * delta;

        var move = speed * delta;
        if (mManager.IsAirMove())
        {
            speed.Y += GameDefine.GRAVITY * delta;
            // On top of the speed before: jumps are tuned to it.
            move.Y += speed.Y * delta;
        }
        mManager.mCurSpeed = speed;
        mManager.MoveController(ActionLogicHelper.IsMoveAction(mLogicData) ? Walk(move, delta) : move, delta, mLogicData.flyin);
    }

    private void Start()
    {
        _started = true;
        var face = mManager.GetFace();
        var (speed, added, acceleration) = (mManager.mCurSpeed, mLogicData.speed, mLogicData.acceleration / ActionVectors.PerUnit);
        speed = new(mLogicData.inheritSpeedX ? speed.X + added.X * face : (speed.X + added.X) * face, speed.Y + added.Y, speed.Z + added.Z);
        mManager.mCurSpeed = speed;
        mManager.mCurAcceleration = new(Against(speed.X, acceleration.X * face), acceleration.Y, Against(speed.Z, acceleration.Z));
    }

    /// <summary>Where the way leads, not the facing alone.</summary>
    private Vector3 Walk(Vector3 move, float delta)
    {
        var way = mManager.mMoveDir;
        if (mManager is { mZMove: true, mAutoMove: true })
            return new(way.X * delta * mManager.mAutoSpeed, move.Y, way.Y * delta * mManager.mAutoSpeed);
        return new(move.X * Math.Abs(way.X), move.Y, move.Z * way.Y);
    }

    private static float Against(float speed, float acceleration) => speed * acceleration > 0 ? -acceleration : acceleration;

    /// <summary>The ground brakes a speed that the action didn't ask for.</summary>
    private static float Rub(float speed, float acceleration, float wanted, bool inherits) =>
        wanted != 0 || acceleration != 0 || speed == 0 || inherits ? acceleration : speed < 0 ? GameDefine.FRICTION_X : -GameDefine.FRICTION_X;

    private static float Brake(float speed, float acceleration, float delta)
    {
        if (!Stopped(speed))
            speed += acceleration * delta;
        return Stopped(speed) ? 0 : speed;

        bool Stopped(float speed) => (speed <= 0 && acceleration < 0) || (speed >= 0 && acceleration > 0);
    }
}
