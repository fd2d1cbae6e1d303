using System.Buffers;
using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.InteropServices;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Scripts;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Net.Registry;

/// <summary>
/// Creates messages by the full name of their type ("ApiDungeon.result"), and converts them to and from bytes, JSON and Lua. Names are
/// looked up in the compiled schema itself. The first use of one only loads the file that declares it, with its imports: all 92 files
/// together take more than a second.
/// </summary>
public static class ProtoHelper
{
    private static readonly SearchValues<char> _nameCharacters =
        SearchValues.Create("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_.");

    private static readonly JsonFormatter _formatter = new(JsonFormatter.Settings.Default.WithFormatDefaultValues(true));

    public static JsonParser Parser { get; } = new(JsonParser.Settings.Default.WithIgnoreUnknownFields(true));

    private static readonly ConcurrentDictionary<string, MessageDescriptor> _types = new(StringComparer.Ordinal);

    /// <summary>A new, empty message; null when no type of the registry has that full name. Any thread.</summary>
    public static IMessage? CreateByName(string typename) => FindType(typename)?.Parser.ParseFrom(ReadOnlySpan<byte>.Empty);

    /// <summary>The type of that full name; null for unknown ones and for those the schema keeps out of the registry.</summary>
    public static MessageDescriptor? FindType(string typename)
    {
        if (_types.TryGetValue(typename, out var known))
            return known;
        if (typename.AsSpan().ContainsAnyExcept(_nameCharacters))
            return null;

        var type = typeof(ScMessage).Assembly.GetType($"{typeof(ScMessage).Namespace}.{typename.Replace(".", "+Types+", StringComparison.Ordinal)}");
        var descriptor = type?.GetProperty("Descriptor", BindingFlags.Public | BindingFlags.Static)?.GetValue(null) as MessageDescriptor;
        if (descriptor is null || descriptor.GetOptions()?.GetExtension(OptionsExtensions.NoReflection) == true)
            return null;
        return _types.GetOrAdd(typename, descriptor);
    }

    /// <summary>The fields that form the key of a table's rows, by the names that scripts know.</summary>
    public static string[] KeysOf(string typename) =>
        [.. FindType(typename)?.Fields.InDeclarationOrder().Where(field => field.GetOptions()?.GetExtension(OptionsExtensions.Pk) == true).Select(field => field.JsonName) ?? []];

    /// <summary>Reads a message; null for an unknown type. Malformed data throw an exception, unlike in the generic overload.</summary>
    public static IMessage? FromData(string type, byte[]? data)
    {
        var message = CreateByName(type);
        if (data is not null)
            message?.MergeFrom(data);
        return message;
    }

    /// <summary>Reads a message. If the data are malformed, it is filled as far as they could be read.</summary>
    public static T? FromData<T>(byte[]? data) where T : class, IMessage, new()
    {
        if (data is null)
            return null;

        var message = new T();
        try
        {
            message.MergeFrom(data);
        }
        catch (InvalidProtocolBufferException)
        {
        }
        return message;
    }

    /// <summary>Members that T does not know are skipped. Null, and a line in the log, for anything else that does not fit.</summary>
    public static T? FromJson<T>(string json) where T : class, IMessage, new()
    {
        try
        {
            return Parser.Parse<T>(json);
        }
        catch (Exception failure)
        {
            GameDebug.LogWarning("Protobuf", $"Unreadable {typeof(T).Name}: {failure.Message}");
            return null;
        }
    }

    /// <summary>Writes all fields, also those with default values.</summary>
    public static string ToJson(IMessage message) => _formatter.Format(message);

    /// <summary>
    /// Null without a Lua state or a message. Scripts know the type by its simple name, without the types that contain it.
    /// </summary>
    public static LuaTable? ToLuaTable(IMessage? message) =>
        message is null ? null : LuaManager.Instance?.ProtobufDecode?.Invoke(message.GetType().Name, message.ToByteArray());

    /// <inheritdoc cref="ToLuaTable"/>
    public static T? FromLuaTable<T>(LuaTable luaTable) where T : class, IMessage, new() =>
        FromData<T>(LuaManager.Instance?.ProtobufEncode?.Invoke(typeof(T).Name, luaTable));

    /// <summary>Null without a Lua state, and for text that isn't valid JSON, which servers may send.</summary>
    public static LuaTable? JsonToLuaTable(string json)
    {
        try
        {
            return LuaManager.Instance?.JsonDecode?.Invoke(json);
        }
        catch (LuaException)
        {
            return null;
        }
    }

    /// <summary>The array inside the value, if possible without a copy. It must not be changed.</summary>
    public static byte[] ToByteArrayUnsafe(ByteString byteString) =>
        MemoryMarshal.TryGetArray(byteString.Memory, out var segment) && segment.Offset == 0 && segment.Array!.Length == segment.Count
            ? segment.Array
            : byteString.ToByteArray();

    /// <summary>Wraps the array without copying it: the caller must not use it any more.</summary>
    public static ByteString CopyFromUnsafe(byte[] data) => UnsafeByteOperations.UnsafeWrap(data);
}
