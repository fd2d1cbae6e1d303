using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;
using Zvk.Widgets.Events;

namespace Zvk.Client.Combat.Flow;

// Turns the cards that a side has played into commands for its actors.
public abstract partial class FightRoundBase
{
    /// <summary>The kind of skills whose actors are drawn behind the others.</summary>
    private const int BehindKind = 1;

    /// <summary>The kind of skills whose actions may change the drawing order.</summary>
    private const int OrderedKind = 2;

    private static readonly List<int> _fighterSeats = [1, 2, 3];

    /// <summary>
    /// What an actor does with its card. A target seat below 0 is one of its own team; the enemies in the other seats duck.
    /// </summary>
    private readonly record struct Card(int TargetSeat, List<int> DuckingSeats, List<InputCmdEnum> Commands, int Kind);

    /// <summary>Lets actors play their cards. They start in this very step.</summary>
    /// <param name="check">They stop exactly in front of their targets.</param>
    public void ExecuteActorCardCommand(List<ActorProcess> list, float delta, bool check)
    {
        _step = RoundStep.OneStart;
        ClearActorCamera();
        for (var i = 0; i < list.Count; i++)
        {
            var actor = list[i];
            var card = CardOf(actor);
            SetActorAITarget(actor, card.TargetSeat);
            ActorManager.Instance!.SetActorAutoDefence(card.DuckingSeats, actor);
            if (i == 0)
                PointCamera(actor);
            var toTarget = (actor.GetAITargetTrans(0)?.Position.X ?? actor.LogicTransform.Position.X) - actor.LogicTransform.Position.X;
            TriggerInputCommand(actor.GetUniqueID(), MathF.Sign(toTarget), check, card.Commands);
            actor.m_visual.SetActorRenderOrder(actor.GetAddOrder() + (card.Kind == BehindKind ? -ActorVisual.OrderStep : ActorVisual.OrderStep));
            actor.m_visual.SetOrderEnable(card.Kind == OrderedKind);
            actor.ManualUpdateLogic(delta);
            actor.ManualLateUpdateLogic(delta);
            actor.ManualUpdateRender(delta);
        }
    }

    public void SetActorAlpha(float val, int type) => ActorManager.Instance!.SetAllActorAlpha(val, type, m_activeActorList);

    public void SetActorAITarget(ActorProcess actor, int seat) => actor.InstallAITargetActor(ActorManager.Instance!.GetRoundAITarget(actor, seat));

    private static Card CardOf(ActorProcess actor)
    {
        var info = actor.m_gameInfo;
        if (info.IsWeapon)
            return new(info.m_weaponTarget, GameLogic.GetDefenseList(info.m_weaponDefense), GameLogic.String2InputCmdEnumList(info.m_weaponCmd), 0);

        var skill = actor.GetCurrentSkillID();
        var card = new Card(GameLogic.GetSkillTarget(skill), GameLogic.GetSkillDefenseList(skill), GameLogic.GetActorCmdList(skill), GameLogic.GetSkillKind(skill));
        var forced = actor.roundTargetAISeat;
        if (forced == 0 || forced == card.TargetSeat)
            return card;
        if (forced < 0 != card.TargetSeat < 0)
            GameDebug.LogWarning(Tag, $"skillID {skill} target error {card.TargetSeat}");
        return card with { TargetSeat = forced, DuckingSeats = _fighterSeats };
    }

    /// <summary>Lets the actor that the player clicks pose, if nobody is acting.</summary>
    private bool CheckActorClick()
    {
        if (!Pointer.WasPressed || EventCamera.isOverInterface || Camera.Main is not { } camera)
            return false;
        var point = GameUtility.DeviceToUIPoint(new(Pointer.Position, 0));
        var ray = camera.ScreenToRay(new(point.X, point.Y));
        if (!Space.Ray(ray.Origin, ray.Direction, float.MaxValue, 1 << Layers.Find(GameLogic.g_LayerColliderNothing), out var hit))
            return false;
        if (hit.Object.Parent is not { } body)
        {
            GameDebug.LogWarning(Tag, "run here?");
            return false;
        }
        if (body.Get<ActorComponent>() is { } actor && EnableInput() && CanShowUseCardResult())
            FightLuaLogic.Instance!.DoPoseAction(actor.GetID());
        return true;
    }
}
