/*
 * Checks how the actor manager keeps its list, seats, targets and fading while actors join, leave
 * and fall, and how CommandManager lends and runs commands. The tests change the shared manager
 * and read the result back from it or from the actors. The order in which actors are updated can't
 * be read directly, so Order gives each of them a command and notes who begins an action first.
 * Note does the same for queued commands by writing down its number when it is executed.
 */
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.States;
using static Zvk.Client.Combat.Actors.ACTOR_TYPE;

namespace Zvk.Tests.Client.Combat;

public sealed class ActorManagerTests : StageTest
{
    [Fact]
    public void The_team_whose_turn_it_is_acts_first_and_a_new_actor_takes_a_free_place()
    {
        var (first, second, foe) = (Join(Mira), Join(Mira, 2), Join(Crab));
        // Joining has already put the actor in the list, so adding it again is refused and the
        // list stays as it is.
        Assert.False(Actors.AddActorInfo(second));
        Assert.Equal([first, second, foe], Actors.GetActorList());
        Assert.Same(Actors.GetActorList(), Actors.GetActorList());
        Actors.RemoveActor(first.GetUniqueID());
        Assert.False(Actors.RemoveActor(first.GetUniqueID()));
        // The newcomer sits in seat 3 but takes the place in the list that the first actor left,
        // ahead of the second.
        var third = Join(Mira, 3);
        Assert.Equal([third, second, foe], Actors.GetActorList());

        // Only the teams change places; within a team the order of the list is kept.
        Actors.SetActiveTeam(2);
        Assert.Equal([foe, third, second], Order());
        Actors.SetActiveTeam(1);
        Assert.Equal([third, second, foe], Order());
    }

    [Fact]
    public void Actors_may_come_and_go_in_the_middle_of_a_step()
    {
        var (first, second, third) = (Join(Mira), Join(Mira, 2), Join(Mira, 3));
        // The listener is called while the actors are being updated, so the list shrinks and grows
        // under the loop that walks it.
        first.m_stateManager.mDispatcher.AddEventListener(ActorStateEvent.NEW_STATE, _ =>
        {
            Actors.RemoveActor(first.GetUniqueID());
            Actors.RemoveActor(second.GetUniqueID());
            Join(Crab);
        });
        first.m_input.AddInputCommand([new() { cmd = 1000 }, new() { cmd = 10001 }]);
        Until(() => Doing(first) == "attack_1");
        Frames(1);
        Assert.Equal([third], Actors.GetActorList().Where(static actor => actor.GetTeam() == 1));
    }

    /// <summary>
    /// Seats 1 and 2 are taken on the own team, 1 and 3 on the other. Seat 2 of the foes is empty
    /// and equally far from both neighbours, and the lower one wins. A negative seat means the own
    /// team, and int.MaxValue must not overflow when distances are compared.
    /// </summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 1)]
    [InlineData(3, 3)]
    [InlineData(int.MaxValue, 3)]
    [InlineData(-2, -2)]
    [InlineData(0, 1)]
    public void The_target_of_an_empty_seat_is_the_actor_nearest_to_it(int seat, int meant)
    {
        var mira = Join(Mira);
        Join(Mira, 2);
        Join(Crab);
        Join(Crab, 3);
        var target = Actors.GetRoundAITarget(mira, seat)!;
        Assert.Equal((meant < 0 ? 1 : 2, Math.Abs(meant)), (target.GetTeam(), target.GetSeat()));
        Assert.Null(Actors.GetFixedActor(1, AT_PKNetAIPlayer, forward: true));
        Assert.Null(Actors.GetFixedActor(3, AT_PKNetAIPlayer, forward: false));
    }

    [Fact]
    public void The_line_moves_up_when_an_actor_falls()
    {
        var (first, second, third) = (Join(Mira), Join(Mira, 2), Join(Mira, 3));
        first.NotifyActorDead();
        Actors.ResetBornPoint(1, 1);
        Assert.Equal((1, 2), (second.m_gameInfo.m_fixSeat, third.m_gameInfo.m_fixSeat));
        // The new seat is only noted in m_fixSeat and the born position so far; GetSeat keeps the
        // old number until FixAllActorSeat is called.
        Assert.Equal((-2.4f, 3), (second.m_gameInfo.m_bornPos.X, third.GetSeat()));
        Actors.FixAllActorSeat();
        Assert.Equal((1, 2), (second.GetSeat(), third.GetSeat()));
        // The actors in the list are left out of the run: the third stays near -7.8 while the
        // second goes to its new place.
        Actors.AllActorRunBack([third]);
        Until(() => second.IsInRoundBornPoint() && !second.IsRoundRunBack());
        Assert.InRange(third.LogicTransform.Position.X, -7.81f, -7.79f);
    }

    [Fact]
    public void Foes_that_are_not_attacked_duck()
    {
        var (mira, meant, other) = (Join(Mira), Join(Crab), Join(Crab, 2));
        mira.InstallAITargetActor(meant);
        Actors.SetActorAutoDefence([1, 2], mira);
        Assert.Equal([meant], Actors.GetAllTargetActor(AT_PKNetAIPlayer));
        // An empty list takes back the effect of the call before, and both foes count as targets
        // again.
        Actors.SetActorAutoDefence([], mira);
        Assert.Equal([meant, other], Actors.GetAllTargetActor(AT_PKNetAIPlayer));
    }

    /// <summary>
    /// The columns after the type are the alpha of the acting actor, of its target and of anyone
    /// else. Type 7 fades only the bystanders, 2 only the actor, 3 all but the actor, and 10
    /// nobody.
    /// </summary>
    [Theory]
    [InlineData(7, 1, 1, 0.3f)]
    [InlineData(2, 0.3f, 1, 1)]
    [InlineData(3, 1, 0.3f, 0.3f)]
    [InlineData(10, 1, 1, 1)]
    public void Other_actors_fade_while_one_acts(int type, float own, float target, float rest)
    {
        var (mira, meant, other) = (Join(Mira), Join(Crab), Join(Crab, 2));
        mira.InstallAITargetActor(meant);
        Actors.SetAllActorAlpha(0.3f, type, [mira]);
        Assert.Equal([own, target, rest], ((ActorProcess[])[mira, meant, other]).Select(Alpha));
    }

    [Fact]
    public void Commands_come_from_a_pool_and_run_in_their_order()
    {
        var commands = CommandManager.Instance!;
        var first = commands.GetActorActionCommand();
        // The query is lazy and borrows its 79 commands only when the assertion below walks it.
        // Walking it a second time would borrow 79 more and shift the numbers.
        var lent = Enumerable.Range(0, 79).Select(_ => commands.GetActorActionCommand().CommandID).Prepend(first.CommandID);
        Assert.Equal(Enumerable.Range(0, 80).Select(static id => (uint)id), lent);
        // With 80 commands lent, one more still comes, with the next number, but a line is logged
        // about it.
        Assert.Equal(80u, commands.GetActorActionCommand().CommandID);
        Assert.EndsWith("not enough?", Assert.Single(Logged));
        commands.ResetActorActionCommand();
        Assert.Same(first, commands.GetActorActionCommand());

        var (done, late) = (new List<uint>(), new Note(7, false));
        foreach (var note in (Note[])[late, new(7, false), new(8, false), new(9, true)])
        {
            // The shared list must be set before the push, because an immediate command is
            // executed inside PushCommand.
            note.Done = done;
            commands.PushCommand(note);
        }
        Assert.Equal([9u], done);
        // Of two commands with the same number the one pushed first goes, so the other is still
        // found.
        Assert.True(commands.RemoveCommand(7));
        Assert.NotSame(late, commands.FindCommand(7));
        Assert.Null(commands.FindCommand(9));
        commands.SetExecuteCachedCmds(false);
        Frames(1);
        commands.SetExecuteCachedCmds(true);
        // Neither the frame with execution switched off nor switching it on again runs anything;
        // the waiting commands need further frames.
        Assert.Equal([9u], done);
        Frames(2);
        Assert.Equal([9u, 7u, 8u], done);
    }

    private static float Alpha(ActorProcess actor) =>
        actor.m_visual.GetVisualObject().m_visualObject!.Owner.Child("ActorAnim")!.Get<Zvk.Engine.Graphics.SpriteRenderer>()!.Color.A;

    /// <summary>The order in which actors are updated in a step: each of them gets a command, and begins an action.</summary>
    private static List<ActorProcess> Order()
    {
        var order = new List<ActorProcess>();
        foreach (var actor in Actors.GetActorList())
        {
            actor.m_stateManager.mDispatcher.AddEventListener(ActorStateEvent.NEW_STATE, _ => order.Add(actor));
            actor.m_input.AddInputCommand([new() { cmd = 1000 }, new() { cmd = 10001 }]);
        }
        // An actor may begin several actions, hence Distinct. The limit of 200 frames ends the
        // loop if one of them never begins, and the shorter list then fails the comparison.
        for (var i = 0; i < 200 && order.Distinct().Count() < Actors.GetActorList().Count; i++)
            Frames(1);
        return [.. order.Distinct()];
    }

    private sealed class Note(uint id, bool immediate) : Command(id, immediate)
    {
        public List<uint> Done = [];

        public override bool Execute()
        {
            Done.Add(CommandID);
            return false;
        }
    }
}
