using System.Numerics;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Combat.States;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Cameras;
using Zvk.Client.Stage.Effects;
using Zvk.Client.Start;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Combat;

/// <summary>Whole fights, which are not drawn.</summary>
public sealed class FightFlowTests : GameTest
{
    private const int Tobo = 1002;
    private const int Wren = 1004;

    /// <summary>In seconds of game time.</summary>
    private const int LongestFight = 300;

    /// <summary>Actors this many units from the middle of the stage can't be seen.</summary>
    private const int OutOfSight = 11;

    /// <summary>How many objects of each effect there were when the fight began.</summary>
    private Dictionary<string, int> _made = [];

    /// <summary>The smallest distance between an actor that strikes and its target.</summary>
    private float _nearest = float.MaxValue;

    /// <summary>The direction key that <see cref="Charge"/> holds down.</summary>
    private Key? _held;

    /// <summary>The errors that the game has logged. Those of the engine, which can't draw here, don't count.</summary>
    private List<string> Faults => Logged.FindAll(static line => line.Contains("|CS-", StringComparison.Ordinal));

    public FightFlowTests()
    {
        Scenes.Source = Startup.FindScene;
        GameGlobal.InitGlobal();
        LuaManager.Instance!.DoString("require('Town/settings').Change(function(preferences) preferences.fight = { byItself = true } end)");
        Logged.Clear();
    }

    /// <summary>It also takes the same time: more frames a second are no advantage.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(6)]
    public void A_fight_ends_the_same_at_any_frame_rate(int stage)
    {
        var slow = Play(stage, Wren, rate: 30);
        Assert.StartsWith("won 1:", slow, StringComparison.Ordinal);
        GameGlobal.Instance!.LoadGameLevel($"{stage}");
        while (FightBase.Instance is not null)
            Step(Clock.FixedStep);
        Assert.Equal(slow, PlayOn(rate: 144));
    }

    [Fact]
    public void The_script_of_a_fight_is_told_once_that_a_round_starts()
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

    /// <summary>Their places are beside the card with the result. Those who lost may be invisible on the way.</summary>
    [Theory]
    [InlineData(1, "")]
    [InlineData(2, "for _, person in pairs(require('Fight/numbers').people) do person.Hp, person.Attack = 5, 1 end")]
    public void After_a_fight_actors_walk_to_their_places_and_never_jump(int winner, string before)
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
            farthest = people.Zip(places).Where(static pair => pair.First.m_visual.IsActorVisible() && Math.Abs(pair.Second.X) < OutOfSight)
                .Max(pair => Math.Max(farthest, Vector3.Distance(pair.First.RenderTransform.Position, pair.Second)));
        }
        Assert.InRange(farthest, 0.1f, 0.7f);
        Assert.Equal(2, people.Count(static person => person.LogicTransform.Position.X < 0));
        Assert.All(people, static person => Assert.InRange(Math.Abs(person.LogicTransform.Position.X), 3, 10));
        Assert.Empty(Faults);
    }

    /// <summary>This stage has cards of every kind, calls, tosses, a bell, and friends who fall.</summary>
    [Theory]
    [InlineData(1001)]
    [InlineData(Tobo)]
    [InlineData(1003)]
    [InlineData(Wren)]
    public void The_last_stage_can_be_played_to_its_end_whoever_is_on_call(int onCall)
    {
        Play(stage: 6, onCall, rate: 30);
        Assert.Empty(Faults);
        // No actor stands inside another, even if the line has just moved up.
        Assert.InRange(_nearest, 1, 3);
        // All bullets, attack boxes and effects were made before the fight.
        var made = Made();
        Assert.All(_made, effect => Assert.InRange(made[effect.Key], 0, effect.Value));
        Assert.InRange(BulletPoolManager.Instance!.Owner.GetAllBelow<BulletBase>(includeInactive: true).Count, 0, 60);
        Assert.InRange(AttackBoxManager.Instance!.Owner.GetAllBelow<AttackBox>(includeInactive: true).Count, 0, 50);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(10)]
    public void An_effect_that_moves_the_camera_gives_it_back_whenever_it_ends(int endsAfter)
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

    /// <summary>Leaves it in the first frames, while the actors are loaded, and just before the end of loading.</summary>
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

    /// <summary>
    /// The script fails while the fight is set up, or in its first moment. The player is told in town; the log has this error and no other.
    /// </summary>
    [Theory]
    [InlineData("rules", "New", "")]
    [InlineData("cast", "Begin", "")]
    [InlineData("cast", "Arrive", "")]
    [InlineData("cast", "Arrive", "pad = true")]
    public void A_fight_whose_script_fails_leads_back_to_the_town(string module, string step, string more)
    {
        LuaManager.Instance!.DoString($"require('Fight/{module}').{step} = function() error 'broken' end");
        BeginAndFail(more);
        Assert.Contains("broken", Assert.Single(Faults), StringComparison.Ordinal);
        Assert.Empty(Logged.FindAll(static line => line.Contains("inactive", StringComparison.Ordinal)));
    }

    [Theory]
    [InlineData("guard", "")]
    [InlineData("Hud/banner", "")]
    [InlineData("Hud/banner", "pad = true")]
    public void A_fight_whose_script_or_window_can_not_be_loaded_leads_back_to_the_town(string module, string more)
    {
        LuaManager.Instance!.DoString($"package.loaded['Fight/{module}'], package.preload['Fight/{module}'] = nil, function() error 'broken' end");
        BeginAndFail(more);
        Assert.Contains(Logged, static line => line.Contains("broken", StringComparison.Ordinal));
    }

    /// <summary>The test strikes again and again and never looks at what the foes are about to do: that is enough against moths only.</summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(6, 2)]
    public void A_fight_with_the_pad_can_be_played_to_its_end(int stage, int winner)
    {
        Begin(stage, Wren, more: "pad = true");
        for (var i = 0; i < LongestFight * 30 && FightLuaLogic.Instance?.mWinTeam is null or 0; i++)
        {
            Step(Clock.FixedStep);
            if (i % 10 == 0)
                Charge();
        }
        Assert.Equal(winner, FightLuaLogic.Instance!.mWinTeam);
        Assert.Empty(Faults);
    }

    /// <summary>The item "tune" lasts three turns, of three seconds each. Here it makes blows so strong that the first one fells a foe.</summary>
    [Theory]
    [InlineData(0, true)]
    [InlineData(9, false)]
    public void In_a_fight_with_the_pad_the_player_marches_in_step_for_some_seconds_only(int seconds, bool fells)
    {
        LuaManager.Instance!.DoString("require('Fight/numbers').brisk = 100");
        Begin(stage: 1, Wren, more: "pad = true, ready = { brisk = 3 }");
        while (FightBase.Instance?.EnableInput() != true)
            Step(Clock.FixedStep);
        for (var i = 0; i < seconds * 30; i++)
            Step(Clock.FixedStep);
        ActorProcess? hit = null;
        for (var i = 0; i < 300 && hit is null; i++)
        {
            if (i % 10 == 0)
                Charge();
            Step(Clock.FixedStep);
            hit = ActorManager.Instance!.GetActorList().Find(static actor => actor.GetTeam() == 2 && actor.m_buffLogic.GetCurHp() < actor.m_gameInfo.m_maxHp && actor.IsActive());
        }
        Assert.Equal(fells, hit!.m_buffLogic.GetCurHp() == 0);
    }

    [Fact]
    public void A_player_who_only_watches_loses_a_fight_with_the_pad()
    {
        Begin(stage: 3, Wren, more: "pad = true");
        for (var i = 0; i < LongestFight * 30 && FightLuaLogic.Instance?.mWinTeam is null or 0; i++)
            Step(Clock.FixedStep);
        Assert.Equal(2, FightLuaLogic.Instance!.mWinTeam);
        // The foes have beaten the player, long before the time was up.
        Assert.Equal(0, ActorManager.Instance!.GetActorInfo(Tobo)!.m_buffLogic.GetCurHp());
        Assert.Empty(Faults);
    }

    /// <summary>A number key begins its blow at any time, except for the third, which lights the lamp.</summary>
    [Theory]
    [InlineData(Key.K, "attack_1", "attack_2", "attack_3")]
    [InlineData(Key.Digit3)]
    public void In_a_fight_with_the_pad_the_third_blow_can_only_come_third(Key key, params string[] expected)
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

    /// <summary>Tobo turns towards the nearest foe, walks on and strikes.</summary>
    private void Charge()
    {
        if (FightBase.Instance?.EnableInput() != true || ActorManager.Instance!.GetActorInfo(Tobo) is not { } tobo)
            return;
        var foe = ActorManager.Instance.GetActorList().Where(static actor => actor.GetTeam() == 2 && actor.IsGameLogicActor() && actor.IsActive())
            .MinBy(actor => Vector3.Distance(actor.LogicTransform.Position, tobo.LogicTransform.Position));
        if (_held is { } old)
            InputFeed.Release(old);
        _held = foe is null ? null : KeyTowards(foe.LogicTransform.Position - tobo.LogicTransform.Position);
        if (_held is { } key)
            InputFeed.Press(key);
        InputFeed.Press(Key.K);
        InputFeed.Release(Key.K);

        static Key KeyTowards(Vector3 direction) => Math.Abs(direction.Z) > 0.6f ? direction.Z > 0 ? Key.W : Key.S : direction.X > 0 ? Key.D : Key.A;
    }

    private string Play(int stage, int onCall, int rate)
    {
        Begin(stage, onCall);
        return PlayOn(rate);
    }

    /// <summary>Plays to the end, and returns who won, how much health each actor has left, and the seconds that it took.</summary>
    private string PlayOn(int rate)
    {
        for (var i = 0; i < LongestFight * rate && FightRoundBase.Instance?.GetRoundStep() != RoundStep.GameEnd; i++)
        {
            Step(1f / rate);
            if (_made.Count == 0 && FightRoundBase.Instance?.GetRoundStep() == RoundStep.RoundStart)
                _made = Made();
            if (FightRoundBase.Instance?.m_activeActorList is [var active] && active.m_stateManager.IsInState<ActorStateAttack>()
                && active.GetAITargetActor() is { } target && target.GetTeam() != active.GetTeam())
            {
                _nearest = Math.Min(_nearest, Math.Abs(active.LogicTransform.Position.X - target.LogicTransform.Position.X));
            }
        }
        Assert.Equal(RoundStep.GameEnd, FightRoundBase.Instance!.GetRoundStep());
        var health = ActorManager.Instance!.GetActorList().Select(static actor => $"{actor.GetUniqueID()} {actor.m_buffLogic.GetCurHp()}");
        return $"won {FightLuaLogic.Instance!.mWinTeam}: {string.Join(", ", health)}, {LuaManager.Instance!.DoString("return require('Fight/steps').now")[0]} s";
    }

    private static void BeginAndFail(string more)
    {
        Begin(stage: 1, Wren, more);
        for (var i = 0; i < 300 && (i < 5 || FightBase.Instance is not null); i++)
            Step(Clock.FixedStep);
        Assert.Null(FightBase.Instance);
    }

    /// <summary>Runs a frame without drawing it, since there is no window.</summary>
    private static void Step(float seconds)
    {
        while (Camera.All is [var camera, ..])
            camera.Enabled = false;
        Frames(1, seconds);
    }

    /// <summary>Counts the objects of each effect in the pool, without those in use.</summary>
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
