using System.Numerics;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>
/// Moves the actor. An action sets the speed once, along the actor's facing. After that, acceleration on x and z only brakes: it never
/// reverses the movement.
/// </summary>
public sealed class ActorPosition : ActorLogicImpl
{
    /// <summary>An acceleration that stands for no movement at all on its axis.</summary>
    private const float NoMovement = -1;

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

        var (speed, configured) = (mManager.mCurSpeed, mLogicData.acceleration);
        ref var acceleration = ref mManager.mCurAcceleration;
        acceleration.X = WithFriction(speed.X, acceleration.X, mLogicData.speed.X, mLogicData.inheritSpeedX);
        acceleration.Z = WithFriction(speed.Z, acceleration.Z, mLogicData.speed.Z, mLogicData.inheritSpeedZ);
        var grip = mManager.IsAirMove() ? AirBrake : 1;
        speed.X = configured.X == NoMovement ? 0 : Brake(speed.X, acceleration.X, delta * grip);
        speed.Z = configured.Z == NoMovement ? 0 : Brake(speed.Z, acceleration.Z, delta * grip);
        speed.Y = configured.Y == NoMovement ? 0 : speed.Y + acceleration.Y * delta;

        var move = speed * delta;
        if (mManager.IsAirMove())
        {
            speed.Y += GameDefine.GRAVITY * delta;
            // This counts the vertical speed twice: jumps are tuned to it.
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
        mManager.mCurAcceleration = new(Opposing(speed.X, acceleration.X * face), acceleration.Y, Opposing(speed.Z, acceleration.Z));
    }

    /// <summary>The movement of a walk: it follows the direction of the pad or to the target, not only the facing.</summary>
    private Vector3 Walk(Vector3 move, float delta)
    {
        var direction = mManager.mMoveDir;
        if (mManager is { mZMove: true, mAutoMove: true })
            return new(direction.X * delta * mManager.mAutoSpeed, move.Y, direction.Y * delta * mManager.mAutoSpeed);
        return new(move.X * Math.Abs(direction.X), move.Y, move.Z * direction.Y);
    }

    private static float Opposing(float speed, float acceleration) => speed * acceleration > 0 ? -acceleration : acceleration;

    /// <summary>The acceleration, or the friction of the ground if the action neither accelerates, sets nor inherits a speed.</summary>
    private static float WithFriction(float speed, float acceleration, float wanted, bool inherits) =>
        wanted != 0 || acceleration != 0 || speed == 0 || inherits ? acceleration : speed < 0 ? GameDefine.FRICTION_X : -GameDefine.FRICTION_X;

    private static float Brake(float speed, float acceleration, float delta)
    {
        if (!Stopped(speed))
            speed += acceleration * delta;
        return Stopped(speed) ? 0 : speed;

        bool Stopped(float speed) => (speed <= 0 && acceleration < 0) || (speed >= 0 && acceleration > 0);
    }
}
