using System.Globalization;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;

namespace Zvk.Client.Net.Rest;

/// <summary>
/// A REST request that is being prepared. Its setters can be chained. Sending doesn't change it, so it can be sent again, with the same
/// message number. Main thread only.
/// </summary>
public sealed partial class BrannockRequest
{
    public enum AuthType
    {
        None,

        /// <summary>Client id and secret are sent in the body.</summary>
        Client,

        /// <summary>The player's token is sent in the headers.</summary>
        Bearer,
    }

    private const int NoPage = -1;

    /// <summary>The number of the next request of this process.</summary>
    public static int seq;

    /// <summary>The requested path, relative to its server.</summary>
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

    /// <summary>Any text of the caller's. The response or the error has it too.</summary>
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

    /// <summary>The frame in which the request was created.</summary>
    public int frameCount = GameTime.frameCount;

    /// <summary>Whether the game may be reset when there is no reply.</summary>
    public bool resetGameWhenFailed = true;

    private readonly BrannockManager _credentials;
    private readonly BrannockErrorHandler? _errorHandler;
    private OrderedDictionary<string, object?> _filter = [];
    private OrderedDictionary<string, object?> _query = [];
    private AuthType _authType;

    // Weak, so that a waiting request doesn't keep a destroyed component in memory.
    private WeakReference<DelegatedBehaviour>? _holder;

    public BrannockRequest(BrannockManager brannockParams, BrannockErrorHandler? errorHandler)
    {
        _credentials = brannockParams;
        _errorHandler = errorHandler;
        AddHeader("msgseq", (seq++).ToString(CultureInfo.InvariantCulture));
        AddHeader("Accept", "application/wireformat");
    }

    /// <summary>Sets the component that the reply is for. If it is cleared up first, no callback comes.</summary>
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

    /// <summary>Adds a parameter to the address, without escaping it.</summary>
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
    /// Marks a request for one numbered item, so that the data binding can merge several into one. Has no effect on requests for other
    /// resources, nor on what this one sends.
    /// </summary>
    public BrannockRequest Pack()
    {
        var (collection, item) = SplitLast(ResourceName ?? "");
        if (!uint.TryParse(item, NumberStyles.Integer, CultureInfo.InvariantCulture, out _))
            return this;

        PackTarget = item;
        PackResourceName = collection;
        PackPath = SplitLast(Path).Before;
        isPacked = true;
        return this;
    }

    /// <summary>Copies the request, so that the copy can be changed. It keeps the message number.</summary>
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
