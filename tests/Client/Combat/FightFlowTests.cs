using Zvk.Client.Combat;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Scene;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Start;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Frame;

namespace Zvk.Tests.Client.Combat;

/// <summary>Whole fights with cards, played by themselves without a picture.</summary>
public sealed class FightFlowTests : GameTest
{
    private const int Tobo = 1002;
    private const int Wren = 1004;

    private const int LongestFight = 300;

    public FightFlowTests()
    {
        Scenes.Source = Startup.FindScene;
        GameGlobal.InitGlobal();
        Logged.Clear();
    }

    public override void Dispose()
    {
        base.Dispose();
        LoaderStage.ClearStage();
        Scenes.Source = null;
        GameLogic.g_InputMode = INPUT_MODE.IM_Joystick;
    }

    [Fact]
    public void A_fight_ends_the_same_at_any_rate()
    {
        var slow = Play(stage: 1, Wren, rate: 30);
        Assert.StartsWith("won 1:", slow, StringComparison.Ordinal);
        Assert.Equal(slow, Play(stage: 1, Wren, rate: 60));
    }

    /// <summary>With cards of every kind, calls, tosses, a bell, and friends who fall.</summary>
    [Theory]
    [InlineData(1001)]
    [InlineData(Tobo)]
    [InlineData(1003)]
    [InlineData(Wren)]
    public void The_last_stage_comes_to_an_end_whoever_is_on_call(int onCall)
    {
        Play(stage: 6, onCall, rate: 30);
        Assert.DoesNotContain(Logged, static line => !line.Contains("策划们", StringComparison.Ordinal));
    }

    /// <summary>Who won, and how much health is left to whom.</summary>
    private static string Play(int stage, int onCall, int rate)
    {
        int[] line = [.. new[] { Tobo, 1001, 1003, Wren }.Where(id => id != onCall), onCall];
        LuaManager.Instance!.DoString($"CS.GameGlobal.Instance:SetData('FightInitInfo', {{ line = {{ {string.Join(',', line)} }}, seed = 7 }})");
        GameLoading.Instance!.StageName = $"{stage}";
        Scenes.Load(nameof(SceneFight));
        GameLoop.Stepped = true;
        for (var i = 0; i < LongestFight * rate && FightRoundBase.Instance?.GetRoundStep() != RoundStep.GameEnd; i++)
            Frames(1, 1f / rate);
        Assert.Equal(RoundStep.GameEnd, FightRoundBase.Instance!.GetRoundStep());
        var health = ActorManager.Instance!.GetActorList().Select(static actor => $"{actor.GetUniqueID()} {actor.m_buffLogic.GetCurHp()}");
        return $"won {FightLuaLogic.Instance!.mWinTeam}: {string.Join(", ", health)}";
    }
}
