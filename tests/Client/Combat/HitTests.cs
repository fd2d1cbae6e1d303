/*
 * Follows a blow from its time windows to its effects on the victim. Strike replaces the windows
 * of Mira's attack_1, starts the action and runs frames; when the attack box meets a crab, the
 * fight asks the GetDamageResult delegate, which notes the question in _hits and evaluates _damage
 * as Lua. The tests then compare health, actions, freezing, events and the number of questions.
 * Whatever changes the answer or the victim has to be set before Strike, because the blow lands
 * while Strike runs. Some tests leave Strike aside and use the box pool, the marks or a healing
 * action directly.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Scripts;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Tests.Client.Combat;

/// <summary>Mira strikes a crab that stands in front of her. A script decides how much that hurts.</summary>
public sealed class HitTests : StageTest
{
    private readonly ActorProcess _mira;
    private readonly ActorProcess _crab;
    private readonly List<string> _hits = [];
    /// <summary>
    /// A Lua table as text. It is evaluated anew when a blow lands, so a test can replace it after
    /// the constructor has run.
    /// </summary>
    private string _damage = "{result = -120, physical = -80, magical = -40}";

    /// <summary>
    /// The base constructor has already built the stage, so actors can join here. At a distance of
    /// 2 the crab is within reach of attack_1.
    /// </summary>
    public HitTests()
    {
        _mira = Join(Mira);
        _crab = Join(Crab);
        Place(_mira, 0);
        Place(_crab, 2);
        FightLuaLogic.Instance!.GetDamageResult = (skill, action, team, seat, _) =>
        {
            _hits.Add($"{skill} {action} {team},{seat}");
            return (LuaTable?)LuaManager.Instance!.DoString($"return {_damage}")[0];
        };
    }

    /// <summary>
    /// An end of 0 doesn't keep a window from hitting. With an interval, one window hits
    /// repeatedly: 0 to 0.3 every 0.1 seconds gives 3 hits.
    /// </summary>
    [Theory]
    [InlineData("0.1-0.2", 1)]
    [InlineData("0-0.1 0.1-0.2", 2)]
    [InlineData("0.1-0", 1)]
    [InlineData("0-0.3/0.1", 3)]
    [InlineData("0.7-0.71 0-0.01", 1)]
    public void Each_period_of_a_blow_hits_every_target_once(string windows, int hits)
    {
        // A second crab at the same place shows that hits are counted per target: both are hit in
        // the same window, which doubles the total.
        Place(Join(Crab, seat: 2), 2);

        Strike(windows);

        Assert.Equal(hits * 2, _hits.Count);
        Assert.Equal(hits, _hits.Count(static hit => hit == "100101 attack_1 2,2"));
    }

    [Fact]
    public void A_blow_takes_health_and_freezes_both_for_a_moment()
    {
        var hurt = Heard("FightUI_HurtVal");
        // Six steps are 0.2 seconds, just long enough for the window to open and the blow to land,
        // but too short for the freeze to end.
        Strike("0.1-0.2", frames: 6);

        Assert.Equal(880, _crab.m_buffLogic.GetCurHp());
        // The script answers with -120, but the event carries the loss as a positive number.
        Assert.Equal([2, 120, false], hurt.Single());
        Assert.Equal("behit_middle", Doing(_crab));
        // Time and position are kept and compared after one more step. If either had moved on, the
        // actors would not be frozen.
        var (time, position) = (_mira.m_stateManager.mNormalizedTime, _crab.LogicTransform.Position);
        Frames(1);
        Assert.Equal((time, true), (_mira.m_stateManager.mNormalizedTime, _mira.m_stateManager.mActorFreeze.IsFreezed()));
        Assert.Equal(position, _crab.LogicTransform.Position);
        Until(() => _mira.IsActorStand() && _crab.IsActorStand());
        // The crab stood at 2 and has been pushed away from Mira by the time it stands again.
        Assert.InRange(_crab.LogicTransform.Position.X, 2.1f, 2.6f);
    }

    /// <summary>
    /// A ducking crab feels the blow, but the script isn't asked and no health is lost. A shield or
    /// stronger armour only suppresses the reaction. A fixed round result of 950 replaces the
    /// computed 1000 - 120 = 880. In the last four cases the blow misses altogether, so mAttackHit
    /// stays false.
    /// </summary>
    [Theory]
    [InlineData("stands", 880, "behit_middle", 1, true)]
    [InlineData("ducks", 1000, "defence", 0, true)]
    [InlineData("is shielded", 880, "stand", 1, true)]
    [InlineData("is stronger", 880, "stand", 1, true)]
    [InlineData("has a result", 950, "behit_middle", 1, true)]
    [InlineData("is unmarked", 1000, "stand", 0, false)]
    [InlineData("is invincible", 1000, "stand", 0, false)]
    [InlineData("can't be hurt", 1000, "stand", 0, false)]
    [InlineData("is away", 1000, "stand", 0, false)]
    public void The_state_of_a_victim_decides_how_it_takes_a_blow(string victim, int health, string reaction, int asked, bool felt)
    {
        var states = _crab.m_buffLogic;
        switch (victim)
        {
            case "ducks": _crab.SetAutoDefence(1); break;
            case "is shielded": states.SetSpecialState(ActorSpecialState.Shield, 1); break;
            case "is stronger": _crab.m_stateManager.mLogicData!.mData.SuperArmor = 1; break;
            case "has a result": _crab.SetRoundResultHp(950); break;
            case "is unmarked":
                // The blow now reaches only objects with mark 7. The mark goes to object 1, while
                // the crab has the id 201.
                _mira.m_stateManager.GetActionLogicData("attack_1")!.mData.RemoveAttackMark = 7;
                _mira.m_stateManager.AddMarkObject(7, 1);
                break;
            case "is invincible": states.SetSpecialState(ActorSpecialState.Invincible, 1); break;
            case "can't be hurt": _crab.m_stateManager.mEnableHurt = false; break;
            case "is away": _crab.ChangeActive(false); break;
        }

        Strike("0.1-0.2", frames: 6);

        Assert.Equal((health, reaction, asked, felt), (states.GetCurHp(), Doing(_crab), _hits.Count, _mira.m_stateManager.mAttackHit));
    }

    /// <summary>
    /// The answer may be missing, hold a table instead of a number, or end in an error. The blow
    /// still counts as a hit and the crab reacts, but its health stays at 1000.
    /// </summary>
    [Theory]
    [InlineData("nil")]
    [InlineData("{result = {}}")]
    [InlineData("error 'oops'")]
    public void A_blow_does_no_damage_if_the_script_gives_no_usable_answer(string answer)
    {
        _damage = answer;
        Strike("0.1-0.2", frames: 6);
        Assert.Equal((1000, "behit_middle", true), (_crab.m_buffLogic.GetCurHp(), Doing(_crab), _mira.m_stateManager.mAttackHit));
    }

    [Fact]
    public void Both_parts_of_the_damage_are_shown_and_the_attacker_can_gain_from_it()
    {
        var shown = new List<string>();
        _damage = "{result = -120, physical = -120, boundVal = 30, critical = true}";
        // Mira starts below her full health, so that the gain of 30 can be seen as 930.
        _mira.m_buffLogic.SetCurHp(900);
        DataBindingManager.Instance!.BindAs<LuaTable>("FightUI/HudText", number =>
            shown.Add($"{number!.Get<int>("type")} {number.Get<int>("val")} {number.Get<ActorProcess>("actorProcess")!.GetUniqueID()} {number.Get<bool>("critical")}"));

        Strike("0.1-0.2", frames: 6);

        // The answer has no magical part, so that part is shown as 0. The gain appears at Mira, id
        // 101, and isn't critical even though the blow was.
        Assert.Equal(["1 -120 201 True", "2 0 201 True", "1 30 101 False"], shown);
        Assert.Equal(930, _mira.m_buffLogic.GetCurHp());
    }

    [Fact]
    public void Healing_reaches_the_own_side_and_nobody_reacts_as_to_a_blow()
    {
        var (wren, tobo) = (Join(1004, seat: 2), Join(1002, seat: 3));
        _damage = "{result = 60}";
        // All three start with the same health, so the 60 points show who was reached: the healer
        // herself and her teammate, but not the crab.
        foreach (var actor in (ActorProcess[])[wren, tobo, _crab])
            actor.m_buffLogic.SetCurHp(500);

        wren.m_stateManager.SendActionCommand("fire");
        Frames(33);

        Assert.Equal((560, 560, 500), (wren.m_buffLogic.GetCurHp(), tobo.m_buffLogic.GetCurHp(), _crab.m_buffLogic.GetCurHp()));
        Assert.Equal(("fire", "stand"), (Doing(wren), Doing(tobo)));
    }

    [Fact]
    public void An_actor_that_is_killed_by_a_blow_falls_as_the_blow_throws_it()
    {
        _damage = "{result = -2000}";
        // The blow names the victim's action, and a deadly blow uses its variant with "_dead".
        // Strike changes only the windows of this entry, so the action set here is kept.
        _mira.m_stateManager.GetActionLogicData("attack_1")!.hitDataList[^1].Victim.Action = "push";
        Strike("0.1-0.2", frames: 6);
        Assert.True(_crab.IsActorDead());
        Until(() => Doing(_crab) == "push_dead");
        Assert.Single(_hits);
    }

    [Fact]
    public void The_attack_box_of_a_frozen_actor_follows_it_but_waits_and_does_not_turn()
    {
        // Out of reach, so that the box can be watched before anything is hit.
        Place(_crab, 8);
        Strike("0.4-0.5", frames: 2);
        // The box is a root of the world and not a child of Mira, so it moves with her only
        // because it is updated to do so.
        var box = World.Roots.Single(static root => root.Get<AttackBox>() is { } box && root.Active);
        var offset = box.Transform.Position - _mira.LogicTransform.Position;

        // A freeze of 0.5 seconds lasts 15 steps, so it still holds after the 13 steps below. Had
        // the box turned with Mira, its offset would have changed direction.
        _mira.m_stateManager.mActorFreeze.NotifyFreeze(0, 0.5f, freezeMotion: true);
        _mira.LogicTransform.Rotation = GameDefine.LEFT;
        _mira.LogicTransform.Position = new(5, GameDefine.SKIN_WIDTH, 0);
        Frames(13);
        Assert.True(Vector3.Distance(offset, box.Transform.Position - _mira.LogicTransform.Position) < 1e-4f);
        Place(_crab, 7);
        Assert.Empty(_hits);
        // Of the 35 steps so far 15 were frozen, which leaves about 0.67 seconds of action, enough
        // to reach the window at 0.4.
        Frames(20);
        Assert.Single(_hits);
        Until(_mira.IsActorStand);
        Assert.False(box.Active);
    }

    [Fact]
    public void The_pool_always_has_another_attack_box()
    {
        var boxes = AttackBoxManager.Instance!;
        var taken = Enumerable.Range(0, 51).Select(_ => boxes.GetAttackBox(Vector3.Zero, Quaternion.Identity)).ToList();
        Assert.Equal(51, taken.Distinct().Count());
        boxes.UpdateAttackBox(0);
        Assert.Equal((51, 0), (boxes.GetActiveCount(), boxes.GetAttackCount()));
        boxes.ReturnAttackBox(taken[7]);
        boxes.ReturnAttackBox(taken[3]);
        // The box returned last is handed out first.
        Assert.Same(taken[3], boxes.GetAttackBox(Vector3.Zero, Quaternion.Identity));
    }

    [Fact]
    public void Marks_decide_whom_a_later_blow_can_hit()
    {
        var manager = _mira.m_stateManager;
        manager.AddMarkObject(7, 3);
        manager.AddMarkObject(7, 0);
        // The mark is read from the action that the actor is doing now. Objects 3 and 0 carry mark
        // 7 and 4 doesn't, so only those two can be hit.
        manager.mLogicData!.mData.RemoveAttackMark = 7;
        Assert.Equal([true, false, true], [manager.IsMarkObject(3), manager.IsMarkObject(4), manager.IsMarkObject(0)]);
        // Clearing another mark changes nothing. Once mark 7 itself is cleared, object 3 can no
        // longer be hit.
        manager.ClearMarkObject(8);
        Assert.False(manager.IsMarkObject(4));
        manager.ClearMarkObject(7);
        Assert.False(manager.IsMarkObject(3));
    }

    [Fact]
    public void Effects_that_a_script_adds_to_a_blow_come_at_once_or_later()
    {
        var late = Heard("FightBase_DelayShowEffect");
        // This replaces the delegate of the constructor, so _hits stays empty. The effects count
        // even though the answer is null.
        FightLuaLogic.Instance!.GetDamageResult = (_, _, _, _, effects) =>
        {
            effects.Add(new() { Name = "heal", Start = 1.5f });
            effects.Add(new() { Name = "pole-hit" });
            return null;
        };
        Strike("0.1-0.2", frames: 6);
        // The event packs Mira's id and the delay into one number: 101 * 100 + 1.5 = 10101.5.
        Assert.Equal(101 * 100 + 1.5f, late.Single()[0]);
        Assert.True(World.Find("pole-hit")!.Children[^1].Active);
    }

    [Fact]
    public void Hits_are_counted_by_seat_and_kind_for_developers()
    {
        DebugFightHitResult.sDebugHitResultMap["2,1"] = [];
        Strike("0-0.1 0.1-0.2");
        // Two hits of the same kind share one entry with a count of 2 instead of making two
        // entries.
        Assert.Equal("100101,attack_1,1,2,0,attack_1,0 2", DebugFightHitResult.sDebugHitResultMap["2,1"].Select(static hit => $"{hit.info} {hit.count}").Single());
        DebugFightHitResult.Begin(0);
        Assert.Empty(DebugFightHitResult.sDebugHitResultMap);
    }

    /// <param name="windows">"0.1-0.2", or "0-0.3/0.1" for one every 0.1 seconds.</param>
    private void Strike(string windows, int frames = 40)
    {
        // Changes the last hit entry of the action, the same one that tests edit for other
        // settings before they call this.
        var box = _mira.m_stateManager.GetActionLogicData("attack_1")!.hitDataList[^1].HitBox;
        box.Range.Clear();
        foreach (var window in windows.Split(' '))
        {
            // Both separators are split alike, so "0-0.3/0.1" becomes 0, 0.3 and 0.1. Without a
            // third number the interval is 0. A negative number can't be written, since its sign
            // would be taken for a separator.
            var numbers = Array.ConvertAll(window.Split('-', '/'), float.Parse);
            box.Range.Add(new TickRange { Start = numbers[0], End = numbers[1], HitInterval = numbers.ElementAtOrDefault(2) });
        }
        // Has to come after the windows are filled and before the action starts, because it works
        // on the changed box.
        ActionLogicDataManager.FixHitBoxTwo(box);
        _mira.m_stateManager.SendAttackCommand1("attack_1");
        Frames(frames);
    }
}
