using System.Reflection;
using Zvk.Client.Scene;
using Zvk.Engine.Platform;
using Zvk.Widgets;

namespace Zvk.Tests.Client;

/// <summary>
/// Remembers the values of all public static fields and properties that can be set, and puts them back after a test. Scripts and
/// tests set them freely, and the game itself keeps them as long as the process runs.
/// </summary>
internal sealed class Statics
{
    private const BindingFlags Own = BindingFlags.Static | BindingFlags.Public | BindingFlags.DeclaredOnly;

    private static readonly Variable[] _all = [.. ((Type[])[typeof(Log), typeof(Widget), typeof(GameGlobal)])
        .SelectMany(static type => type.Assembly.GetExportedTypes()).Where(static type => !type.ContainsGenericParameters).SelectMany(VariablesOf)];

    private readonly object?[] _before = [.. _all.Select(static variable => variable.Read())];

    public void PutBack()
    {
        foreach (var (variable, before) in _all.Zip(_before))
        {
            if (!Equals(variable.Read(), before))
                variable.Write(before);
        }
    }

    private static IEnumerable<Variable> VariablesOf(Type type)
    {
        foreach (var field in type.GetFields(Own))
        {
            if (!field.IsInitOnly && !field.IsLiteral)
                yield return new(() => field.GetValue(null), value => field.SetValue(null, value));
        }
        foreach (var property in type.GetProperties(Own))
        {
            if (property.GetGetMethod() is not null && property.GetSetMethod() is not null)
                yield return new(() => property.GetValue(null), value => property.SetValue(null, value));
        }
    }

    private sealed record Variable(Func<object?> Read, Action<object?> Write);
}
