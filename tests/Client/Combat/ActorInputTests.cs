/*
 * Queues input commands on actors and checks when those commands begin, wait or are thrown away.
 * Each test joins actors on the stage, hands a run command and a card command to m_input, and lets
 * time pass with Frames or Until before it looks at the outcome. The wait settings have to be in
 * place before the frames run, since the queue is worked off during those frames.
 */
using Zvk.Client.Combat.Actors;
using static Zvk.Schema.InputCmdEnum;

namespace Zvk.Tests.Client.Combat;

public sealed class ActorInputTests : StageTest
{
    private static readonly InputCmdData _run = new() { cmd = (int)InputCmdAuto, distance = 2 };

    [Fact]
    public void Linked_actors_wait_until_the_first_of_them_begins()
    {
        var (first, second) = (Join(Mira), Join(Mira, 2));
        first.AddLinkActor(second);
        foreach (var actor in (ActorProcess[])[first, second])
        {
            actor.m_input.SetAutoRunWaitTime(-1);
            actor.m_input.AddInputCommand([_run, new() { cmd = (int)InputCardCmd10001 }]);
        }
        // Five steps of 1/30 s make 0.17 s, less than the wait of 0.2 s, so both actors must still
        // stand after them.
        first.m_input.SetAutoRunWaitTime(0.2f);
        second.m_input.SetAutoRunWait(true);
        Frames(5);
        Assert.Equal(("stand", "stand"), (Doing(first), Doing(second)));
        Until(() => Doing(first) == "attack_1");
        Until(() => Doing(second) == "attack_1");
    }

    [Fact]
    public void An_assisting_actor_appears_beside_its_target_and_leaves_after_its_attack()
    {
        var crab = Join(Crab);
        var mira = Join(Mira, 4, assist: true);
        mira.InstallAITargetActor(crab);
        // -103 is far off the stage: an assisting actor is parked there until its command runs,
        // and is put back there after its attack.
        Assert.Equal(-103, mira.LogicTransform.Position.X);
        mira.m_input.AddInputCommand([_run with { dir = -1 }, new() { cmd = (int)InputCardCmd10001 }]);
        Frames(1);
        Assert.True(mira.IsAssistAttack());
        Assert.Equal((2.4f, -0.1f, -1), (mira.LogicTransform.Position.X, mira.LogicTransform.Position.Z, mira.m_stateManager.GetFace()));
        Until(() => !mira.IsAssistAttack());
        Assert.Equal(-103, mira.LogicTransform.Position.X);
    }

    [Fact]
    public void An_actor_that_is_switched_off_forgets_its_commands()
    {
        var mira = Join(Mira);
        mira.m_input.AddInputCommand([_run, new() { cmd = (int)InputCardCmd10001 }]);
        mira.ChangeActive(false);
        Frames(10);
        // The ten frames give the queued attack time to begin if it had been kept; an ended action
        // shows that it was not.
        Assert.Equal((true, false, false), (mira.IsActorActionEnd(), mira.EnableHurtForPhysics(), mira.IsGameLogicActor()));
    }

    [Fact]
    public void A_script_that_gives_an_actor_nothing_to_do_gets_an_error_and_the_actor_acts_on()
    {
        var mira = Join(Mira);
        Assert.Throws<ArgumentNullException>(() => mira.m_input.AddInputCommand(null!));
        Assert.Throws<ArgumentNullException>(() => mira.m_stateManager.SetAutoTargetList(null!));
        // The two refused calls must leave the queue usable, so an ordinary command has to get
        // through after them.
        mira.m_input.AddInputCommand([_run, new() { cmd = (int)InputCardCmd10001 }]);
        Until(() => Doing(mira) == "attack_1");
    }

    [Fact]
    public void Every_action_of_an_actor_gets_its_own_number()
    {
        var mira = Join(Mira);
        var numbers = Enumerable.Range(0, 99).Select(_ => mira.GetActionID() - 1_010_000).ToList();
        Assert.Equal(99, numbers.Distinct().Count());
        // The numbers lie 200 apart: 99 of them run from 0 to 98 * 200 = 19600.
        Assert.Equal((0, 19600), (numbers.Min(), numbers.Max()));
    }
}
