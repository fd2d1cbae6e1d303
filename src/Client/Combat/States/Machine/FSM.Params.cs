using System.Globalization;

namespace Zvk.Client.Combat.States.Machine;

public delegate void ParamsChangedEventHandler(FSM sender, ParamsChangedEvent args);

/// <summary>A copy of a parameter from before a write, and the parameter after it.</summary>
public sealed class ParamsChangedEvent(Param lastValue, Param curValue) : EventArgs
{
    public Param LastValue { get; } = lastValue;
    public Param CurValue { get; } = curValue;
}

// Parameters, and the transitions that watch them.
public partial class FSM
{
    private readonly Dictionary<string, Param> _params = [];

    /// <summary>Raised after every write, even of an equal value.</summary>
    public event ParamsChangedEventHandler? ParamsChangedEvent;

    /// <summary>Returns the parameter of that name. If there is none, it is added with the value 0, false or null.</summary>
    public Param? AddParam(string name, ParamType type)
    {
        if (GetParam(name) is { } known)
        {
            return known.Type == type
                ? known
                : throw new InvalidOperationException($"FSM AddParam name : {name}, is already def, but still add param same name, but type different, src type : {known.Type}, new type : {type}");
        }
        Param? param = type switch
        {
            ParamType.Int or ParamType.Float or ParamType.Double => new ParamValue(name, type),
            ParamType.Boolean => new ParamBoolean(name),
            ParamType.Func => new ParamFunc(name, null),
            _ => null,
        };
        AddParam(param);
        return param;
    }

    /// <summary>Does nothing when there is a parameter of that name already.</summary>
    public void AddParam(Param? param)
    {
        if (param is null || _params.ContainsKey(param.Name))
            return;
        if (!param.CheckValue())
            throw new InvalidOperationException($"fsm add param ValidatedSelf invalidated : {param}");
        _params[param.Name] = param;
    }

    public void RemoveParam(Param param) => _params.Remove(param.Name);

    public Param? GetParam(string name) => _params.GetValueOrDefault(name);

    public T? GetParam<T>(string name) where T : Param => GetParam(name) as T;

    public T? GetParamClassValue<T>(string name) where T : class => _params[name].GetClassValue<T>();

    public void SetParamValue(string name, object? value) => SetParamValue(name, value, autoAsValue: true);

    /// <summary>Sets a parameter, and checks the transitions of the global and the current state at once.</summary>
    /// <param name="autoAsValue">Convert the value to the type of the parameter first.</param>
    public void SetParamValue(string name, object? value, bool autoAsValue)
    {
        var param = GetParam(name) ?? throw new InvalidOperationException($"FSM.SetParamValue param : name : {name} is not contains");
        if (autoAsValue)
            value = Convert(param, value);
        if (!param.CheckValue(value))
            throw new InvalidOperationException($"FSM.SetParamValue param : name : {name}, value is invalidated : {value}");
        var last = param.Clone();
        param.Value = value;
        ParamsChangedEvent?.Invoke(this, new(last, param));
        CheckTransitions(_global);
        CheckTransitions(CurState);
    }

    /// <summary>Throws when a condition with these arguments could never be evaluated.</summary>
    public static void CheckParamValidated(FSM fsm, string name, object? args, ConditionType type)
    {
        if (args is null)
        {
            if (type != ConditionType.Func)
                throw new InvalidOperationException("args can not be null");
            return;
        }
        var param = fsm.GetParam(name) ?? throw new InvalidOperationException($"fsm not contains param : {name}");
        if (!param.CheckValue(args))
            throw new InvalidOperationException($"args ValidatedSelf invalidated : {args}");
    }

    /// <summary>Adds conditions to a transition between two states.</summary>
    /// <param name="addInSameStateNameTransition">Add them to the first such transition that exists, instead of to a new one.</param>
    public static void TransitionTo(FSM fsm, string srcStateName, string targetStateName, IEnumerable<Condition> conditions, bool addInSameStateNameTransition)
    {
        var source = fsm._states[srcStateName];
        var transition = addInSameStateNameTransition ? source.GetTransition(srcStateName, targetStateName).FirstOrDefault() : null;
        if (transition is null)
            source.AddTransition(transition = new(srcStateName, targetStateName));
        transition.AddConditions(conditions);
    }

    private void CheckTransitions(State? state)
    {
        state?.DirtyState();
        state?.Update(this);
    }

    private static object? Convert(Param param, object? value)
    {
        if (param.Type == ParamType.Func || value!.GetType() == param.Value!.GetType())
            return value;
        try
        {
            return System.Convert.ChangeType(value, param.Value.GetType(), CultureInfo.InvariantCulture);
        }
        catch (Exception error) when (error is FormatException or InvalidCastException or OverflowException)
        {
            throw new InvalidOperationException($"FSM.SetParamValue param : name : {param.Name}, value is invalidated : {value}\nException:{error}", error);
        }
    }
}
