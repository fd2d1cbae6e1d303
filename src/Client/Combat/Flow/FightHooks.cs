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

    /// <summary>
    /// Functions that had to be stopped because they never ended. They aren't called again: most are called in each step of the fight, and
    /// the next call would take as long.
    /// </summary>
    private readonly HashSet<string> _stopped = [];

    public Action Of(string name)
    {
        var hook = Find<Action>(name) ?? (() => ReportMissing(name));
        return () =>
        {
            if (_stopped.Contains(name))
                return;
            try
            {
                hook();
            }
            catch (LuaException error)
            {
                Report(name, error);
            }
        };
    }

    public Action<T> Of<T>(string name)
    {
        var hook = Find<Action<T>>(name) ?? (_ => ReportMissing(name));
        return argument =>
        {
            if (_stopped.Contains(name))
                return;
            try
            {
                hook(argument);
            }
            catch (LuaException error)
            {
                Report(name, error);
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
        if (_stopped.Contains(name))
            return null;
        try
        {
            if (hook is not null)
                return hook();
            ReportMissing(name);
        }
        catch (LuaException error)
        {
            Report(name, error);
        }
        return null;
    }

    private void ReportMissing(string name) => Report(name, "there is no such function");

    private void Report(string name, LuaException error)
    {
        // The fight may stand still from now on, so this is logged even if the function has failed before.
        if (error.WasStopped && _stopped.Add(name))
            _faulty.Remove(name);
        Report(name, error.Message);
    }

    private void Report(string name, string fault)
    {
        if (_faulty.Add(name))
            GameDebug.LogWarning("GameLogic", $"{name}: {fault}");
    }
}
