using System.Collections;
using System.Globalization;
using Google.Protobuf;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Net.Http;
using Zvk.Scripting;

namespace Zvk.Client.Net.Rest;

// Sends the request, with one method for each verb: the plain names are for scripts, those with "CS" for C#. A failure callback returns
// whether it has handled the failure. It is not called when there was no reply, or one that nobody can read.
public sealed partial class BrannockRequest
{
    /// <summary>A request has succeeded. The argument is its path.</summary>
    internal static readonly NamedEvent<string> GameRequestDone = new("GameRequestDone");

    /// <summary>A request got no reply, but the game goes on. The argument is its address.</summary>
    internal static readonly NamedEvent<Uri> NetworkErrorNotResetGame = new("NetworkErrorNotResetGame");

    private const int FirstFailureStatus = 300;
    private const int FirstServerFailure = 500;

    public void Get(Action<LuaTable?>? onSucceed, Func<LuaTable?, bool>? onFailed) => Perform("get", null, Wrap(onSucceed), Wrap(onFailed));
    public void Post(object? parameters, Action<LuaTable?>? onSucceed, Func<LuaTable?, bool>? onFailed) => Perform("post", parameters, Wrap(onSucceed), Wrap(onFailed));
    public void Put(object? parameters, Action<LuaTable?>? onSucceed, Func<LuaTable?, bool>? onFailed) => Perform("put", parameters, Wrap(onSucceed), Wrap(onFailed));
    public void Patch(object? parameters, Action<LuaTable?>? onSucceed, Func<LuaTable?, bool>? onFailed) => Perform("patch", parameters, Wrap(onSucceed), Wrap(onFailed));
    public void Delete(Action<LuaTable?>? onSucceed, Func<LuaTable?, bool>? onFailed) => Perform("delete", null, Wrap(onSucceed), Wrap(onFailed));

    public void GetCS(Action<BrannockResponse>? onSucceed, Func<BrannockError, bool>? onFailed) => Perform("get", null, onSucceed, onFailed);
    public void PostCS(object? parameters, Action<BrannockResponse>? onSucceed, Func<BrannockError, bool>? onFailed) => Perform("post", parameters, onSucceed, onFailed);
    public void PutCS(object? parameters, Action<BrannockResponse>? onSucceed, Func<BrannockError, bool>? onFailed) => Perform("put", parameters, onSucceed, onFailed);
    public void PatchCS(object? parameters, Action<BrannockResponse>? onSucceed, Func<BrannockError, bool>? onFailed) => Perform("patch", parameters, onSucceed, onFailed);
    public void DeleteCS(Action<BrannockResponse>? onSucceed, Func<BrannockError, bool>? onFailed) => Perform("delete", null, onSucceed, onFailed);

    private static Action<BrannockResponse>? Wrap(Action<LuaTable?>? onSucceed) =>
        onSucceed is null ? null : response => onSucceed(response.LuaResource);

    private static Func<BrannockError, bool>? Wrap(Func<LuaTable?, bool>? onFailed) =>
        onFailed is null ? null : error => onFailed(error.LuaErrorRaw);

    private void Perform(string method, object? parameters, Action<BrannockResponse>? onSucceed, Func<BrannockError, bool>? onFailed)
    {
        var request = BuildHTTPRequest(method, parameters);
        if (_authType == AuthType.Bearer)
        {
            request.SetHeader("Authorization", "Token " + _credentials.GetAccessToken());
            request.SetHeader("OpenId", _credentials.GetOpenId());
            request.SetHeader("WorldId", _credentials.GetWorldId().ToString(CultureInfo.InvariantCulture));
        }
        foreach (var (name, value) in Headers)
            request.SetHeader(name, value);

        request.timeout = timeOut;
        request.timeoutAccumulation = timeOutAccumulation;
        request.maxRetryCount = maxRetryCount;
        request.retryTimeBase = retryTimeBase;
        request.retryTimeAccumulation = retryTimeAccumulation;
        request.syncInput = syncInput;
        request.resetGameWhenFailed = resetGameWhenFailed;

        Holder?.AttachRequest(request);
        var tag = Tag;
        request.completedCallback = completed => Complete(completed, tag, onSucceed, onFailed);
        if (!BrannockManager.Instance!.QueueRequest(request))
            Holder?.DetachRequest(request);
    }

    private DelegatedBehaviour? Holder => _holder is not null && _holder.TryGetTarget(out var holder) && !holder.IsDestroyed ? holder : null;

    /// <summary>Parameters that are neither a table nor a message are ignored.</summary>
    private Request BuildHTTPRequest(string method, object? parameters)
    {
        var query = QueryText();
        var url = query == "" ? Path : $"{Path}?{query}";
        var withClient = _authType == AuthType.Client;
        switch (parameters)
        {
            case LuaTable script:
                if (withClient)
                {
                    script["client_id"] = _credentials.GetClientId();
                    script["client_secret"] = _credentials.GetClientSecret();
                }
                return new Request(method, url, script);
            case IMessage message:
                return new Request(method, url, message);
            default:
                var table = parameters as IDictionary;
                if (withClient)
                {
                    table ??= new OrderedDictionary<string, object?>();
                    table["client_id"] = _credentials.GetClientId();
                    table["client_secret"] = _credentials.GetClientSecret();
                }
                return new Request(method, url, table);
        }
    }

    private string QueryText()
    {
        List<string> parts = [];
        if (PageNumber != NoPage)
            parts.Add(string.Create(CultureInfo.InvariantCulture, $"page={PageNumber}"));
        if (PageSize != NoPage)
            parts.Add(string.Create(CultureInfo.InvariantCulture, $"perPage={PageSize}"));
        if (_filter.Count > 0)
            parts.Add($"filter={Json.Encode(_filter)}");
        parts.AddRange(_query.Select(pair => $"{pair.Key}={Convert.ToString(pair.Value, CultureInfo.InvariantCulture)}"));
        return string.Join('&', parts);
    }

    private void Complete(Request request, string? tag, Action<BrannockResponse>? onSucceed, Func<BrannockError, bool>? onFailed)
    {
        if (request.detached)
            return;
        var reply = request.response is null ? null : new BrannockResponse(request, tag);
        // While the game's server restarts, a web server before it answers with an error page. That must not end a game that can go on.
        var isErrorPage = !request.resetGameWhenFailed && reply is { Status: >= FirstServerFailure } && Json.Decode(reply.Response.Text) is not IDictionary;
        // A reply that nobody can read counts as none, also for the holder, which is told next.
        if (isErrorPage || reply is { Status: < FirstFailureStatus, IsReadable: false })
            (reply, request.response) = (null, null);
        Holder?.DetachRequest(request);

        if (reply is { Status: < FirstFailureStatus })
        {
            GameRequestDone.Broadcast(Uri.UnescapeDataString(request.uri.AbsolutePath).Trim('/'));
            onSucceed?.Invoke(reply);
            return;
        }

        BrannockError error;
        if (reply is not null)
        {
            error = BrannockErrorFactory.Create(reply.Status, reply.Response.Text, tag, Path);
            if (onFailed?.Invoke(error) == true)
                return;
        }
        else
        {
            error = BrannockErrorFactory.Create(BrannockError.NoReply, null, tag, Path);
            if (_errorHandler is not null && !request.resetGameWhenFailed)
            {
                NetworkErrorNotResetGame.Broadcast(request.uri);
                return;
            }
        }
        _errorHandler?.onBrannockError(error);
    }
}
