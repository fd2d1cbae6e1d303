using static Zvk.Client.Combat.Actions.ActionNameDef;
using static Zvk.Schema.ActionTypeEnum;

namespace Zvk.Client.Combat.Actions;

/// <summary>Questions about the kind of an action. For null all answers are false.</summary>
public static class ActionLogicHelper
{
    public static bool IsAttackAction(ActionLogicData? data) => data?.actionType is ActionTypeAttack or ActionTypeNoLearn or ActionTypeUltimate;

    public static bool IsMoveAction(ActionLogicData? data) => data?.actionType is ActionTypeWalk or ActionTypeRun;

    public static bool IsPassiveAction(ActionLogicData? data) => data?.actionType is ActionTypePassive;

    public static bool IsBehitAction(string action) => action is BehitMiddle or BehitUp;

    public static bool IsPushAction(ActionLogicData? data) => IsPassiveAction(data) && !IsBehitAction(data!.realname);

    public static bool IsPushDownAction(ActionLogicData? data) => data?.realname is Push3 or PushDead;

    public static bool IsDefenceAction(ActionLogicData? data) => data?.realname is DefenceLoop;

    public static bool IsDropEndAction(ActionLogicData? data) => data?.realname is DropEnd or Push3;

    /// <summary>Whether an attacker can carry along an actor that plays this action.</summary>
    public static bool IsBindEnable(ActionLogicData? data) => IsPassiveAction(data) && !data!.antiBinding;
}
