using System.Reflection;
using Zvk.Client.Core.Start;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Tests.Client.Core;

public class CallbackTests
{
    /// <summary>Whoever derives from a class overrides its callbacks freely: what the class itself must do lies in the steps beside them.</summary>
    [Fact]
    public void Classes_that_others_derive_from_leave_the_callbacks_empty()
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
