using System.Collections.Concurrent;
using System.Reflection;
using System.Reflection.Emit;

namespace Zvk.Scripting.Classes;

/// <summary>
/// Turns script functions into callbacks of any type: one small method is built for each type, on first use.
/// </summary>
internal static class ScriptCallback
{
    private static readonly ConcurrentDictionary<Type, DynamicMethod> _methods = [];

    public static Delegate Make(Type type, LuaFunction function) =>
        type == typeof(FreeCallback) ? new FreeCallback(function.CallFreely) : _methods.GetOrAdd(type, Build).CreateDelegate(type, function);

    /// <summary>The script function behind a callback, if there is one.</summary>
    public static LuaFunction? Origin(Delegate callback) => callback.HasSingleTarget ? callback.Target as LuaFunction : null;

    /// <summary>
    /// Builds what a person would write so: begin a call (or leave it for later, and give defaults), push the arguments, call,
    /// read the results, end. There is no try block, since it would cost as much as the rest: what can fail ends the call itself.
    /// </summary>
    private static DynamicMethod Build(Type type)
    {
        var invoke = type.GetMethod("Invoke")!;
        var parameters = invoke.GetParameters();
        var resultType = invoke.ReturnType;
        var method = Known.NewMethod(type.Name, resultType, [typeof(LuaFunction), .. parameters.Select(p => p.ParameterType)]);
        var il = method.GetILGenerator();
        var state = il.DeclareLocal(typeof(LuaState));
        var lua = il.DeclareLocal(typeof(nint));
        var result = resultType == typeof(void) ? null : il.DeclareLocal(resultType);
        Label later = il.DefineLabel(), end = il.DefineLabel();

        foreach (var parameter in parameters.Where(p => p.IsOut))
        {
            il.Emit(OpCodes.Ldarg, parameter.Position + 1);
            il.Emit(OpCodes.Initobj, parameter.ParameterType.GetElementType()!);
        }
        il.Emit(OpCodes.Ldarg_0);
        il.Emit(OpCodes.Ldfld, Known.StateOfReference);
        il.Emit(OpCodes.Stloc, state);
        il.Emit(OpCodes.Ldloc, state);
        il.Emit(OpCodes.Ldarg_0);
        il.Emit(OpCodes.Call, Known.BeginCall);
        il.Emit(OpCodes.Stloc, lua);
        il.Emit(OpCodes.Ldloc, lua);
        il.Emit(OpCodes.Brfalse, later);
        ParameterInfo[] arguments = [.. parameters.Where(p => !p.IsOut)];
        foreach (var parameter in arguments)
        {
            LoadState();
            il.Emit(OpCodes.Call, Known.Push(LoadArgument(parameter)));
        }
        ParameterInfo[] changed = [.. parameters.Where(p => p.ParameterType.IsByRef && !p.IsIn)];
        var results = changed.Length + (result is null ? 0 : 1);
        LoadState();
        il.Emit(OpCodes.Ldc_I4, arguments.Length);
        il.Emit(OpCodes.Ldc_I4, results);
        il.Emit(OpCodes.Call, Known.Call);

        var place = -results;
        if (result is not null)
        {
            LoadResult(resultType);
            il.Emit(OpCodes.Stloc, result);
        }
        foreach (var parameter in changed)
        {
            var element = parameter.ParameterType.GetElementType()!;
            il.Emit(OpCodes.Ldarg, parameter.Position + 1);
            LoadResult(element);
            il.Emit(OpCodes.Stobj, element);
        }
        LoadState();
        il.Emit(OpCodes.Ldc_I4, results);
        il.Emit(OpCodes.Call, Known.EndCall);
        il.Emit(OpCodes.Br, end);

        il.MarkLabel(later);
        il.Emit(OpCodes.Ldloc, state);
        il.Emit(OpCodes.Ldarg_0);
        if (results == 0)
            LoadBoxed();
        else
            il.Emit(OpCodes.Ldnull);
        il.Emit(OpCodes.Call, Known.CallLater);

        il.MarkLabel(end);
        if (result is not null)
            il.Emit(OpCodes.Ldloc, result);
        il.Emit(OpCodes.Ret);
        return method;

        void LoadState()
        {
            il.Emit(OpCodes.Ldloc, state);
            il.Emit(OpCodes.Ldloc, lua);
        }

        Type LoadArgument(ParameterInfo parameter)
        {
            var type = parameter.ParameterType;
            il.Emit(OpCodes.Ldarg, parameter.Position + 1);
            if (type.IsByRef)
                il.Emit(OpCodes.Ldobj, type = type.GetElementType()!);
            return type;
        }

        void LoadBoxed()
        {
            il.Emit(OpCodes.Ldc_I4, arguments.Length);
            il.Emit(OpCodes.Newarr, typeof(object));
            for (var i = 0; i < arguments.Length; i++)
            {
                il.Emit(OpCodes.Dup);
                il.Emit(OpCodes.Ldc_I4, i);
                il.Emit(OpCodes.Box, LoadArgument(arguments[i]));
                il.Emit(OpCodes.Stelem_Ref);
            }
        }

        void LoadResult(Type wanted)
        {
            LoadState();
            il.Emit(OpCodes.Ldc_I4, results);
            il.Emit(OpCodes.Ldc_I4, place++);
            il.Emit(OpCodes.Call, Known.ToResult(wanted));
        }
    }
}
