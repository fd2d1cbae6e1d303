using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.States;
using static Zvk.Client.Combat.Actors.ACTOR_TYPE;

namespace Zvk.Tests.Client.Combat;

public sealed class ActorManagerTests : StageTest
{
    [Fact]
    public void Whose_turn_it_is_goes_first_and_a_newcomer_takes_the_place_that_is_free()
    {
        var (one, two, foe) = (Join(Mira), Join(Mira, 2), Join(Crab));
        Assert.False(Actors.AddActorInfo(two));
        Assert.Equal([one, two, foe], Actors.GetActorList());
        Assert.Same(Actors.GetActorList(), Actors.GetActorList());
        Actors.RemoveActor(one.GetUniqueID());
        Assert.False(Actors.RemoveActor(one.GetUniqueID()));
        var three = Join(Mira, 3);
        Assert.Equal([three, two, foe], Actors.GetActorList());

        Actors.SetActiveTeam(2);
        Assert.Equal([foe, three, two], Order());
        Actors.SetActiveTeam(1);
        Assert.Equal([three, two, foe], Order());
    }

    [Fact]
    public void Actors_may_come_and_go_in_the_middle_of_a_step()
    {
        var (one, two, three) = (Join(Mira), Join(Mira, 2), Join(Mira, 3));
        one.m_stateManager.mDispatcher.AddEventListener(ActorStateEvent.NEW_STATE, _ =>
        {
            Actors.RemoveActor(one.GetUniqueID());
            Actors.RemoveActor(two.GetUniqueID());
            Join(Crab);
        });
        one.m_input.AddInputCommand([new() { cmd = 1000 }, new() { cmd = 10001 }]);
        Until(() => Doing(one) == "attack_1");
        Frames(1);
        Assert.Equal([three], Actors.GetActorList().Where(static actor => actor.GetTeam() == 1));
    }

    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 1)]
    [InlineData(3, 3)]
    [InlineData(-2, -2)]
    [InlineData(0, 1)]
    public void A_seat_means_whoever_is_nearest_to_it(int seat, int meant)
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
    public void The_line_moves_up_behind_whoever_falls()
    {
        var (one, two, three) = (Join(Mira), Join(Mira, 2), Join(Mira, 3));
        one.NotifyActorDead();
        Actors.ResetBornPoint(1, 1);
        Assert.Equal((1, 2), (two.m_gameInfo.m_fixSeat, three.m_gameInfo.m_fixSeat));
        Assert.Equal((-2.4f, 3), (two.m_gameInfo.m_bornPos.X, three.GetSeat()));
        Actors.FixAllActorSeat();
        Assert.Equal((1, 2), (two.GetSeat(), three.GetSeat()));
        Actors.AllActorRunBack([three]);
        Until(() => two.IsInRoundBornPoint() && !two.IsRoundRunBack());
        Assert.InRange(three.LogicTransform.Position.X, -7.81f, -7.79f);
    }

    [Fact]
    public void Those_who_are_not_meant_duck()
    {
        var (mira, meant, other) = (Join(Mira), Join(Crab), Join(Crab, 2));
        mira.InstallAITargetActor(meant);
        Actors.SetActorAutoDefence([1, 2], mira);
        Assert.Equal([meant], Actors.GetAllTargetActor(AT_PKNetAIPlayer));
        Actors.SetActorAutoDefence([], mira);
        Assert.Equal([meant, other], Actors.GetAllTargetActor(AT_PKNetAIPlayer));
    }

    [Theory]
    [InlineData(7, 1, 1, 0.3f)]
    [InlineData(2, 0.3f, 1, 1)]
    [InlineData(3, 1, 0.3f, 0.3f)]
    [InlineData(10, 1, 1, 1)]
    public void Others_fade_while_somebody_acts(int type, float own, float target, float rest)
    {
        var (mira, meant, other) = (Join(Mira), Join(Crab), Join(Crab, 2));
        mira.InstallAITargetActor(meant);
        Actors.SetAllActorAlpha(0.3f, type, [mira]);
        Assert.Equal([own, target, rest], ((ActorProcess[])[mira, meant, other]).Select(Alpha));
    }

    [Fact]
    public void Commands_are_lent_out_and_come_back()
    {
        var commands = CommandManager.Instance!;
        var first = commands.GetActorActionCommand();
        var lent = Enumerable.Range(0, 79).Select(_ => commands.GetActorActionCommand().CommandID).Prepend(first.CommandID);
        Assert.Equal(Enumerable.Range(0, 80).Select(static id => (uint)id), lent);
        Assert.Equal(80u, commands.GetActorActionCommand().CommandID);
        Assert.EndsWith("not enough?", Assert.Single(Logged));
        commands.ResetActorActionCommand();
        Assert.Same(first, commands.GetActorActionCommand());

        var (done, late) = (new List<uint>(), new Note(7, false));
        foreach (var note in (Note[])[late, new(7, false), new(8, false), new(9, true)])
        {
            note.Done = done;
            commands.PushCommand(note);
        }
        Assert.Equal([9u], done);
        Assert.True(commands.RemoveCommand(7));
        Assert.NotSame(late, commands.FindCommand(7));
        Assert.Null(commands.FindCommand(9));
        commands.SetExecuteCachedCmds(false);
        Frames(1);
        commands.SetExecuteCachedCmds(true);
        Assert.Equal([9u], done);
        Frames(2);
        Assert.Equal([9u, 7u, 8u], done);
    }

    private static float Alpha(ActorProcess actor) =>
        actor.m_visual.GetVisualObject().m_visualObject!.Owner.Child("ActorAnim")!.Get<Zvk.Engine.Graphics.SpriteRenderer>()!.Color.A;

    /// <summary>In which they take their steps: each begins a number of its own.</summary>
    private static List<ActorProcess> Order()
    {
        var order = new List<ActorProcess>();
        foreach (var actor in Actors.GetActorList())
        {
            actor.m_stateManager.mDispatcher.AddEventListener(ActorStateEvent.NEW_STATE, _ => order.Add(actor));
            actor.m_input.AddInputCommand([new() { cmd = 1000 }, new() { cmd = 10001 }]);
        }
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
