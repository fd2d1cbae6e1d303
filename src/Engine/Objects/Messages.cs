using System.Collections.Concurrent;
using System.Reflection;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Objects;

/// <summary>Calls components' methods by name, for senders that don't know their classes: the host, animation clips, touch pads.</summary>
public static class Messages
{
    private static readonly ConcurrentDictionary<(Type, string), MethodInfo?> _methods = new();

    /// <summary>Calls the public method on every component of the object that has it; false when none does.</summary>
    public static bool Send(this SceneObject target, string method, object? argument = null)
    {
        var taken = false;
        foreach (var component in target.Components.ToArray())
        {
            if (component.IsDestroyed || Find(component.GetType(), method) is not { } receiver)
                continue;
            taken = true;
            try
            {
                receiver.Invoke(component, receiver.GetParameters() is [var parameter] ? [argument ?? DefaultOf(parameter)] : null);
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
    public static void SendUp(this SceneObject target, string method, object? argument = null)
    {
        for (var above = target; above is { IsDestroyed: false }; above = above.Parent)
            above.Send(method, argument);
    }

    /// <summary>Sends to the object and everything active below it.</summary>
    public static void SendDown(this SceneObject target, string method, object? argument = null)
    {
        if (!target.ActiveInHierarchy)
            return;
        target.Send(method, argument);
        foreach (var child in target.Children.ToArray())
            child.SendDown(method, argument);
    }

    private static object? DefaultOf(ParameterInfo parameter) => parameter.HasDefaultValue ? Type.Missing : null;

    private static MethodInfo? Find(Type type, string name) => _methods.GetOrAdd((type, name), static key =>
        key.Item1.GetMethods(BindingFlags.Instance | BindingFlags.Public)
            .FirstOrDefault(method => method.Name == key.Item2 && !method.IsGenericMethod && method.GetParameters().Length <= 1));
}
