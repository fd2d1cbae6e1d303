namespace Zvk.Client.Core.Commands;

/// <summary>What answers a message.</summary>
public interface ICommand
{
    void Execute(IMessageDeprecated message);
}
