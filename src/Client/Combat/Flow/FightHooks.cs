using Zvk.Client.Core.Logging;
using Zvk.Scripting;

namespace Zvk.Client.Combat.Flow;

/// <summary>
/// Functions of a fight's script. One that is missing or fails never stops the fight: it does nothing, and the first fault of each is
/// logged.
/// </summary>
internal sealed class FightHooks(LuaTable sandbox)
{
    private readonly HashSet<string> _faulty = [];

    public Action Of(string name)
    {
        var hook = Find<Action>(name) ?? (() => Miss(name));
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
        var hook = Find<Action<T>>(name) ?? (_ => Miss(name));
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

    /// <summary>Null when the script has no answer.</summary>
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

    /// <summary>The function as it is, for scripts to call: they see their own mistakes.</summary>
    public T? Find<T>(string name) where T : Delegate => sandbox.Get<T>(name);

    private TAnswer? Answer<TAnswer>(string name, Func<TAnswer?>? hook) where TAnswer : class
    {
        try
        {
            if (hook is not null)
                return hook();
            Miss(name);
        }
        catch (LuaException error)
        {
            Report(name, error.Message);
        }
        return null;
    }

    private void Miss(string name) => Report(name, "there is no such function");

    private void Report(string name, string fault)
    {
        if (_faulty.Add(name))
            GameDebug.LogWarning("GameLogic", $"{name}: {fault}");
    }
}
