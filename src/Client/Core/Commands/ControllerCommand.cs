namespace Zvk.Client.Core.Commands;

/// <summary>The empty command, to derive others from.</summary>
public class ControllerCommand : ICommand
{
    public virtual void Execute(IMessageDeprecated message) { }
}
