/*
 * Turns a method, constructor or field into a Callback by emitting IL for it. Call, Read and Write
 * go through Once, which reuses a finished callback or runs one of the Build methods. These emit
 * the object, then the arguments, then the use of the member, then a push for each result, and
 * Finish closes the method and makes the delegate. The order is fixed, because each step takes
 * what the steps before left on the evaluation stack. In the emitted code argument 0 holds the
 * default values, 1 the LuaState and 2 the Lua pointer.
 */
using System.Collections.Concurrent;
using System.Reflection;
using System.Reflection.Emit;

namespace Zvk.Scripting.Classes;

/// <summary>
/// Generates a method that reads arguments from the Lua stack, uses one member, and pushes the results. Calling it needs no reflection.
/// </summary>
internal readonly struct MemberCompiler
{
    /// <summary>Inherited members are compiled once for all classes that have them.</summary>
    private static readonly ConcurrentDictionary<Key, Callback> _built = [];

    private readonly HostClass _owner;
    private readonly DynamicMethod _method;
    private readonly ILGenerator _il;

    private MemberCompiler(HostClass owner, string name)
    {
        _owner = owner;
        // The method has one parameter more than Callback: the array in front, which Finish binds
        // to the delegate.
        _method = Known.NewMethod($"{owner.Type.Name}.{name}", typeof(int), typeof(object?[]), typeof(LuaState), typeof(nint));
        _il = _method.GetILGenerator();
    }

    /// <summary>False for what has no counterpart in scripts: pointers, spans and open types.</summary>
    public static bool Supports(MethodBase method) =>
        method.GetParameters().All(p => Supports(p.ParameterType)) && (method is not MethodInfo { ReturnType: var result } || Supports(result));

    /// <param name="owner">The class it is called on.</param>
    /// <param name="method">A method or constructor.</param>
    /// <param name="self">The stack index of the object; 0 for static methods.</param>
    /// <param name="first">The stack index of the first argument.</param>
    public static Callback Call(HostClass owner, MethodBase method, int self, int first) =>
        Once(owner, method, self, first, static (owner, key) => Build(owner, (MethodBase)key.Member, key.Self, key.First));

    /// <summary>
    /// Reading passes 0 and writing passes 3 as the first argument's index. This also keeps their
    /// keys apart: with equal keys, a write could get the cached callback that reads the same
    /// field.
    /// </summary>
    public static Callback Read(HostClass owner, FieldInfo field) => Once(owner, field, 1, 0, static (owner, key) => BuildRead(owner, (FieldInfo)key.Member));

    public static Callback Write(HostClass owner, FieldInfo field) => Once(owner, field, 1, 3, static (owner, key) => BuildWrite(owner, (FieldInfo)key.Member));

    /// <summary>
    /// Code for a value type contains the owner's type or class number, so it is built for each
    /// request and not shared. Other owners share one callback for the same member and stack
    /// layout.
    /// </summary>
    private static Callback Once(HostClass owner, MemberInfo member, int self, int first, Func<HostClass, Key, Callback> build) =>
        owner.Type.IsValueType ? build(owner, new(member, self, first)) : _built.GetOrAdd(new(member, self, first), static (key, args) => args.build(args.owner, key), (owner, build));

    private static Callback Build(HostClass owner, MethodBase method, int self, int first)
    {
        MemberCompiler compiler = new(owner, method.Name);
        var il = compiler._il;
        var parameters = method.GetParameters();
        var changed = new LocalBuilder?[parameters.Length];
        if (self != 0)
            compiler.LoadSelf(self, method.DeclaringType!);
        // The stack index moves on only for parameters that the script passes. With first = 3,
        // TryGet(string key, out int value) reads key from index 3 and nothing for value.
        for (int i = 0, index = first; i < parameters.Length; i++)
        {
            var type = parameters[i].ParameterType;
            if (!type.IsByRef)
            {
                compiler.LoadArgument(parameters[i], type, index++);
                continue;
            }
            // A by-reference parameter gets a local variable whose address is passed. It starts
            // with the script's argument unless it is an out parameter, and its final value is
            // read back after the call.
            changed[i] = il.DeclareLocal(type = type.GetElementType()!);
            if (!parameters[i].IsOut)
            {
                compiler.LoadArgument(parameters[i], type, index++);
                il.Emit(OpCodes.Stloc, changed[i]!);
            }
            il.Emit(OpCodes.Ldloca, changed[i]!);
        }
        // Here self is an address, but a method such as ToString or GetType may be declared by a
        // base class or an interface and expect an object. The constrained prefix lets the runtime
        // box the value if needed. It must stand directly before the callvirt instruction.
        var inherited = self != 0 && owner.Type.IsValueType && (method.IsVirtual || !method.DeclaringType!.IsValueType);
        if (inherited)
            il.Emit(OpCodes.Constrained, owner.Type);
        if (method is ConstructorInfo constructor)
            il.Emit(OpCodes.Newobj, constructor);
        else if (inherited || method.IsVirtual)
            il.Emit(OpCodes.Callvirt, (MethodInfo)method);
        else
            compiler.CallByAddress((MethodInfo)method);

        var results = 0;
        // A constructor has no return type, so its result is the new object.
        var resultType = method is MethodInfo { ReturnType: var returned } ? returned : method.DeclaringType!;
        if (resultType != typeof(void))
        {
            compiler.PushResult(resultType);
            results++;
        }
        // Values of ref and out parameters follow the return value in parameter order, while in
        // parameters aren't given back. A bool TryGet(string key, out int value) thus returns two
        // results to the script: the bool, then the value.
        for (var i = 0; i < parameters.Length; i++)
        {
            if (changed[i] is null || parameters[i].IsIn)
                continue;
            il.Emit(OpCodes.Ldloc, changed[i]!);
            compiler.PushResult(changed[i]!.LocalType);
            results++;
        }
        // The array has a slot for each parameter, also for those without a default, because
        // LoadArgument looks values up by parameter position.
        return compiler.Finish(results, [.. parameters.Select(p => p.HasDefaultValue ? p.DefaultValue : null)]);
    }

    private static Callback BuildRead(HostClass owner, FieldInfo field)
    {
        MemberCompiler compiler = new(owner, field.Name);
        if (!field.IsStatic)
            compiler.LoadSelf(1, field.DeclaringType!);
        compiler._il.Emit(field.IsStatic ? OpCodes.Ldsfld : OpCodes.Ldfld, field);
        compiler.PushResult(field.FieldType);
        return compiler.Finish(1, []);
    }

    private static Callback BuildWrite(HostClass owner, FieldInfo field)
    {
        MemberCompiler compiler = new(owner, field.Name);
        if (!field.IsStatic)
            compiler.LoadSelf(1, field.DeclaringType!);
        // The object must already lie below the value, since stfld takes both in that order.
        compiler.LoadStack(3);
        compiler._il.Emit(OpCodes.Call, Known.To(field.FieldType));
        compiler._il.Emit(field.IsStatic ? OpCodes.Stsfld : OpCodes.Stfld, field);
        return compiler.Finish(0, []);
    }

    /// <summary>
    /// A by-reference type is judged by what it refers to. The types refused here can't serve as
    /// type arguments for the generic Push and To methods.
    /// </summary>
    private static bool Supports(Type type)
    {
        if (type.IsByRef)
            type = type.GetElementType()!;
        return !type.IsPointer && !type.IsFunctionPointer && !type.IsByRefLike && !type.ContainsGenericParameters;
    }

    /// <summary>
    /// Calls the method by its address. With a plain call, the JIT would inline its code, which takes milliseconds for mathematics.
    /// </summary>
    private void CallByAddress(MethodInfo method)
    {
        // The calli instruction expects the address on top, so it is loaded after the object and
        // all arguments.
        _il.Emit(OpCodes.Ldftn, method);
        var convention = method.IsStatic ? CallingConventions.Standard : CallingConventions.Standard | CallingConventions.HasThis;
        _il.EmitCalli(OpCodes.Calli, convention, method.ReturnType, [.. method.GetParameters().Select(static parameter => parameter.ParameterType)], null);
    }

    /// <summary>
    /// Leaves the object for the member on the evaluation stack: an address for a value type, a
    /// reference for a class.
    /// </summary>
    private void LoadSelf(int index, Type declaring)
    {
        if (_owner.IsCopied)
        {
            _il.Emit(OpCodes.Ldarg_2);
            _il.Emit(OpCodes.Ldc_I4, index);
            _il.Emit(OpCodes.Ldc_I4, _owner.Id);
            _il.Emit(OpCodes.Call, Known.ValueAddress);
            return;
        }
        LoadStack(index);
        _il.Emit(OpCodes.Call, Known.Target);
        // Unbox gives the address inside the box and not a copy, so a field write or a changing
        // method affects the boxed value itself.
        if (_owner.Type.IsValueType)
            _il.Emit(OpCodes.Unbox, _owner.Type);
        else
            _il.Emit(OpCodes.Castclass, declaring);
    }

    /// <summary>
    /// The type is passed apart from the parameter because by-reference parameters need the type
    /// they refer to. A params array has to be recognised first, as it collects the remaining
    /// arguments instead of reading one.
    /// </summary>
    private void LoadArgument(ParameterInfo parameter, Type type, int index)
    {
        LoadStack(index);
        if (parameter.IsDefined(typeof(ParamArrayAttribute)))
        {
            _il.Emit(OpCodes.Call, Known.ToRest(type.GetElementType()!));
        }
        else if (parameter.IsOptional)
        {
            _il.Emit(OpCodes.Ldarg_0);
            _il.Emit(OpCodes.Ldc_I4, parameter.Position);
            _il.Emit(OpCodes.Call, Known.ToOptional(type));
        }
        else
        {
            _il.Emit(OpCodes.Call, Known.To(type));
        }
    }

    private void LoadStack(int index)
    {
        _il.Emit(OpCodes.Ldarg_1);
        _il.Emit(OpCodes.Ldarg_2);
        _il.Emit(OpCodes.Ldc_I4, index);
    }

    /// <summary>Pushes the value that was computed last to the Lua stack.</summary>
    private void PushResult(Type type)
    {
        // A returned reference is replaced by the value it points to, and from here on type is
        // that value's type.
        if (type.IsByRef)
            _il.Emit(OpCodes.Ldobj, type = type.GetElementType()!);
        // Push wants the state and the Lua pointer below the value, but the value is already on
        // the evaluation stack. The local variable allows it to be put back on top of them.
        var value = _il.DeclareLocal(type);
        _il.Emit(OpCodes.Stloc, value);
        _il.Emit(OpCodes.Ldarg_1);
        _il.Emit(OpCodes.Ldarg_2);
        _il.Emit(OpCodes.Ldloc, value);
        _il.Emit(OpCodes.Call, Known.Push(type));
    }

    /// <summary>
    /// The emitted method returns the number of values it pushed, which has to match the PushResult
    /// calls made before. Binding the defaults as argument 0 leaves the two parameters that
    /// Callback has.
    /// </summary>
    private Callback Finish(int results, object?[] defaults)
    {
        _il.Emit(OpCodes.Ldc_I4, results);
        _il.Emit(OpCodes.Ret);
        return _method.CreateDelegate<Callback>(defaults);
    }

    private readonly record struct Key(MemberInfo Member, int Self, int First);
}
