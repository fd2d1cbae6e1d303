using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;
using static Zvk.Schema.ActionFaceOptionEnum;

namespace Zvk.Client.Combat.States;

// Where the actor is, and which way it faces. The ground is at height 0.
public sealed partial class ActorStateManager
{
    private const float Floor = GameDefine.SKIN_WIDTH;

    /// <summary>An actor this near to the floor stands on it.</summary>
    private const float FloorTolerance = 0.002f;

    /// <summary>The actor only turns for a direction that leads at least this far to the side.</summary>
    private const float LeastTurn = 0.1f;

    private CollisionFlags _collision = CollisionFlags.Below;

    /// <summary>The actor has landed, and no action has followed from that yet.</summary>
    private bool _hasLanded;

    /// <summary>In units a second, along the axes of the world.</summary>
    public Vector3 mCurSpeed;
    public Vector3 mCurAcceleration;

    /// <summary>The speed with which the actor last landed.</summary>
    public Vector3 mGroundSpeed { get; private set; }

    /// <summary>Whether the last move was stopped by the floor.</summary>
    public bool IsGrounded() => _mover.IsGrounded;

    public bool IsTouchingGround(CollisionFlags flag) => (flag & CollisionFlags.Below) != 0;

    /// <summary>Whether the actor moves through the air: gravity applies, and it hardly brakes.</summary>
    public bool IsAirMove() => !IsGrounded() && mLogicData!.flyin == FlyinTypeEnum.FlyinTypeNone;

    public void MoveController(Vector3 move, float delta, FlyinTypeEnum fly)
    {
        var flies = fly == FlyinTypeEnum.FlyinTypeNoDropEnd;
        // Only a move that presses on the floor keeps the actor grounded.
        if (move.Y == 0 && !flies && Math.Abs(_transform.Position.Y - Floor) <= FloorTolerance)
            move.Y = GameDefine.GRAVITY * delta;
        var before = _collision;
        _collision = _mover.Move(move);
        if (!IsTouchingGround(before) && IsGrounded())
            (_hasLanded, mGroundSpeed) = (true, mCurSpeed);
        if (IsGrounded())
            mCurSpeed.Y = 0;
        if (!flies)
            SetController(_transform.Position, fix: true);
    }

    /// <param name="fix">Never below the floor.</param>
    public void SetController(Vector3 pos, bool fix)
    {
        if (fix && pos.Y <= Floor)
            (pos.Y, mCurSpeed.Y) = (Floor, 0);
        _transform.Position = pos;
    }

    /// <summary>Records where the step has moved the actor, for its picture to follow.</summary>
    internal void CollectFrameInfo(FrameObject picture)
    {
        FrameManager.Instance?.AddFrameInfo(picture, _transform.Position, mPositionFlash);
        mPositionFlash = false;
    }

    /// <summary>Puts the actor at a place. Its picture jumps there too, instead of gliding.</summary>
    public void InitController(Vector3 pos, Quaternion rotate)
    {
        _transform.Position = pos;
        _transform.Rotation = rotate;
        mPositionFlash = true;
    }

    /// <summary>Moves the actor as a record says: to a place at once, or towards it as far as nothing is in the way.</summary>
    public void ChangeController(ChangePosData? pos)
    {
        if (pos is null || pos.PosOption == (int)ChangePosOptionEnum.ChangePosOptionNone)
            return;
        var target = GetChangePos(pos);
        if (pos.Flash)
        {
            SetController(target, fix: false);
        }
        else
        {
            var toTarget = target - _transform.Position;
            if (IsGrounded() && Math.Abs(toTarget.Y) <= GameDefine.SKIN_WIDTH)
                toTarget.Y = GameDefine.GRAVITY * GameDefine.LOGIC_DELTA_TIME;
            _mover.Move(toTarget);
        }
        mPositionFlash = true;
    }

    /// <summary>Moves an actor that is carried along. Its depth stays.</summary>
    public void ChangeControllerForBind(ChangePosData posData)
    {
        posData.Position.Z = _transform.Position.Z;
        ChangeController(posData);
        mPositionFlash = true;
    }

    /// <summary>The place that a record describes. If it refers to an actor that doesn't exist, the current place.</summary>
    public Vector3 GetChangePos(ChangePosData change)
    {
        var raw = change.Position.ToVector3();
        var current = _transform.Position;
        switch ((ChangePosOptionEnum)change.PosOption)
        {
            case ChangePosOptionEnum.ChangePosOptionNone:
                return current;
            case ChangePosOptionEnum.ChangePosOptionSelf:
                return FromActor(_transform, raw);
            case ChangePosOptionEnum.ChangePosOptionStage:
                return raw with { X = GameLogic.IsLeftTeam(mActorProcess.GetTeam()) ? raw.X : -raw.X };
            case ChangePosOptionEnum.ChangePosOptionSkyline:
                return AtHeight(_transform);
            case ChangePosOptionEnum.ChangePosOptionReal:
                return raw;
            case ChangePosOptionEnum.ChangePosOptionOwner:
                return AtHeight(mActorProcess.GetOwnerTrans());
            case ChangePosOptionEnum.ChangePosOptionAitarget:
                return AtHeight(mActorProcess.GetAITargetTrans(change.RandomTarget));
            default:
                GameDebug.LogWarning(Tag, change.PosOption);
                return current;
        }

        Vector3 AtHeight(Transform? actor) =>
            actor is null ? current : FromActor(actor, raw) with { Y = raw.Y / ActionVectors.PerUnit + GameDefine.SKIN_WIDTH };
    }

    public Vector3 TransformSelfPoint(Vector3 pos) => _transform.ToWorld(pos);

    /// <summary>The point at the actor's place with another height in the world, in the actor's local space.</summary>
    public Vector3 InverseTransformSelfPoint(float y) => _transform.ToLocal(_transform.Position with { Y = y });

    public void RotateController(Vector2 move)
    {
        if (Math.Abs(move.X) >= LeastTurn)
            _transform.Rotation = move.X > 0 ? GameDefine.RIGHT : GameDefine.LEFT;
    }

    /// <summary>1 to the right, −1 to the left.</summary>
    public int GetFace()
    {
        var face = FaceOf(_transform.Rotation);
        if (face == 0)
            GameDebug.LogWarning(Tag, _transform.Rotation);
        return face;
    }

    /// <summary>
    /// The direction that an option turns the actor to, relative to the attacker or to itself. Zero when the option leaves it open.
    /// </summary>
    public Vector2 GetActionFaceDirection(ActionFaceOptionEnum option, Transform? attack)
    {
        if (attack is null)
        {
            GameDebug.LogWarning(Tag, "run here?");
            return Vector2.Zero;
        }
        if (option == ActionFaceOptionNone)
            return Vector2.Zero;
        var face = option switch
        {
            ActionFaceOptionFaceAttacker => Toward(attack),
            ActionFaceOptionIndentical => FaceOf(attack.Rotation),
            ActionFaceOptionLeft => -1,
            ActionFaceOptionRight => 1,
            ActionFaceOptionReverse => FaceOf(attack.Rotation) == 1 ? -1 : 1,
            ActionFaceOptionAitarget => Toward(mActorProcess.GetAITargetTrans(0)),
            _ => FaceOf(_transform.Rotation),
        };
        if (face == 0)
            GameDebug.LogWarning(Tag, "run here?");
        return new(face, 0);
    }

    private int Toward(Transform? other) =>
        MathF.Sign((other?.Position.X ?? _transform.Position.X) - _transform.Position.X) is not 0 and var side ? side : FaceOf(_transform.Rotation);

    /// <summary>Returns true once after each landing. While the actor flies or is frozen, the landing is kept for later.</summary>
    internal bool IsDropGround()
    {
        if (!_hasLanded || mLogicData!.flyin == FlyinTypeEnum.FlyinTypeNoDropEnd || mActorFreeze.IsFreezed())
            return false;
        _hasLanded = false;
        return true;
    }

    /// <summary>
    /// A point at an offset from an actor, in hundredths of a unit in its local space: x along its facing, z always into the picture.
    /// </summary>
    private static Vector3 FromActor(Transform actor, Vector3 offset)
    {
        var face = FaceOf(actor.Rotation);
        if (face == 0)
            GameDebug.LogWarning(Tag, actor.Rotation);
        return actor.ToWorld((face < 0 ? offset with { Z = -offset.Z } : offset) / ActionVectors.PerUnit);
    }

    private static int FaceOf(Quaternion rotation) => rotation.Near(GameDefine.RIGHT) ? 1 : rotation.Near(GameDefine.LEFT) ? -1 : 0;
}
