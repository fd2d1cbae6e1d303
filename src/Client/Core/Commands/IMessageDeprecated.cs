namespace Zvk.Client.Core.Commands;

/// <summary>A named message with optional data. Only scripts may still use it: new code broadcasts a <see cref="Events.GameEvent"/>.</summary>
public interface IMessageDeprecated
{
    string Name { get; }
    object? Body { get; set; }
    string? Type { get; set; }
}
