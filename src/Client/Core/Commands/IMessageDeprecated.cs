namespace Zvk.Client.Core.Commands;

/// <summary>A named message with optional data. Scripts may still use it. New code uses the bus <see cref="Events.GameEvent"/>.</summary>
public interface IMessageDeprecated
{
    string Name { get; }
    object? Body { get; set; }
    string? Type { get; set; }
}
