using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Net.Registry;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Client.Combat.Actors;

/// <summary>
/// All actors of a fight, in the order in which they are updated. A new actor takes the slot that was freed last, or else the end. Scripts
/// may add and remove actors during an update.
/// </summary>
public sealed partial class ActorManager : SingletonBehaviour<ActorManager>
{
    private const string Tag = "Actor";

    // An actor keeps its slot until it is removed. Free slots hold null.
    private readonly List<ActorProcess?> _slots = [];
    private readonly Stack<int> _freeSlots = [];
    private readonly Dictionary<int, int> _slotOf = [];
    private readonly List<ActorGameInfo> _records = [];
    private List<ActorProcess>? _actors;
    private int _activeTeam;

    /// <summary>Adds the record of an actor. While the fight loads, it makes one actor for each record, in their order.</summary>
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

    /// <summary>Returns false, with a warning, when there is an actor with this id already.</summary>
    public bool AddActorInfo(ActorProcess process)
    {
        var id = process.GetUniqueID();
        if (_slotOf.ContainsKey(id))
            return Refuse(id);
        if (!_freeSlots.TryPop(out var slot))
        {
            slot = _slots.Count;
            _slots.Add(null);
        }
        _slots[slot] = process;
        _slotOf[id] = slot;
        _actors = null;
        return true;
    }

    public bool RemoveActor(int id)
    {
        if (!_slotOf.Remove(id, out var slot))
            return Refuse(id);
        _slots[slot] = null;
        _freeSlots.Push(slot);
        _actors = null;
        return true;
    }

    public ActorProcess? GetActorInfo(int id) => _slotOf.TryGetValue(id, out var slot) ? _slots[slot] : null;

    /// <summary>All actors. A list never changes: when an actor comes or goes, the next call returns a new one.</summary>
    public List<ActorProcess> GetActorList() => _actors ??= [.. _slots.OfType<ActorProcess>()];

    public void ClearAllActor()
    {
        _slots.Clear();
        _freeSlots.Clear();
        _slotOf.Clear();
        _records.Clear();
        _actors = null;
    }

    /// <summary>Sets the team whose turn it is. Its actors are updated before the others.</summary>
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
        for (var i = 0; i < _slots.Count; i++)
            _slots[i]?.CollectFrameInfo();
    }

    public void ManualUpdateRender(float delta)
    {
        for (var i = 0; i < _slots.Count; i++)
            _slots[i]?.ManualUpdateRender(delta);
    }

    private void UpdateLogic(bool active, float delta)
    {
        for (var i = 0; i < _slots.Count; i++)
        {
            if (_slots[i] is { } actor && actor.GetTeam() == _activeTeam == active)
                actor.ManualUpdateLogic(delta);
        }
    }

    private void LateUpdateLogic(bool active, float delta)
    {
        for (var i = 0; i < _slots.Count; i++)
        {
            if (_slots[i] is { } actor && actor.GetTeam() == _activeTeam == active)
                actor.ManualLateUpdateLogic(delta);
        }
    }

    private static bool Refuse(int id)
    {
        GameDebug.LogWarning(Tag, $"Error ID = {id}");
        return false;
    }
}
