/*
 * Tests the frame animation of 2D figures: its clock, its pauses and the points where a held
 * object is fixed. ManualStart prepares a state from its sprites, Play lets it run, and
 * ManualUpdate moves it on by the given seconds, so the tests don't depend on real frames.
 * Sprites, mode and delay must be set before ManualStart. Sprites have distinct names where a test
 * has to tell which frame is shown.
 */
using System.Numerics;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Stage;

public sealed class AnimationState2DTests : GameTest
{
    [Theory]
    [InlineData(WrapMode2D.Once, 9, 1f, true)]
    [InlineData(WrapMode2D.Loop, 0, 0f, false)]
    public void An_animation_of_ten_frames_ends_or_begins_again_after_a_second(WrapMode2D mode, int last, float time, bool stops)
    {
        var state = Ten(mode);
        state.ManualUpdate(0.95f);
        Assert.Equal((9, "9"), (state.index, state.spRender!.Sprite!.Name));
        // The total is now 0.95 + 0.3 = 1.25 seconds of a length of 1. Once stops on frame 9 at
        // time 1. Loop goes back to frame 0 at time 0 and drops the extra 0.25 instead of carrying
        // it over.
        state.ManualUpdate(0.3f);
        Assert.Equal((last, time, stops), (state.index, state.time, state.IsStop()));
        Assert.Equal(last.ToString(), state.spRender.Sprite!.Name);
    }

    [Fact]
    public void A_held_animation_stands_still_and_a_time_beyond_its_end_wraps_around()
    {
        var state = Ten(WrapMode2D.Once);
        // A step also pauses. Going back from frame 0 leads to frame 9 even in mode Once, and the
        // update that follows changes neither frame nor time.
        state.Step(-1);
        state.ManualUpdate(0.5f);
        Assert.Equal((9, 0f, true), (state.index, state.time, state.IsPause()));
        state.Step(1);
        Assert.Equal(0, state.index);
        // A time that is set wraps around the length of 1 second, here 2.5 to 0.5, although the
        // mode is Once.
        state.time = 2.5f;
        Assert.Equal(0.5f, state.time, 1e-6);
        state.normalizedTime = 2.25f;
        Assert.Equal(0.25f, state.time, 1e-6);
        state.Resume();
        state.speed = 2;
        // From 0.25 the clock moves by 0.1 × 2 to 0.45, which is in frame 4 at 0.1 seconds a
        // frame.
        state.ManualUpdate(0.1f);
        Assert.Equal((4, 0.45f), (state.index, MathF.Round(state.time, 5)));
    }

    [Fact]
    public void A_frame_without_a_hook_point_hides_the_held_object()
    {
        var state = Make<AnimationState2D>();
        state.Owner.Add<SpriteRenderer>();
        state.mSpriteList = [Sprite("a"), Sprite("b")];
        state.mHookPointList2 = [new() { name = "a", pos = new(1, 2, 3) }];
        state.mDelay = 0.005f;
        state.ManualStart();
        state.Play();
        // The delay of 0.005 is too short: it is logged and raised to 0.01, so two frames last
        // 0.02.
        Assert.Equal(0.02f, state.length);
        var held = new SceneObject().Transform;
        // Index 1 selects mHookPointList2. Its point belongs to sprite "a", so the held object
        // gets a place in the first frame and none in the second.
        state.SetHookObjectTrans(held, 1);
        Assert.Equal(new(1, 2, 3), held.LocalPosition);
        state.Step(1);
        state.SetHookObjectTrans(held, 1);
        // Without a point the object is moved far below the stage but stays active. An unknown
        // index, as in the next call, deactivates it and logs a message.
        Assert.Equal(-10000, held.LocalPosition.Y);
        state.SetHookObjectTrans(held, 6);
        Assert.False(held.Owner.Active);
        Assert.Equal(["0.005", "no index =  6"], LoggedOf("Actor"));
    }

    [Fact]
    public void An_animation_without_frames_ends_at_once()
    {
        var state = Make<AnimationState2D>();
        state.ManualStart();
        // With no sprites the length can't be worked out from frames. The state must still report
        // its end, so that whoever waits for it can go on, and log exactly one message.
        state.ManualUpdate(1);
        Assert.Equal(1, state.normalizedTime);
        Assert.Contains(nameof(AnimationState2D), Assert.Single(Logged));
    }

    [Fact]
    public void Hook_points_are_matched_to_frames_by_name()
    {
        var state = Make<AnimationState2D>();
        state.mSpriteList = [Sprite("P"), Sprite("Q"), Sprite("P")];
        var points = new List<HookPoint>();
        // Points with the same name are used up in order: the first P gets X, the second P gets Y.
        // A plain search by name would give X twice. Q has no point and gets the hidden place.
        state.ResetHookData([new() { name = "P", pos = Vector3.UnitX }, new() { name = "P", pos = Vector3.UnitY }], points);
        Assert.Equal([Vector3.UnitX, new(0, -10000, 0), Vector3.UnitY], points.Select(static point => point.pos));
    }

    private static AnimationState2D Ten(WrapMode2D mode)
    {
        var state = Make<AnimationState2D>();
        state.Owner.Add<SpriteRenderer>();
        state.mSpriteList = [.. Enumerable.Range(0, 10).Select(static i => Sprite($"{i}"))];
        state.mMode = mode;
        state.ManualStart();
        state.Play();
        return state;
    }

    private static Sprite Sprite(string name) => new(Texture.White, new(0, 0, 4, 4), new(0.5f), name);
}
