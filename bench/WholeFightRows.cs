using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Scene;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Start;
using Zvk.Client.Net.Rest;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;

namespace Zvk.Bench;

/// <summary>A whole fight with its windows, played by itself at 60 frames a second. The same luck makes the same frames each time.</summary>
public static class WholeFightRows
{
    private const float Frame = 1 / 60f;
    private const int Times = 3;
    private const int Busy = 30;

    public static readonly Row[] All =
    [
        new("fights: the busiest moment undrawn, against the town", 10, () =>
        {
            var town = 0d;
            WindowRows.With(_ =>
            {
                // Nobody answers there: the town stands as the window has it.
                BrannockManager.Instance!.GameServerUrl = "http://127.0.0.1:9";
                Open(nameof(SceneCity));
                Result.Repeat(300, static () => GameLoop.Frame(Frame));
                StopDrawing();
                town = Enumerable.Range(0, 300).Select(static _ => Result.Time(static () => GameLoop.Frame(Frame))).Order().ElementAt(150);
                return new("", "", 0);
            });
            var frames = Play();
            // Half a second each: one frame that makes something new is no busy moment.
            var busiest = frames.Chunk(Busy).Max(static moment => moment.Order().ElementAt(moment.Length / 2));
            return new(Result.Text(busiest), Result.Text(town), busiest / town);
        }),
    ];

    /// <summary>The seconds that each frame takes, by the best of some fights: the others were disturbed.</summary>
    private static double[] Play()
    {
        var best = new List<double>();
        for (var i = 0; i < Times; i++)
        {
            WindowRows.With(_ =>
            {
                LuaManager.Instance!.DoString("""
                    require("Town/settings").Change(function(preferences) preferences.fight = { byItself = true } end)
                    CS.GameGlobal.Instance:SetData("FightInitInfo", { stage = 1, line = { 1002, 1001, 1003, 1004 }, seed = 7 })
                    """);
                GameLoading.Instance!.StageName = "1";
                Open(nameof(SceneFight));
                while (FightRoundBase.Instance?.GetRoundStep() is null or RoundStep.None)
                    GameLoop.Frame(Frame);
                StopDrawing();
                for (var frame = 0; FightRoundBase.Instance?.GetRoundStep() != RoundStep.GameEnd; frame++)
                {
                    var time = Result.Time(static () => GameLoop.Frame(Frame));
                    if (frame == best.Count)
                        best.Add(time);
                    best[frame] = Math.Min(best[frame], time);
                }
                return new("", "", 0);
            });
        }
        return [.. best];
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
