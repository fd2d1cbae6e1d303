namespace Zvk.Client.Combat.Flow;

/// <summary>A fight of one, with the pad.</summary>
public sealed class FightSingleMode : FightBase;
