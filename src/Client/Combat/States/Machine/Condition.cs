/*
 * Tests one parameter of a state machine against a fixed argument. Check looks the parameter up by
 * name on each call, and the parameter's type picks the way: numbers are compared as doubles,
 * booleans directly, and functions are called with the argument. A Transition holds when its
 * conditions all return true here.
 */
using System.Globalization;

namespace Zvk.Client.Combat.States.Machine;

[Flags]
public enum ConditionType
{
    None = 0,
    Less = 1,
    LessEquals = 2,
    Equals = 4,
    Greater = 8,
    GreaterEquals = 16,
    NotEquals = 32,
    Func = 64,
}

/// <summary>A condition for one parameter. If the type combines several comparisons, the one with the lowest bit counts.</summary>
/// <param name="args">What the value is compared with, or what the parameter's function gets.</param>
public sealed class Condition(string paramName, object? args, ConditionType conditionType)
{
    public string GetParamName => paramName;
    public ConditionType GetConditionType => conditionType;
    public object? GetArgs => args;

    /// <summary>
    /// Less | Equals is 5, and 5 &amp; 4 gives 4, so it contains Equals. None is contained in every
    /// type.
    /// </summary>
    public static bool ContainType(ConditionType type, ConditionType beContainedType) => (type & beContainedType) == beContainedType;

    /// <summary>False when there is no such parameter.</summary>
    public bool Check(FSM fsm)
    {
        if (string.IsNullOrEmpty(paramName) || fsm.GetParam(paramName) is not { } param)
            return false;
        // A null argument converts to 0 or false, and text is parsed with the invariant culture,
        // which throws if it can't be read.
        return param.Type switch
        {
            ParamType.Int or ParamType.Float or ParamType.Double => param is ParamValue && Compare(ToDouble(param.Value), ToDouble(args)),
            ParamType.Boolean => param is ParamBoolean && Compare((bool)param.Value!, Convert.ToBoolean(args, CultureInfo.InvariantCulture)),
            ParamType.Func => param is ParamFunc && Call((FuncParamHandler?)param.Value),
            _ => throw new InvalidOperationException($"PipelineCondition.Check(FSM fsm) paramName : {paramName}, paramType : {param.Type} unhandler!"),
        };
    }

    /// <summary>
    /// The order of the tests decides for combined types: with Less | Equals, 3 against 3 returns
    /// false at Less.
    /// </summary>
    private bool Compare(double value, double target)
    {
        if (Has(ConditionType.Less))
            return value < target;
        if (Has(ConditionType.LessEquals))
            return value <= target;
        if (Has(ConditionType.Equals))
            return value == target;
        if (Has(ConditionType.Greater))
            return value > target;
        if (Has(ConditionType.GreaterEquals))
            return value >= target;
        return Has(ConditionType.NotEquals) && value != target;
    }

    /// <summary>
    /// Matches the whole type, not single bits, so a combination gives false.
    /// </summary>
    private bool Compare(bool value, bool target) => conditionType switch
    {
        ConditionType.Equals => value == target,
        ConditionType.NotEquals => value != target,
        _ => false,
    };

    /// <summary>
    /// An object array becomes the argument list itself, another value is wrapped in an array of
    /// one, and a missing function counts as false.
    /// </summary>
    private bool Call(FuncParamHandler? function) => function?.Invoke(args as object?[] ?? (args is null ? null : [args])) ?? false;

    private bool Has(ConditionType type) => ContainType(conditionType, type);

    private static double ToDouble(object? value) => Convert.ToDouble(value, CultureInfo.InvariantCulture);
}
