/*
 * Follows an actor through death and recovery. NotifyActorDead announces the death,
 * SetActorDeadPhysics then plays it out according to its type until IsDeadEnd holds, and
 * NotifyActorRecover brings the actor back. The constructor registers listeners before any actor
 * joins, and they write each event as a line of text into a shared list that the tests compare.
 */
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Events;

namespace Zvk.Tests.Client.Combat;

public sealed class ActorDeathTests : StageTest
{
    private readonly List<string> _events = [];
    /// <summary>
    /// Keeps the callbacks reachable for as long as the test runs.
    /// </summary>
    private readonly List<GameEventCallback> _listeners = [];

    public ActorDeathTests()
    {
        Listen("FightBase_ActorDead", "dead");
        Listen("FightUI_HpChange", "hp");
        Listen("OnRoleUIEffect101", "head");
    }

    [Theory]
    [InlineData(0, "")]
    [InlineData(1, "dead stand")]
    [InlineData(2, "lose lose_loop")]
    public void The_type_of_a_death_decides_what_players_see_of_it(int type, string shown)
    {
        var mira = Join(Mira);
        Frames(1);
        mira.NotifyActorDead();
        mira.NotifyActorDead();
        // Two calls give one set of events, with health already at 0.
        Assert.Equal(["hp 101 0 0", "dead 101 0"], _events);
        _events.Clear();

        mira.SetActorDeadPhysics(type);
        // Repeated for the same reason: the events below must appear once each.
        mira.SetActorDeadPhysics(type);
        var actions = new List<string>();
        for (var step = 0; step < 60; step++)
        {
            Frames(1);
            // Records changes only. The actor is taken to stand at first, so a death without any
            // action leaves the list empty.
            if (Doing(mira) != actions.LastOrDefault("stand"))
                actions.Add(Doing(mira));
        }
        Assert.Equal((true, shown), (mira.IsDeadEnd(), string.Join(' ', actions)));
        // Sorted, so the order in which these events arrive is not checked.
        Assert.Equal(["dead 101 1", "dead 101 2", "head False"], _events.Order());
        // The dead leave the stage, except for those who sit down.
        Assert.Equal(type == 2 ? -2.4f : -99, MathF.Round(mira.LogicTransform.Position.X, 1));
        // Holds for all types: even an actor who remains on the stage gives up the seat and can't
        // be hurt.
        Assert.Equal((0, false), (mira.GetSeat(), mira.EnableHurtForPhysics()));

        mira.NotifyActorRecover(500);
        Assert.Equal((500, true, false), (mira.m_buffLogic.GetCurHp(), mira.EnableHurtForPhysics(), mira.IsDeadEnd()));
    }

    [Theory]
    [InlineData("dead", 1)]
    [InlineData("lose", 2)]
    public void An_actor_without_an_animation_for_its_death_dies_all_the_same(string action, int type)
    {
        var mira = Join(Mira);
        // Must come before the death, which would otherwise find its animation and end in the
        // usual way.
        RemoveAnimation(mira, action);
        mira.NotifyActorDead();
        mira.SetActorDeadPhysics(type);
        Until(mira.IsDeadEnd);
    }

    [Theory]
    [InlineData("behit_middle", "behit_middle_dead")]
    [InlineData("push_3", "push_dead")]
    [InlineData("stand", "stand")]
    public void A_dead_actor_takes_the_last_blow_with_the_action_for_its_death(string action, string shown)
    {
        var mira = Join(Mira);
        // Health of 0 is enough to switch the action; the death has not been announced here.
        mira.m_buffLogic.SetCurHp(0);
        mira.m_stateManager.SendActionCommand(action);
        Assert.Equal(shown, Doing(mira));
    }

    /// <summary>
    /// 300 - 500 is raised to the minimum of 120, and 990 + 50 is cut to 1000. That upper limit
    /// also wins over a minimum of 2000. The change of -499.5 is cut to -499 before the call and
    /// leaves 1.
    /// </summary>
    [Theory]
    [InlineData(300, -500, 120, 120)]
    [InlineData(990, 50, 1, 1000)]
    [InlineData(500, -10, 2000, 1000)]
    [InlineData(500, -499.5f, 0, 1)]
    public void Health_stays_within_its_limits(int hp, float change, int min, int left)
    {
        var mira = Join(Mira);
        mira.m_buffLogic.SetCurHp(hp);
        mira.m_buffLogic.SetHpChange((int)change, min);
        Assert.Equal(left, mira.m_buffLogic.GetCurHp());
        FightConfig.Instance!.NoDeadMode = true;
        new Engine.Objects.SceneObject("script").Add<FightLuaLogic>();
        // In this mode a loss changes nothing, even with a minimum of 0.
        mira.m_buffLogic.SetHpChange(-100, 0);
        Assert.Equal(left, mira.m_buffLogic.GetCurHp());
    }

    /// <summary>
    /// Writes an event as its word and its arguments, such as dead 101 0.
    /// </summary>
    private void Listen(string name, string word)
    {
        GameEventCallback callback = arguments => _events.Add($"{word} {string.Join(' ', arguments)}");
        _listeners.Add(callback);
        GameEvent.Instance!.Register(name, callback);
    }
}
