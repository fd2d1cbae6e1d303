namespace Zvk.Client.Combat.Flow;

/// <summary>A round fight of two teams.</summary>
public sealed class FightRoundNormalMode : FightRoundBase
{
    public static new FightRoundNormalMode? Instance => FightBase.Instance as FightRoundNormalMode;
}
