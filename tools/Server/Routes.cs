using System.Collections.Concurrent;
using System.IO.Hashing;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>
/// Answers requests. The first that knows an answer gives it: a handler of the route, a fixture, or the schema, which says what message the
/// resource answers with (an empty one then).
/// </summary>
internal sealed class Routes
{
    /// <summary>For all players together: others may send hundreds of requests before a client repeats one.</summary>
    private const int RepliesKept = 1000;

    private readonly ConcurrentDictionary<string, Func<HttpRequest, HttpReply?>> _handlers = new();
    private readonly Accounts _accounts;
    private readonly Fixtures _fixtures;

    /// <summary>The last replies to requests that may have changed something.</summary>
    private readonly OrderedDictionary<string, HttpReply> _replies = [];

    public Routes(ServerOptions options, string address, Accounts accounts, Fixtures fixtures)
    {
        _accounts = accounts;
        _fixtures = fixtures;
        var patches = new Patches(options, address);
        _handlers["clientupdate"] = patches.Check;
        _handlers["patch/*"] = patches.Fetch;
        _handlers["Auth"] = _handlers["Auth/*"] = SignIn;
        _handlers["EntryReg"] = accounts.SignUp;
        _handlers["signup/new"] = request => fixtures.Answer(request, null) is { } page ? accounts.SignUp(page, request.Query.GetValueOrDefault("visit")) : null;
        var belongings = new Belongings(fixtures);
        var town = new TownRoutes(fixtures, belongings);
        _handlers["mail"] = _handlers["mail/*"] = town.TakeEnclosed;
        _handlers["ShopTrade"] = town.Buy;
        _handlers["purchasedelevery"] = town.Deliver;
        _handlers["dorm-arrangement"] = town.Furnish;
        _handlers["applylist"] = new FriendRequests(fixtures).Answer;
        var fights = new Fights(fixtures, belongings);
        _handlers["dungeon"] = fights.Enter;
        _handlers["dungeon/*"] = fights.AskOrLeave;
        _handlers["dungeon/*/active"] = fights.Report;
        _handlers["dungeon/*/balance"] = fights.Settle;
    }

    /// <summary>Adds a handler for a route. Its last segment, or the one before that, may be "*", which stands for any.</summary>
    public void Add(string path, Func<HttpRequest, HttpReply> answer) => _handlers[HttpRequest.RouteOf(path)] = answer;

    public HttpReply Answer(HttpRequest request)
    {
        try
        {
            var resource = Resource.Find(request.Route);
            var openId = request.Header("openid");
            if (resource is not { NeedsPlayer: true })
                return Find(request, resource);
            var known = request.Header("authorization").Split(' ') is ["Token", var token] && _accounts.Knows(openId, token);
            if (!known || !uint.TryParse(request.Header("worldid"), out _))
                return HttpReply.Kick(ErrorMessageBox.ErrorTokenVerifyFailed);
            request.Player = openId;
            return Act(request, resource);
        }
        catch (Exception e)
        {
            // Most often a mistake in a fixture: the message names its file and line.
            return HttpReply.Error(500, e.Message);
        }
    }

    /// <summary>
    /// Answers a signed-in player. What a request has changed is saved before the reply is sent. A client that got no reply sends the
    /// request again with the same number: it gets the same reply, and nothing happens twice. The number alone doesn't identify a request,
    /// since copied ones share it. The requests of all players are answered one after another.
    /// </summary>
    private HttpReply Act(HttpRequest request, Resource resource)
    {
        lock (_replies)
        {
            if (request.Method == "GET")
                return Find(request, resource);
            var number = request.Header("msgseq");
            var requestKey = $"{Accounts.HashOf(request.Header("authorization").Split(' ')[^1])} {number} {request.Method} {request.Target} {Crc32.HashToUInt32(request.Body):x8}";
            if (number != "" && _replies.TryGetValue(requestKey, out var reply))
                return reply;
            reply = Find(request, resource);
            // The store forgets an order that was confirmed. This one isn't confirmed, so it comes again.
            if (!_fixtures.Save() && request.Route == "purchasedelevery")
                return HttpReply.Refusal(ErrorMessageBox.ErrorPurchaseFinishFailed);
            if (number != "")
            {
                if (_replies.Count == RepliesKept)
                    _replies.RemoveAt(0);
                _replies[requestKey] = reply;
            }
            return reply;
        }
    }

    private HttpReply Find(HttpRequest request, Resource? resource)
    {
        var parts = request.Route.Split('/');
        var answer = _handlers.GetValueOrDefault(request.Route) ?? FindPattern(^1) ?? FindPattern(^2);
        if (answer?.Invoke(request) is { } reply)
            return reply;
        return _fixtures.Answer(request, resource)
            ?? (resource is null ? HttpReply.NotFound(request.Route) : HttpReply.Record(request, resource.Reply(request.Method).Parser.ParseFrom([])));

        Func<HttpRequest, HttpReply?>? FindPattern(Index star) =>
            star.Value > parts.Length ? null : _handlers.GetValueOrDefault(string.Join('/', parts.Select((part, i) => i == star.GetOffset(parts.Length) ? "*" : part)));
    }

    /// <summary>
    /// Signs a player in. Each start of a client comes through here with the key of the last sign-in, and then numbers its requests from 0
    /// again: the earlier replies for this key must not answer them. A sign-in with a password gives a new key.
    /// </summary>
    private HttpReply SignIn(HttpRequest request)
    {
        if (request.Route.Split('/') is [_, var token])
        {
            var keyHash = Accounts.HashOf(token);
            lock (_replies)
            {
                foreach (var requestKey in _replies.Keys.Where(requestKey => requestKey.StartsWith(keyHash, StringComparison.Ordinal)).ToList())
                    _replies.Remove(requestKey);
            }
        }
        return _accounts.SignIn(request);
    }
}
