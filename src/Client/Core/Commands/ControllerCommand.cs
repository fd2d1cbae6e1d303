namespace Zvk.Client.Core.Commands;

/// <summary>A command that does nothing, to derive others from.</summary>
public class ControllerCommand : ICommand
{
    public virtual void Execute(IMessageDeprecated message) { }
}
