using System.Numerics;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Combat.States;
using Zvk.Client.Core.Scene;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Start;
using Zvk.Client.Stage.Cameras;
using Zvk.Client.Stage.Effects;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Combat;

/// <summary>Whole fights with cards, undrawn.</summary>
public sealed class FightFlowTests : GameTest
{
    private const int Tobo = 1002;
    private const int Wren = 1004;

    private const int LongestFight = 300;
    private const int OutOfSight = 11;

    private Dictionary<string, int> _made = [];

    /// <summary>Between somebody who strikes and whom they mean.</summary>
    private float _nearest = float.MaxValue;

    /// <summary>What the game complains of. That it can't draw here is the engine's complaint.</summary>
    private List<string> Faults => Logged.FindAll(static line => line.Contains("|CS-", StringComparison.Ordinal));

    public FightFlowTests()
    {
        Scenes.Source = Startup.FindScene;
        GameGlobal.InitGlobal();
        LuaManager.Instance!.DoString("require('Town/settings').Change(function(preferences) preferences.fight = { byItself = true } end)");
        Logged.Clear();
    }

    /// <summary>And after as many steps: faster pictures win no oil.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(6)]
    public void A_fight_ends_the_same_at_any_rate(int stage)
    {
        var slow = Play(stage, Wren, rate: 30);
        Assert.StartsWith("won 1:", slow, StringComparison.Ordinal);
        GameGlobal.Instance!.LoadGameLevel($"{stage}");
        while (FightBase.Instance is not null)
            Step(Clock.FixedStep);
        Assert.Equal(slow, PlayOn(rate: 144));
    }

    [Fact]
    public void The_script_hears_that_a_round_starts()
    {
        Begin(stage: 1, Wren);
        while (FightRoundBase.Instance?.GetRoundStep() != RoundStep.RoundStart)
            Step(Clock.FixedStep);
        var heard = 0;
        FightLuaLogic.Instance!.UpdateRoundStart += _ => heard++;
        for (var i = 0; i < 5; i++)
            Step(Clock.FixedStep);
        Assert.Equal(1, heard);
    }

    /// <summary>Beside the card that tells how it went. Whoever lost may be gone in between.</summary>
    [Theory]
    [InlineData(1, "")]
    [InlineData(2, "for _, person in pairs(require('Fight/numbers').people) do person.Hp, person.Attack = 5, 1 end")]
    public void In_the_end_nobody_jumps_to_their_place(int winner, string before)
    {
        LuaManager.Instance!.DoString(before);
        Assert.StartsWith($"won {winner}:", Play(stage: 1, Wren, rate: 60), StringComparison.Ordinal);
        var people = ActorManager.Instance!.GetActorList().FindAll(static actor => actor.GetTeam() == 1);
        Assert.Equal(4, people.Count);
        var farthest = 0f;
        for (var i = 0; i < 90; i++)
        {
            var places = people.ConvertAll(static person => person.RenderTransform.Position);
            Step(1 / 60f);
            farthest = people.Zip(places).Where(static one => one.First.m_visual.IsActorVisible() && Math.Abs(one.Second.X) < OutOfSight)
                .Max(one => Math.Max(farthest, Vector3.Distance(one.First.RenderTransform.Position, one.Second)));
        }
        Assert.InRange(farthest, 0.1f, 0.7f);
        Assert.Equal(2, people.Count(static person => person.LogicTransform.Position.X < 0));
        Assert.All(people, static person => Assert.InRange(Math.Abs(person.LogicTransform.Position.X), 3, 10));
        Assert.Empty(Faults);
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
        Assert.Empty(Faults);
        // Nobody stands inside anybody, even if the line has just moved up.
        Assert.InRange(_nearest, 1, 3);
        // All that flies and glitters was made before the fight.
        var made = Made();
        Assert.All(_made, effect => Assert.InRange(made[effect.Key], 0, effect.Value));
        Assert.InRange(BulletPoolManager.Instance!.Owner.GetAllBelow<BulletBase>(includeInactive: true).Count, 0, 60);
        Assert.InRange(AttackBoxManager.Instance!.Owner.GetAllBelow<AttackBox>(includeInactive: true).Count, 0, 50);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(10)]
    public void The_closing_bell_takes_the_camera_and_gives_it_back_whenever_it_ends(int endsAfter)
    {
        Begin(stage: 6, Wren);
        while (FightRoundBase.Instance?.GetRoundStep() is not (RoundStep.RoundStart or RoundStep.RoundBuff))
            Step(Clock.FixedStep);
        Frames(60);
        var bell = ActorManager.Instance!.GetActorList().Find(static actor => actor.GetActorID() == 2003)!;
        var camera = (CameraFightRound)SceneFight.Instance!.mFightCamera;
        var turn = camera.Transform.LocalRotation;
        bell.ChangeActive(true);
        FightRoundBase.Instance!.m_activeActorList = [bell];
        for (var time = 0; time < 2; time++)
        {
            bell.m_stateManager.SendActionCommand("fire");
            Frames(10);
            Assert.Equal((1, false), (camera.UseCount, camera.Enabled));
            if (endsAfter > 0)
                World.Find("closing-bell")!.Children.Single(static effect => effect.Active && effect.Name == "closing-bell").Active = false;
            else
                Frames(40);
            Assert.Equal((0, true), (camera.UseCount, camera.Enabled));
            Assert.True(turn.Near(camera.Transform.LocalRotation));
            Frames(60);
        }
    }

    /// <summary>In its first frames, while everybody comes, and just before the end.</summary>
    [Theory]
    [InlineData(2)]
    [InlineData(16)]
    [InlineData(24)]
    [InlineData(32)]
    public void A_fight_can_be_left_while_it_loads(int after)
    {
        Begin(stage: 1, Wren);
        for (var i = 0; i < after; i++)
            Step(Clock.FixedStep);
        Assert.True(GameLoading.Instance!.IsDetailLoading());
        FightBase.Instance!.LeaveGameLua("2");
        while (FightRoundBase.Instance?.GetRoundStep() is null or RoundStep.None)
            Step(Clock.FixedStep);
        Assert.Equal("2", GameLoading.Instance.StageName);
        Assert.Empty(Logged.FindAll(static line => line.Contains("inactive", StringComparison.Ordinal)));
        Assert.Empty(Faults);
    }

    /// <summary>While it is set up, or in its first moment. The player hears of it in town; the log says what it was, and nothing else.</summary>
    [Theory]
    [InlineData("rules", "New", "")]
    [InlineData("cast", "Begin", "")]
    [InlineData("cast", "Arrive", "")]
    [InlineData("cast", "Arrive", "pad = true")]
    public void A_fight_that_fails_goes_home(string module, string step, string more)
    {
        LuaManager.Instance!.DoString($"require('Fight/{module}').{step} = function() error 'broken' end");
        BeginInVain(more);
        Assert.Contains("broken", Assert.Single(Faults), StringComparison.Ordinal);
        Assert.Empty(Logged.FindAll(static line => line.Contains("inactive", StringComparison.Ordinal)));
    }

    [Fact]
    public void A_fight_whose_script_cannot_be_loaded_goes_home()
    {
        LuaManager.Instance!.DoString("package.loaded['Fight/guard'], package.preload['Fight/guard'] = nil, function() error 'broken' end");
        BeginInVain();
        Assert.Contains(Logged, static line => line.Contains("broken", StringComparison.Ordinal));
    }

    /// <summary>Blow after blow without a look at the foes' signs: that does for moths only.</summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(6, 2)]
    public void With_the_pad_one_fights_alone_until_the_end(int stage, int winner)
    {
        Begin(stage, Wren, more: "pad = true");
        Key? held = null;
        for (var i = 0; i < LongestFight * 30 && FightLuaLogic.Instance?.mWinTeam is null or 0; i++)
        {
            Step(Clock.FixedStep);
            if (i % 10 != 0 || FightBase.Instance?.EnableInput() != true || ActorManager.Instance!.GetActorInfo(Tobo) is not { } tobo)
                continue;
            // Towards the next foe, striking on and on.
            var foe = ActorManager.Instance.GetActorList().Where(static actor => actor.GetTeam() == 2 && actor.IsGameLogicActor() && actor.IsActive())
                .MinBy(actor => Vector3.Distance(actor.LogicTransform.Position, tobo.LogicTransform.Position));
            if (held is { } old)
                InputFeed.Release(old);
            held = foe is null ? null : WayTo(foe.LogicTransform.Position - tobo.LogicTransform.Position);
            if (held is { } key)
                InputFeed.Press(key);
            InputFeed.Press(Key.K);
            InputFeed.Release(Key.K);
        }
        Assert.Equal(winner, FightLuaLogic.Instance!.mWinTeam);
        Assert.Empty(Faults);

        static Key WayTo(Vector3 way) => Math.Abs(way.Z) > 0.6f ? way.Z > 0 ? Key.W : Key.S : way.X > 0 ? Key.D : Key.A;
    }

    [Fact]
    public void With_the_pad_whoever_only_watches_loses()
    {
        Begin(stage: 3, Wren, more: "pad = true");
        for (var i = 0; i < LongestFight * 30 && FightLuaLogic.Instance?.mWinTeam is null or 0; i++)
            Step(Clock.FixedStep);
        Assert.Equal(2, FightLuaLogic.Instance!.mWinTeam);
        // By blows, long before the oil is out.
        Assert.Equal(0, ActorManager.Instance!.GetActorInfo(Tobo)!.m_buffLogic.GetCurHp());
        Assert.Empty(Faults);
    }

    /// <summary>Number keys begin any blow, but the third, which lights the lamp, has to come third.</summary>
    [Theory]
    [InlineData(Key.K, "attack_1", "attack_2", "attack_3")]
    [InlineData(Key.Digit3)]
    public void With_the_pad_the_third_blow_comes_third(Key key, params string[] expected)
    {
        Begin(stage: 1, Wren, more: "pad = true");
        // A new fight takes no input for a moment.
        for (var ready = 0; ready < 15; ready += FightBase.Instance?.EnableInput() == true ? 1 : 0)
            Step(Clock.FixedStep);
        InputFeed.Press(key);
        var blows = new List<string>();
        for (var i = 0; i < 120; i++)
        {
            Step(Clock.FixedStep);
            if (ActorManager.Instance!.GetActorInfo(Tobo)!.m_stateManager.mLogicData is { } action && action.realname.StartsWith("attack") && !blows.Contains(action.realname))
                blows.Add(action.realname);
        }
        Assert.Equal(expected, blows);
    }

    private string Play(int stage, int onCall, int rate)
    {
        Begin(stage, onCall);
        return PlayOn(rate);
    }

    /// <summary>Who won, how much health is left to whom, and the seconds that it took.</summary>
    private string PlayOn(int rate)
    {
        for (var i = 0; i < LongestFight * rate && FightRoundBase.Instance?.GetRoundStep() != RoundStep.GameEnd; i++)
        {
            Step(1f / rate);
            if (_made.Count == 0 && FightRoundBase.Instance?.GetRoundStep() == RoundStep.RoundStart)
                _made = Made();
            if (FightRoundBase.Instance?.m_activeActorList is [var one] && one.m_stateManager.IsInState<ActorStateAttack>()
                && one.GetAITargetActor() is { } other && other.GetTeam() != one.GetTeam())
            {
                _nearest = Math.Min(_nearest, Math.Abs(one.LogicTransform.Position.X - other.LogicTransform.Position.X));
            }
        }
        Assert.Equal(RoundStep.GameEnd, FightRoundBase.Instance!.GetRoundStep());
        var health = ActorManager.Instance!.GetActorList().Select(static actor => $"{actor.GetUniqueID()} {actor.m_buffLogic.GetCurHp()}");
        return $"won {FightLuaLogic.Instance!.mWinTeam}: {string.Join(", ", health)}, {LuaManager.Instance!.DoString("return require('Fight/steps').now")[0]} s";
    }

    private static void BeginInVain(string more = "")
    {
        Begin(stage: 1, Wren, more);
        for (var i = 0; i < 300 && (i < 5 || FightBase.Instance is not null); i++)
            Step(Clock.FixedStep);
        Assert.Null(FightBase.Instance);
    }

    /// <summary>A frame without a picture: there is no window.</summary>
    private static void Step(float seconds)
    {
        while (Camera.All is [var camera, ..])
            camera.Enabled = false;
        Frames(1, seconds);
    }

    /// <summary>How many there are of each effect, but for those that are out now.</summary>
    private static Dictionary<string, int> Made() =>
        EffectPoolManager.Instance!.Owner.Children.ToDictionary(static effect => effect.Name, static effect => effect.Children.Count);

    private static void Begin(int stage, int onCall, string more = "")
    {
        int[] line = [.. new[] { Tobo, 1001, 1003, Wren }.Where(id => id != onCall), onCall];
        LuaManager.Instance!.DoString($"CS.GameGlobal.Instance:SetData('FightInitInfo', {{ stage = {stage}, line = {{ {string.Join(',', line)} }}, seed = 7, {more} }})");
        GameLoading.Instance!.StageName = $"{stage}";
        Scenes.Load(nameof(SceneFight));
        GameLoop.Stepped = true;
    }
}
