using System.Globalization;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;

namespace Zvk.Client.Net.Rest;

/// <summary>
/// One REST call while it is prepared. Its setters chain; a verb sends it and changes nothing in it, so it may be sent
/// again, under the same message number. Main thread only.
/// </summary>
public sealed partial class BrannockRequest
{
    public enum AuthType
    {
        None,

        /// <summary>Client id and secret travel in the body.</summary>
        Client,

        /// <summary>The player's token travels in the headers.</summary>
        Bearer,
    }

    private const int NoPage = -1;

    /// <summary>The number of the next request of this process.</summary>
    public static int seq;

    /// <summary>The path that was asked for, relative to its server.</summary>
    public string? ResourceName;

    /// <summary>The collection that a packed item belongs to.</summary>
    public string? PackResourceName;

    /// <summary>The id of a packed item.</summary>
    public string? PackTarget;

    /// <summary>The whole address without its query.</summary>
    public string Path = "";
    public string? PackPath;
    public string? Method;
    public bool FetchList = true;
    public bool M2Summary;

    /// <summary>Comes back in the response and in the error.</summary>
    public string? Tag;
    public int PageNumber = NoPage;
    public int PageSize = NoPage;
    public OrderedDictionary<string, string?> Headers = [];
    public bool isPacked;

    public int timeOut = 5000;
    public int timeOutAccumulation;
    public uint maxRetryCount = 5;
    public int retryTimeBase;
    public int retryTimeAccumulation;
    public bool syncInput = true;

    /// <summary>Tells requests of the same frame apart from others.</summary>
    public int frameCount = GameTime.frameCount;

    /// <summary>Whether a failure without any reply may end in a game reset.</summary>
    public bool resetGameWhenFailed = true;

    private readonly BrannockManager _credentials;
    private readonly BrannockErrorHandler? _errorHandler;
    private OrderedDictionary<string, object?> _filter = [];
    private OrderedDictionary<string, object?> _query = [];
    private AuthType _authType;

    // Weak: a request that waits must not keep a finished component.
    private WeakReference<DelegatedBehaviour>? _holder;

    public BrannockRequest(BrannockManager brannockParams, BrannockErrorHandler? errorHandler)
    {
        _credentials = brannockParams;
        _errorHandler = errorHandler;
        AddHeader("msgseq", (seq++).ToString(CultureInfo.InvariantCulture));
        AddHeader("Accept", "application/wireformat");
    }

    /// <summary>The component to which the reply belongs: when it is cleared up first, nobody hears of the reply.</summary>
    public BrannockRequest SetHolder(DelegatedBehaviour? holder)
    {
        _holder = holder is null ? null : new(holder);
        return this;
    }

    public BrannockRequest TimeOut(int milliSeconds)
    {
        timeOut = milliSeconds;
        return this;
    }

    public BrannockRequest SyncInput(bool sync)
    {
        syncInput = sync;
        return this;
    }

    public BrannockRequest ResetGameWhenFailed(bool resetGame)
    {
        resetGameWhenFailed = resetGame;
        return this;
    }

    public BrannockRequest AddHeader(string key, string? value)
    {
        Headers[key] = value;
        return this;
    }

    public BrannockRequest WithClientAuth()
    {
        _authType = AuthType.Client;
        return this;
    }

    public BrannockRequest WithBearerAuth()
    {
        _authType = AuthType.Bearer;
        return this;
    }

    public BrannockRequest WithTag(string? tag)
    {
        Tag = tag;
        return this;
    }

    public BrannockRequest Filter(string key, object? value)
    {
        _filter[key] = value;
        return this;
    }

    /// <summary>Travels as it is: nothing is escaped.</summary>
    public BrannockRequest Query(string key, object? value)
    {
        _query[key] = value;
        return this;
    }

    public BrannockRequest Page(int pageNumber, int pageSize)
    {
        PageNumber = pageNumber;
        PageSize = pageSize;
        return this;
    }

    public BrannockRequest Page(int pageNumber)
    {
        PageNumber = pageNumber;
        return this;
    }

    public BrannockRequest SetPageSize(int pageSize)
    {
        PageSize = pageSize;
        return this;
    }

    public BrannockRequest One(string id)
    {
        Path += id.Trim('/') + "/";
        FetchList = false;
        return this;
    }

    public void List(string path)
    {
        Path += path.Trim('/') + "/";
        FetchList = true;
    }

    public BrannockRequest Merge2Summary(bool flag)
    {
        M2Summary = flag;
        return this;
    }

    /// <summary>
    /// Marks the fetch of one numbered item, so that the data binding can merge several into one. Changes nothing for
    /// other resources, nor in what this request sends.
    /// </summary>
    public BrannockRequest Pack()
    {
        var (collection, item) = SplitLast(ResourceName ?? "");
        if (!int.TryParse(item, NumberStyles.Integer, CultureInfo.InvariantCulture, out _))
            return this;

        PackTarget = item;
        PackResourceName = collection;
        PackPath = SplitLast(Path).Before;
        isPacked = true;
        return this;
    }

    /// <summary>A request to derive another from. It keeps the message number.</summary>
    public BrannockRequest Copy()
    {
        var copy = (BrannockRequest)MemberwiseClone();
        seq++;
        copy.Headers = new(Headers);
        copy._filter = new(_filter);
        copy._query = new(_query);
        copy.frameCount = GameTime.frameCount;
        copy.M2Summary = false;
        copy.isPacked = false;
        return copy;
    }

    /// <summary>"a/b/7/" gives "a/b/" and "7".</summary>
    internal static (string Before, string Last) SplitLast(string path)
    {
        path = path.TrimEnd('/');
        var last = path.LastIndexOf('/') + 1;
        return (path[..last], path[last..]);
    }
}
