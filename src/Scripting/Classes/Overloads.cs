/*
 * Builds one Callback for a group of methods or constructors that share a name. Compile turns each
 * into a Candidate, and a generic method into up to two: one that takes its types from the script
 * and one with the types filled in. A sole candidate is returned as its own callback. Otherwise
 * Call asks each candidate for its distance to the arguments on the stack and runs the one with
 * the smallest. Candidates hold their callbacks lazily, so an overload is compiled by
 * MemberCompiler only when it is first chosen.
 */
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Zvk.Scripting.Classes;

/// <summary>
/// Chooses among methods of one name by the arguments that the script passes. The closest match wins; a parameter that takes any object
/// is the last choice.
/// <para>
/// Scripts pass the types of a generic method first, as classes (<c>object:Get(CS.Label)</c>). Without them it takes any object.
/// </para>
/// </summary>
internal sealed class Overloads
{
    /// <summary>
    /// Distances are sums, so one unfit argument has to outweigh all the others. A sum at or above
    /// this value is never chosen.
    /// </summary>
    private const int Unfit = 1_000_000;
    private const int AnyObject = 100;

    private readonly string _name;
    private readonly Candidate[] _candidates;

    private Overloads(string name, Candidate[] candidates)
    {
        _name = name;
        _candidates = candidates;
    }

    /// <param name="owner">The class they are called on.</param>
    /// <param name="methods">Methods or constructors; extension methods may be among them.</param>
    /// <param name="self">The stack index of the object; 0 for static methods.</param>
    /// <param name="first">The stack index of the first argument.</param>
    public static Callback Compile(HostClass owner, IEnumerable<MethodBase> methods, int self, int first)
    {
        List<Candidate> candidates = [];
        var name = owner.Type.Name;
        foreach (var method in methods)
        {
            if (!method.IsConstructor)
                name = $"{owner.Type.Name}.{method.Name}";
            // A static method in a group called on an object is an extension method: the object is
            // its first argument. With self = 1 and first = 2, it is compiled with no self and
            // with arguments from index 1.
            var extends = self != 0 && method.IsStatic;
            int selfIndex = extends ? 0 : self, firstIndex = extends ? self : first;
            if (method.IsGenericMethodDefinition)
                candidates.Add(new OpenCandidate(owner, (MethodInfo)method, selfIndex, firstIndex));
            if (Close(method) is { } closed && MemberCompiler.Supports(closed))
                candidates.Add(new Candidate(closed, firstIndex, new(() => MemberCompiler.Call(owner, closed, selfIndex, firstIndex))));
        }
        // A single candidate skips the distance check, so arguments that don't match are left to
        // its own conversions. With no candidates, the callback throws on each call.
        return candidates is [{ Call: var only }] ? only.Value : new Overloads(name, [.. candidates]).Call;
    }

    /// <summary>Compiles a generic method for types that scripts are going to pass.</summary>
    public static void Prepare(HostClass owner, MethodInfo method, IEnumerable<Type> types)
    {
        // Only methods with one type parameter are prepared. The indexes below mean the object at
        // 1, the type at 2 and the arguments from 3, the same layout that CallWithTypes asks for,
        // so for a class as owner it finds the callback already cached.
        if (method.GetGenericArguments() is not [var open])
            return;
        foreach (var type in types.Where(type => open.GetGenericParameterConstraints().All(wanted => wanted.IsAssignableFrom(type))))
            RuntimeHelpers.PrepareDelegate(MemberCompiler.Call(owner, method.MakeGenericMethod(type), 1, 3));
    }

    private int Call(LuaState state, nint lua)
    {
        Candidate? chosen = null;
        var shortest = Unfit;
        foreach (var candidate in _candidates)
        {
            var distance = candidate.Distance(state, lua);
            // On a tie the earlier candidate stays, so the order of the methods given to Compile
            // matters.
            if (distance < shortest)
                (shortest, chosen) = (distance, candidate);
        }
        if (chosen is null)
            throw new LuaException($"{_name} can't be called with these arguments");
        return chosen.Call.Value(state, lua);
    }

    /// <summary>Fills in the types of a generic method so that it takes any object that they allow; null if that is not possible.</summary>
    private static MethodBase? Close(MethodBase method)
    {
        if (!method.IsGenericMethodDefinition)
            return method;
        try
        {
            // Each type parameter becomes its first constraint, or object without one: Get<T>
            // where T : Label becomes Get<Label>. For T : struct this gives ValueType, which is a
            // class and breaks the constraint, so the call throws and the method has no such
            // candidate.
            return ((MethodInfo)method).MakeGenericMethod([.. method.GetGenericArguments().Select(type => type.GetGenericParameterConstraints().FirstOrDefault() ?? typeof(object))]);
        }
        catch (ArgumentException)
        {
            return null;
        }
    }

    private readonly record struct Parameter(Type Type, TypeCode Code, bool TakesNil, bool IsOptional, bool IsRest)
    {
        public static Parameter Of(ParameterInfo parameter)
        {
            var type = parameter.ParameterType.IsByRef ? parameter.ParameterType.GetElementType()! : parameter.ParameterType;
            // For an enum, GetTypeCode gives the code of its underlying number type, so
            // ArgumentDistance has to ask for IsEnum separately.
            return new(type, Type.GetTypeCode(type), !type.IsValueType || Nullable.GetUnderlyingType(type) is not null, parameter.IsOptional, parameter.IsDefined(typeof(ParamArrayAttribute)));
        }
    }

    private class Candidate(MethodBase method, int first, Lazy<Callback> call)
    {
        public readonly Lazy<Callback> Call = call;

        /// <summary>
        /// Out parameters are left out because scripts don't pass them. This keeps parameter i in
        /// line with stack index first + i, as in the code that MemberCompiler emits.
        /// </summary>
        private readonly Parameter[] _parameters = [.. method.GetParameters().Where(p => !p.IsOut).Select(Parameter.Of)];

        /// <summary>
        /// How badly the arguments on the stack match the parameters: 0 for a perfect match, <see cref="Unfit"/> for none.
        /// </summary>
        public virtual int Distance(LuaState state, nint lua)
        {
            // The number of arguments passed: with the top at 3 and first = 2 there are two.
            var given = Lua.GetTop(lua) - first + 1;
            var distance = 0;
            for (var i = 0; i < _parameters.Length && distance < Unfit; i++)
            {
                ref var parameter = ref _parameters[i];
                // The remaining arguments aren't looked at. The added 100 lets an overload with
                // fitting single parameters win over a params array.
                if (parameter.IsRest)
                    return distance + AnyObject;
                var type = i < given ? Lua.Type(lua, first + i) : Lua.None;
                if (type > Lua.Nil)
                    distance += ArgumentDistance(state, lua, first + i, type, in parameter);
                else
                    distance += parameter.IsOptional ? 2 : !parameter.TakesNil ? Unfit : type == Lua.Nil ? 0 : 20;
            }
            // Surplus arguments are tolerated only if they are nil.
            for (var i = _parameters.Length; i < given; i++)
                distance += Lua.Type(lua, first + i) == Lua.Nil ? 20 : Unfit;
            return distance;
        }

        /// <summary>
        /// Rates one argument that is neither nil nor missing. Small numbers mean natural
        /// conversions, 50 a conversion to text or a general delegate, and 100 a parameter of type
        /// object.
        /// </summary>
        private static unsafe int ArgumentDistance(LuaState state, nint lua, int index, int given, in Parameter parameter)
        {
            (var type, var code) = (parameter.Type, parameter.Code);
            switch (given)
            {
                case Lua.Boolean:
                    return code == TypeCode.Boolean ? 0 : ToAny(type);
                case Lua.Number when Lua.IsInteger(lua, index) != 0:
                    var number = Lua.ToInteger(lua, index);
                    // The casts check the range: 3000000000 doesn't survive the one to int, so
                    // long wins with 1 over uint with 2. For 5, int gives 0 and an enum based on
                    // int gives 3, so a plain number prefers int.
                    return code switch
                    {
                        TypeCode.Int32 when number == (int)number => type.IsEnum ? 3 : 0,
                        TypeCode.Int64 or TypeCode.UInt64 => 1,
                        TypeCode.UInt32 when number == (uint)number => 2,
                        TypeCode.Double => 4,
                        TypeCode.Single or TypeCode.Decimal => 5,
                        TypeCode.Int16 or TypeCode.UInt16 or TypeCode.Byte or TypeCode.SByte when number is >= sbyte.MinValue and <= short.MaxValue => 6,
                        TypeCode.String => 50,
                        _ => ToAny(type),
                    };
                case Lua.Number:
                    // The range covers all integer types, whose codes are consecutive. A float
                    // such as 2.0 can still reach an int parameter with 10, ahead of string and
                    // object.
                    return code switch
                    {
                        TypeCode.Double => 0,
                        TypeCode.Single => 1,
                        TypeCode.Decimal => 2,
                        >= TypeCode.SByte and <= TypeCode.UInt64 => 10,
                        TypeCode.String => 50,
                        _ => ToAny(type),
                    };
                case Lua.String:
                    return code switch
                    {
                        TypeCode.String => 0,
                        TypeCode.Char when Lua.RawLength(lua, index) == 1 => 1,
                        _ => type == typeof(byte[]) ? 2 : ToAny(type),
                    };
                case Lua.Table:
                    return type == typeof(LuaTable) ? 0 : type == typeof(object) ? AnyObject : Collections.TakesTable(type) ? 5 : Unfit;
                case Lua.Function when type.IsSubclassOf(typeof(MulticastDelegate)):
                    var wanted = type.GetMethod("Invoke")!.GetParameters().Length;
                    // Overloads that take delegates are told apart by parameter count. For a Lua
                    // function with one parameter, Action<int> gives 1 and Action gives 2. A
                    // negative count is treated as 0.
                    return 1 + Math.Abs(wanted - Math.Max(0, Lua.ParameterCount(lua, index)));
                case Lua.Function:
                    return type == typeof(LuaFunction) ? 0 : type == typeof(Delegate) ? 50 : ToAny(type);
                // For a value the class number in its block tells the type, so the value needn't
                // be turned into an object first. Only the exact type or object fits.
                case Lua.UserData when LuaState.BlockAt(lua, index) is var block && block is not null && block->Kind == HostBlock.Value:
                    return HostClass.ById(block->ClassId).Type == type ? 0 : ToAny(type);
                default:
                    var value = state.ToObject(lua, index, typeof(object));
                    if (value is null)
                        return parameter.TakesNil ? 0 : Unfit;
                    // The exact type wins, then base classes, then interfaces at 30, and object
                    // comes last. A base class directly below object has depth 2 and gives 8,
                    // while one derived from it gives 7 and is preferred.
                    return !type.IsInstanceOfType(value) ? Unfit : type == value.GetType() ? 0 : type == typeof(object) ? AnyObject : type.IsInterface ? 30 : 10 - Depth(type);
            }
        }

        private static int ToAny(Type type) => type == typeof(object) ? AnyObject : Unfit;

        /// <summary>The number of classes that a type derives from. Of two base classes, the deeper one is the closer match.</summary>
        private static int Depth(Type type)
        {
            var depth = 0;
            // The type itself is counted too. The limit of 9 keeps 10 - Depth at 1 or more, so a
            // base class never equals an exact match.
            for (var level = type; level is not null && depth < 9; level = level.BaseType)
                depth++;
            return depth;
        }
    }

    /// <summary>A generic method for calls that pass its types.</summary>
    private sealed class OpenCandidate : Candidate
    {
        private readonly int _first;
        private readonly int _count;

        /// <summary>
        /// The base class gets the open method, but its parameters play no part in the choice,
        /// since Distance is overridden here.
        /// </summary>
        public OpenCandidate(HostClass owner, MethodInfo method, int self, int first) : base(method, first, new(() => CallWithTypes(owner, method, self, first)))
        {
            _first = first;
            _count = method.GetGenericArguments().Length;
        }

        /// <summary>
        /// Fits if the leading arguments are all classes; what follows them isn't checked. The
        /// result 1 beats an overload with a Type parameter, which gets 7 for the same class
        /// because Type is only a base class of the actual object.
        /// </summary>
        public override int Distance(LuaState state, nint lua)
        {
            for (var i = 0; i < _count; i++)
            {
                if (state.ToObject(lua, _first + i, typeof(object)) is not Type)
                    return Unfit;
            }
            return 1;
        }

        private static Callback CallWithTypes(HostClass owner, MethodInfo method, int self, int first)
        {
            var count = method.GetGenericArguments().Length;
            // Belongs to the returned callback and lives as long as it does, so each combination
            // of types is closed by reflection only once.
            Dictionary<string, Callback> closed = [];
            return (state, lua) =>
            {
                var types = new Type[count];
                for (var i = 0; i < count; i++)
                    types[i] = state.To<Type>(lua, first + i)!;
                // The comma keeps combinations apart: classes 1 and 12 give 1,12, while 11 and 2
                // give 11,2.
                var key = string.Join(',', types.Select(type => HostClass.Of(type).Id));
                if (!closed.TryGetValue(key, out var call))
                    closed[key] = call = MemberCompiler.Call(owner, method.MakeGenericMethod(types), self, first + count);
                return call(state, lua);
            };
        }
    }
}
