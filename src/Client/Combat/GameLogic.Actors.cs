using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Logging;
using Zvk.Schema;
using static Zvk.Client.Combat.Actors.ACTOR_TYPE;

namespace Zvk.Client.Combat;

// Questions about the type that an actor has in the fight.
public static partial class GameLogic
{
    public static bool IsLocalFightPlayer(ACTOR_TYPE type) => type is AT_MainPlayer or AT_MultiNetAIPlayer or AT_PKNetAIPlayer;
    public static bool IsNetFightPlayer(ACTOR_TYPE type) => type is AT_BossNetPlayer or AT_PVPNetPlayer or AT_PVENetPlayer;
    public static bool IsPlayerActor(ACTOR_TYPE type) => IsLocalFightPlayer(type) || IsNetFightPlayer(type);
    public static bool IsMonsterActor(ACTOR_TYPE type) => type is AT_Monster or AT_BossNetMonster or AT_PVENetMonster;
    public static bool IsObjectActor(ACTOR_TYPE type) => type is AT_DamageObj or AT_DropObj;

    /// <summary>Whether an arrow at the edge of the screen points to such an actor while it is out of sight.</summary>
    public static bool IsIndicatorActor(ACTOR_TYPE type) => IsMonsterActor(type) || type is AT_PVPNetPlayer;
    public static bool IsBlockTriggerPlayer(ACTOR_TYPE type) => type is AT_MainPlayer or AT_MultiNetAIPlayer or AT_PVENetPlayer;

    /// <summary>The type of a player's assist. Only players have one.</summary>
    public static ACTOR_TYPE GetAssistActorType(ACTOR_TYPE type)
    {
        if (IsPlayerActor(type))
            return type is AT_MainPlayer ? AT_MultiNetAIPlayer : type;
        GameDebug.LogWarning(Tag, type);
        return AT_None;
    }

    /// <summary>
    /// The actor type whose attack layer an action uses. One that heals uses the layer of the other team, which hits its own.
    /// </summary>
    public static ACTOR_TYPE GetAttackType(ActionLogicData logicData, ACTOR_TYPE type) => (logicData.attackType, type) switch
    {
        (AttackTypeEnum.AttackTypeAddHpAll, _) => AT_All,
        (AttackTypeEnum.AttackTypeAddHp, AT_PKNetAIPlayer or AT_PVPNetPlayer) => AT_MultiNetAIPlayer,
        (AttackTypeEnum.AttackTypeAddHp, _) when IsPlayerActor(type) => AT_PKNetAIPlayer,
        _ => type,
    };
}
