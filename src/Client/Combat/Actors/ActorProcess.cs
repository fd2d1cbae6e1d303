using System.Numerics;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Combat.States;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Combat.Actors;

/// <summary>
/// Somebody who takes part in a fight: fighter, assist, weapon, monster or thing. Scripts make it, register it with
/// <see cref="ActorManager"/>, and start its first action, without which it does nothing.
/// </summary>
public sealed partial class ActorProcess
{
    private const string Tag = "Actor";

    // Each action of a fight has a number. Those of one actor leave room for the roles that they add.
    private const int ActionStep = 200;
    private const int LastAction = 19799;
    private const int ActionsPerActor = 10000;

    /// <summary>Where the box in which an actor can be hit has its middle.</summary>
    private const float InjuredHeight = 2;

    private readonly ActorCombatInjureLogic _combat = new();
    private BoxCollider _injured = null!;
    private bool _active;
    private int _actionID;

    public ActorGameInfo m_gameInfo = null!;
    public readonly ActorStateManager m_stateManager = new();
    public readonly ActorVisual m_visual = new();
    public readonly ActorInput m_input = new();
    public readonly ActorBuffLogic m_buffLogic = new();

    /// <summary>The same as <see cref="LogicTransform"/>. What is seen, and moves smoothly, is an object of <see cref="m_visual"/>.</summary>
    public Transform RenderTransform => LogicTransform;
    public Transform LogicTransform => m_stateManager.GetActorTrans();

    /// <param name="actor">The body, with the child "ActorInjured".</param>
    public void InitActor(Transform actor, ActorAnimation anim, ActorGameInfo gameInfo)
    {
        m_gameInfo = gameInfo;
        m_visual.InitVisual(actor, anim, gameInfo.UniqueID);
        m_input.InitInput(this);
        m_buffLogic.InitBuffLogic(this);
        _combat.InitActorCombat(this);
        var injured = actor.Owner.Child(GameLogic.g_InjuredNameActor)!;
        if (FightConfig.Instance is not null)
        {
            injured.Add<CombatInjureComponent>(box => box.mCombatInjureHandler = _combat.ProcessCombatInjure);
            GameLogic.SetInjuredLayer(injured, gameInfo.m_actorType);
        }
        _injured = injured.Get<BoxCollider>()!;
        m_stateManager.Init(actor, m_visual, anim);
        m_stateManager.SetActorProcess(this);
    }

    public int GetUniqueID() => m_gameInfo.UniqueID;
    public int GetAddOrder() => m_gameInfo.UniqueID;
    public int GetActorID() => m_gameInfo.ActorID;
    public ACTOR_TYPE GetActorType() => m_gameInfo.m_actorType;
    public string GetPlayerID() => m_gameInfo.m_playerID;
    public int GetTeam() => m_gameInfo.Team;
    public int GetBaseSeat() => m_gameInfo.BaseSeat;
    public int GetSequence() => m_gameInfo.Sequence;
    public bool IsAssist() => m_gameInfo.IsAssist;

    /// <summary>The seat that it has at this moment; 0 once it has fallen.</summary>
    public int GetSeat() => m_gameInfo.m_seat;

    /// <summary>Whoever isn't is neither hit nor driven by the pad.</summary>
    public bool IsActive() => _active;

    public bool IsActorStand() => m_stateManager.IsInState<ActorStateStandby>();

    /// <summary>Stands, and has nothing more to do.</summary>
    public bool IsActorActionEnd() => IsActorStand() && m_input.IsInputCommandEmpty();

    /// <summary>Whether the rules count it among those who fight.</summary>
    public bool IsGameLogicActor() => !_deadForLogic && TakesPart();

    /// <summary>Can be aimed at: also while it is about to fall.</summary>
    public bool IsAITargetLogicActor() => !IsGone && TakesPart();

    public bool EnableHurtForPhysics() => _active && !IsGone;

    public void ManualUpdateLogic(float delta)
    {
        m_input.UpdateInput(delta);
        m_stateManager.Tick(delta);
        UpdateAssist();
        UpdateRunBack();
        UpdateDeath(delta);
        UpdateHead(delta);
    }

    public void ManualLateUpdateLogic(float delta) => m_stateManager.LateTick(delta);

    /// <summary>Notes where the step has brought the actor, for its picture to follow.</summary>
    public void CollectFrameInfo() => m_stateManager.CollectFrameInfo(m_visual.GetVisualObject());

    public void ManualUpdateRender(float delta) => m_visual.UpdateVisual(LogicTransform, delta);

    /// <summary>Whatever it was told to do is forgotten.</summary>
    public void ChangeActive(bool active)
    {
        _active = active;
        m_input.ClearInputCommand(clearbuffer: true);
        if (GetActorType() == ACTOR_TYPE.AT_MainPlayer)
            m_stateManager.NotifyInput(m_input.GetInput());
        if (active)
            return;
        m_stateManager.ClearSpeed();
        m_stateManager.SendStandByActionCommand();
    }

    public int GetActionID()
    {
        _actionID = _actionID + ActionStep > LastAction ? 0 : _actionID + ActionStep;
        return _actionID + GetUniqueID() * ActionsPerActor;
    }

    public void SetAutoDefence(int val) => m_buffLogic.SetSpecialState(ActorSpecialState.AutoDefence, val);

    /// <summary>The box in which it can be hit has the size that its table says, whatever it does.</summary>
    public void NotifyColliderEnabled()
    {
        var scale = m_gameInfo.m_configScale;
        _injured.Transform.LocalPosition = new(0, InjuredHeight / scale, 0);
        _injured.Size = new(m_gameInfo.m_configHitW / scale, m_gameInfo.m_configHitH / scale, GameDefine.INJURED_SCALE_Z);
        _injured.Centre = Vector3.Zero;
    }

    private bool TakesPart() => !IsAssist() && (_active || !GameLogic.IsLocalFightPlayer(GetActorType()));
}
