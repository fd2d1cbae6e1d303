namespace Zvk.Client.Combat.States.Machine;

public enum ParamType
{
    Int = 0,
    Float = 1,
    Double = 2,
    Boolean = 3,
    Func = 4,
}

/// <summary>Answers a condition. Gets its arguments, or null for none.</summary>
public delegate bool FuncParamHandler(object?[]? objs);

/// <summary>A named value of a machine, always of its own kind.</summary>
public abstract class Param(string name, ParamType type, object? value)
{
    private const ConditionType Comparisons =
        ConditionType.Less | ConditionType.LessEquals | ConditionType.Equals | ConditionType.Greater | ConditionType.GreaterEquals | ConditionType.NotEquals;

    private static readonly Dictionary<ParamType, ConditionType> _conditions = new()
    {
        [ParamType.Int] = Comparisons,
        [ParamType.Float] = Comparisons,
        [ParamType.Double] = Comparisons,
        [ParamType.Boolean] = ConditionType.Equals | ConditionType.NotEquals,
        [ParamType.Func] = ConditionType.Func,
    };

    public string Name => name;
    public ParamType Type => type;
    public object? Value { get; internal set; } = value;

    /// <summary>What can be asked of such a parameter. Nobody has to keep to it.</summary>
    public static ConditionType GetConditionTypeByParamType(ParamType type) => _conditions[type];

    public bool CheckValue() => CheckValue(Value);

    /// <summary>Whether a value is of exactly this kind: nothing is converted.</summary>
    public bool CheckValue(object? value) => type switch
    {
        ParamType.Int => value is int,
        ParamType.Float => value is float,
        ParamType.Double => value is double,
        ParamType.Boolean => value is bool,
        ParamType.Func => true,
        _ => false,
    };

    public T? GetClassValue<T>() where T : class => Value as T;

    public Param Clone() => (Param)MemberwiseClone();

    public override string ToString() => $"name : {name}, type : {type}, value : {Value}";
}

/// <summary>A number.</summary>
public sealed class ParamValue(string name, ParamType type) : Param(name, type, Zero(type))
{
    public ParamValue(string name) : this(name, ParamType.Int) { }

    private static object Zero(ParamType type) => type switch
    {
        // As an object: beside the others it would become a double.
        ParamType.Int => (object)0,
        ParamType.Float => 0f,
        ParamType.Double => 0d,
        ParamType.Func => throw new InvalidOperationException($"FSMParamValue type invalidated, type : {type}"),
        _ => throw new InvalidOperationException($"FSMParamValue new type : {type} unhandled"),
    };
}

public sealed class ParamBoolean(string name) : Param(name, ParamType.Boolean, false);

/// <summary>A question. Conditions can only ask a <see cref="FuncParamHandler"/>.</summary>
public sealed class ParamFunc(string name, Delegate? callback) : Param(name, ParamType.Func, callback);
