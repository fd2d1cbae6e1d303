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
    /// <summary>Skills of this kind are drawn behind the others.</summary>
    private const int BehindKind = 1;

    /// <summary>Skills of this kind change the order while they run.</summary>
    private const int OrderedKind = 2;

    private static readonly List<int> _fighters = [1, 2, 3];

    /// <summary>What somebody is going to do, and to whom. A seat below 0 is one of the own side.</summary>
    private readonly record struct Card(int Seat, List<int> Defence, List<InputCmdEnum> Commands, int Kind);

    /// <summary>The actors of the list play their cards, from this very step on.</summary>
    /// <param name="check">They stop exactly before their targets.</param>
    public void ExecuteActorCardCommand(List<ActorProcess> list, float delta, bool check)
    {
        _step = RoundStep.OneStart;
        ClearActorCamera();
        for (var i = 0; i < list.Count; i++)
        {
            var actor = list[i];
            var card = CardOf(actor);
            SetActorAITarget(actor, card.Seat);
            ActorManager.Instance!.SetActorAutoDefence(card.Defence, actor);
            if (i == 0)
                PointCamera(actor);
            var way = (actor.GetAITargetTrans(0)?.Position.X ?? actor.LogicTransform.Position.X) - actor.LogicTransform.Position.X;
            TriggerInputCommand(actor.GetUniqueID(), MathF.Sign(way), check, card.Commands);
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
        if (forced == 0 || forced == card.Seat)
            return card;
        if (forced < 0 != card.Seat < 0)
            GameDebug.LogWarning(Tag, $"skillID {skill} target error {card.Seat}");
        return card with { Seat = forced, Defence = _fighters };
    }

    /// <summary>Whoever is touched poses, if nobody has anything to do.</summary>
    private bool CheckActorClick()
    {
        if (!Pointer.WasPressed || EventCamera.isOverInterface || Camera.Main is not { } camera)
            return false;
        var place = GameUtility.DeviceToUIPoint(new(Pointer.Position, 0));
        var ray = camera.ScreenToRay(new(place.X, place.Y));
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
