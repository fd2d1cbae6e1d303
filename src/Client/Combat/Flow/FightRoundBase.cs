using Zvk.Client.Combat.Actors;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Flow;

/// <summary>A fight in rounds, with cards.</summary>
public abstract class FightRoundBase : FightBase
{
    public static new FightRoundBase? Instance => FightBase.Instance as FightRoundBase;

    /// <summary>Whom a camera looks at: with 1 the actor at that place, with 2 its target.</summary>
    public Transform? GetCameraTransform(int kind, Transform? findTrans)
    {
        var actor = ActorManager.Instance?.GetActorList().Find(actor => actor.IsActive() && actor.LogicTransform == findTrans);
        return kind switch
        {
            1 => actor?.LogicTransform,
            2 => actor?.GetAITargetTrans(0),
            _ => null,
        };
    }
}
