namespace Zvk.Client.Core.Commands;

/// <summary>A named message with optional data.</summary>
public interface IMessageDeprecated
{
    string Name { get; }
    object? Body { get; set; }
    string? Type { get; set; }
}
