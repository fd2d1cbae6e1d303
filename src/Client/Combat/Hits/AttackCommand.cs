namespace Zvk.Client.Combat.Hits;

/// <summary>One hit, on its way to whom it hits.</summary>
public sealed class AttackCommand;
