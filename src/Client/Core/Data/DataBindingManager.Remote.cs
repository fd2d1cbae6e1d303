using System.Globalization;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Http;
using Zvk.Client.Net.Rest;
using Zvk.Scripting;

namespace Zvk.Client.Core.Data;

// Mirrors what the game server knows of the player into the data table: a reply is stored under the name of its resource.
// Items of known collections that are asked for within one frame travel as one request. The manager holds all requests
// itself, so a reply also reaches the others when the first one who asked has gone.
public sealed partial class DataBindingManager
{
    /// <summary>Gives the summary with the record put in or replaced.</summary>
    public delegate LuaTable? TableUpdateByKey(LuaTable? summary, string keyField, LuaTable record);

    public delegate LuaTable? TableRemoveByKey(LuaTable? summary, string keyField, string id);

    public delegate LuaTable? DataModulator(LuaTable? reply);

    private const string Tag = "DataBinding";

    /// <summary>Collections whose items can be asked for together, with the field that tells their records apart.</summary>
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

    /// <summary>By resource: the request under way, or the newest one that waits for its end.</summary>
    private readonly Dictionary<string, BrannockRequest> _requests = [];

    /// <summary>What the single requests under way became.</summary>
    private readonly Dictionary<Request, BrannockRequest> _sent = [];

    // What this frame has gathered.
    private readonly Dictionary<string, OrderedDictionary<string, BrannockRequest>> _packs = [];
    private readonly Dictionary<string, bool> _changed = [];
    private readonly HashSet<string> _deleted = [];

    private TableUpdateByKey? _updateSummary;
    private TableRemoveByKey? _removeFromSummary;

    /// <summary>Collections whose replies the script stores in its own way.</summary>
    private readonly Dictionary<string, DataModulator?> _modulators = [];

    private BrannockRequest? _starting;

    public bool IsRequested(string tag) => _requested.Contains(tag);

    /// <summary>Whoever binds a resource next gets it anew.</summary>
    public void ResetRemoteRequestTags() => _requested.Clear();

    /// <summary>The server has changed a resource. Lazy: if nobody watches it, it only has to be fetched again when somebody does.</summary>
    public void HandleRemoteChanged(string resourceName, bool lazy) =>
        _changed[resourceName] = lazy && _changed.GetValueOrDefault(resourceName, true);

    public void HandleRemoteDeleted(string resourceName) => _deleted.Add(resourceName);

    /// <summary>Fetches the resource. While that is under way, only the newest further request for it is kept.</summary>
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
            // Who only binds the item must not keep it out of the summary.
            if (!pack.TryAdd(id, request) && request.M2Summary)
                pack[id].Merge2Summary(true);
        }
        else if (!_requests.TryGetValue(name, out var earlier))
        {
            ClearPages(name);
            Start(request);
        }
        else if (earlier.frameCount != request.frameCount)
        {
            _requests[name] = request;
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
        // Without any reply nobody else would tell.
        if (_sent.Remove(request, out var asked) && request.response is null)
            Drop(asked);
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
        if (_packs.Count > 0)
            SendPacks();
    }

    private static string CollectionOf(string name) => BrannockRequest.SplitLast(name).Before;

    /// <param name="waiting">What was asked for meanwhile, if the request only goes on with an earlier one.</param>
    private void Start(BrannockRequest request, BrannockRequest? waiting = null)
    {
        _requests[request.ResourceName!] = waiting ?? request;
        _starting = request;
        request.SetHolder(this).GetCS(reply => Store(request, reply), _ =>
        {
            Drop(request);
            return false;
        });
        _starting = null;
    }

    private void Store(BrannockRequest request, BrannockResponse reply)
    {
        var name = request.ResourceName!;
        if (reply.Response.restfulResponse?.PageInfo is not { } page)
        {
            SetData(name, reply.LuaResource);
        }
        else if (AddPage(name, reply.LuaResource, isLast: page.Next < 1 || page.PerPage < 1))
        {
            var next = request.Copy().Page(page.Next, page.PerPage);
            // What changes in this very frame may be on a page that is here already.
            next.frameCount = request.frameCount;
            var newest = _requests.GetValueOrDefault(name);
            Start(next, newest == request ? null : newest);
            return;
        }
        End(request);
    }

    /// <summary>Pages gather where nobody looks, and come into their place all at once. True when more are to follow.</summary>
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

    private void Drop(BrannockRequest request)
    {
        ClearPages(request.ResourceName!);
        End(request);
    }

    /// <summary>Makes way for the request that has waited, if there is one.</summary>
    private void End(BrannockRequest request)
    {
        var name = request.ResourceName!;
        if (!_requests.Remove(name, out var next) || next == request)
            return;
        ClearPages(name);
        Start(next);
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
        var collections = _deleted.GroupBy(CollectionOf).ToArray();
        _deleted.Clear();
        foreach (var group in collections)
        {
            foreach (var name in group)
                SetData(name, null);
            var summary = GetData(group.Key);
            if (_keyFields.TryGetValue(group.Key, out var keyField))
            {
                foreach (var name in group)
                    summary = _removeFromSummary?.Invoke(summary as LuaTable, keyField, BrannockRequest.SplitLast(name).Last);
            }
            // Whoever watches the collection hears of it, also where no list of it is kept.
            SetData(group.Key, summary);
        }
    }

    private void SendPacks()
    {
        var packs = _packs.ToArray();
        _packs.Clear();
        foreach (var (collection, pack) in packs)
        {
            var request = pack.GetAt(0).Value.Copy();
            request.Path = request.PackPath!;
            request.SetHolder(this).Query("uids", string.Join(',', pack.Keys)).SetPageSize(pack.Count).GetCS(reply => Store(collection, pack, reply.LuaResource), null);
        }
    }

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

    /// <summary>Nobody has listed the collection, so only their order tells the records apart: none may be missing.</summary>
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
            // The server leaves out what it no longer has, so the place in the list alone does not tell.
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
