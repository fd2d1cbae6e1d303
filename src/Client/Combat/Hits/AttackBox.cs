using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;

namespace Zvk.Client.Combat.Hits;

/// <summary>
/// The box in which an action hits. It moves with the attacker, but doesn't turn with it. In each of its time windows it hits everything
/// that it touches once.
/// </summary>
public sealed class AttackBox : Component
{
    private const string Tag = "GamePlay";
    private const int LastWindow = 999;
    private const int OnlyWindow = 1000;

    private readonly List<AttackCommand> _windows = [];
    private BoxCollider _collider = null!;
    private ActionHitData? _hit;
    private ActorProcess? _attacker;
    private BulletBase? _bullet;
    private Transform? _owner;
    private Vector3 _offset;
    private float _time;

    /// <summary>Seconds until its last window ends.</summary>
    private float _left;
    private bool _isFirstStep = true;
    private bool _open;

    /// <summary>Opens the box where it stands.</summary>
    /// <param name="id">The id of the actor, or of the bullet that it fired.</param>
    /// <param name="fireTrans">The attacker: the actor or the bullet.</param>
    /// <param name="process">The actor, or the owner of the bullet.</param>
    /// <param name="action">The name of the actor's action. Bullets keep the action and the skill that they were fired with.</param>
    public void InitAttackBox(
        int id, Transform? fireTrans, ActorProcess process, BulletBase? bullet, ActionLogicData? logicData, string action, int skillID, int totalRoleCount,
        ActionHitData hitData, float actorScale)
    {
        _open = true;
        if (logicData is null || fireTrans is null)
        {
            GameDebug.LogWarning(Tag, "run here?");
            return;
        }
        (_owner, _attacker, _bullet, _hit) = (fireTrans, process, bullet, hitData);
        (_time, _left, _isFirstStep) = (0, LogicBoxHelper.GetLastEndTick(hitData.HitBox), true);
        _offset = Transform.Position - fireTrans.Position;
        Transform.LocalScale = new(actorScale);
        var (a, b) = (hitData.HitBox.A.ToVector2(), hitData.HitBox.B.ToVector2());
        LogicBoxHelper.Fit(_collider, a == default && b == default ? Vector2.One : (b - a) / ActionVectors.PerUnit, Vector2.Zero, hitData.HitBox.C.ToVector2(), GameDefine.BULLET_SCALE_Z);

        var count = LogicBoxHelper.GetTickRangeCount(hitData.HitBox);
        for (var i = 0; i < count; i++)
        {
            if (i == _windows.Count)
                _windows.Add(new());
            _windows[i].InitCommand(id, logicData, totalRoleCount, count, skillID, action, bullet?.GetAddRole()?.CharacterID ?? 0, this);
            _windows[i].ComboIndex = count == 1 ? OnlyWindow : i == count - 1 ? LastWindow : i;
        }
        if (logicData.totalDuration == 0)
            GameDebug.LogWarning(Tag, "mLifeTime == 0");
    }

    /// <summary>Called in each fixed step. The time windows wait while the attacker is frozen, except for those of bullets.</summary>
    public void ManualUpdate(float delta)
    {
        if (!_open || _owner is null)
            return;
        if (_owner.IsDestroyed)
        {
            DisableAttackBox();
            return;
        }
        if (_isFirstStep)
            (delta, _isFirstStep) = (0, false);
        if (_bullet is not null || !_attacker!.m_stateManager.mActorFreeze.IsFreezed())
        {
            _time += delta;
            _left = Math.Max(0, _left - delta);
        }
        Transform.Position = _owner.Position + _offset;
    }

    /// <summary>The box touches an object. Whether that is a hit is up to the object's <see cref="CombatInjureComponent"/>.</summary>
    public void OnJudgeAttackHandler(SceneObject obj)
    {
        var window = LogicBoxHelper.IsValid(_hit?.HitBox, _time);
        if (window < 0 || _windows[window].InJudgeList(obj.InstanceId))
            return;
        _windows[window].AddJudgeList(obj.InstanceId);
        obj.Get<CombatInjureComponent>()?.NotifyCombatInjure(_windows[window]);
    }

    /// <summary>Returns the box to the pool.</summary>
    public void DisableAttackBox()
    {
        if (!_open)
        {
            GameDebug.LogWarning(Tag, "run here");
            return;
        }
        (_left, _open) = (0, false);
        (_hit, _attacker, _bullet, _owner) = (null, null, null, null);
        AttackBoxManager.Instance?.ReturnAttackBox(Owner);
    }

    /// <summary>
    /// Whether the attacker may hit the actor with this id: the attacker must be alive, and the actor must have the mark that the action
    /// asks for, if any.
    /// </summary>
    public bool EnableHit(int id) => _attacker is { } attacker && attacker.m_stateManager.IsMarkObject(id) && !attacker.IsActorDead();

    /// <summary>Applies a hit to the attacker: its sound and effects, a freeze, and the action that follows.</summary>
    public void ProcessHit(
        ActionLogicData logicData, FreezeData freeze, Transform hitTrans, int injuredID, bool enablebinding, bool showEffect, Vector3 hitPoint,
        List<EffectObjectData> buffEffect)
    {
        if (!_open || _attacker is null)
            return;
        var bullet = _bullet;
        var manager = bullet?.mStateManager ?? _attacker.m_stateManager;
        if (showEffect)
            manager.PlayHitSoundAndEffect(logicData, hitTrans, hitPoint, injuredID, buffEffect);
        if (bullet is null)
            manager.NotifyHitInjured(logicData, freeze, hitTrans, enablebinding);
        else
            bullet.ReStartBullet(logicData.hitAction, Vector2.Zero, Vector3.Zero, null);
    }

    /// <summary>Counts the hit for the combo, if the player's own actor has landed it.</summary>
    public void AddHit()
    {
        if (_attacker?.GetActorType() == ACTOR_TYPE.AT_MainPlayer)
            HitEvents.Combo.Broadcast(1);
    }

    /// <summary>The heights of the lowest and the highest point of the box, in the world.</summary>
    public Vector2 GetHitBoxYMinAndMax()
    {
        var (middle, half) = (_collider.Centre.Y, _collider.Size.Y / 2);
        var bottom = _collider.Transform.ToWorld(new(0, middle - half, 0)).Y;
        var top = _collider.Transform.ToWorld(new(0, middle + half, 0)).Y;
        if (bottom < top)
            return new(bottom, top);
        GameDebug.LogWarning(Tag, $"碰撞盒错误 {Name} {new Vector2(bottom, top)}");
        return new(bottom, bottom);
    }

    public Transform? GetAttackTrans() => _owner;

    public ActorProcess? GetActorProcess() => _attacker;

    public ActionHitData? GetActionHitData() => _hit;

    /// <summary>Whether a time window is still to end. Windows without an end don't count.</summary>
    public bool IsAttackEnable() => _left != 0;

    protected override void OnCreated()
    {
        var hitArea = Owner.Child("ObjectAttack")!;
        _collider = hitArea.Get<BoxCollider>()!;
        hitArea.Add<CombatAttackComponent>(attack => attack.mHitHandler = OnJudgeAttackHandler);
        Owner.Child("HelpBox")?.Active = false;
    }
}
