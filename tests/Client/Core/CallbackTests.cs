using System.Reflection;
using Zvk.Client.Start;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Tests.Client.Core;

public class CallbackTests
{
    /// <summary>
    /// So derived classes can override a callback without calling the base. What the base class itself needs lies in the steps beside the
    /// callbacks.
    /// </summary>
    [Fact]
    public void Base_classes_of_components_leave_the_callbacks_to_those_derived_from_them()
    {
        var components = new[] { typeof(Component), typeof(Panel), typeof(Startup) }
            .SelectMany(static type => type.Assembly.GetTypes())
            .Where(static type => type.IsSubclassOf(typeof(Component)))
            .ToList();
        var bases = components.Select(static type => type.BaseType!).Select(static type => type.IsGenericType ? type.GetGenericTypeDefinition() : type);
        var taken = bases.Distinct().Where(static type => type != typeof(Component)).SelectMany(static type => type
            .GetMethods(BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
            .Where(static method => method.GetBaseDefinition().DeclaringType == typeof(Component) && method.Name.StartsWith("On", StringComparison.Ordinal))
            .Select(method => $"{type.Name}.{method.Name}"));
        Assert.Empty(taken);
    }
}
