using Google.Protobuf.Reflection;

namespace Zvk.Scripting.Modules;

/// <summary>
/// The script module "pb": converts messages between bytes and script tables. Scripts name the type of the message.
/// <para>
/// A table's keys are the fields' JSON names; reading, writing and encoding take the names of the schema too. Enums are integers. An
/// unsigned 64-bit number passes as the signed one with the same bits. A field that is missing in the bytes reads as its default.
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

    /// <summary>Pushes what a missing list or map reads as: one empty table for all messages, which therefore refuses new items.</summary>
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

    /// <summary>
    /// The type of message that the first argument names. It is found by the address of the name if that was used before.
    /// </summary>
    private MessageForm Find(nint lua)
    {
        var address = Lua.ToPointer(lua, 1);
        if (_byName.TryGetValue(address, out var known))
            return known;
        var name = State.To<string>(lua, 1) ?? "";
        var message = State.FindMessage?.Invoke(name) ?? throw new LuaException($"no message is called '{name}'");
        var form = FormOf(lua, message);
        // A longer name has another address each time that C# passes it.
        if (Lua.RawLength(lua, 1) <= Lua.LongestSharedText)
        {
            Lua.PushValue(lua, 1);
            Lua.Ref(lua, Lua.Registry);
            _byName[address] = form;
        }
        return form;
    }
}
