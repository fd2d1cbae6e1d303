using System.Collections;
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>
/// What the routes answer, read from files that people edit: a reply in route.json or, for one verb only, in route.patch.json; a page in route.html or route.txt.
/// What a player changes is kept in memory until the server ends; the files stay as they are.
/// </summary>
internal sealed partial class Fixtures(string folder, string address)
{
    private const int PageSize = 50;
    private static readonly JsonDocumentOptions _relaxed = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    /// <summary>The records of a collection, as a file with "type" and "list" has them.</summary>
    private sealed record Collection(MessageDescriptor Type, FieldDescriptor Key, int PageSize, List<IMessage> Records)
    {
        public IMessage? Find(string key) => Records.Find(record => Key.Accessor.GetValue(record).ToString() == key);
    }

    private readonly Dictionary<(string Player, string File), object> _changed = [];

    /// <summary>The reply that the files have for a request, or null.</summary>
    public HttpReply? Answer(HttpRequest request, Resource? resource, string player)
    {
        lock (_changed)
        {
            var verb = request.Method.ToLowerInvariant();
            if (PathOf($"{request.Route}.{verb}.json") is { } own)
                return Reply(request, resource, Parse(own));
            if (PathOf(request.Route + ".json") is { } file)
            {
                var content = _changed.GetValueOrDefault((player, file)) ?? Load(file, resource);
                if (content is Collection collection)
                    return verb == "get" ? Page(request, collection) : null;
                if (verb != "get" && resource is not null && content is IMessage reply && Change(reply, request.Read(resource.Request)))
                    _changed[(player, file)] = reply;
                return content is not IMessage message ? HttpReply.RawJson(request, (string)content)
                    : resource!.Reply(verb) == message.Descriptor ? HttpReply.Record(request, message)
                    : null;
            }
            if (PathOf(request.Route + ".html") is { } page)
                return HttpReply.Text(Fill(page), "text/html");
            if (PathOf(request.Route + ".txt") is { } text)
                return HttpReply.Text(Fill(text));

            return resource is not null && request.Route.LastIndexOf('/') is > 0 and var slash && PathOf(request.Route[..slash] + ".json") is { } parent
                && (_changed.GetValueOrDefault((player, parent)) ?? Load(parent, resource)) is Collection all
                ? Element(request, resource, all, request.Route[(slash + 1)..], () => _changed[(player, parent)] = all)
                : null;
        }
    }

    /// <summary>The messages that the server sends when a client has sent one of this type, from push/type.json.</summary>
    public IReadOnlyList<IMessage> Pushes(string type) => PathOf($"push/{type}.json") is { } file
        ? [.. Parse(file).AsArray().SelectMany(messages => messages!.AsObject()).Select(message => ToMessage(message.Value!, Resource.Describe(message.Key)))]
        : [];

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

    private static HttpReply Element(HttpRequest request, Resource resource, Collection collection, string key, Action keep)
    {
        if (collection.Find(key) is not { } record)
            return HttpReply.NotFound(request.Route);
        if (request.Method == "GET")
            return HttpReply.Record(request, record);

        if (request.Method == "DELETE")
            collection.Records.Remove(record);
        else
            Change(record, request.Read(resource.Request));
        keep();

        var reply = resource.Reply(request.Method).Parser.ParseFrom([]);
        var place = reply.Descriptor.Fields.InDeclarationOrder().FirstOrDefault(field => !field.IsRepeated && field.FieldType == FieldType.Message && field.MessageType == collection.Type);
        place?.Accessor.SetValue(reply, record);
        return HttpReply.Record(request, reply);
    }

    /// <summary>Takes over what a request sets into the fields of the same name, in the record or in its `result`.</summary>
    private static bool Change(IMessage record, IMessage request)
    {
        var changed = false;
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
            changed = true;
        }
        var inner = record.Descriptor.FindFieldByName("result");
        return (inner is { IsRepeated: false } && inner.Accessor.GetValue(record) is IMessage result && Change(result, request)) || changed;
    }

    private static HttpReply Reply(HttpRequest request, Resource? resource, JsonNode content) =>
        resource is null ? HttpReply.RawJson(request, content.ToJsonString()) : HttpReply.Record(request, ToMessage(content, resource.Reply(request.Method)));

    private object Load(string file, Resource? resource)
    {
        var content = Parse(file);
        if (content is JsonObject json && json.ContainsKey("type") && json["list"] is JsonArray list)
        {
            var type = Resource.Describe((string)json["type"]!);
            var key = (string?)json["key"] ?? "id";
            return new Collection(type, type.FindFieldByName(key) ?? throw new InvalidDataException($"{file}: {type.Name} has no field {key}."),
                (int?)json["pageSize"] ?? PageSize, [.. list.Select(record => ToMessage(record!, type))]);
        }
        return resource is null ? content.ToJsonString() : ToMessage(content, resource.Reply("get"));
    }

    private static IMessage ToMessage(JsonNode content, MessageDescriptor type) => JsonParser.Default.Parse(content.ToJsonString(), type);

    private JsonNode Parse(string file)
    {
        try
        {
            return JsonNode.Parse(Fill(file), documentOptions: _relaxed)!;
        }
        catch (JsonException e)
        {
            throw new InvalidDataException($"{file}: {e.Message}", e);
        }
    }

    /// <summary>The text with this server's address for {server} and {push}, and seconds since 1970 for {now} and "{3 days ago}".</summary>
    private string Fill(string file) => Blank().Replace(File.ReadAllText(file), blank => blank.Value switch
    {
        "{server}" => address,
        "{push}" => "ws" + address["http".Length..] + "/push",
        _ => DateTimeOffset.UtcNow.AddDays(-int.Parse("0" + blank.Groups["days"].Value, CultureInfo.InvariantCulture)).ToUnixTimeSeconds().ToString(),
    });

    /// <summary>A file of this folder, or null. Routes come from outside: nothing that leads out of the folder is found.</summary>
    private string? PathOf(string name)
    {
        var path = Path.GetFullPath(Path.Combine(folder, name));
        return path.StartsWith(Path.GetFullPath(folder) + Path.DirectorySeparatorChar, StringComparison.Ordinal) && File.Exists(path) ? path : null;
    }

    [GeneratedRegex(@"\{(server|push|now|(?<days>\d{1,4}) days? ago)\}")]
    private static partial Regex Blank();
}
