using System.Collections;
using System.Text;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Client.Net.Registry;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Schema;
using Zvk.Scripting;
using Zvk.Scripting.Classes;

namespace Zvk.Client.Core.Scripts;

/// <summary>
/// Owns the game's one Lua state. The first script, "Internal/init_global", sets the delegate fields below, through which C# calls what
/// is written in Lua. Main thread only.
/// </summary>
public sealed class LuaManager : SingletonBehaviour<LuaManager>
{
    private const string ScriptFolder = "Data/Lua/";
    private const string FirstScript = "Internal/init_global";

    private List<byte[]>? _collected;

    public delegate void DelegateInitGlobal(Type[] types, LuaManager manager);

    public delegate object?[]? DelegateDoChunk(string path, LuaTable? env, bool forceReload);

    public delegate void DelegateCollectGarbage();

    public delegate LuaTable? DelegateCreateSandbox();

    public delegate void DelegateDestroySandbox(LuaTable table);

    public delegate LuaTable? DelegateJsonDecode(string json);

    public delegate string DelegateJsonEncode(LuaTable table);

    public delegate byte[]? DelegateProtobufEncode(string protobuf_type_name, LuaTable table);

    public delegate LuaTable? DelegateProtobufDecode(string protobuf_type_name, byte[] bytes);

    public DelegateDoChunk? DoChunk;
    public DelegateCollectGarbage? CollectGarbage;
    public DelegateCreateSandbox? CreateSandbox;
    public DelegateDestroySandbox? DestroySandbox;
    public DelegateJsonDecode? JsonDecode;
    public DelegateJsonEncode? JsonEncode;
    public DelegateProtobufEncode? ProtobufEncode;
    public DelegateProtobufDecode? ProtobufDecode;

    /// <summary>Seconds that a script may block the game before it fails; 0 for no limit. Set when people play, not in tests.</summary>
    public static int Patience { get; set; }

    /// <summary>Null after <see cref="Release"/>.</summary>
    public LuaState? Env { get; private set; }

    public bool Disposed { get; private set; }

    /// <summary>Called in every frame: releases what C# and Lua no longer need of each other.</summary>
    public void Tick() => Env?.Tick();

    public void GarbageCollect() => GC();

    public void GC()
    {
        Tick();
        CollectGarbage?.Invoke();
    }

    public LuaTable NewTable() => Env!.NewTable();

    /// <summary>Runs code in the global environment and returns all its results.</summary>
    public object?[] DoString(string code) => Env!.Run(code);

    /// <summary>Runs a script file with a table as its globals. Null without a path.</summary>
    public object?[]? DoAsset(string? path, LuaTable? env, bool forceReload = false) => path is null ? null : DoChunk?.Invoke(path, env, forceReload);

    /// <summary>The text of a script by its path below the script folder, without extension; null when there is none.</summary>
    public byte[]? LuaLoader(string filepath)
    {
        var script = ResourceManager.Instance?.GetBytes(ScriptFolder + filepath);
        if (script is not null)
            _collected?.Add(script);
        return script;
    }

    /// <summary>Begins to collect the scripts that are loaded, for <see cref="ReadAhead"/>.</summary>
    public void CollectScripts() => _collected = [];

    /// <summary>
    /// Builds, on another thread, the access to all members that the collected scripts may use. Otherwise their first use would delay a
    /// frame.
    /// </summary>
    public Task ReadAhead()
    {
        var scripts = _collected ?? [];
        _collected = null;
        BackgroundWork.Begin();
        return Task.Run(() =>
        {
            try
            {
                Foresight.Read([.. scripts.Select(Encoding.UTF8.GetString)]);
            }
            catch (Exception error)
            {
                // Nothing is lost: what is missing is built on its first use.
                Log.Exception(error);
            }
            finally
            {
                BackgroundWork.End();
            }
        });
    }

    /// <summary>
    /// Writes the table as JSON: as plain text with key 0, else encoded with the key. If the disk refuses, that is only logged, so that
    /// signing in or changing a setting goes on without it.
    /// </summary>
    public void SaveToFile(LuaTable? table, string path, uint keyHash = 0)
    {
        if (table is not null && JsonEncode?.Invoke(table) is { } json)
            ResourceManager.TryChange(() => ResourceManager.Instance?.WriteBytes(path, Encoding.UTF8.GetBytes(json), keyHash));
    }

    /// <summary>Null when the file is missing or damaged.</summary>
    public LuaTable? LoadFromFile(string path, uint keyHash = 0) =>
        ResourceManager.Instance?.ReadBytes(path, keyHash) is { } bytes ? ProtoHelper.JsonToLuaTable(Encoding.UTF8.GetString(bytes)) : null;

    /// <summary>Closes the Lua state. Tables and functions of it that others still hold do nothing from then on.</summary>
    public void Release()
    {
        DoChunk = null;
        CollectGarbage = null;
        CreateSandbox = null;
        DestroySandbox = null;
        JsonDecode = null;
        JsonEncode = null;
        ProtobufEncode = null;
        ProtobufDecode = null;
        Env?.Dispose();
        Env = null;
        Disposed = true;
    }

    protected override void InitSingleton()
    {
        CustomGenConfig.Apply();
        Env = new LuaState
        {
            IsDestroyed = static thing => thing is EngineObject { IsDestroyed: true },
            Post = Loom.Post,
            Loader = LuaLoader,
            FindMessage = FindMessage,
            Patience = Patience,
        };
        Env.Globals.Set("__EditorMode", false);
        try
        {
            if (DoString($"return require '{FirstScript}'") is not [LuaFunction init, ..])
                throw new LuaException("it returns no function");
            init.To<DelegateInitGlobal>()([typeof(Hashtable), typeof(Dictionary<string, string>)], this);
            if (EmptySlots() is { Length: > 0 } empty)
                throw new LuaException($"it leaves {string.Join(", ", empty)} empty");
        }
        catch (LuaException error)
        {
            GameDebug.LogError("Lua", $"{FirstScript}: {error.Message}");
        }
    }

    protected override void DestroySingleton()
    {
        if (!Application.IsQuitting)
            Release();
    }

    protected override void OnFrame() => Tick();

    private string[] EmptySlots() =>
        [.. GetType().GetFields().Where(field => field.FieldType.IsSubclassOf(typeof(Delegate)) && field.GetValue(this) is null).Select(field => field.Name)];

    /// <summary>Finds a message type by its full name, or by its last part if only one type has that.</summary>
    private static MessageDescriptor? FindMessage(string name) =>
        ProtoHelper.FindType(name) ??
        (typeof(ScMessage).Assembly.GetTypes().Where(type => type.Name == name && type.IsAssignableTo(typeof(IMessage))).Take(2).ToArray() is [var only]
            ? ((IMessage)Activator.CreateInstance(only)!).Descriptor
            : null);
}
