using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Host;

/// <summary>Answers the methods of one host class: text, a number, a boolean, or null.</summary>
public delegate object? HostClass(string method, object?[] args);

/// <summary>
/// Between the game and the program around it. The game calls classes by name, the host objects and their methods; neither
/// knows more of the other.
/// </summary>
public static class HostBridge
{
    private static readonly Dictionary<string, HostClass> _classes = [];
    private static readonly Queue<(string Target, string Method, string? Text)> _sent = [];

    /// <summary>Null takes the class away: calls to it are silent then, and give defaults.</summary>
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
    /// Any thread. The method is called at the beginning of the next frame, so never inside a call that goes out.
    /// </summary>
    public static void Send(string objectName, string method, string? text = null)
    {
        lock (_sent)
            _sent.Enqueue((objectName, method, text));
    }

    internal static void Deliver()
    {
        while (true)
        {
            (string Target, string Method, string? Text) next;
            lock (_sent)
            {
                if (!_sent.TryDequeue(out next))
                    return;
            }
            if (World.Find(next.Target)?.Send(next.Method, next.Text) != true)
                GameDebug.LogWarning("Host", $"Nobody takes {next.Method} at \"{next.Target}\"");
        }
    }
}
