/*
 * Checks how the picture of an actor follows the positions that game steps report. Step records a
 * position for the current frame, and Show moves the picture towards what was recorded. Frames(1)
 * between them starts a new frame, which matters because steps of one frame are taken together.
 * The constructor makes the picture, so it exists before the first step.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Stage;

public sealed class FrameManagerTests : GameTest
{
    private readonly FrameObject _frames = new();
    private readonly Transform _actor = new SceneObject("Mira").Transform;
    private readonly FrameManager _manager = Make<FrameManager>();

    public FrameManagerTests() => _frames.m_visualObject = _manager.CreateVisualObject(_actor);

    private float X => _frames.m_visualObject!.Position.X;

    [Fact]
    public void A_picture_jumps_to_an_actors_first_position_and_follows_the_next_ones_smoothly()
    {
        Step(5);
        Show();
        Assert.Equal(5, X);
        Frames(1);
        Step(6);
        Show();
        Assert.InRange(X, 5.1f, 5.9f);
        // No new step arrives, so repeated updates alone must bring the picture to its goal.
        for (var i = 0; i < 20; i++)
            Show();
        Assert.Equal(6, X, 0.001f);
    }

    [Fact]
    public void A_jump_is_not_smoothed_even_if_more_steps_follow_in_the_same_frame()
    {
        Step(0);
        Show();
        Frames(1);
        Step(9, jump: true);
        Step(10);
        Frames(1);
        // This step belongs to the next frame. The first Show must stop at 10, where the jump
        // ended, and the second one sets out smoothly for 11.
        Step(11);
        // Of all steps in a frame the last position counts, and a jump in any of them.
        Show();
        Assert.Equal(10, X);
        Show();
        Assert.InRange(X, 10.1f, 10.9f);
    }

    [Fact]
    public void The_picture_of_an_actor_turns_and_scales_with_it()
    {
        _actor.Rotation = GameDefine.LEFT;
        _actor.LocalScale = new(2);
        Step(1);
        Show();
        // Rotation and scale are taken over from the actor at once, without smoothing.
        Assert.Equal((GameDefine.LEFT, new Vector3(2)), (_frames.m_visualObject!.Rotation, _frames.m_visualObject.LocalScale));
    }

    [Fact]
    public void Without_fixed_steps_an_actor_needs_no_separate_picture()
    {
        GameDefine.g_FrameUpdate = false;
        // The actor serves as its own picture.
        Assert.Same(_actor, _manager.CreateVisualObject(_actor));
        Step(5);
        Show();
        // The picture from the constructor is still at its start: with fixed steps off, neither
        // the step nor the update moves it.
        Assert.Equal(0, X);
    }

    private void Step(float x, bool jump = false) => _manager.AddFrameInfo(_frames, new(x, 0, 0), jump);

    private void Show() => _manager.UpdateVisualObject(_frames, _actor);
}
