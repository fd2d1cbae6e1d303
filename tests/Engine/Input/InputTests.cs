/*
 * Checks how raw input becomes the state that a frame sees. InputFeed collects what happens, and
 * Frames(1) then advances the engine and makes it visible in Keyboard, Mouse, Pointer, Touches and
 * TextInput, so the tests feed first, advance and ask afterwards. Typed text needs a field opened
 * with TextInput.Start; without one it is dropped, unless a key such as Enter came just before it.
 */
using System.Numerics;
using Zvk.Engine.Input;

namespace Zvk.Tests.Engine.Input;

public class InputTests : EngineTest
{
    [Fact]
    public void A_key_counts_as_just_pressed_or_released_for_one_frame()
    {
        InputFeed.Press(Key.W);
        Assert.False(Keyboard.IsDown(Key.W));
        Frames(1);
        Assert.True(Keyboard.WasPressed(Key.W) && Keyboard.IsDown(Key.W));
        // A second press without a release keeps the key down but is no new press.
        InputFeed.Press(Key.W);
        Frames(1);
        Assert.True(Keyboard.IsDown(Key.W) && !Keyboard.WasPressed(Key.W));
        InputFeed.Release(Key.W);
        Frames(1);
        Assert.True(Keyboard.WasReleased(Key.W) && !Keyboard.IsDown(Key.W));
        Frames(1);
        Assert.False(Keyboard.WasReleased(Key.W));
    }

    [Fact]
    public void A_click_between_two_frames_counts_at_the_place_where_it_began()
    {
        InputFeed.MoveMouse(new(10, 20));
        InputFeed.Press(MouseButton.Left);
        InputFeed.MoveMouse(new(300, 20));
        InputFeed.Release(MouseButton.Left);
        Frames(1);
        // The press ends what this frame takes in, so the pointer stays at (10, 20). The later
        // move and the release wait for the next frame, whose delta is 300 - 10 = 290.
        Assert.True(Pointer.WasPressed && Pointer.IsDown);
        Assert.Equal(new Vector2(10, 20), Pointer.Position);
        Frames(1);
        Assert.True(Mouse.WasReleased() && !Mouse.IsDown());
        Assert.Equal(new Vector2(290, 0), Mouse.Delta);
    }

    [Fact]
    public void A_finger_goes_through_its_phases()
    {
        InputFeed.Touch(0, TouchPhase.Began, new(1, 1));
        InputFeed.Touch(1, TouchPhase.Began, new(5, 5), pressure: 0.5f);
        InputFeed.Touch(0, TouchPhase.Moved, new(2, 1));
        InputFeed.Touch(0, TouchPhase.Moved, new(4, 1));
        var seen = new List<string>();
        for (var i = 0; i < 4; i++)
        {
            if (i == 2)
                InputFeed.Touch(0, TouchPhase.Ended, new(4, 1));
            Frames(1);
            seen.Add(string.Join(' ', Touches.Current.Select(touch => $"{touch.Id}{touch.Phase}{touch.Position.X}")));
        }
        // The moves of finger 0 wait for the second frame, as the first one shows where it began.
        // Both fall into that frame, so only the last place, 4, is seen. An ended finger stays for
        // one frame and is then gone.
        Assert.Equal(["0Began1 1Began5", "0Moved4 1Stationary5", "0Ended4 1Stationary5", "1Stationary5"], seen);
        Assert.True(Touches.TryGet(1, out var second) && second.Pressure == 0.5f);
    }

    [Fact]
    public void Typed_text_counts_only_while_a_field_is_edited()
    {
        InputFeed.Type("lost");
        Frames(1);
        Assert.Equal("", TextInput.Typed);

        TextInput.Start(Vector2.Zero, new(100, 20));
        InputFeed.Compose("ni hao", 6);
        Frames(1);
        Assert.Equal(("", "ni hao", 6), (TextInput.Typed, TextInput.Composition, TextInput.CompositionCursor));
        InputFeed.Type("你好");
        Frames(1);
        Assert.Equal(("你好", ""), (TextInput.Typed, TextInput.Composition));
        Frames(1);
        Assert.Equal("", TextInput.Typed);
    }

    [Fact]
    public void Keys_and_text_of_one_frame_keep_their_order_and_their_modifiers()
    {
        TextInput.Start(Vector2.Zero, new(100, 20));
        InputFeed.Type("r");
        InputFeed.Press(Key.LeftShift);
        InputFeed.Press(Key.Left);
        InputFeed.Press(Key.Left);
        InputFeed.Release(Key.LeftShift);
        InputFeed.Press(Key.Backspace);
        InputFeed.Type("l");
        // Both presses of Left are told though there was no release between them. Shift is
        // answered as it was at each stroke: set for Left, clear for Backspace.
        Assert.Equal("r LeftShift+ Left+ Left+ Backspace l", Strokes());
        Assert.Equal("", Strokes());

        static string Strokes()
        {
            var strokes = new List<string>();
            Frames(1);
            Keyboard.TellStrokes(key => strokes.Add(Keyboard.Shift ? $"{key}+" : $"{key}"), strokes.Add);
            return string.Join(' ', strokes);
        }
    }

    [Fact]
    public void Text_typed_right_after_Enter_waits_for_the_field_that_Enter_opens()
    {
        InputFeed.Press(Key.Enter);
        InputFeed.Type("l");
        Frames(1);
        TextInput.Start(Vector2.Zero, new(100, 20));
        Frames(1);
        // The text followed a key in the same frame, so it was held back for one frame instead of
        // being dropped for want of a field.
        Assert.Equal("l", TextInput.Typed);
    }

    [Fact]
    public void Wrong_input_from_a_script_does_not_block_what_follows()
    {
        InputFeed.Type(null);
        InputFeed.Compose(null, 0);
        InputFeed.Press((PadButton)99);
        InputFeed.Press((Key)999);
        InputFeed.Press((MouseButton)99);
        // The valid key comes last, so it arrives only if the wrong entries before it are got
        // over.
        InputFeed.Press(Key.W);
        TextInput.Start(Vector2.Zero, new(100, 20));
        Frames(1);
        Assert.True(Keyboard.WasPressed(Key.W));
    }
}
