namespace Zvk.Client.Combat.Flow;

/// <summary>One team against the other.</summary>
public sealed class FightRoundNormalMode : FightRoundBase;
