using Zvk.Client.Combat.Actions;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;

namespace Zvk.Client.Combat.Flow;

/// <summary>Runs the commands for actors: immediate ones at once, all others in order in the next step.</summary>
public sealed class CommandManager : SingletonBehaviour<CommandManager>
{
    private const int CommandsPerActor = 4;

    private readonly List<Command> _waiting = [];
    private readonly List<ActorActionCommand> _actorActions = [];
    private uint _nextID;
    private bool _executeCached = true;

    protected override void InitSingleton()
    {
        for (var i = 0; i < GameDefine.MAX_ACTOR_NUM * CommandsPerActor; i++)
            _actorActions.Add(CreateCommand<ActorActionCommand>(true)!);
    }

    /// <summary>The type needs a constructor that takes the command's number and whether it is immediate.</summary>
    public T? CreateCommand<T>(bool immediate) where T : Command => Activator.CreateInstance(typeof(T), _nextID++, immediate) as T;

    /// <summary>Takes a free command from the pool. It is free again when its action starts.</summary>
    public ActorActionCommand GetActorActionCommand()
    {
        foreach (var command in _actorActions)
        {
            if (command.mParam.mIsUsing)
                continue;
            command.mParam.mIsUsing = true;
            return command;
        }
        GameDebug.LogWarning("GamePlay", "not enough?");
        return CreateCommand<ActorActionCommand>(true)!;
    }

    /// <summary>Frees all commands of the pool: a fight that was aborted may have kept some.</summary>
    public void ResetActorActionCommand()
    {
        foreach (var command in _actorActions)
            command.mParam.mIsUsing = false;
    }

    public void PushCommand(Command command)
    {
        if (command.Immediate)
            Execute(command);
        else
            _waiting.Add(command);
    }

    public bool Execute(Command command) => command.Execute() && command.Serialize();

    /// <summary>Called in each fixed step: runs the waiting commands in the order in which they came.</summary>
    public void ManualUpdate()
    {
        if (!_executeCached)
            return;
        // A command may push another one, which belongs to this step too.
        for (var i = 0; i < _waiting.Count; i++)
            Execute(_waiting[i]);
        _waiting.Clear();
    }

    /// <summary>While false, steps leave the commands waiting.</summary>
    public void SetExecuteCachedCmds(bool val) => _executeCached = val;

    public bool RemoveCommand(uint commandID) => FindCommand(commandID) is { } command && _waiting.Remove(command);

    public Command? FindCommand(uint commandID) => _waiting.Find(command => command.CommandID == commandID);
}
