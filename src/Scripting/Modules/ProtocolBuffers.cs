using Google.Protobuf.Reflection;

namespace Zvk.Scripting.Modules;

/// <summary>
/// The script module "pb": messages by name, straight between bytes and script tables.
/// <para>
/// A table's keys are the fields' JSON names; reading, writing and encoding take the names of the schema too. Enums are integers, and a
/// 64-bit number without sign keeps its bits. A field that the bytes don't hold reads as its default.
/// </para>
/// </summary>
internal sealed class ProtocolBuffers(LuaState state)
{
    public const int DeepestNesting = 100;

    public static readonly (string Name, int Function)[] Functions =
    [
        ("decode", LuaState.Number(Decode)),
        ("encode", LuaState.Number(Encode)),
        ("load", LuaState.Number((_, _) => 0)), // the schema is compiled in
    ];

    public LuaState State { get; } = state;

    private readonly Dictionary<MessageDescriptor, MessageForm> _forms = [];
    private readonly Dictionary<nint, MessageForm> _byName = [];

    public MessageForm FormOf(nint lua, MessageDescriptor message)
    {
        if (!_forms.TryGetValue(message, out var form))
            _forms[message] = form = new MessageForm(this, lua, message);
        return form;
    }

    /// <summary>What a list or map that the bytes don't hold reads as. It can't be filled, since all messages share it.</summary>
    public void PushEmpty(nint lua) => Lua.RawGet(lua, Lua.Registry, State.EmptyList);

    private static int Decode(LuaState state, nint lua)
    {
        var form = state.Messages.Find(lua);
        if (Lua.Type(lua, 2) != Lua.String)
            throw new LuaException($"the bytes of a {form.Name} are expected");
        Lua.PauseCollector(lua);
        try
        {
            new MessageReader(lua, LuaState.BytesAt(lua, 2)).Read(form);
        }
        finally
        {
            Lua.ResumeCollector(lua);
        }
        return 1;
    }

    private static int Encode(LuaState state, nint lua)
    {
        var form = state.Messages.Find(lua);
        if (Lua.Type(lua, 2) != Lua.Table)
            throw new LuaException($"a table for a {form.Name} is expected");
        using MessageWriter writer = new(state, lua);
        // A script's finaliser could change the tables meanwhile.
        Lua.PauseCollector(lua);
        try
        {
            writer.Write(form, 2);
        }
        finally
        {
            Lua.ResumeCollector(lua);
        }
        LuaState.PushBytes(lua, writer.Written);
        return 1;
    }

    /// <summary>The message named by the first argument. A name is looked up once, then known by its address.</summary>
    private MessageForm Find(nint lua)
    {
        var address = Lua.ToPointer(lua, 1);
        if (_byName.TryGetValue(address, out var known))
            return known;
        var name = State.To<string>(lua, 1) ?? "";
        var message = State.FindMessage?.Invoke(name) ?? throw new LuaException($"no message is called '{name}'");
        Lua.PushValue(lua, 1);
        Lua.Ref(lua, Lua.Registry);
        return _byName[address] = FormOf(lua, message);
    }
}
