using System.Globalization;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Rest;
using Zvk.Scripting;

namespace Zvk.Client.Core.Data;

// Copies the game server's data about the player into the data table: a reply is stored under the name of its resource. Items of known
// collections that are requested in the same frame are fetched with one request. The manager holds all requests itself, so that others
// still get the reply when the component that asked first is gone.
//
// A list and its records are requested one after another, and what was used up is removed in between. Otherwise an answer that came later
// than a newer one would bring back old numbers, and what the player no longer has.
public sealed partial class DataBindingManager
{
    /// <summary>Returns the summary, which is the list of a collection's records, with this record added or replaced.</summary>
    public delegate LuaTable? TableUpdateByKey(LuaTable? summary, string keyField, LuaTable record);

    public delegate LuaTable? TableRemoveByKey(LuaTable? summary, string keyField, string id);

    public delegate LuaTable? DataModulator(LuaTable? reply);

    private const string Tag = "DataBinding";

    /// <summary>Collections whose items can be fetched together, each with the field that identifies a record.</summary>
    private static readonly Dictionary<string, string> _keyFields = new()
    {
        ["zvk/actor/"] = "uid",
        ["zvk/equip/"] = "uid",
        ["zvk/item/"] = "id",
        ["zvk/applylist/"] = "playerId",
        ["zvk/blacklist/"] = "playerId",
        ["zvk/friendlist/"] = "playerId",
        ["zvk/mail/"] = "id",
        ["zvk/RoleNotePad/"] = "roleId",
    };

    private readonly HashSet<string> _requested = [];

    /// <summary>The HTTP requests under way, each with the request for a resource that it was made from.</summary>
    private readonly Dictionary<Request, BrannockRequest> _sent = [];

    // Handled in OnLateFrame. All but the changes wait until nothing of the same list is under way.
    private readonly Dictionary<string, BrannockRequest> _due = [];
    private readonly Dictionary<string, OrderedDictionary<string, BrannockRequest>> _packs = [];
    private readonly Dictionary<string, bool> _changed = [];
    private readonly HashSet<string> _deleted = [];

    private TableUpdateByKey? _updateSummary;
    private TableRemoveByKey? _removeFromSummary;

    /// <summary>Script functions that store the replies of their collection themselves.</summary>
    private readonly Dictionary<string, DataModulator?> _modulators = [];

    /// <summary>Set while this request is being sent, so that <see cref="AttachRequest"/> knows to which one an HTTP request belongs.</summary>
    private BrannockRequest? _starting;

    public bool IsRequested(string tag) => _requested.Contains(tag);

    /// <summary>Forgets what was requested: the next binding of a resource fetches it again.</summary>
    public void ResetRemoteRequestTags() => _requested.Clear();

    /// <summary>
    /// Called when the server has changed a resource. With <paramref name="lazy"/>, one that nobody has bound is only fetched again when
    /// somebody binds it.
    /// </summary>
    public void HandleRemoteChanged(string resourceName, bool lazy) =>
        _changed[resourceName] = lazy && _changed.GetValueOrDefault(resourceName, true);

    public void HandleRemoteDeleted(string resourceName) => _deleted.Add(resourceName);

    /// <summary>Fetches the resource late in this frame. Of several requests for it in one frame, the first counts.</summary>
    public void SyncRemote(BrannockRequest request)
    {
        var name = request.ResourceName!;
        _requested.Add(name);
        var isKnown = _keyFields.ContainsKey(CollectionOf(name));
        if (isKnown && !request.isPacked)
            request.Pack();
        else if (!isKnown && request.isPacked)
            GameDebug.LogError(Tag, $"Try to pack up data which is not contained in M_BINDING_CONFIG. {name}");

        if (request.PackTarget is { } id)
        {
            if (!_packs.TryGetValue(request.PackResourceName!, out var pack))
                _packs[request.PackResourceName!] = pack = [];
            // The item goes into the summary if any of its requests says so.
            if (!pack.TryAdd(id, request) && request.M2Summary)
                pack[id].Merge2Summary(true);
        }
        else if (_due.GetValueOrDefault(name)?.frameCount != request.frameCount)
        {
            _due[name] = request;
        }
    }

    public override void AttachRequest(Request request)
    {
        base.AttachRequest(request);
        if (_starting is not null)
            _sent[request] = _starting;
    }

    public override void DetachRequest(Request request)
    {
        base.DetachRequest(request);
        // A request that ends without any reply calls nobody back.
        if (_sent.Remove(request, out var source) && request.response is null)
            ClearPages(source.ResourceName!);
    }

    protected override void InitSingleton()
    {
        var script = Get<LuaInjector>()?.Sandbox;
        _updateSummary = script?.Get<TableUpdateByKey>("DBUpdateImpl");
        _removeFromSummary = script?.Get<TableRemoveByKey>("DBRemoveImpl");
        _modulators["zvk/actor/"] = script?.Get<DataModulator>("UpdateActors");
        _modulators["zvk/equip/"] = script?.Get<DataModulator>("UpdateEquips");
        _modulators["zvk/item/"] = script?.Get<DataModulator>("UpdateItems");
    }

    protected override void DestroySingleton()
    {
        _updateSummary = null;
        _removeFromSummary = null;
        _modulators.Clear();
    }

    protected override void OnLateFrame()
    {
        if (_changed.Count > 0)
            FetchChanged();
        if (_deleted.Count > 0)
            ClearDeleted();
        if (_due.Count > 0)
            SendDue();
        if (_packs.Count > 0)
            SendPacks();
    }

    private static string CollectionOf(string name) => BrannockRequest.SplitLast(name).Before;

    private void SendDue()
    {
        foreach (var (name, request) in _due.Where(due => !IsUnderWay($"{due.Key}/")).ToArray())
        {
            _due.Remove(name);
            ClearPages(name);
            Fetch(request);
        }
    }

    private void Fetch(BrannockRequest request) => Send(request, reply => Store(request, reply), _ =>
    {
        ClearPages(request.ResourceName!);
        return false;
    });

    private void Send(BrannockRequest request, Action<BrannockResponse> store, Func<BrannockError, bool>? fail)
    {
        _starting = request;
        try
        {
            request.SetHolder(this).GetCS(store, fail);
        }
        finally
        {
            _starting = null;
        }
    }

    private void Store(BrannockRequest request, BrannockResponse reply)
    {
        var name = request.ResourceName!;
        if (reply.Response.restfulResponse?.PageInfo is not { } page)
            SetData(name, reply.LuaResource);
        // Some servers name the last page itself as the next one.
        else if (AddPage(name, reply.LuaResource, isLast: page.Next < 1 || page.PerPage < 1 || page.Next <= request.PageNumber))
            Fetch(request.Copy().Page(page.Next, page.PerPage));
    }

    /// <summary>
    /// Collects pages under a path of their own, and moves them to the resource's path when all are there. True when more pages follow.
    /// </summary>
    private bool AddPage(string name, LuaTable? page, bool isLast)
    {
        var all = GetDataAs<LuaTable>($"{name}/temp");
        if (all is null)
            all = page;
        else
            Append(all, page);
        SetData(isLast ? name : $"{name}/temp", all);
        if (isLast)
            ClearPages(name);
        return !isLast;
    }

    private static void Append(LuaTable list, LuaTable? page)
    {
        var count = list.Length;
        for (var i = 1; i <= page?.Length; i++)
            list.Set(count + i, page.Get<object>(i));
    }

    private void ClearPages(string name)
    {
        if (GetData($"{name}/temp") is not null)
            SetData($"{name}/temp", null);
    }

    private void FetchChanged()
    {
        var changes = _changed.ToArray();
        _changed.Clear();
        foreach (var (name, lazy) in changes)
        {
            if (lazy && !IsBinded(name))
            {
                SetData(name, null);
                continue;
            }
            var request = GameRequest(name).SyncInput(false);
            if (_keyFields.ContainsKey(CollectionOf(name)))
                request.Pack().Merge2Summary(true);
            SyncRemote(request);
        }
    }

    private void ClearDeleted()
    {
        foreach (var group in _deleted.GroupBy(CollectionOf).Where(group => !IsUnderWay(group.Key)).ToArray())
        {
            _deleted.ExceptWith(group);
            foreach (var name in group)
                SetData(name, null);
            var summary = GetData(group.Key);
            if (_keyFields.TryGetValue(group.Key, out var keyField))
            {
                foreach (var name in group)
                    summary = _removeFromSummary?.Invoke(summary as LuaTable, keyField, BrannockRequest.SplitLast(name).Last);
            }
            // Notifies the subscribers of the collection, even if it has no summary.
            SetData(group.Key, summary);
        }
    }

    private void SendPacks()
    {
        foreach (var (collection, pack) in _packs.Where(pack => !IsUnderWay(pack.Key)).ToArray())
        {
            _packs.Remove(collection);
            var request = pack.GetAt(0).Value.Copy();
            request.Path = request.PackPath!;
            Send(request.Query("uids", string.Join(',', pack.Keys)).SetPageSize(pack.Count), reply => Store(collection, pack, reply.LuaResource), null);
        }
    }

    /// <summary>Whether the list or some of its records are on their way.</summary>
    private bool IsUnderWay(string collection) =>
        _sent.Values.Any(request => request.PackResourceName == collection || $"{request.ResourceName}/" == collection);

    private void Store(string collection, OrderedDictionary<string, BrannockRequest> pack, LuaTable? reply)
    {
        if (_modulators.TryGetValue(collection, out var modulate))
            modulate?.Invoke(reply);
        else if (reply is not null && _keyFields.TryGetValue(collection, out var keyField))
            Store(collection, keyField, pack, reply);
        else if (reply is not null)
            StoreInOrder(collection, pack, reply);
        BroadcastGameEvent(collection, LuaManager.Instance?.JsonDecode?.Invoke($"[{string.Join(',', pack.Keys)}]"));
    }

    /// <summary>
    /// For collections whose key field is unknown: the order alone tells which record belongs to which request, so none may be missing.
    /// </summary>
    private void StoreInOrder(string collection, OrderedDictionary<string, BrannockRequest> pack, LuaTable reply)
    {
        for (var i = 0; i < pack.Count && reply.Length == pack.Count; i++)
            SetData(pack.GetAt(i).Value.ResourceName!, reply.Get<LuaTable>(i + 1));
        if (reply.Length != pack.Count || pack.Values.Any(request => request.M2Summary))
            GameDebug.LogError(Tag, $"Undefined key for BINDING_CONFIG, Can't sync summary {collection}");
    }

    private void Store(string collection, string keyField, OrderedDictionary<string, BrannockRequest> pack, LuaTable reply)
    {
        var summary = GetDataAs<LuaTable>(collection);
        var summaryChanged = false;
        for (var i = 1; i <= reply.Length; i++)
        {
            if (reply.Get<LuaTable>(i) is not { } record)
                continue;
            // The server leaves out records that it no longer has, so their position doesn't identify them.
            var id = Convert.ToString(record[keyField], CultureInfo.InvariantCulture)!;
            if (!pack.TryGetValue(id, out var request))
                continue;
            SetData(request.ResourceName!, record);
            if (!request.M2Summary)
                continue;
            summary = _updateSummary?.Invoke(summary, keyField, record);
            summaryChanged = true;
        }
        if (summaryChanged)
            SetData(collection, summary);
    }
}
