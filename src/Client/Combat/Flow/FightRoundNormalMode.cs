namespace Zvk.Client.Combat.Flow;

/// <summary>One team against the other.</summary>
public sealed class FightRoundNormalMode : FightRoundBase
{
    public static new FightRoundNormalMode? Instance => FightBase.Instance as FightRoundNormalMode;
}
