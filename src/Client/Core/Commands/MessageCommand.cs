/*
 * Holds a message's fixed name with a body and type that can be replaced later; subclasses can
 * override all three.
 */
namespace Zvk.Client.Core.Commands;

public class MessageCommand(string name, object? body = null, string? type = null) : IMessageDeprecated
{
    public virtual string Name { get; } = name;
    public virtual object? Body { get; set; } = body;
    public virtual string? Type { get; set; } = type;

    public override string ToString() => $"Notification Name: {Name}\nBody:{Body ?? "null"}\nType:{Type ?? "null"}";
}
