using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Net.Registry;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Combat.Actors;

/// <summary>
/// Everybody in a fight, and the order in which they take their steps: as they came, but a new one takes the place of the one that went
/// last. Scripts may add and remove actors while they act.
/// </summary>
public sealed partial class ActorManager : SingletonBehaviour<ActorManager>
{
    private const string Tag = "Actor";

    // An actor's place stays its own as long as it is here; places that are free hold null.
    private readonly List<ActorProcess?> _places = [];
    private readonly Stack<int> _free = [];
    private readonly Dictionary<int, int> _placeOf = [];
    private readonly List<ActorGameInfo> _records = [];
    private List<ActorProcess>? _actors;
    private int _activeTeam;

    /// <summary>Announces an actor. The fight makes one for each record, in their order.</summary>
    public void CreateActorGameInfoWrap(LuaTable info, ACTOR_TYPE actortype, string playerID, int linkID)
    {
        if (ProtoHelper.FromLuaTable<RoundActorInfo>(info) is { } record)
            CreateActorGameInfo(record, actortype, playerID, linkID);
    }

    /// <inheritdoc cref="CreateActorGameInfoWrap"/>
    public void CreateActorGameInfo(RoundActorInfo info, ACTOR_TYPE actortype, string playerID, int linkID)
    {
        var record = new ActorGameInfo
        {
            m_actorType = actortype,
            m_playerID = playerID,
            m_linkID = linkID,
            m_bornPos = GameLogic.GetRoundActorPos(info.Team, info.Seat - 1, info.IsAssist),
            m_bornDir = GameDefine.GetQuaternion(GameLogic.GetRoundActorDir(info.Team)),
        };
        record.InitAttribute(info);
        _records.Add(record);
    }

    public List<ActorGameInfo> GetGameInfoList() => _records;

    /// <summary>False for an id that is here already.</summary>
    public bool AddActorInfo(ActorProcess process)
    {
        var id = process.GetUniqueID();
        if (_placeOf.ContainsKey(id))
            return Refuse(id);
        if (!_free.TryPop(out var place))
        {
            place = _places.Count;
            _places.Add(null);
        }
        _places[place] = process;
        _placeOf[id] = place;
        _actors = null;
        return true;
    }

    public bool RemoveActor(int id)
    {
        if (!_placeOf.Remove(id, out var place))
            return Refuse(id);
        _places[place] = null;
        _free.Push(place);
        _actors = null;
        return true;
    }

    public ActorProcess? GetActorInfo(int id) => _placeOf.TryGetValue(id, out var place) ? _places[place] : null;

    /// <summary>The same list until somebody comes or goes. It then stays as it was, and there is a new one.</summary>
    public List<ActorProcess> GetActorList() => _actors ??= [.. _places.OfType<ActorProcess>()];

    public void ClearAllActor()
    {
        _places.Clear();
        _free.Clear();
        _placeOf.Clear();
        _records.Clear();
        _actors = null;
    }

    /// <summary>Whose turn it is: their steps come first.</summary>
    public void SetActiveTeam(int team) => _activeTeam = team;

    public void ManualUpdateLogic(float delta)
    {
        UpdateLogic(active: true, delta);
        UpdateLogic(active: false, delta);
    }

    public void ManualLateUpdateLogic(float delta)
    {
        LateUpdateLogic(active: true, delta);
        LateUpdateLogic(active: false, delta);
    }

    public void CollectFrameInfo()
    {
        for (var i = 0; i < _places.Count; i++)
            _places[i]?.CollectFrameInfo();
    }

    public void ManualUpdateRender(float delta)
    {
        for (var i = 0; i < _places.Count; i++)
            _places[i]?.ManualUpdateRender(delta);
    }

    private void UpdateLogic(bool active, float delta)
    {
        for (var i = 0; i < _places.Count; i++)
        {
            if (_places[i] is { } actor && actor.GetTeam() == _activeTeam == active)
                actor.ManualUpdateLogic(delta);
        }
    }

    private void LateUpdateLogic(bool active, float delta)
    {
        for (var i = 0; i < _places.Count; i++)
        {
            if (_places[i] is { } actor && actor.GetTeam() == _activeTeam == active)
                actor.ManualLateUpdateLogic(delta);
        }
    }

    private static bool Refuse(int id)
    {
        GameDebug.LogWarning(Tag, $"Error ID = {id}");
        return false;
    }
}
