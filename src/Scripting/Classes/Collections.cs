using System.Collections;

namespace Zvk.Scripting.Classes;

/// <summary>Copies script tables into arrays, lists and dictionaries, for C# members that take one.</summary>
internal static class Collections
{
    /// <summary>True for the collection types that a script table can fill.</summary>
    public static bool TakesTable(Type wanted) => wanted.IsArray || ListOf(wanted) is not null || MapOf(wanted) is not null;

    public static object FromTable(LuaState state, nint lua, int index, Type wanted)
    {
        LuaState.NeedStack(lua, 8);
        Lua.PushValue(lua, index);
        var table = Lua.GetTop(lua);
        var result = wanted.IsArray ? HostClass.Of(wanted.GetElementType()!).ReadItems(state, lua, table)
            : ListOf(wanted) is { } list ? Activator.CreateInstance(list, HostClass.Of(list.GenericTypeArguments[0]).ReadItems(state, lua, table))!
            : MapOf(wanted) is { } map ? ReadMap(state, lua, table, map)
            : state.Hold(lua, index);
        Lua.SetTop(lua, table - 1);
        return result;
    }

    private static IDictionary ReadMap(LuaState state, nint lua, int table, Type type)
    {
        var map = (IDictionary)Activator.CreateInstance(type)!;
        HostClass keys = HostClass.Of(type.GenericTypeArguments[0]), values = HostClass.Of(type.GenericTypeArguments[1]);
        // A script's finaliser could change the table meanwhile. lua_next would then raise an error that jumps over managed frames.
        Lua.PauseCollector(lua);
        try
        {
            Lua.PushNil(lua);
            while (Lua.Next(lua, table) != 0)
            {
                map[keys.Read(state, lua, -2)!] = values.Read(state, lua, -1);
                Lua.Pop(lua, 1);
            }
        }
        finally
        {
            Lua.ResumeCollector(lua);
        }
        return map;
    }

    private static Type? ListOf(Type wanted) => Filled(wanted, typeof(List<>), 1);

    private static Type? MapOf(Type wanted) => Filled(wanted, typeof(Dictionary<,>), 2);

    private static Type? Filled(Type wanted, Type open, int arguments)
    {
        if (wanted.GenericTypeArguments.Length != arguments)
            return null;
        var filled = open.MakeGenericType(wanted.GenericTypeArguments);
        return wanted.IsAssignableFrom(filled) ? filled : null;
    }
}
