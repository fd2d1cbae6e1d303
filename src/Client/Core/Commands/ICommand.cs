namespace Zvk.Client.Core.Commands;

/// <summary>Handles a message.</summary>
public interface ICommand
{
    void Execute(IMessageDeprecated message);
}
