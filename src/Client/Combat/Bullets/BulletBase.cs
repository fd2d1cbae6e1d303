using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Combat.States;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;

namespace Zvk.Client.Combat.Bullets;

/// <summary>
/// A role that an action adds to the fight, such as a projectile. It moves, hits and ends by itself, one action after the other, until the
/// one called "end". Its hits count as those of its owner, with the skill that added it.
/// </summary>
public sealed partial class BulletBase : Component
{
    private const string Tag = "GamePlay";

    /// <summary>The largest radius of the body, as a share of its height.</summary>
    private const float WidestBody = 0.45f;

    private readonly BulletCombatInjureLogic _combat = new();

    /// <summary>Hands <see cref="_positionChange"/> to <see cref="ActorStateManager.SendActionCommand"/>, which takes it in this form.</summary>
    private readonly VictimData _startData = new();
    private CapsuleMover _mover = null!;
    private BoxCollider _injured = null!;

    // What the bullet was fired with. It stays the same until the end.
    private int _id;
    private Transform? _firer;
    private ActorProcess? _owner;
    private string _fireAction = "";
    private int _skill;
    private int _roleCount;
    private AddRoleData? _role;

    // How the current action started, and the seconds that are left of it.
    private ChangePosData? _positionChange;
    private Vector2 _direction;
    private Vector3 _speed;
    private float _actionLeft;

    /// <summary>Seconds until the bullet ends, whatever it does; 0 when there is no such limit.</summary>
    private float _endTime;

    /// <summary>The edges of the stage stop it. Only roles of the type "bullet" fly on.</summary>
    private bool _staysOnStage;

    /// <summary>The last action is over, and the bullet waits for <see cref="_endTime"/>.</summary>
    private bool _hasFinished;

    public ActorStateManager mStateManager { get; } = new();

    public int GetUniqueID() => _id;

    public int GetOwnerID() => _owner?.GetUniqueID() ?? 0;

    public ActorProcess? GetOwnerProcess() => _owner;

    public AddRoleData? GetAddRole() => _role;

    /// <summary>The code by which its owner gives it orders.</summary>
    public int GetControlCode() => _role?.Code ?? 0;

    public string GetFireAction() => _fireAction;

    public int GetFireSkillID() => _skill;

    /// <summary>How many roles the same action has added.</summary>
    public int GetFireRoleCount() => _roleCount;

    /// <summary>Fires the bullet, or starts its next action.</summary>
    /// <param name="fireTrans">An actor, or the bullet that sent this one.</param>
    /// <param name="restart">The bullet is flying already: only its action changes.</param>
    public void StartBullet(
        int id, Transform? fireTrans, ActorProcess? process, ActionLogicData? logicData, string action, int skillID, int totalRoleCount, AddRoleData? addrole,
        float actorScale, bool restart)
    {
        if (logicData is null || fireTrans is null || process is null || addrole is null)
        {
            GameDebug.LogWarning(Tag, "run here?");
            DisableBullet();
            return;
        }
        (_id, _firer, _owner, _role) = (id, fireTrans, process, addrole);
        (_fireAction, _skill, _roleCount, _actionLeft) = (action, skillID, totalRoleCount, logicData.totalDuration);
        if (!restart)
            Transform.LocalScale = new((addrole.Scale == 0 ? 1 : addrole.Scale) * actorScale);
        FitBody(logicData.hitBox, restart);
        FitInjured(logicData.behitBox);
        mStateManager.SetActorProcess(process);
        _hasFinished = false;
        if (!restart)
            Prepare(addrole, logicData);
        ShowAction(logicData, restart);
        StartAction(logicData);
        if (_actionLeft != 0)
            return;
        GameDebug.LogWarning(Tag, "mLifeTime == 0");
        DisableBullet();
    }

    /// <summary>Starts another action; "end" ends the bullet. Returns false when there is no action to start.</summary>
    public bool ReStartBullet(string? action, Vector2 dir, Vector3 speed, ChangePosData? change)
    {
        if (string.IsNullOrEmpty(action))
            return false;
        if (action == ActionNameDef.End || _role is null)
        {
            DisableBullet();
            return true;
        }
        (_positionChange, _speed) = (change, speed);
        _direction = change is null ? dir : mStateManager.GetActionFaceDirection((ActionFaceOptionEnum)change.FaceOption, _firer);
        var logicData = mStateManager.GetAddRoleLogicData(_role.CharacterID, action);
        StartBullet(_id, _firer, _owner, logicData, _fireAction, _skill, _roleCount, _role, Transform.LocalScale.X, restart: true);
        return true;
    }

    /// <summary>Called for an order that also changes the skill. There is nothing to do: the new action brings all that it needs.</summary>
    public void ChangeBullet() { }

    /// <summary>Returns the bullet to the pool. Its effects go on where they are.</summary>
    public void DisableBullet()
    {
        if (!Owner.Active)
            return;
        Clear();
        (_id, _role, _firer, _owner) = (0, null, null, null);
        BulletPoolManager.Instance?.ReturnBullet(Owner);
    }

    /// <summary>Called in each fixed step. The bullet ends when the actor or bullet that fired it is destroyed.</summary>
    public void ManualUpdate(float delta)
    {
        if (_firer is null or { IsDestroyed: true } || mStateManager.mLogicData is not { } action)
        {
            DisableBullet();
            return;
        }
        UpdateAnimation(delta);
        _actionLeft -= delta;
        mStateManager.mNormalizedTime = Math.Clamp(1 - _actionLeft / action.totalDuration, 0, 1);
        mStateManager.TickAllLogic(action.totalDuration - _actionLeft, delta);
        if (_role is not null)
            UpdateNextAction(action, delta);
    }

    /// <summary>Called in each fixed step, after all actors and bullets have moved.</summary>
    public void ManualLateUpdate(float delta)
    {
        if (mStateManager.mLogicData is { } action)
            mStateManager.LateTickAllLogic(action.totalDuration - _actionLeft, delta);
        if (_staysOnStage)
            Transform.Position = BulletPoolManager.Instance!.FixBulletPos(Transform.Position);
    }

    protected override void OnCreated()
    {
        _mover = Get<CapsuleMover>()!;
        _combat.InitBulletCombat(this);
        var injured = Owner.Child(GameLogic.g_InjuredNameObject)!;
        _injured = injured.Get<BoxCollider>()!;
        injured.Add<CombatInjureComponent>(box => box.mCombatInjureHandler = _combat.ProcessCombatInjure);
        CreatePicture();
        mStateManager.Init(Transform, _visual, null);
    }

    /// <summary>
    /// Starts what follows the current action, if it is time: the end of the bullet, a landing, a fall, or the next action.
    /// </summary>
    private void UpdateNextAction(ActionLogicData action, float delta)
    {
        if (_endTime > 0 && (_endTime = Math.Max(0, _endTime - delta)) == 0)
        {
            StartNext(_role!.EndTimeAction);
            return;
        }
        if (_hasFinished || (mStateManager.IsDropGround() && StartNext(action.dropEndAction)) || _actionLeft > 0)
            return;
        if ((!mStateManager.IsGrounded() && StartNext(action.dropAction)) || StartNext(action.nextAction))
            return;
        _hasFinished = true;
        if (_endTime > 0)
            return;
        GameDebug.LogWarning(Tag, "一般是因为addrole没有指定nextAction为end");
        DisableBullet();
    }

    private bool StartNext(string action) => ReStartBullet(action, Vector2.Zero, Vector3.Zero, null);

    /// <summary>Sets up what stays the same for all actions of the bullet.</summary>
    private void Prepare(AddRoleData role, ActionLogicData action)
    {
        Clear();
        _endTime = role.EndTime;
        _staysOnStage = GameLogic.GetRoleTypeEnum(role.CharacterID) != RoleTypeEnum.RoleTypeBullet;
        Owner.Layer = LayerFor(action.flyin);
        GameLogic.SetBulletInjuredLayer(_injured.Owner, role.CharacterID);
        _positionChange = null;
        _direction = mStateManager.GetActionFaceDirection((ActionFaceOptionEnum)role.FaceOption, _firer);
        _speed = role.Speed.ToVector3() / ActionVectors.PerUnit;
        PreparePicture(role);
    }

    private void StartAction(ActionLogicData action)
    {
        mStateManager.mNormalizedTime = 0;
        _startData.ChangePos = _positionChange;
        mStateManager.SendActionCommand(action.name, _direction, _speed, _id, victimData: _startData);
        mStateManager.CloseAttackBox();
        mStateManager.CreateAttackBox();
    }

    private void Clear()
    {
        ClearPicture();
        mStateManager.ForgetAction();
        mStateManager.ClearAllState();
        mStateManager.CloseAttackBox();
        ReleaseEffects();
        _mover.Move(Vector3.Zero);
    }

    /// <summary>Gives the body the size of the action's hit box. Without such a box a flying bullet keeps its size.</summary>
    private void FitBody(LogicBoxProto box, bool restart)
    {
        var size = LogicBoxHelper.HaveBox(box) ? (box.B.ToVector2() - box.A.ToVector2()) / ActionVectors.PerUnit : restart ? Vector2.Zero : Vector2.One;
        if (size == Vector2.Zero)
            return;
        _mover.Height = size.Y;
        _mover.Radius = Math.Min(WidestBody * size.Y, size.X / 2);
        _mover.Centre = new(0, size.Y / 2, 0);
    }

    private void FitInjured(LogicBoxProto box)
    {
        _injured.Enabled = LogicBoxHelper.HaveBox(box);
        if (!_injured.Enabled)
            return;
        var (a, b) = (box.A.ToVector2(), box.B.ToVector2());
        LogicBoxHelper.Fit(_injured, (b - a) / ActionVectors.PerUnit, (a + b) / 2 / ActionVectors.PerUnit, box.C.ToVector2(), GameDefine.INJURED_SCALE_Z);
    }

    /// <summary>The layer of the body, which decides what stops it. Roles of the type "bullet" fly through walls.</summary>
    private int LayerFor(FlyinTypeEnum flight) => (flight, _staysOnStage) switch
    {
        (FlyinTypeEnum.FlyinTypeNone, true) => _firer!.Owner.Layer,
        (_, true) => Layers.Find(GameLogic.g_LayerColliderToWall),
        (FlyinTypeEnum.FlyinTypeNoDropEnd, false) => Layers.Find(GameLogic.g_LayerColliderNothing),
        _ => Layers.Find(GameLogic.g_LayerColliderToPlane),
    };
}
