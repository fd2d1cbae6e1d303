using System.Collections.Concurrent;
using System.IO.Hashing;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>
/// Finds the answer to a request: a route written here (null passes it on), else a fixture, else what the schema says the resource answers, with default values.
/// </summary>
internal sealed class Routes
{
    private const int RepliesKept = 200;

    private readonly ConcurrentDictionary<string, Func<HttpRequest, HttpReply?>> _table = new();
    private readonly Accounts _accounts;
    private readonly Fixtures _fixtures;

    public Routes(ServerOptions options, string address, Accounts accounts, Fixtures fixtures)
    {
        _accounts = accounts;
        _fixtures = fixtures;
        var patches = new Patches(options, address);
        _table["clientupdate"] = patches.Check;
        _table["patch/*"] = patches.Fetch;
        _table["Auth"] = _table["Auth/*"] = SignIn;
        _table["EntryReg"] = accounts.SignUp;
        _table["signup/new"] = request => fixtures.Answer(request, null, "") is { } page ? accounts.SignUp(page, request.Query.GetValueOrDefault("visit")) : null;
        var belongings = new Belongings(fixtures);
        var counters = new Counters(fixtures, belongings);
        _table["mail"] = _table["mail/*"] = counters.TakeEnclosed;
        _table["ShopTrade"] = counters.Buy;
        _table["purchasedelevery"] = counters.Deliver;
        _table["dorm-arrangement"] = counters.Furnish;
        _table["applylist"] = new Acquaintances(fixtures).Answer;
        var fights = new Fights(fixtures, belongings);
        _table["dungeon"] = fights.Enter;
        _table["dungeon/*"] = fights.AskOrLeave;
        _table["dungeon/*/active"] = fights.Report;
        _table["dungeon/*/balance"] = fights.Settle;
    }

    /// <summary>A route of the caller's own. One segment may be "*" and takes any, the last or the one before it.</summary>
    public void Add(string path, Func<HttpRequest, HttpReply> answer) => _table[HttpRequest.RouteOf(path)] = answer;

    public HttpReply Answer(HttpRequest request)
    {
        try
        {
            var resource = Resource.Find(request.Route);
            var openId = request.Header("openid");
            if (resource is not { NeedsPlayer: true })
                return Find(request, resource, "");
            var known = request.Header("authorization").Split(' ') is ["Token", var token] && _accounts.Knows(openId, token);
            if (!known || !uint.TryParse(request.Header("worldid"), out _))
                return HttpReply.Kick(ErrorMessageBox.ErrorTokenVerifyFailed);
            return Act(request, resource, openId);
        }
        catch (Exception e)
        {
            // Most often a slip in a fixture. Whoever edits it reads here which file and line.
            return HttpReply.Error(500, e.Message);
        }
    }

    /// <summary>
    /// Whatever a player has done is written down before he hears that it is done, and the reply with it. A client that got none sends the request again
    /// with its number: it gets the reply that was lost, and nothing happens twice, even if this server was started anew meanwhile. Copied requests share
    /// a number, so the number alone does not tell. Players' requests are answered one after another.
    /// </summary>
    private HttpReply Act(HttpRequest request, Resource resource, string openId)
    {
        var given = _fixtures.Given;
        lock (given)
        {
            if (request.Method == "GET")
                return Find(request, resource, openId);
            var number = request.Header("msgseq");
            var mark = $"{Accounts.HashOf(request.Header("authorization").Split(' ')[^1])} {number} {request.Method} {request.Target} {Crc32.HashToUInt32(request.Body):x8}";
            if (number != "" && given.TryGetValue(mark, out var reply))
                return reply;
            reply = Find(request, resource, openId);
            if (number != "")
            {
                if (given.Count == RepliesKept)
                    given.RemoveAt(0);
                given[mark] = reply;
            }
            _fixtures.Save();
            return reply;
        }
    }

    private HttpReply Find(HttpRequest request, Resource? resource, string openId)
    {
        var parts = request.Route.Split('/');
        var answer = _table.GetValueOrDefault(request.Route) ?? Any(^1) ?? Any(^2);
        if (answer?.Invoke(request) is { } reply)
            return reply;
        return _fixtures.Answer(request, resource, openId)
            ?? (resource is null ? HttpReply.NotFound(request.Route) : HttpReply.Record(request, resource.Reply(request.Method).Parser.ParseFrom([])));

        Func<HttpRequest, HttpReply?>? Any(Index place) =>
            place.Value > parts.Length ? null : _table.GetValueOrDefault(string.Join('/', parts.Select((part, i) => i == place.GetOffset(parts.Length) ? "*" : part)));
    }

    /// <summary>Numbers begin at 0 again with each start of a client, and a start always comes through here. A password brings a new key.</summary>
    private HttpReply SignIn(HttpRequest request)
    {
        if (request.Route.Split('/') is [_, var token])
        {
            var (key, given) = (Accounts.HashOf(token), _fixtures.Given);
            lock (given)
            {
                foreach (var mark in given.Keys.Where(mark => mark.StartsWith(key, StringComparison.Ordinal)).ToList())
                    given.Remove(mark);
            }
        }
        return _accounts.SignIn(request);
    }
}
