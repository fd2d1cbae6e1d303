using System.Globalization;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Net.Rest;
using Zvk.Client.Scene;
using Zvk.Client.Start;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Platform;

namespace Zvk.Bench;

/// <summary>
/// Whole fights with their windows, which play by themselves at 60 frames a second. With the same seed the frames are the same each time.
/// </summary>
public static class WholeFightRows
{
    private const float Frame = 1 / 60f;
    private const int Rounds = 3;

    /// <summary>The frames of half a second.</summary>
    private const int Moment = 30;

    /// <summary>Asks for a fight on the last stage, which has most to show: seven fighters, kites, a bell.</summary>
    private const string Begin = """
        require("Town/settings").Change(function(preferences) preferences.fight = { byItself = true } end)
        CS.GameGlobal.Instance:SetData("FightInitInfo", { stage = 6, line = { 1002, 1001, 1003, 1004 }, seed = 7 })
        """;

    public static readonly Row[] All =
    [
        new("fights: the busiest half second without drawing, against the town", 10, () =>
        {
            var (fight, town) = (Busiest(PlayFight), Busiest(StandInTown));
            return new(Result.Text(fight), Result.Text(town), fight / town);
        }),
        new("fights: the longest frame of the first fight, against the median", 2, () => StartRows.With(static data =>
        {
            var waits = BestOf(() => PlayFirst(data)).Select(static time => Math.Max(time, Frame)).Order().ToArray();
            return new(Result.Text(waits[^1]), Result.Text(waits[waits.Length / 2]), waits[^1] / waits[waits.Length / 2]);
        })),
    ];

    /// <summary>
    /// The average seconds of a frame in the busiest half second, without the two slowest: single frames that make something new are
    /// measured by the other row.
    /// </summary>
    private static double Busiest(Func<List<double>> play) =>
        BestOf(() => WindowRows.With(_ => play())).Chunk(Moment).Max(static moment => moment.Order().SkipLast(2).Average());

    /// <summary>Plays the same several times, and takes the best time of each frame: other programs disturbed that least.</summary>
    private static List<double> BestOf(Func<List<double>> play) =>
        Enumerable.Range(0, Rounds).Select(_ => play()).Aggregate(static (best, next) => [.. best.Zip(next, Math.Min)]);

    private static List<double> StandInTown()
    {
        // No server answers there, so the town is as its window has it. The warnings about it would hide the table of results.
        BrannockManager.Instance!.GameServerUrl = "http://127.0.0.1:9";
        var log = Log.Sink;
        Log.Sink = (level, text, about) =>
        {
            if (level != LogLevel.Warning)
                log(level, text, about);
        };
        Open(nameof(SceneCity));
        Result.Repeat(300, static () => GameLoop.Frame(Frame));
        StopDrawing();
        List<double> times = [.. Enumerable.Range(0, 300).Select(static _ => Result.Time(static () => GameLoop.Frame(Frame)))];
        Log.Sink = log;
        return times;
    }

    private static List<double> PlayFight()
    {
        LuaManager.Instance!.DoString(Begin);
        GameLoading.Instance!.StageName = "6";
        Open(nameof(SceneFight));
        while (FightRoundBase.Instance?.GetRoundStep() is null or RoundStep.None)
            GameLoop.Frame(Frame);
        StopDrawing();
        List<double> times = [];
        while (FightRoundBase.Instance!.GetRoundStep() != RoundStep.GameEnd)
            times.Add(Result.Time(static () => GameLoop.Frame(Frame)));
        return times;
    }

    /// <summary>
    /// Plays the first fight after the start, when nothing has been used before. Returns the seconds of each frame, from the opening to the
    /// card at the end.
    /// </summary>
    private static List<double> PlayFirst(string data)
    {
        using var game = new PlayedGame(data, isDrawn: false);
        game.Do("wait Login/Card/Enter");
        game.Do($"script {Begin.ReplaceLineEndings(" ")} CS.GameGlobal.Instance:LoadGameLevel '6'");
        game.Do("wait SceneFight");
        game.Do("""
            script times, isOver = {}, false
            require("Common/routine").Start(CS.UIWindowManager.Instance, function(wait)
              while not CS.FightRoundBase.Instance or CS.FightRoundBase.Instance:GetRoundStep() == CS.RoundStep.None do wait() end
              local last = CS.GameTime.realtimeSinceStartup
              repeat
                wait()
                local now = CS.GameTime.realtimeSinceStartup
                times[#times + 1], last = now - last, now
                isOver = isOver or CS.World.Find "FightResult" ~= nil
              until isOver
            end)
            """.ReplaceLineEndings(" "));
        while (game.Do("script return isOver") != "true")
            game.Do("step 60");
        return [.. game.Do("script return table.concat(times, ' ')").Split(' ').Select(static time => double.Parse(time, CultureInfo.InvariantCulture))];
    }

    private static void Open(string scene)
    {
        Scenes.Source = Startup.FindScene;
        GameLoop.Stepped = true;
        Scenes.Load(scene);
    }

    private static void StopDrawing()
    {
        foreach (var camera in Camera.All.ToList())
            camera.Enabled = false;
    }
}
