/*
 * Looks up the LuaState methods and the LuaReference field once by reflection, so that code which
 * emits IL can name them as call targets. Generic methods are kept in open form, and Push, To and
 * their siblings close them over the C# type at hand. NewMethod creates the empty method that such
 * calls are emitted into.
 */
using System.Reflection;
using System.Reflection.Emit;

namespace Zvk.Scripting.Classes;

/// <summary>The members of <see cref="LuaState"/> that generated methods call.</summary>
internal static class Known
{
    public static readonly FieldInfo StateOfReference = typeof(LuaReference).GetField(nameof(LuaReference.State), Any)!;
    public static readonly MethodInfo BeginCall = Of(nameof(LuaState.BeginCall));
    public static readonly MethodInfo Call = Of(nameof(LuaState.Call));
    public static readonly MethodInfo CallLater = Of(nameof(LuaState.CallLater));
    public static readonly MethodInfo EndCall = Of(nameof(LuaState.EndCall));
    public static readonly MethodInfo Target = Of(nameof(LuaState.Target));
    public static readonly MethodInfo ValueAddress = Of(nameof(LuaState.ValueAddress));

    private const BindingFlags Any = BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;

    private static readonly MethodInfo _push = Of(nameof(LuaState.Push));
    private static readonly MethodInfo _to = Of(nameof(LuaState.To));
    private static readonly MethodInfo _toResult = Of(nameof(LuaState.ToResult));
    private static readonly MethodInfo _toOptional = Of(nameof(LuaState.ToOptional));
    private static readonly MethodInfo _toRest = Of(nameof(LuaState.ToRest));

    public static MethodInfo Push(Type type) => _push.MakeGenericMethod(type);

    public static MethodInfo To(Type type) => _to.MakeGenericMethod(type);

    public static MethodInfo ToResult(Type type) => _toResult.MakeGenericMethod(type);

    public static MethodInfo ToOptional(Type type) => _toOptional.MakeGenericMethod(type);

    public static MethodInfo ToRest(Type type) => _toRest.MakeGenericMethod(type);

    /// <summary>
    /// The last argument skips visibility checks, so the emitted code may use members that aren't
    /// public.
    /// </summary>
    public static DynamicMethod NewMethod(string name, Type result, params Type[] parameters) => new(name, result, parameters, typeof(LuaState).Module, true);

    /// <summary>
    /// The lookup goes by name alone, so each method named here must have no overloads. A second
    /// one would throw AmbiguousMatchException while the static fields are set, and the whole class
    /// would be unusable.
    /// </summary>
    private static MethodInfo Of(string name) => typeof(LuaState).GetMethod(name, Any)!;
}
