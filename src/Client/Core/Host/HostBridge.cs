using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Host;

/// <summary>Answers calls to the methods of one host class, with a text, a number, a boolean or null.</summary>
public delegate object? HostClass(string method, object?[] args);

/// <summary>
/// Connects the game with its host, the program around it. The game calls host classes by name, the host calls methods of scene objects
/// by name; neither knows more of the other.
/// </summary>
public static class HostBridge
{
    private static readonly Dictionary<string, HostClass> _classes = [];
    private static readonly Queue<(string Target, string Method, string? Text)> _messages = [];

    /// <summary>Null removes the class: calls to it then do nothing and return null.</summary>
    public static void Register(string className, HostClass? host)
    {
        if (host is null)
            _classes.Remove(className);
        else
            _classes[className] = host;
    }

    public static object? Call(string className, string method, params object?[] args) =>
        _classes.TryGetValue(className, out var host) ? host(method, args) : null;

    /// <summary>
    /// Calls a method of a scene object at the beginning of the next frame, so never during a call to the host. Any thread may use it.
    /// </summary>
    public static void Send(string objectName, string method, string? text = null)
    {
        lock (_messages)
            _messages.Enqueue((objectName, method, text));
    }

    internal static void Deliver()
    {
        while (true)
        {
            (string Target, string Method, string? Text) next;
            lock (_messages)
            {
                if (!_messages.TryDequeue(out next))
                    return;
            }
            if (World.Find(next.Target)?.Send(next.Method, next.Text) != true)
                GameDebug.LogWarning("Host", $"There is no object \"{next.Target}\" with a method {next.Method}");
        }
    }
}
