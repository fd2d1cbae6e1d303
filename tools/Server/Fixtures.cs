using System.Collections;
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using System.Text.RegularExpressions;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>
/// Reads what the routes answer from files that people edit: a reply in route.json or, for one verb only, in route.patch.json; a page in
/// route.html or route.txt, for readers of Chinese in route.zh.html. These files stay as they are: a player who changes something gets a
/// copy of the file, which is saved.
/// </summary>
internal sealed partial class Fixtures(string folder, string address, KeptFile? kept = null)
{
    /// <summary>The records that a client gets at once unless it asks for fewer. It waits for each page before it asks for the next.</summary>
    private const int PageSize = 1000;

    private static readonly JsonDocumentOptions _relaxed = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    /// <summary>For what another version of this program has saved: a field that only one of them knows must not cost the player the rest.</summary>
    private static readonly JsonParser _lenient = new(JsonParser.Settings.Default.WithIgnoreUnknownFields(true));

    /// <summary>Records of one type, from a file with "type" and "list".</summary>
    private sealed record Collection(MessageDescriptor Type, FieldDescriptor Key, int PageSize, List<IMessage> Records)
    {
        /// <summary>
        /// All records that the file has ever had for this player, also those that the player has used up: by their keys, as JSON. Null in
        /// copies that an earlier program has saved.
        /// </summary>
        public Dictionary<string, string>? Known { get; init; }

        public IMessage? Find(string key) => Records.Find(record => KeyOf(record) == key);
        public string KeyOf(IMessage record) => $"{Key.Accessor.GetValue(record)}";

        /// <summary>
        /// The player's copy with everything that has changed in the file since. What the player has changed stays: a whole record if the file
        /// has lost it, otherwise single fields.
        /// </summary>
        public Collection With(Collection file)
        {
            var known = new Dictionary<string, string>(Known ?? file.Known!);
            var now = file.Records.DistinctBy(KeyOf).ToDictionary(KeyOf);
            var added = now.Keys.Except(known.Keys).Except(Records.Select(KeyOf)).Select(key => now[key]).ToArray();
            var records = new List<IMessage>();
            foreach (var own in Records)
            {
                var key = KeyOf(own);
                var before = known.GetValueOrDefault(key);
                if (now.TryGetValue(key, out var record))
                    records.Add(before is null || before == file.Known![key] ? own : Merge(own, before, record));
                else if (before is null || !JsonNode.DeepEquals(ToJson(own), JsonNode.Parse(before)))
                    records.Add(own);
                else
                    known.Remove(key);
            }
            foreach (var (key, record) in file.Known!)
                known[key] = record;
            return this with { Records = [.. records, .. added], Known = known, PageSize = file.PageSize };
        }

        /// <summary>The file's record, with what the player has changed since it was as <paramref name="before"/>.</summary>
        private IMessage Merge(IMessage own, string before, IMessage now)
        {
            var (mine, old, merged) = (ToJson(own).AsObject(), JsonNode.Parse(before)!.AsObject(), ToJson(now).AsObject());
            foreach (var name in mine.Concat(old).Select(static member => member.Key).Distinct().Where(name => !JsonNode.DeepEquals(mine[name], old[name])))
                merged[name] = mine[name]?.DeepClone();
            return _lenient.Parse(merged.ToJsonString(), Type);
        }
    }

    /// <summary>A player's own copy of a file, as it is saved: records in the form of the files, or one reply with its type.</summary>
    private sealed record Copy(string Player, string Route, string? Reply, JsonNode Content);

    private sealed record Copies(DateOnly Day, [property: JsonRequired] List<Copy> Changed);

    private readonly Lock _lock = new();
    private Dictionary<(string Player, string File), object>? _changed;

    /// <summary>
    /// Saved copies of files that this release doesn't have, or can't read. A later release may bring them back, so they stay saved.
    /// </summary>
    private readonly List<Copy> _foreign = [];

    /// <summary>The day that the shops were last filled for.</summary>
    private DateOnly _day = Today;

    /// <summary>The reply that the files have for a request, or null.</summary>
    public HttpReply? Answer(HttpRequest request, Resource? resource)
    {
        lock (_lock)
        {
            var verb = request.Method.ToLowerInvariant();
            if (PathOf($"{request.Route}.{verb}.json") is { } own)
                return Reply(request, resource, own);
            if (PathOf(request.Route + ".json") is { } file)
                return Whole(request, resource, file);
            if ((PathOf($"{request.Route}.{request.Header("accept-language")}.html") ?? PathOf(request.Route + ".html")) is { } page)
                return HttpReply.Text(Fill(page), "text/html");
            if (PathOf(request.Route + ".txt") is { } text)
                return HttpReply.Text(Fill(text));

            // A single record of a list. Other resources can lie below a list or a reply too, such as "equip/on".
            var slash = request.Route.LastIndexOf('/');
            if (resource is null || slash < 1 || Resource.Find(request.Route[..slash]) != resource || PathOf(request.Route[..slash] + ".json") is not { } parent)
                return null;
            var content = request.Method == "GET" ? Open(request.Player, parent, resource) : Own(request.Player, parent, resource);
            return content is Collection all ? Element(request, resource, all, request.Route[(slash + 1)..]) : null;
        }
    }

    /// <summary>The player's own records of a collection. Callers may change them: the changes are kept.</summary>
    public List<IMessage> Records(string player, string route)
    {
        lock (_lock)
            return PathOf(route + ".json") is { } file && Own(player, file, Resource.Find(route)) is Collection collection ? collection.Records : [];
    }

    /// <summary>The player's own copy of what a route answers to GET, or null. Callers may change it: the changes are kept.</summary>
    public T? Reply<T>(string player, string route) where T : class, IMessage
    {
        lock (_lock)
            return PathOf(route + ".json") is { } file ? Own(player, file, Resource.Find(route)) as T : null;
    }

    /// <summary>Saves what players have changed. False if that has failed.</summary>
    public bool Save()
    {
        lock (_lock)
        {
            return kept is null || _changed is not { } changed
                || kept.TryWrite(new Copies(_day, [.. _foreign, .. changed.Select(entry => Write(entry.Key.Player, entry.Key.File, entry.Value))]));
        }
    }

    /// <inheritdoc cref="Accounts.SaveRest"/>
    public void SaveRest()
    {
        if (kept is { IsBehind: true })
            Save();
    }

    /// <summary>The rows of a table that the game and its servers share.</summary>
    public IEnumerable<T> Table<T>() where T : class, IMessage
    {
        var name = typeof(T).Name;
        return (PathOf($"Tables/{name}.json") ?? SourceOf(name)) is { } file ? Parse(file).AsArray().Select(row => (T)ToMessage(row!, Resource.Describe(name), file)) : [];
    }

    /// <summary>The messages that the server sends when a client has sent one of this type, from push/type.json: a list, or a single one.</summary>
    public IReadOnlyList<IMessage> Pushes(string type) => PathOf($"push/{type}.json") is { } file && Parse(file) is var content
        ? [.. (content as JsonArray ?? [content]).SelectMany(messages => messages!.AsObject()).Select(message => ToMessage(message.Value!, TypeOf(message.Key, file), file))]
        : [];

    private static MessageDescriptor TypeOf(string name, string file)
    {
        try
        {
            return Resource.Describe(name);
        }
        catch (InvalidDataException e)
        {
            throw Wrong(file, LineOf(name, file), e.Message);
        }
    }

    private HttpReply? Whole(HttpRequest request, Resource? resource, string file)
    {
        var content = Open(request.Player, file, resource);
        if (content is string json)
            return HttpReply.RawJson(request, json);
        if (content is Collection collection)
            return request.Method == "GET" ? Page(request, collection) : null;
        if (request.Method != "GET")
            Change((IMessage)(content = Own(request.Player, file, resource)), request.Read(resource!.Request));
        var reply = content is ApiShopGoods.Types.get shop ? TownRoutes.ForSale(shop) : (IMessage)content;
        return resource!.Reply(request.Method) == reply.Descriptor ? HttpReply.Record(request, reply) : null;
    }

    internal static string PushAddressOf(string address) => $"ws{address["http".Length..]}/push";

    private static HttpReply Page(HttpRequest request, Collection collection)
    {
        // Clients pair these by position, so an unknown key gets an empty record.
        if (request.Query.TryGetValue("uids", out var keys))
            return HttpReply.List(request, collection.Type, [.. keys.Split(',').Select(key => collection.Find(key) ?? collection.Type.Parser.ParseFrom([]))]);

        var size = Number(request, "perPage", collection.PageSize);
        var page = Number(request, "page", 1);
        return HttpReply.List(request, collection.Type, [.. collection.Records.Skip((page - 1) * size).Take(size)], new PageInfo
        {
            Prev = page - 1,
            Next = page * size < collection.Records.Count ? page + 1 : 0,
            Total = collection.Records.Count,
            PerPage = size,
        });
    }

    private static int Number(HttpRequest request, string name, int otherwise) =>
        int.TryParse(request.Query.GetValueOrDefault(name), out var number) && number > 0 ? number : otherwise;

    private static HttpReply Element(HttpRequest request, Resource resource, Collection collection, string key)
    {
        if (collection.Find(key) is not { } record)
            return HttpReply.NotFound(request.Route);
        if (request.Method == "GET")
            return HttpReply.Record(request, record);

        if (request.Method == "DELETE")
            collection.Records.Remove(record);
        else if (record is STItem or STActor)
            return HttpReply.Refusal(ErrorMessageBox.ErrorMustBeGm); // Otherwise players could give themselves things and levels.
        else
            Change(record, request.Read(resource.Request));

        var reply = resource.Reply(request.Method).Parser.ParseFrom([]);
        var recordField = reply.Descriptor.Fields.InDeclarationOrder()
            .FirstOrDefault(field => !field.IsRepeated && field.FieldType == FieldType.Message && field.MessageType == collection.Type);
        recordField?.Accessor.SetValue(reply, record);
        return HttpReply.Record(request, reply);
    }

    /// <summary>Takes over what a request sets into the fields of the same name, in the record or in its `result`.</summary>
    private static void Change(IMessage record, IMessage request)
    {
        var unset = request.Descriptor.Parser.ParseFrom([]);
        foreach (var given in request.Descriptor.Fields.InDeclarationOrder())
        {
            var value = given.Accessor.GetValue(request);
            var field = record.Descriptor.FindFieldByName(given.Name);
            if (Equals(value, given.Accessor.GetValue(unset)) || field is null || field.IsRepeated != given.IsRepeated || field.FieldType != given.FieldType
                || (field.FieldType == FieldType.Message && field.MessageType != given.MessageType))
                continue;
            if (field.IsRepeated)
            {
                var list = (IList)field.Accessor.GetValue(record);
                list.Clear();
                foreach (var element in (IList)value)
                    list.Add(element);
            }
            else
            {
                field.Accessor.SetValue(record, value);
            }
        }
        var inner = record.Descriptor.FindFieldByName("result");
        if (inner is { IsRepeated: false } && inner.Accessor.GetValue(record) is IMessage result)
            Change(result, request);
    }

    private HttpReply Reply(HttpRequest request, Resource? resource, string file) =>
        resource is null ? HttpReply.RawJson(request, Parse(file).ToJsonString()) : HttpReply.Record(request, ToMessage(Parse(file), resource.Reply(request.Method), file));

    private static DateOnly Today => DateOnly.FromDateTime(DateTime.Now);

    private Dictionary<(string Player, string File), object> Changed
    {
        get
        {
            _changed ??= ReadCopies();
            if (_day != Today)
            {
                _day = Today;
                foreach (var shop in _changed.Values.OfType<ApiShopGoods.Types.get>())
                    TownRoutes.Restock(shop);
            }
            return _changed;
        }
    }

    /// <summary>
    /// The player's own copy of a file, or else the file itself. Without a player no copies are read: the first request of each start would
    /// have to wait for that.
    /// </summary>
    private object Open(string player, string file, Resource? resource) =>
        (player == "" ? null : Changed.GetValueOrDefault((player, file))) ?? Load(file, resource);

    /// <summary>
    /// What a request may change. Without a player, that is a copy which is dropped after the reply: anybody can send such a request, and its
    /// file may hold addresses of this run only.
    /// </summary>
    private object Own(string player, string file, Resource? resource) =>
        player == "" ? Load(file, resource) : Changed[(player, file)] = Open(player, file, resource);

    private object Load(string file, Resource? resource)
    {
        var content = Parse(file);
        if (ToCollection(file, content) is { } all)
            return all with { Known = all.Records.DistinctBy(all.KeyOf).ToDictionary(all.KeyOf, static record => ToJson(record).ToJsonString()) };
        return resource is null ? content.ToJsonString() : ToMessage(content, resource.Reply("get"), file);
    }

    private static Collection? ToCollection(string file, JsonNode content, JsonParser? parser = null)
    {
        if (content is not JsonObject json || !json.ContainsKey("type") || json["list"] is not JsonArray list)
            return null;
        var type = Resource.Describe((string)json["type"]!);
        var key = (string?)json["key"] ?? "id";
        return new Collection(type, type.FindFieldByName(key) ?? throw new InvalidDataException($"{file}: {type.Name} has no field {key}."),
            (int?)json["pageSize"] ?? PageSize, [.. list.Select(record => ToMessage(record!, type, file, parser))])
        {
            Known = (json["known"] as JsonObject)?.ToDictionary(static known => known.Key, static known => $"{known.Value}"),
        };
    }

    private Copy Write(string player, string file, object content)
    {
        var route = Path.GetRelativePath(folder, file);
        return content is Collection all
            ? new(player, route, null, new JsonObject
            {
                ["type"] = all.Type.FullName,
                ["key"] = all.Key.Name,
                ["pageSize"] = all.PageSize,
                ["known"] = JsonSerializer.SerializeToNode(all.Known),
                ["list"] = new JsonArray([.. all.Records.Select(ToJson)]),
            })
            : new(player, route, ((IMessage)content).Descriptor.FullName, ToJson((IMessage)content));
    }

    private Dictionary<(string Player, string File), object> ReadCopies()
    {
        var changed = new Dictionary<(string, string), object>();
        if (kept?.Read<Copies>("all players start again without their belongings and fights") is not { } copies)
            return changed;
        _day = copies.Day;
        foreach (var copy in copies.Changed)
        {
            if (copy is not { Player: { } player, Route: { } route, Content: { } content })
                continue;
            // Saved on Windows, a route has backslashes.
            if (PathOf(route.Replace('\\', '/')) is { } file && ReadCopy(file, copy.Reply, content) is { } own)
                changed[(player, file)] = Renew(own, file);
            else
                _foreign.Add(copy);
        }
        return changed;
    }

    /// <summary>
    /// Reads a player's copy. Null if nobody can read what an older schema or somebody by hand wrote there: then the original file counts
    /// again.
    /// </summary>
    private static object? ReadCopy(string file, string? reply, JsonNode content)
    {
        try
        {
            return reply is null ? ToCollection(file, content, _lenient) : ToMessage(content, Resource.Describe(reply), file, _lenient);
        }
        catch (Exception error) when (error is InvalidProtocolBufferException or InvalidDataException or InvalidOperationException or FormatException)
        {
            return null;
        }
    }

    /// <summary>
    /// Brings a player's copy what has changed in the file since it was made: a new release can bring letters, goods and money of another kind.
    /// </summary>
    private object Renew(object own, string file)
    {
        try
        {
            switch (own)
            {
                // If the file has records of another kind by now, or tells them apart by another field, the copy stays as it is.
                case Collection copy when Load(file, null) is Collection now && (now.Type, now.Key) == (copy.Type, copy.Key):
                    return copy.With(now);
                case ApiShopGoods.Types.get shop:
                    return TownRoutes.Renew(shop, (ApiShopGoods.Types.get)ToMessage(Parse(file), ApiShopGoods.Types.get.Descriptor, file));
                case ApiPlayerBaseResource.Types.result purse:
                    var all = (ApiPlayerBaseResource.Types.result)ToMessage(Parse(file), ApiPlayerBaseResource.Types.result.Descriptor, file);
                    purse.Result.Add(all.Result.ExceptBy(purse.Result.Select(static money => money.Type), static money => money.Type));
                    return purse;
            }
        }
        catch (Exception error) when (error is InvalidDataException or InvalidOperationException)
        {
            // Whoever asks for the file itself is told of the mistake in it.
        }
        return own;
    }

    private static JsonNode ToJson(IMessage message) => JsonNode.Parse(JsonFormatter.Default.Format(message))!;

    private static IMessage ToMessage(JsonNode content, MessageDescriptor type, string file, JsonParser? parser = null)
    {
        try
        {
            return (parser ?? JsonParser.Default).Parse(content.ToJsonString(), type);
        }
        catch (Exception e) when (e is InvalidProtocolBufferException or InvalidJsonException)
        {
            // The parser knows no lines, but names the field or the value last.
            throw Wrong(file, LineOf(e.Message.Split(' ')[^1].Trim('"', '.'), file), $"{type.Name}: {e.Message}");
        }
    }

    private JsonNode Parse(string file)
    {
        try
        {
            return JsonNode.Parse(Fill(file), documentOptions: _relaxed)!;
        }
        catch (JsonException e)
        {
            throw Wrong(file, (int)(e.LineNumber ?? 0) + 1, e.Message.Split(" LineNumber:")[0]);
        }
    }

    /// <summary>The first line that contains this name or value in quotes; 0 if none does.</summary>
    private static int LineOf(string name, string file) =>
        Array.FindIndex(File.ReadAllLines(file), line => line.Contains($"\"{name}\"", StringComparison.Ordinal)) + 1;

    /// <param name="line">0 if unknown.</param>
    private static InvalidDataException Wrong(string file, int line, string message) => new(line > 0 ? $"{file}({line}): {message}" : $"{file}: {message}");

    /// <summary>
    /// Reads a text and fills its gaps: {server} and {push} with addresses of this server, {visit} with a new id, {now} and "{3 days ago}"
    /// with seconds since 1970.
    /// </summary>
    private string Fill(string file) => Blank().Replace(File.ReadAllText(file), blank => blank.Value switch
    {
        "{server}" => address,
        "{push}" => PushAddressOf(address),
        "{visit}" => Guid.NewGuid().ToString("N"),
        _ => DateTimeOffset.UtcNow.AddDays(-int.Parse("0" + blank.Groups["days"].Value, CultureInfo.InvariantCulture)).ToUnixTimeSeconds().ToString(),
    });

    /// <summary>
    /// A table among the game's sources, for a server that reads its fixtures there. A built server has its tables beside the fixtures.
    /// </summary>
    private string? SourceOf(string table) => Path.GetFullPath(Path.Combine(folder, "../Data/Xlsx", $"{table}.json")) is var file && File.Exists(file) ? file : null;

    /// <summary>A file of this folder, or null. Routes come from outside: nothing that leads out of the folder is found.</summary>
    private string? PathOf(string name)
    {
        var path = Path.GetFullPath(Path.Combine(folder, name));
        return path.StartsWith(Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)) + Path.DirectorySeparatorChar, StringComparison.Ordinal) && File.Exists(path) ? path : null;
    }

    [GeneratedRegex(@"\{(server|push|visit|now|(?<days>\d{1,4}) days? ago)\}")]
    private static partial Regex Blank();
}
