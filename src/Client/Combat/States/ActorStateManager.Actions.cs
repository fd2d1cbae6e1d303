using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Figures;
using Zvk.Schema;

namespace Zvk.Client.Combat.States;

// Starts actions: finds them, sends the command and sets everything up.
public sealed partial class ActorStateManager
{
    /// <summary>Seconds until an actor that was pushed down freezes, for hits whose data don't say it.</summary>
    private const float PushFreezeStart = 0.36f;

    /// <summary>
    /// Reactions, and their variants for actors that have no health left. The first reaction that the name of an action contains counts.
    /// </summary>
    private static readonly (string Alive, string Dead)[] _lastReactions =
    [
        (ActionNameDef.Push3, ActionNameDef.PushDead),
        (ActionNameDef.BehitUp, ActionNameDef.BehitUpDead),
        (ActionNameDef.BehitMiddle, ActionNameDef.BehitMiddleDead),
        (ActionNameDef.Defence, ActionNameDef.DefenceDead),
    ];

    /// <summary>An action of this actor by its short name, or of any actor by its full name.</summary>
    public ActionLogicData? GetActionLogicData(string actionName) =>
        _ownActions.GetValueOrDefault(actionName) ?? ActionLogicDataManager.GetLogicData(actionName);

    /// <summary>An action of a role that this one has added.</summary>
    public ActionLogicData? GetAddRoleLogicData(int characterID, string action) => ActionLogicDataManager.GetAddRoleLogicData(characterID, action);

    public bool HasAnimation(string animName) => _ownActions.ContainsKey(animName);

    /// <summary>Plays an animation. Null when the actor has none of that name.</summary>
    /// <param name="real">Whether <paramref name="animName"/> is the full name.</param>
    public AnimState? PlayAnimation(string animName, bool real)
    {
        if (animName == "" || (!real && !HasAnimation(animName)))
            return null;
        var state = _animations?.SyncAnimation(real ? animName : _ownActions[animName].name, 1);
        return state is null || state.IsNull() ? null : state;
    }

    /// <summary>Whether the animation has been played this many times. True when there is none.</summary>
    public bool IsAnimationFinish(float nortime) => _playing is null || nortime <= mNormalizedTime;

    /// <summary>
    /// Starts an action at once: it runs when this returns. False when the actor has none of that name.
    /// </summary>
    /// <param name="speed">What is added to the speed; x along <paramref name="dir"/>.</param>
    /// <param name="addroleID">The number of an added role; 0 for the actor itself.</param>
    /// <param name="bind">Whether the attacker <paramref name="bindID"/> carries the victim along, at this offset from itself.</param>
    /// <param name="attack">The name of the attacker's action.</param>
    /// <param name="victimData">What the hit does to its victim.</param>
    public bool SendActionCommand(
        string? action, Vector2 dir = default, Vector3 speed = default, int addroleID = 0, bool bind = false, float bindX = 0, float bindY = 0, int bindID = 0,
        string attack = "", VictimData? victimData = null)
    {
        if (string.IsNullOrEmpty(action))
            return false;
        if (mActorProcess.IsActorDead())
            action = LastReaction(action);
        var logic = GetActionLogicData(action);
        if (logic is null && action != ActionNameDef.Empty)
            return false;

        var command = CommandManager.Instance!.GetActorActionCommand();
        var param = command.mParam;
        (param.mUniqueID, param.mActionID, param.mAddRoleID) = addroleID == 0 ? (mUniqueID, mActorProcess.GetActionID(), 0) : (0, 0, addroleID);
        (param.mAction, param.mOtherAction) = (action, attack);
        param.mDirection = ActionLogicHelper.IsMoveAction(logic) ? GetMoveDirection() : dir;
        (param.mPosition, param.mBaseSpeed, param.mAddSpeed) = (_transform.Position, mCurSpeed, speed);
        (param.mBind, param.mBindPos, param.mBindID) = (bind && ActionLogicHelper.IsBindEnable(logic), new(bindX, bindY), bindID);
        (param.mFreezeStart, param.mFreezeDuration, param.mFreezeMotion) =
            victimData?.Freeze is { } freeze ? (freeze.Start, freeze.Duration, freeze.FreezeMotion) : (0, 0, false);
        (param.mRetainStart, param.mChangePos) = (victimData?.RetainStart ?? 0, victimData?.ChangePos);
        if (param is { mFreezeStart: 0, mFreezeDuration: 0 } && action.Contains(ActionNameDef.Push3, StringComparison.Ordinal))
            (param.mFreezeStart, param.mFreezeDuration) = (PushFreezeStart, mPushFreeze);

        if (addroleID == 0)
            CommandManager.Instance.PushCommand(command);
        else
            ExecuteActionCommand(param);
        return true;
    }

    public bool SendStandByActionCommand() => SendActionCommand(ActionNameDef.Stand);

    /// <param name="empty">Only change direction and speed of the current walk, instead of starting it again.</param>
    public bool SendWalkActionCommand(Vector2 dir, bool empty)
    {
        mDirectionChangeX = mDirectionChangeZ = false;
        return SendActionCommand(empty ? ActionNameDef.Empty : ActionNameDef.Walk, dir);
    }

    /// <summary>Starts an attack. The actor faces as the option says, or else in the direction <paramref name="dir"/>.</summary>
    public bool SendAttackCommand(string action, ActionFaceOptionEnum option, int dir)
    {
        if (action == ActionNameDef.Stand)
            return false;
        var face = GetActionFaceDirection(option, _transform);
        return SendActionCommand(action, face == Vector2.Zero ? new(dir, 0) : face);
    }

    public bool SendPoseCommand(string poseActionName) => SendActionCommand(poseActionName);

    public bool SendAttackCommand1(string actionName) => SendActionCommand(actionName);

    /// <summary>Runs an action that was sent. The command is free again before the new state begins.</summary>
    public void ExecuteActionCommand(ActionParam param)
    {
        var state = SetUp(param);
        param.mIsUsing = false;
        if (state is not null)
            ChangeState(state);
    }

    /// <summary>Sets the action up. Returns the name of the state that it leads to, or null when the state stays.</summary>
    private string? SetUp(ActionParam param)
    {
        mAttackHit = false;
        mActorInputCmd.ClearInputCmd();
        mMoveDir = Vector2.Zero;
        if (param.mAction == ActionNameDef.Empty)
        {
            mMoveDir = param.mDirection;
            mCurSpeed = param.mBaseSpeed + DirectedSpeed(param);
            return null;
        }

        EndPrevious(param);
        mLogicData = GetActionLogicData(param.mAction);
        if (mLogicData is not { } action)
        {
            GameDebug.LogWarning(Tag, param.mAction);
            return null;
        }
        if (action.realname.StartsWith(ActionNameDef.Stand, StringComparison.Ordinal))
            mPushFreeze = 0;
        ClearMarkObject(action.addAttackMark);
        if (param.mUniqueID != 0)
        {
            _playing = PlayAnimation(action.name, real: true);
            if (_playing is null)
                return null;
            mActionUniqueID = param.mActionID;
        }

        mMoveDir = param.mDirection;
        var face = GetActionFaceDirection((ActionFaceOptionEnum)action.startPos.FaceOption, _transform);
        RotateController(face == Vector2.Zero ? param.mDirection : face);
        ChangeController(action.startPos);
        foreach (var track in _tracks)
            track.InitLogic(this);
        mActorVisual.TryRenderOrder(mActorProcess.GetUniqueID() + (action.zvkRoleLayer == 0 ? ActorVisual.OrderStep : -ActorVisual.OrderStep));
        if (param.mBind)
            FightEvents.ActorBind.Broadcast(param.mBindID, param.mBindPos, mActorProcess);
        RememberAttack(param.mOtherAction);
        var (inherited, added) = (param.mBaseSpeed + DirectedSpeed(param), param.mAddSpeed);
        mCurSpeed = new(
            action.inheritSpeedX ? inherited.X : added.X, action.inheritSpeedY ? inherited.Y : added.Y, action.inheritSpeedZ ? inherited.Z : added.Z);
        mActorFreeze.NotifyFreeze(param.mFreezeStart, param.mFreezeDuration, param.mFreezeMotion);
        mActorFreeze.NotifyRetain(param.mRetainStart);
        return param.mUniqueID == 0 ? null : ActionLogicDataManager.GetActionStateName((int)action.actionType);
    }

    /// <summary>Ends the previous action, at the place where the new one was sent.</summary>
    private void EndPrevious(ActionParam param)
    {
        SetController(param.mPosition, fix: false);
        ChangeController(param.mChangePos);
        if (mLogicData is { } old)
        {
            RotateController(GetActionFaceDirection((ActionFaceOptionEnum)old.finishPos.FaceOption, _transform));
            ChangeController(old.finishPos);
            if (ActionLogicHelper.IsDropEndAction(old))
                mGroundSpeed = Vector3.Zero;
        }
        foreach (var track in _tracks)
            track.ClearLogic();
        _playing = null;
        mNormalizedTime = 0;
    }

    /// <summary>
    /// Remembers the attacker's action. A reaction that the actor has started itself, without an attacker, keeps the last one.
    /// </summary>
    private void RememberAttack(string attack)
    {
        var passive = ActionLogicHelper.IsPassiveAction(mLogicData);
        mPassiveChange = !passive || attack == "" || attack != mOtherAttackAction;
        if (!passive || attack != "")
            mOtherAttackAction = attack;
    }

    private void InitActions(ActorAnimation anim)
    {
        _animations = anim;
        anim.SetAnimEndCallback(OnAnimationFinish);
        var actor = anim.GetActor();
        foreach (var action in anim.GetLogicDataList())
        {
            if (!action.name.StartsWith(actor, StringComparison.Ordinal) || action.name.Length <= actor.Length)
                continue;
            _ownActions[action.name[(actor.Length + 1)..]] = action;
            if (ActionLogicHelper.IsMoveAction(action) && action.realname == ActionNameDef.Walk)
                mAutoSpeed = Math.Min(action.speed.X, action.speed.Z);
            if (ActionLogicHelper.IsAttackAction(action) && action.inputKey.Count > 0)
                InputActions.Add(action);
        }
    }

    private static Vector3 DirectedSpeed(ActionParam param) => param.mAddSpeed with { X = param.mAddSpeed.X * param.mDirection.X };

    private static string LastReaction(string action)
    {
        foreach (var (alive, dead) in _lastReactions)
        {
            if (action.Contains(alive, StringComparison.Ordinal))
                return dead;
        }
        return action;
    }
}
