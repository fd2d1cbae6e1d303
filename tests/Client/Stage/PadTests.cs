/*
 * Feeds touches and keys to the pad and compares the commands that come out, written as their
 * number with "left" or "right" where they have a direction. Frame is the heart of it: it advances
 * the world, updates the pad by the same time and returns the commands of that frame. Press and
 * Release change a key and then run one such frame, while touches are fed in first and take effect
 * with the next Frame. Directions are also read from GetInputDir, which gives the present state
 * and not an event.
 */
using System.Numerics;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Stage.Pad;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using static Zvk.Schema.InputCmdEnum;

namespace Zvk.Tests.Client.Stage;

/// <summary>Touches and keys on the pad, in frames of 1/60 s.</summary>
public sealed class PadTests : GameTest
{
    /// <summary>
    /// A point beside the stick, where a touch is a gesture, and below it one on the stick, where
    /// it steers.
    /// </summary>
    private static readonly Vector2 _free = new(800, 400);
    private static readonly Vector2 _stick = new(128, 144);

    private readonly PadInputManager _pad;
    private readonly PadInputJoystick _joystick;

    public PadTests()
    {
        var root = new SceneObject("PadInput");
        // Both children must exist before the manager is added. The joystick component is read
        // from the second one right afterwards, though it was never added here.
        _ = new SceneObject("JoystickBG", root);
        _ = new SceneObject("Joystick", root);
        _pad = root.Add<PadInputManager>();
        _joystick = root.Child("Joystick")!.Get<PadInputJoystick>()!;
        _joystick.OnSizeUpdate(new(0.1f, 0.2f), new(200));
        Frame();
        _joystick.Owner.Get<ScreenTexture>()!.Picture = new Texture(new Picture(1, 1));
    }

    /// <summary>
    /// A slide needs enough distance in a short time: 80 within 0.2 s is one, 60 is not, and
    /// neither is 80 after 0.5 s. A tap must end near its start.
    /// </summary>
    [Theory]
    [InlineData(80, 0, 0.2f, "2 right")]
    [InlineData(-80, 0, 0.2f, "2 left")]
    [InlineData(0, 80, 0.2f, "3")]
    [InlineData(0, -80, 0.2f, "4")]
    // Too slow, and too short for a slide but too far for a tap.
    [InlineData(80, 0, 0.5f, "101")]
    [InlineData(60, 0, 0.2f, "")]
    [InlineData(0, 0, 0.2f, "1")]
    // Held: a tap as well, if it wasn't too long.
    [InlineData(0, 0, 0.3f, "101 1")]
    [InlineData(0, 0, 0.5f, "101")]
    public void A_finger_beside_the_stick_slides_taps_or_holds(float x, float y, float seconds, string inputs)
    {
        InputFeed.Touch(1, TouchPhase.Began, _free);
        var seen = new List<string>();
        for (var time = 0f; time < seconds; time += Clock.FixedStep / 2)
            seen.AddRange(Frame());
        InputFeed.Touch(1, TouchPhase.Moved, _free + new Vector2(x, y));
        seen.AddRange(Frame());
        InputFeed.Touch(1, TouchPhase.Ended, _free + new Vector2(x, y));
        seen.AddRange(Frame());
        // A command may come in several frames but counts once here, in the order of first
        // appearance. "101 1" therefore means that the hold was reported before the tap.
        Assert.Equal(inputs, string.Join(' ', seen.Distinct()));
    }

    [Fact]
    public void A_finger_that_moves_onto_the_stick_steers_and_does_not_slide()
    {
        InputFeed.Touch(1, TouchPhase.Began, _free);
        for (var time = 0f; time < 0.5f; time += Clock.FixedStep / 2)
            Frame();
        InputFeed.Touch(1, TouchPhase.Moved, _stick);
        Frame();
        // This is twice the distance that makes a slide beside the stick, but the finger is on the
        // stick now, so it sets the direction alone.
        InputFeed.Touch(1, TouchPhase.Moved, _stick + new Vector2(160, 0));
        Assert.DoesNotContain("2 right", Frame());
        Assert.Equal(new(1, 0), _pad.GetInputDir());
    }

    /// <summary>
    /// Directions snap to steps of 45 degrees, so (-300, 10) is plain left. A movement as small as
    /// (2, 2) gives none.
    /// </summary>
    [Theory]
    [InlineData(40, 40, 1, 1)]
    [InlineData(-300, 10, -1, 0)]
    [InlineData(0, -20, 0, -1)]
    [InlineData(2, 2, 0, 0)]
    public void The_stick_gives_eight_directions_and_none_when_released(float x, float y, int right, int up)
    {
        InputFeed.Touch(1, TouchPhase.Began, _stick);
        Frame();
        InputFeed.Touch(1, TouchPhase.Moved, _stick + new Vector2(x, y));
        var inputs = Frame();
        Assert.Equal(new(right, up), _pad.GetInputDir());
        // A push straight up or down gives the same command without a side. Its vertical part can
        // be read from GetInputDir alone.
        Assert.Equal(right == 0 && up == 0 ? [] : [right == 0 ? "6" : right > 0 ? "6 right" : "6 left"], inputs);
        // The knob stays within the rim, however far the finger goes.
        var knob = _joystick.Owner.Get<ScreenTexture>()!.Area.Centre;
        Assert.InRange(knob.Length(), 0, 50.01f);
        // The finger is 300 away, so the knob must lie right at the rim and not just somewhere
        // inside.
        if (x == -300)
            Assert.InRange(knob.X, -50.01f, -49);
        InputFeed.Touch(1, TouchPhase.Ended, _stick + new Vector2(x, y));
        Frame();
        Frame();
        Assert.Equal(Vector2.Zero, _pad.GetInputDir());
    }

    [Fact]
    public void Keys_give_the_same_inputs_as_touches()
    {
        Assert.Equal(["6 right"], Press(Key.D));
        Assert.Equal(["7"], Release(Key.D));
        // A second press soon after the first is a double tap, and a direction as well.
        Assert.Equal(["55 right", "6 right"], Press(Key.D));
        Release(Key.D);
        // This key works like a finger beside the stick: nothing on the press, 101 while it is
        // held, and 1 on the release if that comes soon enough. Twenty frames are a third of a
        // second, still short enough.
        Assert.Empty(Press(Key.K));
        var held = new List<string>();
        for (var i = 0; i < 20; i++)
            held.AddRange(Frame());
        Assert.Equal(["101"], held.Distinct());
        Assert.Equal(["1"], Release(Key.K));
        // After an action the pad ignores other actions for a moment, but not directions.
        Assert.Empty(Press(Key.J));
        Assert.Equal(["6 left"], Press(Key.A));
        Release(Key.A);
        // When frames are long, a key may be pressed and released within one.
        InputFeed.Press(Key.D);
        Assert.Equal(["6 right"], Release(Key.D));
        // Press and release fell into one frame, and the release is not lost: it is reported one
        // frame later.
        Assert.Equal(["7"], Frame());
    }

    [Fact]
    public void The_pad_takes_no_input_right_after_a_reset_or_with_a_full_buffer()
    {
        _pad.ResetPadInput();
        Assert.Empty(Press(Key.D));
        for (var i = 0; i < 20; i++)
            Frame();
        // The key has been down since the reset and no new press was needed. The reset delays the
        // input, it does not forget the key.
        Assert.Equal(new(1, 0), _pad.GetInputDir());
        _pad.ClearCmdList();
        for (var i = 0; i < 9; i++)
            _pad.AddCmdToList(InputSpecDown, 0);
        // Nine commands went in and five come out: what does not fit is dropped.
        Assert.Equal(5, _pad.GetCmdList(out var isEmpty).Length);
        Assert.False(isEmpty);
        _pad.ClearCmdList();
        // An empty list still gives two entries, so callers have to look at isEmpty and not at the
        // length.
        Assert.Equal([102, 507], _pad.GetCmdList(out isEmpty).Select(static input => input.cmd));
        Assert.True(isEmpty);
    }

    private List<string> Press(Key key)
    {
        InputFeed.Press(key);
        return Frame();
    }

    private List<string> Release(Key key)
    {
        InputFeed.Release(key);
        return Frame();
    }

    /// <summary>The inputs of one frame.</summary>
    private List<string> Frame()
    {
        // Half a fixed step is 1/60 s. The pad is updated by hand with the same time, so that its
        // own timers keep pace with the clock.
        Frames(1, Clock.FixedStep / 2);
        _pad.UpdatePadInput(Clock.FixedStep / 2);
        // Leaves out the entries that stand for an empty list and those with command 0, so a frame
        // without input gives an empty list.
        return [.. _pad.GetLateCmdList(out var isEmpty).Where(input => !isEmpty && input.cmd != 0).Select(Describe)];
    }

    private static string Describe(InputCmdData input) => input.cmd + (input.dir > 0 ? " right" : input.dir < 0 ? " left" : "");
}
