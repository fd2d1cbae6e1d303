using Zvk.Client.Core.Managers;

namespace Zvk.Client.Combat.Flow;

/// <summary>Queues what players do in a fight.</summary>
public sealed class CommandManager : SingletonBehaviour<CommandManager>;
