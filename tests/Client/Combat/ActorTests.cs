/*
 * Plays actions of one or two actors and compares the names, places and times that result with
 * expected ones. A test joins its actors, may change the loaded data of an action before it
 * begins, then gives commands through m_input or sends an action straight to m_stateManager.
 * Frames, Until and Follow let the time pass. Order is the usual way to give commands: it installs
 * the target, makes the actor go on foot and puts a run command in front if there is none.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.States;
using Zvk.Client.Tables;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;
using static Zvk.Schema.InputCmdEnum;

namespace Zvk.Tests.Client.Combat;

/// <summary>What an actor in a fight does, step by step.</summary>
public sealed class ActorTests : StageTest
{
    private static readonly InputCmdData _run = new() { cmd = (int)InputCmdAuto, distance = 2 };

    [Fact]
    public void An_attack_goes_exactly_the_same_each_time_and_at_each_frame_rate()
    {
        // The traces are compared without tolerance, so the smallest drift in a position fails the
        // test. Restart lets the following run begin from the same stage.
        var first = Play(framesInStep: 1);
        Restart();
        Assert.Equal(first, Play(framesInStep: 1));
        Restart();
        Assert.Equal(first, Play(framesInStep: 2));
        Assert.Empty(Logged);
        // An action is kept only where it differs from that of the step before, which turns 120
        // steps into the short list of actions.
        Assert.Equal("walk attack_1 attack_2 stand walk stand", string.Join(' ', first.Select(static step => step.Action).Where((action, i) => i == 0 || first[i - 1].Action != action)));

        List<(Vector3 Place, string Action)> Play(int framesInStep)
        {
            var (mira, crab) = (Join(Mira), Join(Crab));
            var born = mira.LogicTransform.Position;
            Order(mira, crab, _run, Input(InputCardCmd10001), Input(InputCardCmd10002));
            var trace = new List<(Vector3, string)>();
            for (var step = 0; step < 120; step++)
            {
                // The combo is over by now, after 75 steps or 2.5 s; the second walk in the
                // expected list is the way back.
                if (step == 75)
                    mira.RoundBlinkBack();
                Frames(framesInStep, Clock.FixedStep / framesInStep);
                // One entry is made for each fixed step, not for each frame, so that runs at
                // different frame rates have equally long traces.
                trace.Add((mira.LogicTransform.Position, Doing(mira)));
            }
            // The run command stops at a distance of 2 from the target: the crab stands at 2.4, so
            // the actor gets as far as 0.4.
            Assert.InRange(trace.Max(static step => step.Item1.X), 0.39f, 0.41f);
            Assert.True(mira.IsInRoundBornPoint());
            Assert.InRange(Vector3.Distance(born, trace[^1].Item1), 0, 0.001f);
            return trace;
        }
    }

    [Fact]
    public void An_actor_that_can_blink_is_at_its_target_at_once_and_back_again()
    {
        var (mira, crab) = (Join(Mira), Join(Crab));
        // The crab is moved to 5, and with the distance of 2 the blink must end at 3.
        crab.m_stateManager.InitController(new(5, 0.02f, 0), GameDefine.LEFT);
        mira.InstallAITargetActor(crab);
        // The wait time isn't set to -1 here as it is in Order, and the run command is carried out
        // as a blink instead of a walk.
        mira.m_input.ClearInputCommand(clearbuffer: true);
        mira.m_input.AddInputCommand([_run, Input(InputCardCmd10001)]);
        Frames(1);
        Assert.Equal(("blink", 3), (Doing(mira), MathF.Round(mira.LogicTransform.Position.X, 3)));
        Until(() => Doing(mira) == "attack_1");
        Until(mira.IsActorActionEnd);
        mira.RoundBlinkBack();
        Assert.Equal(("blink", -2.4f), (Doing(mira), mira.LogicTransform.Position.X));
        Frames(1);
        // The picture must be at the born place after a single frame; gliding there would show the
        // jump as a slide.
        Assert.Equal(-2.4f, mira.m_visual.GetVisualObject().m_visualObject!.Position.X);
        Until(mira.IsInRoundBornPoint);
        Assert.False(mira.IsRoundRunBack());
    }

    /// <summary>
    /// An upward speed of 15 keeps the actor in the air long enough for the drop. With 6 or 0 it is
    /// down again before that and goes straight to push_3. In the last row it merely stands, but at
    /// a height of 5, and has to fall too.
    /// </summary>
    [Theory]
    [InlineData("push", 0, 15, "push drop push_3 stand")]
    [InlineData("push", 0, 6, "push push_3 stand")]
    [InlineData("push", 0, 0, "push push_3 stand")]
    [InlineData("behit_up", 0, 0, "behit_up stand")]
    [InlineData("stand", 5, 0, "stand drop push_3 stand")]
    public void A_thrown_actor_falls_lies_and_gets_up(string action, float height, float up, string follows)
    {
        var mira = Join(Mira);
        Frames(2);
        mira.m_stateManager.InitController(new(0, height + 0.02f, 0), GameDefine.RIGHT);
        mira.m_stateManager.SendActionCommand(action, speed: new(0, up, 0));
        var seen = Doing(mira);
        Frames(1);
        // The action is read before and after the first frame. If it is still the same, its name
        // stands there twice, and Replace makes one of it: "push push push_3 stand" becomes "push
        // push_3 stand".
        Assert.Equal(follows, $"{seen} {Follow(mira)}".Replace($"{seen} {seen}", seen, StringComparison.Ordinal));
    }

    /// <summary>
    /// Card 10002 continues attack_1 and 10003 does not. Input 2 leads to attack_2 unless a combo
    /// with that key exists, which then takes precedence. A combo marked AfterHit needs a blow that
    /// has hit, and the last row closes the time for combos after 0.1 s.
    /// </summary>
    [Theory]
    [InlineData("", "10002", "attack_1 attack_2 stand")]
    [InlineData("", "10003", "attack_1 stand")]
    [InlineData("tap", "2", "attack_1 attack_2 stand")]
    [InlineData("slide", "2", "attack_1 attack_3 stand")]
    [InlineData("after hit", "10002", "attack_1 stand")]
    [InlineData("hit", "10002", "attack_1 attack_2 stand")]
    [InlineData("too late", "10002", "attack_1 stand")]
    public void A_combo_follows_only_if_its_command_comes_in_time(string rule, string input, string follows)
    {
        var mira = Join(Mira);
        var blow = mira.m_stateManager.GetActionLogicData("attack_1")!;
        if (rule == "slide")
            blow.combo.Add(new ComboData { Key = 2, Action = "attack_3" });
        blow.combo[0].AfterHit = rule is "after hit" or "hit";
        if (rule == "too late")
            (blow.protectTime, blow.comboEnd) = (0.1f, 0.1f);
        Order(mira, null, Input(InputCardCmd10001), new() { cmd = int.Parse(input), dir = 1 });
        Frames(1);
        // Nobody is there to be hit, so the hit is set by hand, after the frames in which the
        // attack gets going.
        mira.m_stateManager.mAttackHit = rule == "hit";
        Assert.Equal(follows, Follow(mira));
    }

    [Fact]
    public void A_combo_that_may_interrupt_begins_at_once()
    {
        var mira = Join(Mira);
        // Without this entry attack_2 would have to wait for its time within attack_1; with it, it
        // is there after a few steps.
        mira.m_stateManager.GetActionLogicData("attack_1")!.interrupts.Add("attack_2");
        Order(mira, null, Input(InputCardCmd10001), Input(InputCardCmd10002));
        Frames(3);
        Assert.Equal("attack_2", Doing(mira));
    }

    [Fact]
    public void An_action_without_an_animation_is_over_at_once()
    {
        var mira = Join(Mira);
        // The animation has to be gone before the action begins. The action must then end by
        // itself, or the actor would never be free for its next command.
        RemoveAnimation(mira, "attack_1");
        Order(mira, null, Input(InputCardCmd10001));
        Frames(2);
        Assert.Contains(Logged, static line => line.EndsWith("mira_attack_1", StringComparison.Ordinal));
        Assert.True(mira.IsActorActionEnd());
    }

    [Fact]
    public void The_action_of_a_frozen_actor_stands_still()
    {
        var mira = Join(Mira);
        mira.m_stateManager.SendActionCommand("attack_1");
        // The freeze begins after 0.05 s, which is passed in the second step, at 0.067 s, and its
        // 0.1 s last for three more steps.
        mira.m_stateManager.mActorFreeze.NotifyFreeze(0.05f, 0.1f, freezeMotion: true);
        var frozen = new List<bool>();
        var played = new List<float>();
        for (var step = 0; step < 8; step++)
        {
            Frames(1);
            frozen.Add(mira.m_stateManager.mActorFreeze.IsFreezedMotion());
            // Normalized time multiplied by the duration gives seconds, and by 30 the number of
            // steps the action has really played.
            played.Add(MathF.Round(mira.m_stateManager.mNormalizedTime * mira.m_stateManager.mLogicData!.totalDuration * 30));
        }
        // The step in which the freezing begins doesn't count yet.
        Assert.Equal([false, true, true, true, true, false, false, false], frozen);
        // The action stops at 2 while the actor is frozen and goes on from there, so no part of it
        // is skipped.
        Assert.Equal([1, 2, 2, 2, 2, 2, 3, 4], played);
    }

    [Fact]
    public void Offsets_grow_with_the_size_of_an_actor_and_places_on_the_stage_do_not()
    {
        // The size must be doubled before the actor joins, because its parts are set up then.
        XlsxDataManager.Data!.ActorConfig.Get(Mira)!.Scale = 2;
        var mira = Join(Mira);
        var body = mira.LogicTransform;
        // The box in which the actor can be hit is as large as the table says.
        var box = body.Owner.Child("ActorInjured")!.Get<BoxCollider>()!.Bounds;
        Assert.Equal((1.2f, 3.4f, 2.02f), (MathF.Round(box.Size.X, 3), MathF.Round(box.Size.Y, 3), MathF.Round(box.Centre.Y, 3)));
        mira.m_stateManager.InitController(new(5, 0.02f, 0), GameDefine.LEFT);
        mira.m_stateManager.SendActionCommand("behit_middle");
        Assert.Equal(5, body.Position.X);
        // Offsets are in hundredths: 100 and 50 become 1 and 0.5, and twice that at this size. The
        // actor looks to the left, so X is 5 - 2 = 3 while Z is 0 + 1 = 1.
        Assert.Equal(new(3, 0.02f, 1), Round(ChangePosOptionEnum.ChangePosOptionSelf));
        Assert.Equal(new(3, 0.02f, 1), Round(ChangePosOptionEnum.ChangePosOptionSkyline));
        // A place on the stage is neither scaled, mirrored nor added to the actor's own position.
        Assert.Equal(new(100, 0, 50), Round(ChangePosOptionEnum.ChangePosOptionStage));
        // Without a target the actor's own place is the answer.
        Assert.Equal(new(5, 0.02f, 0), Round(ChangePosOptionEnum.ChangePosOptionAitarget));

        Vector3 Round(ChangePosOptionEnum option)
        {
            var at = mira.m_stateManager.GetChangePos(new() { PosOption = (int)option, Position = new() { X = 100, Z = 50 } });
            return new(MathF.Round(at.X, 3), MathF.Round(at.Y, 3), MathF.Round(at.Z, 3));
        }
    }

    [Fact]
    public void A_bound_victim_follows_its_attacker_until_the_attacker_does_something_else()
    {
        var (mira, crab) = (Join(Mira), Join(Crab));
        var blow = mira.m_stateManager.GetActionLogicData("attack_1")!;
        blow.mData.Victim.Binding = 1;
        mira.m_stateManager.SendActionCommand("attack_1");
        // A binding of 0 leaves the victim where it is.
        mira.m_stateManager.mActorBinding.NotifyBinding(0, new(150, 100), crab);
        Assert.Equal(2.4f, crab.LogicTransform.Position.X);
        mira.m_stateManager.mActorBinding.NotifyBinding(1, new(150, 100), crab);
        // The offset of 150 and 100 is 1.5 forward and 1 up: from -2.4 and 0.02 this gives -0.9
        // and 1.02.
        Assert.InRange(Vector3.Distance(new(-0.9f, 1.02f, 0), crab.LogicTransform.Position), 0, 0.01f);

        // When the attacker turns to the left the offset is mirrored, which puts the victim at 0 -
        // 1.5 = -1.5.
        mira.m_stateManager.InitController(new(0, 0.02f, 0), GameDefine.LEFT);
        Frames(1);
        Assert.InRange(crab.LogicTransform.Position.X, -1.51f, -1.49f);
        // A new action of the attacker ends the binding, so its jump to 9 must not pull the victim
        // along.
        mira.m_stateManager.SendStandByActionCommand();
        mira.m_stateManager.InitController(new(9, 0.02f, 0), GameDefine.LEFT);
        Frames(1);
        Assert.InRange(crab.LogicTransform.Position.X, -1.6f, -1.4f);
    }

    [Fact]
    public void The_picture_of_an_actor_follows_it_and_disappears_with_it()
    {
        var mira = Join(Mira);
        Frames(1);
        var picture = mira.m_visual.GetVisualObject().m_visualObject!;
        Assert.Equal(mira.LogicTransform.Position, picture.Position);
        Assert.NotNull(picture.Owner.Child("ActorAnim"));
        // The component is destroyed first and the actor then taken from the manager; the picture
        // is gone one frame later.
        mira.LogicTransform.Owner.Get<ActorComponent>()!.DestroyComponent();
        Actors.RemoveActor(mira.GetUniqueID());
        Frames(1);
        Assert.False(picture.IsAlive());
    }

    [Fact]
    public void Listeners_hear_of_each_action_that_changes_the_state_of_an_actor()
    {
        var mira = Join(Mira);
        var heard = new List<string>();
        mira.m_stateManager.mDispatcher.AddEventListener(ActorStateEvent.NEW_STATE, change => heard.Add($"{((ActionLogicData)change.value!).realname} {mira.m_stateManager.CurState}"));
        mira.m_stateManager.SendActionCommand("attack_1");
        mira.m_stateManager.SendActionCommand("attack_2");
        // Neither this action nor the refused one below may reach the listener, so only the two
        // attacks are heard.
        mira.m_stateManager.SendActionCommand("empty", speed: new(1, 0, 0));
        Assert.False(mira.m_stateManager.SendActionCommand("juggle"));
        Assert.Equal(["attack_1 ActorStateAttack", "attack_2 ActorStateAttack"], heard);
    }

    [Theory]
    [InlineData(Mira)]
    [InlineData(1002)]
    [InlineData(1003)]
    [InlineData(1004)]
    [InlineData(2001)]
    [InlineData(Crab)]
    [InlineData(2003)]
    public void Every_action_of_an_actor_has_an_animation(int id)
    {
        var actor = Join(id);
        foreach (var action in ActionLogicDataManager.GetActorLogicDataList(id, isNotAssist: true, ActionLogicDataManager.GetInputActionList("", id)))
        {
            Assert.True(actor.m_stateManager.SendActionCommand(action.realname));
            Frames(2);
            // An action without an animation is over at once, so being finished after two frames
            // gives a missing one away. Loops are exempt.
            Assert.False(actor.m_stateManager.IsAnimationFinish(1) && !action.realname.EndsWith("_loop", StringComparison.Ordinal), action.name);
        }
        Assert.Empty(Logged);
    }

    private static InputCmdData Input(InputCmdEnum command) => new() { cmd = (int)command };

    /// <summary>Gives commands to an actor, which then goes to its target on foot.</summary>
    private static void Order(ActorProcess actor, ActorProcess? target, params List<InputCmdData> inputs)
    {
        actor.InstallAITargetActor(target);
        actor.m_input.SetAutoRunWaitTime(-1);
        // At least one command must be given, since the first is looked at here. A run command
        // goes in front unless the caller has brought one.
        if (inputs[0].cmd != (int)InputCmdAuto)
            inputs.Insert(0, _run);
        actor.m_input.AddInputCommand(inputs);
        // A frame passes only when there is no target. A caller that gives one counts its steps
        // from the very beginning.
        if (target is null)
            Frames(1);
    }
}
