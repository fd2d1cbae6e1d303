/*
 * Holds the script state from InitSingleton until DestroySingleton, and Env is null outside that
 * span. The delegate fields let C# code convert JSON and protobuf data through functions that the
 * scripts supply, so they are null until a script has set them.
 */
using Zvk.Scripting;

namespace Zvk.Client.Core;

/// <summary>Owner of the game's one script state. Main thread only.</summary>
public sealed class LuaManager : SingletonBehaviour<LuaManager>
{
    public delegate LuaTable? DelegateJsonDecode(string json);

    public delegate string DelegateJsonEncode(LuaTable table);

    public delegate byte[]? DelegateProtobufEncode(string protobuf_type_name, LuaTable table);

    public delegate LuaTable? DelegateProtobufDecode(string protobuf_type_name, byte[] bytes);

    // The scripts fill these while the state starts.
    public DelegateJsonDecode? JsonDecode;
    public DelegateJsonEncode? JsonEncode;
    public DelegateProtobufEncode? ProtobufEncode;
    public DelegateProtobufDecode? ProtobufDecode;

    public LuaState? Env { get; private set; }

    /// <summary>
    /// Throws a NullReferenceException when there is no state, so check Env first during start and
    /// shutdown.
    /// </summary>
    public LuaTable NewTable() => Env!.NewTable();

    public void GarbageCollect() { }

    protected override void InitSingleton() => Env = new LuaState();

    protected override void DestroySingleton()
    {
        Env?.Dispose();
        Env = null;
    }
}
