namespace Zvk.Client.Combat.States.Machine;

public enum ParamType
{
    Int = 0,
    Float = 1,
    Double = 2,
    Boolean = 3,
    Func = 4,
}

/// <summary>Decides a condition. Gets the arguments of the condition, or null for none.</summary>
public delegate bool FuncParamHandler(object?[]? objs);

/// <summary>A named value of a state machine. Its type never changes.</summary>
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

    /// <summary>The comparisons that make sense for a type. Conditions needn't keep to them.</summary>
    public static ConditionType GetConditionTypeByParamType(ParamType type) => _conditions[type];

    public bool CheckValue() => CheckValue(Value);

    /// <summary>Whether a value has exactly this type: nothing is converted.</summary>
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
        // Without the cast all three would become a double.
        ParamType.Int => (object)0,
        ParamType.Float => 0f,
        ParamType.Double => 0d,
        ParamType.Func => throw new InvalidOperationException($"FSMParamValue type invalidated, type : {type}"),
        _ => throw new InvalidOperationException($"FSMParamValue new type : {type} unhandled"),
    };
}

public sealed class ParamBoolean(string name) : Param(name, ParamType.Boolean, false);

/// <summary>A function that decides conditions. They can only call a <see cref="FuncParamHandler"/>.</summary>
public sealed class ParamFunc(string name, Delegate? callback) : Param(name, ParamType.Func, callback);
