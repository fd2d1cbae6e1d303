using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;

namespace Zvk.Client.Combat.Hits;

/// <summary>
/// Counts hits between <see cref="Begin"/> and <see cref="End"/>, for people who balance skills: by the seat of the victim, and for each
/// kind of hit.
/// </summary>
public static class DebugFightHitResult
{
    private const string Tag = "GameLogic";

    public sealed class DebugFightHitInfo
    {
        public string info = "";
        public int count;

        /// <summary>The number of this kind of hit, in the order in which they first occurred.</summary>
        public int index;
    }

    /// <summary>Hits by team and seat of the victim, as "1,2".</summary>
    public static readonly Dictionary<string, List<DebugFightHitInfo>> sDebugHitResultMap = [];
    public static int sDebugHitIndex;
    public static float sDebugTimeRecord;

    /// <summary>Starts to count, but only for team 1 in a fight that was started to try something out.</summary>
    public static void Begin(int team)
    {
        sDebugHitResultMap.Clear();
        (sDebugHitIndex, sDebugTimeRecord) = (0, 0);
        if (team != 1 || !SceneFight.s_Standalone)
            return;
        foreach (var seat in (string[])["1,1", "1,2", "1,3", "2,1", "2,2", "2,3"])
            sDebugHitResultMap[seat] = [];
    }

    public static void RecordTime() => sDebugTimeRecord = GameTime.time;

    public static void Collect(
        int team, int seat, string fireAction, int skillID, int totalCount, int attackCount, int attackType, string logicAction, int addroleid)
    {
        if (sDebugHitResultMap.Count == 0)
            return;
        var key = $"{team},{seat}";
        if (!sDebugHitResultMap.TryGetValue(key, out var hits))
        {
            GameDebug.LogWarning(Tag, key);
            sDebugHitResultMap[key] = hits = [];
        }
        var info = string.Join(',', skillID, fireAction, totalCount, attackCount, attackType, logicAction, addroleid);
        if (hits.Find(hit => hit.info == info) is { } known)
            known.count++;
        else
            hits.Add(new() { info = info, count = 1, index = sDebugHitIndex++ });
    }

    /// <summary>Logs the counts, and the time since <see cref="RecordTime"/>.</summary>
    public static void End()
    {
        foreach (var (key, hits) in sDebugHitResultMap)
        {
            var (team, seat) = (key.Split(',')[0], key.Split(',')[1]);
            var list = hits.Count == 0 ? "0" : string.Concat(hits.Select(static hit => $"{hit.info},{hit.count},{hit.index};"));
            GameDebug.LogInfo(Tag, $"SkillHitInfo---team:{team} seat:{seat}-->{list}");
        }
        if (sDebugHitResultMap.Count > 0 && sDebugTimeRecord != 0)
            GameDebug.LogInfo(Tag, $"SkillTimeInfo---time:{GameTime.time - sDebugTimeRecord}");
    }
}
