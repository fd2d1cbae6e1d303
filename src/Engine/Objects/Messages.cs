using System.Collections.Concurrent;
using System.Reflection;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Objects;

/// <summary>Calls by method name, for senders that know no class: the host, animation clips, touch pads.</summary>
public static class Messages
{
    private static readonly ConcurrentDictionary<(Type, string), MethodInfo?> _methods = new();

    /// <summary>Calls the public method on every component of the object that has it; false when none does.</summary>
    public static bool Send(this SceneObject place, string method, object? argument = null)
    {
        var taken = false;
        foreach (var component in place.Components.ToArray())
        {
            if (component.IsDestroyed || Find(component.GetType(), method) is not { } receiver)
                continue;
            taken = true;
            try
            {
                receiver.Invoke(component, receiver.GetParameters().Length == 0 ? null : [argument]);
            }
            catch (TargetInvocationException error)
            {
                Log.Exception(error.InnerException!, component);
            }
            catch (ArgumentException)
            {
                Log.Error($"{component.GetType().Name}.{method} does not take {argument?.GetType().Name ?? "nothing"}", component);
            }
        }
        return taken;
    }

    /// <summary>Sends to the object and all those above it, the nearest first.</summary>
    public static void SendUp(this SceneObject place, string method, object? argument = null)
    {
        for (var above = place; above is { IsDestroyed: false }; above = above.Parent)
            above.Send(method, argument);
    }

    /// <summary>Sends to the object and everything active below it.</summary>
    public static void SendDown(this SceneObject place, string method, object? argument = null)
    {
        if (!place.ActiveInHierarchy)
            return;
        place.Send(method, argument);
        foreach (var child in place.Children.ToArray())
            child.SendDown(method, argument);
    }

    private static MethodInfo? Find(Type type, string name) => _methods.GetOrAdd((type, name), static key =>
        key.Item1.GetMethods(BindingFlags.Instance | BindingFlags.Public)
            .FirstOrDefault(method => method.Name == key.Item2 && !method.IsGenericMethod && method.GetParameters().Length <= 1));
}
