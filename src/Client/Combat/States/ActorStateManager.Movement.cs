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

    /// <summary>Whoever is so near to the floor stands on it.</summary>
    private const float FloorTolerance = 0.002f;

    /// <summary>A direction that leads less to the side than this turns nobody.</summary>
    private const float LeastTurn = 0.1f;

    private CollisionFlags _collision = CollisionFlags.Below;

    /// <summary>Nobody has answered the last landing yet.</summary>
    private bool _landed;

    /// <summary>In units a second, along the axes of the world.</summary>
    public Vector3 mCurSpeed;
    public Vector3 mCurAcceleration;

    /// <summary>How fast the actor was when it last came down.</summary>
    public Vector3 mGroundSpeed { get; private set; }

    /// <summary>The last move pressed on the floor.</summary>
    public bool IsGrounded() => _mover.IsGrounded;

    public bool IsTouchingGround(CollisionFlags flag) => (flag & CollisionFlags.Below) != 0;

    /// <summary>Falls: gravity pulls, and there is little else to hold on to.</summary>
    public bool IsAirMove() => !IsGrounded() && mLogicData!.flyin == FlyinTypeEnum.FlyinTypeNone;

    public void MoveController(Vector3 move, float delta, FlyinTypeEnum fly)
    {
        var flies = fly == FlyinTypeEnum.FlyinTypeNoDropEnd;
        // Only who presses on the floor stands on it.
        if (move.Y == 0 && !flies && Math.Abs(_place.Position.Y - Floor) <= FloorTolerance)
            move.Y = GameDefine.GRAVITY * delta;
        var before = _collision;
        _collision = _mover.Move(move);
        if (!IsTouchingGround(before) && IsGrounded())
            (_landed, mGroundSpeed) = (true, mCurSpeed);
        if (IsGrounded())
            mCurSpeed.Y = 0;
        if (!flies)
            SetController(_place.Position, fix: true);
    }

    /// <param name="fix">Never below the floor.</param>
    public void SetController(Vector3 pos, bool fix)
    {
        if (fix && pos.Y <= Floor)
            (pos.Y, mCurSpeed.Y) = (Floor, 0);
        _place.Position = pos;
    }

    /// <summary>Tells the picture where the step has led.</summary>
    internal void CollectFrameInfo(FrameObject picture)
    {
        FrameManager.Instance?.AddFrameInfo(picture, _place.Position, mPositionFlash);
        mPositionFlash = false;
    }

    /// <summary>Puts the actor there at once, however far it is.</summary>
    public void InitController(Vector3 pos, Quaternion rotate)
    {
        _place.Position = pos;
        _place.Rotation = rotate;
        mPositionFlash = true;
    }

    /// <summary>As an action's record wants it: there at once, or as far as the way is free.</summary>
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
            var way = target - _place.Position;
            if (IsGrounded() && Math.Abs(way.Y) <= GameDefine.SKIN_WIDTH)
                way.Y = GameDefine.GRAVITY * GameDefine.LOGIC_DELTA_TIME;
            _mover.Move(way);
        }
        mPositionFlash = true;
    }

    /// <summary>For somebody who is carried along: the depth stays.</summary>
    public void ChangeControllerForBind(ChangePosData posData)
    {
        posData.Position.Z = _place.Position.Z;
        ChangeController(posData);
        mPositionFlash = true;
    }

    /// <summary>Where a record leads from here. Somebody who isn't there leads nowhere.</summary>
    public Vector3 GetChangePos(ChangePosData change)
    {
        var raw = change.Position.ToVector3();
        var own = _place.Position;
        switch ((ChangePosOptionEnum)change.PosOption)
        {
            case ChangePosOptionEnum.ChangePosOptionNone:
                return own;
            case ChangePosOptionEnum.ChangePosOptionSelf:
                return FromFigure(_place, raw);
            case ChangePosOptionEnum.ChangePosOptionStage:
                return raw with { X = GameLogic.IsLeftTeam(mActorProcess.GetTeam()) ? raw.X : -raw.X };
            case ChangePosOptionEnum.ChangePosOptionSkyline:
                return AtHeight(_place);
            case ChangePosOptionEnum.ChangePosOptionReal:
                return raw;
            case ChangePosOptionEnum.ChangePosOptionOwner:
                return AtHeight(mActorProcess.GetOwnerTrans());
            case ChangePosOptionEnum.ChangePosOptionAitarget:
                return AtHeight(mActorProcess.GetAITargetTrans(change.RandomTarget));
            default:
                GameDebug.LogWarning(Tag, change.PosOption);
                return own;
        }

        Vector3 AtHeight(Transform? figure) =>
            figure is null ? own : FromFigure(figure, raw) with { Y = raw.Y / ActionVectors.PerUnit + GameDefine.SKIN_WIDTH };
    }

    public Vector3 TransformSelfPoint(Vector3 pos) => _place.ToWorld(pos);

    /// <summary>A height of the world in the actor's own space.</summary>
    public Vector3 InverseTransformSelfPoint(float y) => _place.ToLocal(_place.Position with { Y = y });

    public void RotateController(Vector2 move)
    {
        if (Math.Abs(move.X) >= LeastTurn)
            _place.Rotation = move.X > 0 ? GameDefine.RIGHT : GameDefine.LEFT;
    }

    /// <summary>1 to the right, −1 to the left.</summary>
    public int GetFace()
    {
        var face = FaceOf(_place.Rotation);
        if (face == 0)
            GameDebug.LogWarning(Tag, _place.Rotation);
        return face;
    }

    /// <summary>Which way an option turns the actor, seen from the attacker, or from itself. Zero leaves it to others.</summary>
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
            _ => FaceOf(_place.Rotation),
        };
        if (face == 0)
            GameDebug.LogWarning(Tag, "run here?");
        return new(face, 0);
    }

    private int Toward(Transform? other) =>
        MathF.Sign((other?.Position.X ?? _place.Position.X) - _place.Position.X) is not 0 and var side ? side : FaceOf(_place.Rotation);

    /// <summary>Answers a landing, unless the actor flies on or is frozen: then it waits.</summary>
    internal bool IsDropGround()
    {
        if (!_landed || mLogicData!.flyin == FlyinTypeEnum.FlyinTypeNoDropEnd || mActorFreeze.IsFreezed())
            return false;
        _landed = false;
        return true;
    }

    /// <summary>So far from somebody, in hundredths of their size: x along their facing, z always into the picture.</summary>
    private static Vector3 FromFigure(Transform figure, Vector3 offset)
    {
        var face = FaceOf(figure.Rotation);
        if (face == 0)
            GameDebug.LogWarning(Tag, figure.Rotation);
        return figure.ToWorld((face < 0 ? offset with { Z = -offset.Z } : offset) / ActionVectors.PerUnit);
    }

    private static int FaceOf(Quaternion rotation) => rotation.Near(GameDefine.RIGHT) ? 1 : rotation.Near(GameDefine.LEFT) ? -1 : 0;
}
