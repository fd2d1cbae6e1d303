using Zvk.Client.Combat.Actions;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;

namespace Zvk.Client.Combat.Flow;

/// <summary>Everything that actors are told to do goes through here: at once, or in order with the next step.</summary>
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

    /// <summary>T has a constructor for its number and for whether it waits.</summary>
    public T? CreateCommand<T>(bool imme) where T : Command => Activator.CreateInstance(typeof(T), _nextID++, imme) as T;

    /// <summary>A command that nobody uses. It is free again when its action begins.</summary>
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

    /// <summary>A fight that broke off may have kept some.</summary>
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
        // One of them may push another, which belongs to this step.
        for (var i = 0; i < _waiting.Count; i++)
            Execute(_waiting[i]);
        _waiting.Clear();
    }

    /// <summary>While false, steps leave the commands waiting.</summary>
    public void SetExecuteCachedCmds(bool val) => _executeCached = val;

    public bool RemoveCommand(uint commandID) => FindCommand(commandID) is { } command && _waiting.Remove(command);

    public Command? FindCommand(uint commandID) => _waiting.Find(command => command.CommandID == commandID);
}
