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
/// Something that an actor sends out: it moves, hits and ends by itself, one action after the other, until one is called "end". It
/// acts for its owner, with the skill that sent it.
/// </summary>
public sealed partial class BulletBase : Component
{
    private const string Tag = "GamePlay";

    /// <summary>How wide a body may be for its height.</summary>
    private const float WidestBody = 0.45f;

    private readonly BulletCombatInjureLogic _combat = new();

    /// <summary>How its action begins, in the words of a blow.</summary>
    private readonly VictimData _begin = new();
    private CapsuleMover _mover = null!;
    private BoxCollider _injured = null!;

    // What it was fired with. All but the firer stays as it is until its end.
    private int _id;
    private Transform? _firer;
    private ActorProcess? _owner;
    private string _fireAction = "";
    private int _skill;
    private int _roles;
    private AddRoleData? _role;

    // How its action began, and the seconds that are left of it.
    private ChangePosData? _change;
    private Vector2 _direction;
    private Vector3 _speed;
    private float _left;

    /// <summary>Seconds until it ends whatever it does; 0 for no such end.</summary>
    private float _endTime;

    /// <summary>The edges of the stage hold it. Only real bullets fly on.</summary>
    private bool _staysOnStage;

    /// <summary>Its last action is over, and it waits for <see cref="_endTime"/>.</summary>
    private bool _through;

    public ActorStateManager mStateManager { get; } = new();

    public int GetUniqueID() => _id;

    public int GetOwnerID() => _owner?.GetUniqueID() ?? 0;

    public ActorProcess? GetOwnerProcess() => _owner;

    public AddRoleData? GetAddRole() => _role;

    /// <summary>The code by which its owner gives it orders.</summary>
    public int GetControlCode() => _role?.Code ?? 0;

    public string GetFireAction() => _fireAction;

    public int GetFireSkillID() => _skill;

    /// <summary>How many roles were sent out with it.</summary>
    public int GetFireRoleCount() => _roles;

    /// <summary>Begins an action.</summary>
    /// <param name="fireTrans">An actor, or the bullet that sent this one.</param>
    /// <param name="restart">It flies already: only its action changes.</param>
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
        (_fireAction, _skill, _roles, _left) = (action, skillID, totalRoleCount, logicData.totalDuration);
        if (!restart)
            Transform.LocalScale = new((addrole.Scale == 0 ? 1 : addrole.Scale) * actorScale);
        FitBody(logicData.hitBox, restart);
        FitInjured(logicData.behitBox);
        mStateManager.SetActorProcess(process);
        _through = false;
        if (!restart)
            Prepare(addrole, logicData);
        ShowAction(logicData, restart);
        Act(logicData);
        if (_left != 0)
            return;
        GameDebug.LogWarning(Tag, "mLifeTime == 0");
        DisableBullet();
    }

    /// <summary>Goes on with another action; "end" ends it. False for none.</summary>
    public bool ReStartBullet(string? action, Vector2 dir, Vector3 speed, ChangePosData? change)
    {
        if (string.IsNullOrEmpty(action))
            return false;
        if (action == ActionNameDef.End || _role is null)
        {
            DisableBullet();
            return true;
        }
        (_change, _speed) = (change, speed);
        _direction = change is null ? dir : mStateManager.GetActionFaceDirection((ActionFaceOptionEnum)change.FaceOption, _firer);
        StartBullet(
            _id, _firer, _owner, mStateManager.GetAddRoleLogicData(_role.CharacterID, action), _fireAction, _skill, _roles, _role, Transform.LocalScale.X, restart: true);
        return true;
    }

    /// <summary>An order that changes its skill, too. All that it needs comes with the action.</summary>
    public void ChangeBullet() { }

    /// <summary>Back to the pool. Its effects play on where they are.</summary>
    public void DisableBullet()
    {
        if (!Owner.Active)
            return;
        Clear();
        (_id, _role, _firer, _owner) = (0, null, null, null);
        BulletPoolManager.Instance?.ReturnBullet(Owner);
    }

    /// <summary>Called in each fixed step. The bullet ends when its owner has gone.</summary>
    public void ManualUpdate(float delta)
    {
        if (_firer is null or { IsDestroyed: true } || mStateManager.mLogicData is not { } action)
        {
            DisableBullet();
            return;
        }
        PlayOn(delta);
        _left -= delta;
        mStateManager.mNormalizedTime = Math.Clamp(1 - _left / action.totalDuration, 0, 1);
        mStateManager.TickAllLogic(action.totalDuration - _left, delta);
        if (_role is not null)
            GoOn(action, delta);
    }

    /// <summary>Called in each fixed step, after all actors and bullets have moved.</summary>
    public void ManualLateUpdate(float delta)
    {
        if (mStateManager.mLogicData is { } action)
            mStateManager.LateTickAllLogic(action.totalDuration - _left, delta);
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

    /// <summary>What follows: the end of its time, a landing, a fall, or the next action.</summary>
    private void GoOn(ActionLogicData action, float delta)
    {
        if (_endTime > 0 && (_endTime = Math.Max(0, _endTime - delta)) == 0)
        {
            Follow(_role!.EndTimeAction);
            return;
        }
        if (_through || (mStateManager.IsDropGround() && Follow(action.dropEndAction)) || _left > 0)
            return;
        if ((!mStateManager.IsGrounded() && Follow(action.dropAction)) || Follow(action.nextAction))
            return;
        _through = true;
        if (_endTime > 0)
            return;
        GameDebug.LogWarning(Tag, "一般是因为addrole没有指定nextAction为end");
        DisableBullet();
    }

    private bool Follow(string action) => ReStartBullet(action, Vector2.Zero, Vector3.Zero, null);

    /// <summary>Everything that its first action decides for all others.</summary>
    private void Prepare(AddRoleData role, ActionLogicData action)
    {
        Clear();
        _endTime = role.EndTime;
        _staysOnStage = GameLogic.GetRoleTypeEnum(role.CharacterID) != RoleTypeEnum.RoleTypeBullet;
        Owner.Layer = LayerFor(action.flyin);
        GameLogic.SetBulletInjuredLayer(_injured.Owner, role.CharacterID);
        _change = null;
        _direction = mStateManager.GetActionFaceDirection((ActionFaceOptionEnum)role.FaceOption, _firer);
        _speed = role.Speed.ToVector3() / ActionVectors.PerUnit;
        PreparePicture(role);
    }

    private void Act(ActionLogicData action)
    {
        mStateManager.mNormalizedTime = 0;
        _begin.ChangePos = _change;
        mStateManager.SendActionCommand(action.name, _direction, _speed, _id, victimData: _begin);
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

    /// <summary>An action without a box keeps the body of the one before.</summary>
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

    /// <summary>What stops it. Bullets fly through walls.</summary>
    private int LayerFor(FlyinTypeEnum flight) => (flight, _staysOnStage) switch
    {
        (FlyinTypeEnum.FlyinTypeNone, true) => _firer!.Owner.Layer,
        (_, true) => Layers.Find(GameLogic.g_LayerColliderToWall),
        (FlyinTypeEnum.FlyinTypeNoDropEnd, false) => Layers.Find(GameLogic.g_LayerColliderNothing),
        _ => Layers.Find(GameLogic.g_LayerColliderToPlane),
    };
}
