using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Figures;
using Zvk.Schema;

namespace Zvk.Client.Combat.States;

// How an action begins: whether it may, and all that is set up for it.
public sealed partial class ActorStateManager
{
    /// <summary>When somebody who was pushed down stops moving, for pushes that don't say it.</summary>
    private const float PushFreezeStart = 0.36f;

    /// <summary>How those react who are dead already. The first that a name contains counts.</summary>
    private static readonly (string Alive, string Dead)[] _lastReactions =
    [
        (ActionNameDef.Push3, ActionNameDef.PushDead),
        (ActionNameDef.BehitUp, ActionNameDef.BehitUpDead),
        (ActionNameDef.BehitMiddle, ActionNameDef.BehitMiddleDead),
        (ActionNameDef.Defence, ActionNameDef.DefenceDead),
    ];

    /// <summary>An action of the actor by its short name, or anybody's by the full one.</summary>
    public ActionLogicData? GetActionLogicData(string actionName) =>
        _ownActions.GetValueOrDefault(actionName) ?? ActionLogicDataManager.GetLogicData(actionName);

    /// <summary>An action of a role that this one has added.</summary>
    public ActionLogicData? GetAddRoleLogicData(int characterID, string action) => ActionLogicDataManager.GetAddRoleLogicData(characterID, action);

    public bool HasAnimation(string animName) => _ownActions.ContainsKey(animName);

    /// <summary>Null for an actor without that animation.</summary>
    /// <param name="real">It is the full name.</param>
    public AnimState? PlayAnimation(string animName, bool real)
    {
        if (animName == "" || (!real && !HasAnimation(animName)))
            return null;
        var state = _animations?.SyncAnimation(real ? animName : _ownActions[animName].name, 1);
        return state is null || state.IsNull() ? null : state;
    }

    /// <summary>The animation has been played so often, or there is none.</summary>
    public bool IsAnimationFinish(float nortime) => _playing is null || nortime <= mNormalizedTime;

    /// <summary>
    /// Starts an action at once: it runs when this returns. False when the actor has none of that name.
    /// </summary>
    /// <param name="speed">What is added to the speed; x along <paramref name="dir"/>.</param>
    /// <param name="addroleID">For a role that was added, its number.</param>
    /// <param name="bind">The attacker <paramref name="bindID"/> carries the victim along, so far from itself.</param>
    /// <param name="attack">What the attacker did.</param>
    /// <param name="victimData">What the blow does to its victim.</param>
    public bool SendActionCommand(
        string? action, Vector2 dir = default, Vector3 speed = default, int addroleID = 0, bool bind = false, float bindX = 0, float bingY = 0, int bindID = 0,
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
        (param.mPosition, param.mBaseSpeed, param.mAddSpeed) = (_place.Position, mCurSpeed, speed);
        (param.mBind, param.mBindPos, param.mBindID) = (bind && ActionLogicHelper.IsBindEnable(logic), new(bindX, bingY), bindID);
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

    /// <param name="empty">Turn and speed up the walk that runs, instead of beginning anew.</param>
    public bool SendWalkActionCommand(Vector2 dir, bool empty)
    {
        mDirectionChangeX = mDirectionChangeZ = false;
        return SendActionCommand(empty ? ActionNameDef.Empty : ActionNameDef.Walk, dir);
    }

    /// <summary>Where no option says how to face, the direction does.</summary>
    public bool SendAttackCommand(string action, ActionFaceOptionEnum option, int dir)
    {
        if (action == ActionNameDef.Stand)
            return false;
        var face = GetActionFaceDirection(option, _place);
        return SendActionCommand(action, face == Vector2.Zero ? new(dir, 0) : face);
    }

    public bool SendPoseCommand(string poseActionName) => SendActionCommand(poseActionName);

    public bool SendAttackCommand1(string actionName) => SendActionCommand(actionName);

    /// <summary>Runs an action that was sent. The command is free again before the new state begins.</summary>
    public void ExecuteActionCommand(ActionParam param)
    {
        var state = Begin(param);
        param.mIsUsing = false;
        if (state is not null)
            ChangeState(state);
    }

    /// <summary>Gives the state that follows, if one does.</summary>
    private string? Begin(ActionParam param)
    {
        mAttackHit = false;
        mActorInputCmd.ClearInputCmd();
        mMoveDir = Vector2.Zero;
        if (param.mAction == ActionNameDef.Empty)
        {
            mMoveDir = param.mDirection;
            mCurSpeed = param.mBaseSpeed + Along(param);
            return null;
        }

        Finish(param);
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
        var face = GetActionFaceDirection((ActionFaceOptionEnum)action.startPos.FaceOption, _place);
        RotateController(face == Vector2.Zero ? param.mDirection : face);
        ChangeController(action.startPos);
        foreach (var track in _tracks)
            track.InitLogic(this);
        mActorVisual.TryRenderOrder(mActorProcess.GetUniqueID() + (action.zvkRoleLayer == 0 ? ActorVisual.OrderStep : -ActorVisual.OrderStep));
        if (param.mBind)
            FightEvents.ActorBind.Broadcast(param.mBindID, param.mBindPos, mActorProcess);
        Remember(param.mOtherAction);
        var (inherited, added) = (param.mBaseSpeed + Along(param), param.mAddSpeed);
        mCurSpeed = new(
            action.inheritSpeedX ? inherited.X : added.X, action.inheritSpeedY ? inherited.Y : added.Y, action.inheritSpeedZ ? inherited.Z : added.Z);
        mActorFreeze.NotifyFreeze(param.mFreezeStart, param.mFreezeDuration, param.mFreezeMotion);
        mActorFreeze.NotifyRetain(param.mRetainStart);
        return param.mUniqueID == 0 ? null : ActionLogicDataManager.GetActionStateName((int)action.actionType);
    }

    /// <summary>Ends the action before, where the new one was sent.</summary>
    private void Finish(ActionParam param)
    {
        SetController(param.mPosition, fix: false);
        ChangeController(param.mChangePos);
        if (mLogicData is { } old)
        {
            RotateController(GetActionFaceDirection((ActionFaceOptionEnum)old.finishPos.FaceOption, _place));
            ChangeController(old.finishPos);
            if (ActionLogicHelper.IsDropEndAction(old))
                mGroundSpeed = Vector3.Zero;
        }
        foreach (var track in _tracks)
            track.ClearLogic();
        _playing = null;
        mNormalizedTime = 0;
    }

    /// <summary>A reaction without an attacker, one that the actor gave itself, changes nothing.</summary>
    private void Remember(string attack)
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

    private static Vector3 Along(ActionParam param) => param.mAddSpeed with { X = param.mAddSpeed.X * param.mDirection.X };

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
