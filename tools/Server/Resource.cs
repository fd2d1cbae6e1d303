using System.Reflection;
using System.Text.RegularExpressions;
using Google.Protobuf.Reflection;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>
/// An HTTP resource of the schema. The routes come from the text of the .proto files; the descriptors of a file are only built when a route in it is asked for,
/// since all of them together take longer than the game's start.
/// </summary>
internal sealed partial class Resource
{
    /// <summary>Every route as its segments, by the first of them.</summary>
    private static readonly Lazy<ILookup<string, (string[] Pattern, Resource Resource)>> _routes = new(() => ReadAll().ToLookup(route => route.Pattern[0]));

    private readonly string _message;
    private readonly string _file;

    private Resource(string message, string file)
    {
        _message = message;
        _file = file;
    }

    /// <summary>Whether only a signed-in player may ask. The directory and the account server are asked before.</summary>
    public bool NeedsPlayer => _file is not ("dir.proto" or "accountorvel.proto");

    /// <summary>The body of a request.</summary>
    public MessageDescriptor Request => Describe(_message);

    /// <summary>Finds the resource that serves a route: if several do, the one whose pattern names most of its segments.</summary>
    public static Resource? Find(string route)
    {
        var segments = route.Split('/');
        return _routes.Value[segments[0]].Select(route => (route.Resource, Named: Match(route.Pattern, segments)))
            .Where(match => match.Named >= 0).OrderByDescending(match => match.Named).FirstOrDefault().Resource;
    }

    /// <summary>The message that answers a verb: the one named after it, else `result`, else the empty one.</summary>
    public MessageDescriptor Reply(string method) =>
        Request.NestedTypes.FirstOrDefault(type => type.Name == method.ToLowerInvariant())
        ?? Request.NestedTypes.FirstOrDefault(type => type.Name == "result")
        ?? NoneResponse.Descriptor;

    /// <summary>A message type by its full name, as "ApiMail.result".</summary>
    public static MessageDescriptor Describe(string name)
    {
        var names = name.Split('.');
        var outer = typeof(NoneResponse).Assembly.GetType($"{typeof(NoneResponse).Namespace}.{names[0]}")
            ?.GetProperty(nameof(NoneResponse.Descriptor), BindingFlags.Public | BindingFlags.Static)?.GetValue(null) as MessageDescriptor;
        foreach (var nested in names.Skip(1))
            outer = outer?.NestedTypes.FirstOrDefault(type => type.Name == nested);
        return outer ?? throw new InvalidDataException($"The schema has no message {name}.");
    }

    /// <summary>How many segments of the route the pattern names, or -1 when it does not fit.</summary>
    private static int Match(string[] pattern, string[] segments)
    {
        if (pattern.Length != segments.Length)
            return -1;
        var named = 0;
        for (var i = 0; i < segments.Length; i++)
        {
            if (pattern[i] == segments[i])
                named++;
            else if (!(pattern[i].StartsWith("<string:") || (pattern[i].StartsWith("<int:") && long.TryParse(segments[i], out _))))
                return -1;
        }
        return named;
    }

    private static IEnumerable<(string[] Pattern, Resource Resource)> ReadAll()
    {
        var assembly = typeof(Resource).Assembly;
        foreach (var file in assembly.GetManifestResourceNames().Where(name => name.EndsWith(".proto")).Order())
        {
            using var text = new StreamReader(assembly.GetManifestResourceStream(file)!);
            foreach (Match match in UrlsOption().Matches(text.ReadToEnd()))
            {
                var resource = new Resource(match.Groups["message"].Value, file);
                foreach (var route in match.Groups["urls"].Value.Split(','))
                    yield return (route.Trim().Trim('/').Split('/'), resource);
            }
        }
    }

    [GeneratedRegex("""^message (?<message>\w+) \{\n  option \(urls\) = "(?<urls>[^"]*)";""", RegexOptions.Multiline)]
    private static partial Regex UrlsOption();
}
