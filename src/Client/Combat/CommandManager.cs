using Zvk.Client.Core;

namespace Zvk.Client.Combat;

/// <summary>Queues what players do in a fight.</summary>
public sealed class CommandManager : SingletonBehaviour<CommandManager>;
