using Zvk.Client.Combat.Actors;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Collects the inputs that arrive during an action, for its combos.</summary>
public sealed class ActorInputCmd : ActorLogicImpl
{
    private readonly List<InputCmdData> _commands = [];

    /// <summary>The inputs in the order in which they arrived, without repetitions of the same input and direction.</summary>
    public List<InputCmdData> GetInputCmd() => _commands;

    public void ClearInputCmd() => _commands.Clear();

    protected override void Init() => ClearInputCmd();

    protected override void Tick(float time, float delta)
    {
        foreach (var command in mManager.GetInputCmdData(ActorCmdState.ACS_Attack) ?? [])
        {
            if (command.cmd != 0 && !IsKnown(command))
                _commands.Add(command);
        }
    }

    private bool IsKnown(InputCmdData command)
    {
        foreach (var known in _commands)
        {
            if (known.cmd == command.cmd && known.dir == command.dir)
                return true;
        }
        return false;
    }
}
