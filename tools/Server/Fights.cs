using System.Globalization;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>Lets players enter a fight, takes in how it ended, and gives the rewards once. A fight that was left leaves no trace.</summary>
internal sealed class Fights(Fixtures fixtures, Belongings belongings)
{
    /// <summary>The experience that the next level costs, for each level that the player has.</summary>
    private const uint ExperienceALevel = 100;

    /// <summary>The route whose reply says which stages the player has won.</summary>
    private const string Records = "dungeon/chapter/1";

    /// <summary>The route with the player's last fights. They outlive the server, since a reward may be asked for again.</summary>
    private const string Runs = "dungeon/runs";
    private const int RunsKept = 10;

    private const int PlayersTeam = 1;

    /// <summary>POST /dungeon/ with the stage, and in "reduce_info" the things that the player takes along.</summary>
    public HttpReply? Enter(HttpRequest request)
    {
        if (request.Method != "POST")
            return null;
        var player = request.Player;
        var body = (ApiDungeon)request.Read(ApiDungeon.Descriptor);
        if (Stage(body.DungeonId) is not { } stage)
            return HttpReply.Refusal(ErrorMessageBox.ErrorDungeonNotFound);
        if (stage.PreDungeonId > 0 && !RecordOf(player, (uint)stage.PreDungeonId).Finished)
            return HttpReply.Refusal(ErrorMessageBox.ErrorMustFinishPreDun);
        if (body.ReduceInfo.Any(thing => thing.Value != 1 || belongings.Held(player, Thing(thing.Key)) < thing.Value))
            return HttpReply.Refusal(ErrorMessageBox.ErrorItemNotFound);

        var runs = fixtures.Records(player, Runs);
        var last = runs is [.., DbDungeon before] ? before.DungeonUid : 0;
        var run = new DbDungeon { DungeonUid = last + 1, BaseInfo = new() { DungeonId = body.DungeonId, ReduceInfo = { body.ReduceInfo } } };
        if (runs.Count == RunsKept)
            runs.RemoveAt(0);
        runs.Add(run);
        return Describe(request, run);
    }

    /// <summary>GET /dungeon/3/ tells how a fight began, DELETE leaves it.</summary>
    public HttpReply? AskOrLeave(HttpRequest request)
    {
        if (Run(request) is not { } run)
            return null;
        if (request.Method == "DELETE")
            fixtures.Records(request.Player, Runs).Remove(run);
        return Describe(request, run);
    }

    /// <summary>PATCH /dungeon/3/active/ with the state of the fight.</summary>
    public HttpReply? Report(HttpRequest request)
    {
        if (Run(request) is not { } run)
            return HttpReply.Refusal(ErrorMessageBox.ErrorDungeonNotFound);
        // Nothing else counts, and a few hundred bytes can unpack to 40 MB.
        run.ActiveInfo = new() { WinTeam = ((ApiDungeonActive)request.Read(ApiDungeonActive.Descriptor)).Request?.WinTeam ?? 0 };
        return HttpReply.Record(request, new ApiDungeonActive.Types.result());
    }

    /// <summary>POST /dungeon/3/balance/ for the rewards. A second request gets the same answer, but no second reward.</summary>
    public HttpReply? Settle(HttpRequest request)
    {
        if (Run(request) is not { ActiveInfo: not null } run)
            return HttpReply.Refusal(ErrorMessageBox.ErrorDungeonBalanceFailed);
        run.BalanceInfo ??= Balance(request.Player, run);
        return HttpReply.Record(request, new ApiDungeonBalance.Types.result { BalanceInfo = run.BalanceInfo, ChapterInfo = { Chapter(request.Player) } });
    }

    private DbDungeon.Types.BalanceInfo Balance(string player, DbDungeon run)
    {
        var record = RecordOf(player, run.BaseInfo.DungeonId);
        var profile = fixtures.Reply<ApiPlayerBaseInfo.Types.result>(player, "baseinfo") ?? new();
        var balance = new DbDungeon.Types.BalanceInfo
        {
            Balanced = true,
            Win = run.ActiveInfo.WinTeam == PlayersTeam,
            PlayerLevelBeforeBalance = profile.Level,
            ResChange = { run.BaseInfo.ReduceInfo.Select(used => belongings.Move(player, Thing(used.Key), -(int)used.Value)) },
        };
        if (balance.Win)
        {
            // Since the fight began, a new release may have taken its stage away. Then there is no reward.
            var stage = Stage(run.BaseInfo.DungeonId) ?? new();
            balance.FirstFinish = !record.Finished;
            balance.ResChange.Add((record.Finished ? stage.DropDisplay : stage.DropDisplayFirst).Select(reward => belongings.Move(player, reward, 1)));
            record.Finished = true;
            record.DoneTimes++;
            balance.ResChange.Add(LevelUp(player, profile));
        }
        balance.PlayerLevel = profile.Level;
        return balance;
    }

    /// <summary>Turns experience into levels, as long as there is enough for the next. Returns what that has cost.</summary>
    private List<STResourceDynamic> LevelUp(string player, ApiPlayerBaseInfo.Types.result profile)
    {
        var costs = new List<STResourceDynamic>();
        var experience = new STResource { Type = (uint)ResourceType.ResPlayerExp };
        while (profile.Level > 0 && belongings.Held(player, experience) >= ExperienceALevel * profile.Level)
        {
            costs.Add(belongings.Move(player, new() { Type = experience.Type, Count = (int)(ExperienceALevel * profile.Level) }, -1));
            profile.Level++;
        }
        return costs;
    }

    private DungeonReward? Stage(uint id) => fixtures.Table<DungeonReward>().FirstOrDefault(stage => stage.DungeonId == id);

    private ApiChapterInfo.Types.get Chapter(string player) => fixtures.Reply<ApiChapterInfo.Types.get>(player, Records) ?? new();

    private DbDungeonRecords.Types.DungeonRecord RecordOf(string player, uint stage)
    {
        var records = Chapter(player).RecordDungeons;
        if (!records.TryGetValue(stage, out var record))
            records[stage] = record = new() { DungeonId = stage };
        return record;
    }

    private static HttpReply Describe(HttpRequest request, DbDungeon run) =>
        HttpReply.Record(request, new ApiDungeon.Types.result { DungeonUid = run.DungeonUid, BaseInfo = run.BaseInfo });

    private DbDungeon? Run(HttpRequest request) =>
        ulong.TryParse(request.Route.Split('/')[1], out var uid) ? fixtures.Records(request.Player, Runs).OfType<DbDungeon>().FirstOrDefault(run => run.DungeonUid == uid) : null;

    /// <summary>
    /// The thing with this number. Another spelling, such as "0101", names nothing: a request could hold thousands of them, and all would be
    /// saved.
    /// </summary>
    private static STResource Thing(string id) =>
        new() { Type = (uint)ResourceType.ResItem, Id = uint.TryParse(id, CultureInfo.InvariantCulture, out var number) && $"{number}" == id ? number : 0, Count = 1 };
}
