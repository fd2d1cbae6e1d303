/*
 * Gives a delegate type a body that calls a Lua function. Make takes the type's DynamicMethod from
 * a cache, or has it generated, and binds it to the script function, which becomes argument 0 and
 * the delegate's target; Origin reads it back from there. Builder sorts the parameters of Invoke
 * in its constructor, then Build emits the IL in one pass. Its helpers write to one shared
 * ILGenerator, so the order in which they run is the order of the generated code.
 */
using System.Collections.Concurrent;
using System.Reflection;
using System.Reflection.Emit;

namespace Zvk.Scripting.Classes;

/// <summary>Turns script functions into delegates of any type. For each type a small method is generated on first use.</summary>
internal static class ScriptCallback
{
    /// <summary>
    /// Holds methods, not delegates: the function is an argument, so one method serves all script
    /// functions of a delegate type. Two threads that ask for a new type at once may both build it,
    /// but GetOrAdd gives both the same one.
    /// </summary>
    private static readonly ConcurrentDictionary<Type, DynamicMethod> _methods = [];

    public static Delegate Make(Type type, LuaFunction function) =>
        type == typeof(FreeCallback) ? new FreeCallback(function.CallFreely) : _methods.GetOrAdd(type, Build).CreateDelegate(type, function);

    /// <summary>The script function that a delegate calls, if there is one.</summary>
    public static LuaFunction? Origin(Delegate callback) => callback.HasSingleTarget ? callback.Target as LuaFunction : null;

    private static DynamicMethod Build(Type type) => new Builder(type).Build();

    /// <summary>
    /// Generates what a person would write like this: begin the call (or leave it for later and return defaults), push the arguments, call,
    /// read the results, end the call. There is no try block, since it would cost as much as the rest: each step that can fail ends the
    /// call itself.
    /// </summary>
    private sealed class Builder
    {
        private readonly DynamicMethod _method;
        private readonly ILGenerator _il;
        private readonly LocalBuilder _state;
        private readonly LocalBuilder _lua;
        private readonly LocalBuilder? _result;

        /// <summary>
        /// These are cleared at the start and not pushed. A ref parameter is not among them: it is
        /// in both _arguments and _references.
        /// </summary>
        private readonly ParameterInfo[] _outputs;
        private readonly ParameterInfo[] _arguments;

        /// <summary>The ref and out parameters: the script returns them after the result.</summary>
        private readonly ParameterInfo[] _references;

        private readonly int _results;

        public Builder(Type type)
        {
            var invoke = type.GetMethod("Invoke")!;
            var parameters = invoke.GetParameters();
            // The LuaFunction must come first, since CreateDelegate binds the first parameter. It
            // shifts the others by one, hence Position + 1 wherever an argument is loaded.
            _method = Known.NewMethod(type.Name, invoke.ReturnType, [typeof(LuaFunction), .. parameters.Select(p => p.ParameterType)]);
            _il = _method.GetILGenerator();
            _state = _il.DeclareLocal(typeof(LuaState));
            _lua = _il.DeclareLocal(typeof(nint));
            _result = invoke.ReturnType == typeof(void) ? null : _il.DeclareLocal(invoke.ReturnType);
            _outputs = [.. parameters.Where(p => p.IsOut)];
            _arguments = [.. parameters.Where(p => !p.IsOut)];
            _references = [.. parameters.Where(p => p.ParameterType.IsByRef && !p.IsIn)];
            // For int F(int a, ref int b, out int c), the arguments are a and b, the references b
            // and c, and the results 3: the return value, b and c. An in parameter is only an
            // argument.
            _results = _references.Length + (_result is null ? 0 : 1);
        }

        public DynamicMethod Build()
        {
            Label later = _il.DefineLabel(), end = _il.DefineLabel();
            // Must precede the branch: on the later path no results are read, yet the caller still
            // needs its out parameters set.
            ClearOutputs();
            BeginCall(orElse: later);
            PushArguments();
            Call();
            ReadResults();
            EndCall();
            _il.Emit(OpCodes.Br, end);
            _il.MarkLabel(later);
            LeaveForLater();
            _il.MarkLabel(end);
            // On the later path nothing has been stored here, so the local's initial value is
            // returned.
            if (_result is not null)
                _il.Emit(OpCodes.Ldloc, _result);
            _il.Emit(OpCodes.Ret);
            return _method;
        }

        private void ClearOutputs()
        {
            foreach (var parameter in _outputs)
            {
                _il.Emit(OpCodes.Ldarg, parameter.Position + 1);
                _il.Emit(OpCodes.Initobj, parameter.ParameterType.GetElementType()!);
            }
        }

        private void BeginCall(Label orElse)
        {
            _il.Emit(OpCodes.Ldarg_0);
            _il.Emit(OpCodes.Ldfld, Known.StateOfReference);
            _il.Emit(OpCodes.Stloc, _state);
            _il.Emit(OpCodes.Ldloc, _state);
            _il.Emit(OpCodes.Ldarg_0);
            _il.Emit(OpCodes.Call, Known.BeginCall);
            _il.Emit(OpCodes.Stloc, _lua);
            _il.Emit(OpCodes.Ldloc, _lua);
            // A zero Lua pointer means that the call can't run now.
            _il.Emit(OpCodes.Brfalse, orElse);
        }

        private void PushArguments()
        {
            foreach (var parameter in _arguments)
            {
                LoadState();
                // LoadArgument runs while the operands of this Emit are evaluated, so its load
                // instructions land before the call, after the state and the pointer.
                _il.Emit(OpCodes.Call, Known.Push(LoadArgument(parameter)));
            }
        }

        private void Call()
        {
            LoadState();
            _il.Emit(OpCodes.Ldc_I4, _arguments.Length);
            _il.Emit(OpCodes.Ldc_I4, _results);
            _il.Emit(OpCodes.Call, Known.Call);
        }

        private void ReadResults()
        {
            // Negative indexes count from the top of the Lua stack: of 3 results, the return value
            // is at -3 and the references at -2 and -1.
            var index = -_results;
            if (_result is not null)
            {
                LoadResult(_result.LocalType, index++);
                _il.Emit(OpCodes.Stloc, _result);
            }
            foreach (var parameter in _references)
            {
                var type = parameter.ParameterType.GetElementType()!;
                // Stobj takes the address below the value, so the address is loaded before the
                // result is converted.
                _il.Emit(OpCodes.Ldarg, parameter.Position + 1);
                LoadResult(type, index++);
                _il.Emit(OpCodes.Stobj, type);
            }
        }

        private void EndCall()
        {
            LoadState();
            _il.Emit(OpCodes.Ldc_I4, _results);
            _il.Emit(OpCodes.Call, Known.EndCall);
        }

        /// <summary>Only a call without results can run later: its arguments are kept for it.</summary>
        private void LeaveForLater()
        {
            _il.Emit(OpCodes.Ldloc, _state);
            _il.Emit(OpCodes.Ldarg_0);
            if (_results == 0)
                LoadBoxedArguments();
            else
                _il.Emit(OpCodes.Ldnull);
            _il.Emit(OpCodes.Call, Known.CallLater);
        }

        private void LoadState()
        {
            _il.Emit(OpCodes.Ldloc, _state);
            _il.Emit(OpCodes.Ldloc, _lua);
        }

        /// <summary>
        /// Emits the load of an argument's value and returns the type of that value. For a
        /// by-reference parameter it reads through the address, so int&amp; gives an int.
        /// </summary>
        private Type LoadArgument(ParameterInfo parameter)
        {
            var type = parameter.ParameterType;
            _il.Emit(OpCodes.Ldarg, parameter.Position + 1);
            if (type.IsByRef)
                _il.Emit(OpCodes.Ldobj, type = type.GetElementType()!);
            return type;
        }

        private void LoadBoxedArguments()
        {
            _il.Emit(OpCodes.Ldc_I4, _arguments.Length);
            _il.Emit(OpCodes.Newarr, typeof(object));
            for (var i = 0; i < _arguments.Length; i++)
            {
                // Stelem_Ref consumes the array reference, so a copy is made for each item and the
                // array itself is left as the last argument of CallLater.
                _il.Emit(OpCodes.Dup);
                _il.Emit(OpCodes.Ldc_I4, i);
                _il.Emit(OpCodes.Box, LoadArgument(_arguments[i]));
                _il.Emit(OpCodes.Stelem_Ref);
            }
        }

        private void LoadResult(Type wanted, int index)
        {
            LoadState();
            _il.Emit(OpCodes.Ldc_I4, _results);
            _il.Emit(OpCodes.Ldc_I4, index);
            _il.Emit(OpCodes.Call, Known.ToResult(wanted));
        }
    }
}
