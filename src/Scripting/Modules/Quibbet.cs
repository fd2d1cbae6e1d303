using System.Buffers;
using System.Text;
using System.Text.Unicode;

namespace Zvk.Scripting.Modules;

/// <summary>
/// The script module "quibbet": JSON text to and from script tables.
/// <para>
/// Whole numbers become integers. A null keeps its place in an array and drops its key in an object. An empty table is
/// written as an object unless it was read as an array.
/// </para>
/// </summary>
internal static class Quibbet
{
    /// <summary>Tables that are nested deeper are refused. This also stops tables that contain themselves.</summary>
    public const int DeepestNesting = 500;

    /// <summary>The bytes that must be escaped inside quotes.</summary>
    public static readonly SearchValues<byte> Special = SearchValues.Create([.. Enumerable.Range(0, 32).Select(i => (byte)i), (byte)'"', (byte)'\\']);

    public static readonly (string Name, int Function)[] Functions =
    [
        ("decode", LuaState.Number(Decode)),
        ("encode", LuaState.Number(Encode)),
    ];

    /// <summary>Replaces what is not valid UTF-8 by U+FFFD.</summary>
    public static ReadOnlySpan<byte> Mend(ReadOnlySpan<byte> text) => Utf8.IsValid(text) ? text : Encoding.UTF8.GetBytes(Encoding.UTF8.GetString(text));

    private static int Decode(LuaState state, nint lua)
    {
        if (Lua.Type(lua, 1) != Lua.String)
            throw new LuaException("JSON to decode must be a string");
        var text = Mend(LuaState.BytesAt(lua, 1));
        Lua.PauseCollector(lua);
        try
        {
            new JsonReader(state, lua, text).Read();
        }
        finally
        {
            Lua.ResumeCollector(lua);
        }
        return 1;
    }

    private static int Encode(LuaState state, nint lua)
    {
        Lua.SetTop(lua, 1);
        using JsonWriter writer = new(state, lua);
        writer.Write(1);
        LuaState.PushBytes(lua, writer.Written);
        return 1;
    }
}
