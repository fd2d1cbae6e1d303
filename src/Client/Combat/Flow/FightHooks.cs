using Zvk.Client.Core.Logging;
using Zvk.Scripting;

namespace Zvk.Client.Combat.Flow;

/// <summary>
/// Binds functions of a fight's script. A function that is missing or fails never stops the fight: the call does nothing, and the first
/// fault of each function is logged.
/// </summary>
internal sealed class FightHooks(LuaTable sandbox)
{
    private readonly HashSet<string> _faulty = [];

    public Action Of(string name)
    {
        var hook = Find<Action>(name) ?? (() => ReportMissing(name));
        return () =>
        {
            try
            {
                hook();
            }
            catch (LuaException error)
            {
                Report(name, error.Message);
            }
        };
    }

    public Action<T> Of<T>(string name)
    {
        var hook = Find<Action<T>>(name) ?? (_ => ReportMissing(name));
        return argument =>
        {
            try
            {
                hook(argument);
            }
            catch (LuaException error)
            {
                Report(name, error.Message);
            }
        };
    }

    /// <summary>Binds a function that returns something: null when it is missing or fails.</summary>
    public Func<T, TAnswer?> Ask<T, TAnswer>(string name) where TAnswer : class
    {
        var hook = Find<Func<T, TAnswer?>>(name);
        return argument => Answer<TAnswer>(name, hook is null ? null : () => hook(argument));
    }

    /// <inheritdoc cref="Ask{T, TAnswer}"/>
    public Func<T1, T2, T3, T4, T5, TAnswer?> Ask<T1, T2, T3, T4, T5, TAnswer>(string name) where TAnswer : class
    {
        var hook = Find<Func<T1, T2, T3, T4, T5, TAnswer?>>(name);
        return (a, b, c, d, e) => Answer<TAnswer>(name, hook is null ? null : () => hook(a, b, c, d, e));
    }

    /// <summary>The function itself, for scripts to call, which handle its errors themselves. Null when it is missing.</summary>
    public T? Find<T>(string name) where T : Delegate => sandbox.Get<T>(name);

    private TAnswer? Answer<TAnswer>(string name, Func<TAnswer?>? hook) where TAnswer : class
    {
        try
        {
            if (hook is not null)
                return hook();
            ReportMissing(name);
        }
        catch (LuaException error)
        {
            Report(name, error.Message);
        }
        return null;
    }

    private void ReportMissing(string name) => Report(name, "there is no such function");

    private void Report(string name, string fault)
    {
        if (_faulty.Add(name))
            GameDebug.LogWarning("GameLogic", $"{name}: {fault}");
    }
}
