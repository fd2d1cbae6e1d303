using System.Globalization;
using Zvk.Schema;

namespace Zvk.Server;

/// <summary>A fight is entered, tells how it ended, and brings its rewards once. One that was left has never happened.</summary>
internal sealed class Fights(Fixtures fixtures, Belongings belongings)
{
    /// <summary>Experience from one level to the next, times the level.</summary>
    private const uint ExperienceALevel = 100;

    /// <summary>Where the records of all stages stand.</summary>
    private const string Records = "dungeon/chapter/1";

    /// <summary>Where each player's last fights stand: they outlive the server, and a reward may be asked for again.</summary>
    private const string Runs = "dungeon/runs";
    private const int RunsKept = 10;

    private const int Won = 1;

    /// <summary>POST /dungeon/ with the stage, and in "reduce_info" the things that were made ready for it.</summary>
    public HttpReply? Enter(HttpRequest request)
    {
        if (request.Method != "POST")
            return null;
        var player = request.Header("openid");
        var asked = (ApiDungeon)request.Read(ApiDungeon.Descriptor);
        if (Stage(asked.DungeonId) is not { } stage)
            return HttpReply.Refusal(ErrorMessageBox.ErrorDungeonNotFound);
        if (stage.PreDungeonId > 0 && !RecordOf(player, (uint)stage.PreDungeonId).Finished)
            return HttpReply.Refusal(ErrorMessageBox.ErrorMustFinishPreDun);
        if (asked.ReduceInfo.Any(thing => thing.Value > 1 || belongings.Held(player, Thing(thing.Key)) < thing.Value))
            return HttpReply.Refusal(ErrorMessageBox.ErrorItemNotFound);

        var runs = fixtures.Records(player, Runs);
        var last = runs is [.., DbDungeon before] ? before.DungeonUid : 0;
        var run = new DbDungeon { DungeonUid = last + 1, BaseInfo = new() { DungeonId = asked.DungeonId, ReduceInfo = { asked.ReduceInfo } } };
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
            fixtures.Records(request.Header("openid"), Runs).Remove(run);
        return Describe(request, run);
    }

    /// <summary>PATCH /dungeon/3/active/ with the state of the fight.</summary>
    public HttpReply? Report(HttpRequest request)
    {
        if (Run(request) is not { } run)
            return HttpReply.Refusal(ErrorMessageBox.ErrorDungeonNotFound);
        run.ActiveInfo = ((ApiDungeonActive)request.Read(ApiDungeonActive.Descriptor)).Request;
        return HttpReply.Record(request, new ApiDungeonActive.Types.result());
    }

    /// <summary>POST /dungeon/3/balance/. Asked again, it gives the same answer and nothing else.</summary>
    public HttpReply? Settle(HttpRequest request)
    {
        if (Run(request) is not { ActiveInfo: not null } run)
            return HttpReply.Refusal(ErrorMessageBox.ErrorDungeonBalanceFailed);
        run.BalanceInfo ??= Balance(request.Header("openid"), run);
        return HttpReply.Record(request, new ApiDungeonBalance.Types.result { BalanceInfo = run.BalanceInfo, ChapterInfo = { Chapter(request.Header("openid")) } });
    }

    private DbDungeon.Types.BalanceInfo Balance(string player, DbDungeon run)
    {
        var record = RecordOf(player, run.BaseInfo.DungeonId);
        var keeper = fixtures.Reply<ApiPlayerBaseInfo.Types.result>(player, "baseinfo") ?? new();
        var balance = new DbDungeon.Types.BalanceInfo
        {
            Balanced = true,
            Win = run.ActiveInfo.WinTeam == Won,
            PlayerLevelBeforeBalance = keeper.Level,
            ResChange = { run.BaseInfo.ReduceInfo.Select(used => belongings.Move(player, Thing(used.Key), -(int)used.Value)) },
        };
        if (balance.Win)
        {
            var stage = Stage(run.BaseInfo.DungeonId)!;
            balance.FirstFinish = !record.Finished;
            balance.ResChange.Add((record.Finished ? stage.DropDisplay : stage.DropDisplayFirst).Select(reward => belongings.Move(player, reward, 1)));
            record.Finished = true;
            record.DoneTimes++;
            Rise(player, keeper);
        }
        balance.PlayerLevel = keeper.Level;
        return balance;
    }

    /// <summary>Enough experience becomes a level.</summary>
    private void Rise(string player, ApiPlayerBaseInfo.Types.result keeper)
    {
        var experience = new STResource { Type = (uint)ResourceType.ResPlayerExp };
        while (keeper.Level > 0 && belongings.Held(player, experience) >= ExperienceALevel * keeper.Level)
        {
            belongings.Move(player, new() { Type = experience.Type, Count = (int)(ExperienceALevel * keeper.Level) }, -1);
            keeper.Level++;
        }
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
        ulong.TryParse(request.Route.Split('/')[1], out var uid) ? fixtures.Records(request.Header("openid"), Runs).OfType<DbDungeon>().FirstOrDefault(run => run.DungeonUid == uid) : null;

    private static STResource Thing(string id) =>
        new() { Type = (uint)ResourceType.ResItem, Id = uint.TryParse(id, CultureInfo.InvariantCulture, out var number) ? number : 0, Count = 1 };
}
