/*
 * Adapts typed delegates to the one form the event bus calls, which takes an array. Spread finds
 * the Action type with the same parameters and binds the matching private overload through
 * reflection. The lambda it returns checks the number of arguments with Check, converts each with
 * As and makes a plain typed call. Delegates that don't fit this go through DynamicInvoke on each
 * event.
 */
using System.Globalization;
using System.Reflection;
using Zvk.Scripting;

namespace Zvk.Client.Core.Events;

/// <summary>
/// Turns delegates of any signature into callbacks for events, whose arguments come in an array. For usual signatures reflection runs
/// only once, when the callback is created.
/// </summary>
internal static class ArgumentList
{
    private static readonly Dictionary<int, MethodInfo> _spreads = typeof(ArgumentList)
        .GetMethods(BindingFlags.Static | BindingFlags.NonPublic)
        .Where(method => method.Name == nameof(Spread) && method.IsGenericMethod)
        .ToDictionary(method => method.GetGenericArguments().Length);

    /// <summary>
    /// The index is the number of parameters. A further entry also needs a Spread overload with as
    /// many type parameters, or the lookup in _spreads fails.
    /// </summary>
    private static readonly Type[] _actions = [typeof(Action), typeof(Action<>), typeof(Action<,>), typeof(Action<,,>), typeof(Action<,,,>)];

    /// <summary>The callback throws when the arguments of an event differ from the delegate's parameters in number or type.</summary>
    public static GameEventCallback Spread(Delegate callback)
    {
        // Takes the whole array, so neither number nor types are checked.
        if (callback is FreeCallback free)
            return param => free(param ?? []);
        var invoke = callback.GetType().GetMethod("Invoke")!;
        var types = Array.ConvertAll(invoke.GetParameters(), parameter => parameter.ParameterType);
        // Results, by-reference parameters and five or more parameters end here. Check and As are
        // skipped, so a double isn't converted for an int parameter.
        if (invoke.ReturnType != typeof(void) || types.Length >= _actions.Length || types.Any(type => type.IsByRef))
            return param => callback.DynamicInvoke(param);
        // The static type Action selects the private overload; a plain Delegate would lead back
        // into this method.
        if (types.Length == 0)
            return Spread(callback as Action ?? invoke.CreateDelegate<Action>(callback));

        var type = _actions[types.Length].MakeGenericType(types);
        var action = callback.GetType() == type ? callback : invoke.CreateDelegate(type, callback);
        return (GameEventCallback)_spreads[types.Length].MakeGenericMethod(types).Invoke(null, [action])!;
    }

    private static GameEventCallback Spread(Action call) => param =>
    {
        Check(param, 0);
        call();
    };

    private static GameEventCallback Spread<T1>(Action<T1> call) => param =>
    {
        Check(param, 1);
        call(As<T1>(param[0]));
    };

    private static GameEventCallback Spread<T1, T2>(Action<T1, T2> call) => param =>
    {
        Check(param, 2);
        call(As<T1>(param[0]), As<T2>(param[1]));
    };

    private static GameEventCallback Spread<T1, T2, T3>(Action<T1, T2, T3> call) => param =>
    {
        Check(param, 3);
        call(As<T1>(param[0]), As<T2>(param[1]), As<T3>(param[2]));
    };

    private static GameEventCallback Spread<T1, T2, T3, T4>(Action<T1, T2, T3, T4> call) => param =>
    {
        Check(param, 4);
        call(As<T1>(param[0]), As<T2>(param[1]), As<T3>(param[2]), As<T4>(param[3]));
    };

    /// <summary>
    /// A null array counts as empty. Passing with a count above zero therefore proves that the
    /// array can be indexed.
    /// </summary>
    private static void Check(object?[]? param, int count)
    {
        if ((param?.Length ?? 0) != count)
            throw new ArgumentException($"The callback takes {count} arguments, but the event has {param?.Length ?? 0}");
    }

    /// <summary>Numbers are converted, since Lua has only two types of them.</summary>
    private static T As<T>(object? argument)
    {
        if (argument is T value)
            return value;
        if (argument is null)
            return default!;
        // A double 3.0 becomes the int 3, and 2.5 rounds to the even 2; a number out of range
        // throws.
        return typeof(T).IsPrimitive && argument.GetType().IsPrimitive
            ? (T)Convert.ChangeType(argument, typeof(T), CultureInfo.InvariantCulture)
            : (T)argument;
    }
}
