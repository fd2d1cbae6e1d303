namespace Zvk.Client.Combat.Flow;

/// <summary>A fight in rounds, with cards.</summary>
public abstract class FightRoundBase : FightBase;
