using Zvk.Client.Core.Managers;

namespace Zvk.Client.Combat.Flow;

/// <summary>The fight that goes on.</summary>
public abstract class FightBase : SingletonBehaviour<FightBase>;
