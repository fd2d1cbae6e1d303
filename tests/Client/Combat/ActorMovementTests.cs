/*
 * Checks how the state manager of an actor moves and turns it: speed and braking, landing, facing,
 * walking to given places and the smoothness of the picture. The tests set action data or place
 * the actor first, then send an action or an input, and read speed, face and position after a
 * number of fixed steps. Positions are taken from LogicTransform, which moves in steps; only the
 * last test compares it with the picture that is drawn.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;
using static Zvk.Schema.ActionFaceOptionEnum;

namespace Zvk.Tests.Client.Combat;

public sealed class ActorMovementTests : StageTest
{
    /// <summary>
    /// Speed lost in one step on the ground. With steps of 1/30 s this is 0.67, so a speed of 2 is
    /// used up after three steps and then stays at 0 instead of turning negative.
    /// </summary>
    private const float Brake = 20 * Clock.FixedStep;

    /// <summary>Speeds after the first steps of an action that begins with a command's speed of 2.</summary>
    [Theory]
    [InlineData("plain", 2 - Brake, 2 - 2 * Brake, 2 - 3 * Brake, 0f)]
    [InlineData("fast", 5f, 5f, 5f, 5f)]
    [InlineData("fast to the left", -5f, -5f, -5f, -5f)]
    [InlineData("fast, later", 2f, 5f, 5f, 5f)]
    [InlineData("holds", 0f, 0f, 0f, 0f)]
    [InlineData("inherits", 3f, 3f, 3f, 3f)]
    [InlineData("brakes itself", 5 - Brake / 2, 5 - Brake, 5 - 3 * Brake / 2, 5 - 2 * Brake)]
    [InlineData("in the air", 2 - Brake / 10, 2 - Brake / 5, 2 - 3 * Brake / 10, 2 - 2 * Brake / 5)]
    public void An_action_sets_the_speed_of_its_actor_once_and_then_only_brakes(string rule, params float[] speeds)
    {
        var mira = Join(Mira);
        Frames(1);
        var action = mira.m_stateManager.GetActionLogicData("attack_1")!.mData;
        // The speed of the action and that of the command are added, 3 + 2 = 5, and the sum is
        // mirrored when the actor faces left.
        if (rule.StartsWith("fast") || rule == "brakes itself")
            action.Speed = new() { X = 3 };
        if (rule == "fast, later")
            action.SpeedStart = 0.05f;
        if (rule == "holds")
            action.Acceleration = new() { X = -1 };
        // Acceleration is given in hundredths: 1000 brakes by 10 a second, half the usual 20, so
        // each step takes off Brake / 2.
        if (rule == "brakes itself")
            action.Acceleration = new() { X = 1000 };
        if (rule == "inherits")
            action.InheritSpeed = new() { X = true };
        if (rule == "in the air")
            mira.m_stateManager.InitController(new(0, 5, 0), GameDefine.RIGHT);
        // This speed counts only for the action that inherits, 1 + 2 = 3. The others drop it and
        // begin from the command's 2.
        mira.m_stateManager.mCurSpeed = new(1, 0, 0);
        mira.m_stateManager.SendActionCommand("attack_1", new(rule == "fast to the left" ? -1 : 1, 0), new(2, 0, 0));
        // In the air the braking is a tenth of that on the ground.
        if (rule == "in the air")
            mira.m_stateManager.MoveController(new(0, 0.1f, 0), Clock.FixedStep, FlyinTypeEnum.FlyinTypeNone);
        foreach (var speed in speeds)
        {
            Frames(1);
            // The speed start of 0.05 s falls between the first step, at 0.033 s, and the second,
            // at 0.067 s. The first value is therefore not compared.
            if (rule != "fast, later" || speed != 2)
                Assert.Equal(speed, mira.m_stateManager.mCurSpeed.X, 0.0001f);
        }
    }

    [Fact]
    public void An_actor_that_lands_while_frozen_reacts_once_it_can_move_again()
    {
        var mira = Join(Mira);
        Frames(1);
        mira.m_stateManager.GetActionLogicData("behit_up")!.mData.DropEndAction = "defence";
        mira.m_stateManager.InitController(new(0, 0.5f, 0), GameDefine.RIGHT);
        mira.m_stateManager.SendActionCommand("behit_up");
        // Motion isn't frozen, so the actor goes on falling. Ten steps make 0.33 s, which is
        // before the freeze of 0.4 s is over.
        mira.m_stateManager.mActorFreeze.NotifyFreeze(0, 0.4f, freezeMotion: false);
        Frames(10);
        Assert.Equal((true, "behit_up", 0), (mira.m_stateManager.IsGrounded(), Doing(mira), mira.m_stateManager.mCurSpeed.Y));
        // The current speed is 0 after landing, so the speed of the impact is kept apart for the
        // reaction that is still to come.
        Assert.True(mira.m_stateManager.mGroundSpeed.Y < -2);
        Until(() => Doing(mira) == "defence");
        Until(mira.IsActorStand);
    }

    /// <summary>
    /// The crab serves as the attacker and looks to the left. Taking its direction gives -1, the
    /// reverse of it 1, and facing it also 1. No target is installed, and the option for it leaves
    /// Mira looking to the right. The option None gives a zero vector, not a direction.
    /// </summary>
    [Theory]
    [InlineData(ActionFaceOptionNone, 0)]
    [InlineData(ActionFaceOptionNoChange, 1)]
    [InlineData(ActionFaceOptionFaceAttacker, 1)]
    [InlineData(ActionFaceOptionIndentical, -1)]
    [InlineData(ActionFaceOptionLeft, -1)]
    [InlineData(ActionFaceOptionRight, 1)]
    [InlineData(ActionFaceOptionReverse, 1)]
    [InlineData(ActionFaceOptionAitarget, 1)]
    public void An_action_can_say_which_way_its_actor_faces(ActionFaceOptionEnum option, int face)
    {
        // Mira on the left looks to the right, the crab at her.
        var (mira, crab) = (Join(Mira), Join(Crab));
        Assert.Equal(new Vector2(face, 0), mira.m_stateManager.GetActionFaceDirection(option, crab.LogicTransform));
        // A sideways part of 0.05 is too small to turn the actor, however large the other part is;
        // 0.1 is enough.
        mira.m_stateManager.RotateController(new(-0.05f, 1));
        Assert.Equal(1, mira.m_stateManager.GetFace());
        mira.m_stateManager.RotateController(new(-0.1f, 0));
        Assert.Equal(-1, mira.m_stateManager.GetFace());
    }

    [Fact]
    public void An_actor_walks_from_place_to_place_and_gives_up_where_a_wall_is_in_the_way()
    {
        var mira = Join(Mira);
        Frames(1);
        // The place is so near to where the actor stands, at X -2.4, that no walk is begun.
        Assert.False(mira.m_stateManager.SetAutoTarget(new(-2.2f, 0, 0.2f), first: false));
        // The wall is 1 thick around Z 6, so its near side is at 5.5, and with a width of 40 there
        // is no way round it to the third place at Z 9.
        new SceneObject("wall") { Layer = Layers.Find(GameLogic.g_LayerColliderWall) }.Add<BoxCollider>(box => (box.Centre, box.Size) = (new(0, 2, 6), new(40, 4, 1)));
        mira.m_stateManager.SetAutoTargetList([new(0, 0, 0), new(0, 0, 3), new(0, 0, 9), new(-4, 0, 3)]);
        // Getting beyond 4.8 shows that the actor did set out for the place behind the wall before
        // it gave up and went on to the last one.
        Until(() => mira.LogicTransform.Position.Z > 4.8f);
        Until(() => !mira.m_stateManager.mAutoMove);
        Assert.InRange(Vector3.Distance(new(-4, 0, 3), mira.LogicTransform.Position), 0, 0.7f);

        mira.m_stateManager.SetAutoTarget(new(9, 0, 3), first: false);
        // Input from the player ends the automatic walk, and its direction is brought to length 1.
        mira.m_stateManager.NotifyInput(new(-3, 0));
        Assert.Equal((false, new Vector2(-1, 0)), (mira.m_stateManager.mAutoMove, mira.m_stateManager.GetMoveDirection()));
    }

    [Fact]
    public void Turning_round_starts_the_walk_again_and_stepping_aside_does_not()
    {
        var mira = Join(Mira);
        mira.m_stateManager.NotifyInput(new(1, 0));
        Frames(3);
        // The number changes whenever an action begins, which tells a walk that goes on from one
        // that was started again under the same name.
        var begun = mira.m_stateManager.mActionUniqueID;
        mira.m_stateManager.NotifyInput(new(1, 1));
        Frames(1);
        Assert.Equal((begun, 1f), (mira.m_stateManager.mActionUniqueID, mira.m_stateManager.mMoveDir.Y));
        mira.m_stateManager.NotifyInput(new(-1, 1));
        Frames(1);
        Assert.NotEqual(begun, mira.m_stateManager.mActionUniqueID);
        Assert.Equal(-1, mira.m_stateManager.GetFace());
    }

    /// <summary>At 60 frames a second, as in fights: two frames for each step.</summary>
    [Fact]
    public void An_actor_that_walks_steadily_also_looks_steady()
    {
        const int Rate = 60;
        var mira = Join(Mira);
        mira.m_stateManager.NotifyInput(new(1, 0));
        Frames(Rate, 1f / Rate);
        var (picture, logic) = (mira.m_visual.GetVisualObject().m_visualObject!, mira.LogicTransform);
        var (start, seen) = (logic.Position.X, picture.Position.X);
        var speeds = new List<float>();
        for (var i = 0; i < Rate; i++)
        {
            Frames(1, 1f / Rate);
            speeds.Add((picture.Position.X - seen) * Rate);
            seen = picture.Position.X;
        }
        // The distance covered in 60 frames of 1/60 s is also the speed per second. A picture that
        // merely copied the logic would stand still in every other frame and move at double speed
        // in between, far outside the 7 % allowed.
        var speed = logic.Position.X - start;
        Assert.True(speed > 2);
        Assert.All(speeds, shown => Assert.InRange(shown / speed, 0.93f, 1.07f));
    }
}
