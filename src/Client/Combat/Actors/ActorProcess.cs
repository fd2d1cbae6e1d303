using System.Numerics;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Combat.States;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Combat.Actors;

/// <summary>
/// An actor in a fight: a fighter, an assist, a weapon, a monster or a thing. Scripts make it, register it with <see cref="ActorManager"/>,
/// and start its first action, without which it does nothing.
/// </summary>
public sealed partial class ActorProcess
{
    private const string Tag = "Actor";

    // The numbers of actions. Those of one actor leave room in between for the roles that its actions add.
    private const int ActionStep = 200;
    private const int LastAction = 19799;
    private const int ActionsPerActor = 10000;

    /// <summary>The height of the middle of the box in which an actor can be hit.</summary>
    private const float InjuredMiddle = 2;

    private readonly ActorCombatInjureLogic _combat = new();
    private BoxCollider _injured = null!;
    private bool _active;
    private int _actionID;

    public ActorGameInfo m_gameInfo = null!;
    public readonly ActorStateManager m_stateManager = new();
    public readonly ActorVisual m_visual = new();
    public readonly ActorInput m_input = new();
    public readonly ActorBuffLogic m_buffLogic = new();

    /// <summary>
    /// The same as <see cref="LogicTransform"/>. The visible picture, which moves smoothly, is an object of <see cref="m_visual"/>.
    /// </summary>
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

    /// <summary>The current seat; 0 after the actor has fallen.</summary>
    public int GetSeat() => m_gameInfo.m_seat;

    /// <summary>Whether the actor takes part at the moment. If not, it can't be hit and ignores the pad.</summary>
    public bool IsActive() => _active;

    public bool IsActorStand() => m_stateManager.IsInState<ActorStateStandby>();

    /// <summary>Whether the actor stands and has nothing more to do.</summary>
    public bool IsActorActionEnd() => IsActorStand() && m_input.IsInputCommandEmpty();

    /// <summary>Whether the rules count the actor among the living fighters.</summary>
    public bool IsGameLogicActor() => !_deadForLogic && TakesPart();

    /// <summary>Whether the actor can be aimed at. That includes one that is dead for the rules but hasn't fallen yet.</summary>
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

    /// <summary>Records where the step has moved the actor, for its picture to follow.</summary>
    public void CollectFrameInfo() => m_stateManager.CollectFrameInfo(m_visual.GetVisualObject());

    public void ManualUpdateRender(float delta) => m_visual.UpdateVisual(LogicTransform, delta);

    /// <summary>Lets the actor take part or not. Either way its pending inputs are cleared.</summary>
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

    /// <summary>Gives the box in which the actor can be hit the size from its table. No action changes that.</summary>
    public void NotifyColliderEnabled()
    {
        var scale = m_gameInfo.m_configScale;
        _injured.Transform.LocalPosition = new(0, InjuredMiddle / scale, 0);
        _injured.Size = new(m_gameInfo.m_configHitW / scale, m_gameInfo.m_configHitH / scale, GameDefine.INJURED_SCALE_Z);
        _injured.Centre = Vector3.Zero;
    }

    private bool TakesPart() => !IsAssist() && (_active || !GameLogic.IsLocalFightPlayer(GetActorType()));
}
