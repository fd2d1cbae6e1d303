/*
 * Drives the editor for figures through its real window, with simulated mouse, keys and typed
 * text. The constructor opens the scene, gives the view a figure and a loaf, and waits until the
 * figure hangs below the view. Input takes effect when frames run, so the tests let frames pass
 * before they look at results. They cover stepping through frames, palettes, and whether the
 * editor's panels or the game receive the input.
 */
using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Stage.Editors;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Tests.Client.Stage.Editors;

/// <summary>The editor for figures shows Mira with a loaf in her hand. The tests press its buttons.</summary>
public sealed class EditActorViewTests : EditorTest
{
    private readonly EditActorView _view;
    private readonly AnimationState2D _shown;

    public EditActorViewTests()
    {
        Open("ActorView");
        _view = World.FindComponent<EditActorView>()!;
        var set = ResourceManager.Instance!.GetResourceByType<Template>("Animation/Role/mira")!.Instantiate();
        set.Active = false;
        // Figure and loaf are assigned before the two frames, in which the view takes them up.
        // That is why _shown is looked up below the view afterwards.
        _view.m_ViewAnim = set.Child("mira_stand")!.Get<AnimationState2D>();
        _view.mHookObject[2] = ResourceManager.Instance.GetResourceByType<Template>("Effect/Hook/Bread");
        Frames(2);
        _shown = _view.Owner.Child("mira_stand")!.Get<AnimationState2D>()!;
    }

    /// <summary>
    /// Searched anew at each use, since the view adds and removes the loaf; null means that nothing
    /// is held.
    /// </summary>
    private SceneObject? Loaf => _shown.Owner.Child("HookRoot/Bread");

    [Fact]
    public void An_object_that_is_moved_during_a_pause_keeps_its_place_in_that_frame()
    {
        Press(7, 27); // Pause
        // Steps back to frame 0, so that one more step wraps to the last frame and a step forward
        // returns to the frame with the moved loaf.
        while (_shown.index > 0)
            Press(32, 19);
        Loaf!.Transform.LocalPosition = new(1, 2, 0);
        Press(32, 19);
        Assert.Equal(_shown.mSpriteList.Count - 1, _shown.index);
        // The new place belongs to frame 0 alone; the last frame keeps its own.
        Assert.NotEqual(new(1, 2, 0), Loaf.Transform.LocalPosition);
        Press(32, 27);
        Assert.Equal((0, new Vector3(1, 2, 0)), (_shown.index, Loaf.Transform.LocalPosition));

        _view.mHookObject[2] = null;
        Frames(2);
        Assert.Null(Loaf);
    }

    [Fact]
    public void The_editors_buttons_have_readable_labels()
    {
        Frames(2);
        var (picture, corner) = (Window.Current!.Capture(), At(2, 14));
        var bright = 0;
        // Counts bright pixels in an area of 128 × 43 around a label. Missing text would give
        // almost none, and an area that is bright all over would exceed 1000.
        for (var i = 0; i < 128 * 43; i++)
            bright += picture[(int)corner.X + i % 128, (int)corner.Y + i / 128].R > 160 ? 1 : 0;
        Assert.InRange(bright, 50, 1000);
    }

    [Fact]
    public void After_the_last_palette_comes_the_first()
    {
        var rows = new List<float>();
        for (var i = 0; i < 24; i++)
        {
            Press(21, 11);
            rows.Add(_shown.spRender!.Material.GetFloat("_PaletteIndex"));
        }
        // The first press leads from row 0 to row 1, press 23 to row 23, and press 24 back to row
        // 0, so there are 24 rows.
        Assert.Equal((1, 23, 0), (rows[0], rows[22], rows[23]));
    }

    [Fact]
    public void Mouse_and_keys_reach_the_editors_panels_before_the_game()
    {
        var position = _shown.Transform.LocalPosition;
        InputFeed.MoveMouse(At(7, 11));
        InputFeed.Press(MouseButton.Left);
        Frames(1);
        Assert.False(Mouse.IsDown() || Mouse.WasPressed());
        InputFeed.Release(MouseButton.Left);
        Frames(1);

        Press(81, 52); // A text field of the inspector
        Assert.True(TextInput.IsActive);
        // D is pressed while a text field has the input and isn't released in this test. So the
        // game must not see it now, but must see it as held once the field is left.
        InputFeed.Press(Key.D);
        Frames(1);
        Assert.Equal((false, position), (Keyboard.IsDown(Key.D), _shown.Transform.LocalPosition));

        Clipboard.Text = "Somebody";
        // Control goes down one frame before V, so that it already counts as held when V arrives
        // and the two mean paste.
        InputFeed.Press(Key.LeftControl);
        Frames(1);
        InputFeed.Press(Key.V);
        Frames(2);
        InputFeed.Release(Key.LeftControl);

        // Where there is no panel, the game gets mouse and keys again.
        InputFeed.MoveMouse(At(50, 60));
        InputFeed.Press(MouseButton.Left);
        Frames(1);
        // Checked right after the first frame, because WasPressed holds only for the frame of the
        // press. The figure gets one more frame in which to move.
        Assert.True(Mouse.WasPressed());
        Frames(1);
        Assert.Contains("Somebody", _view.Name, StringComparison.Ordinal);
        Assert.True(Keyboard.IsDown(Key.D) && _shown.Transform.LocalPosition.X > position.X);
    }

    [Fact]
    public void A_key_pressed_and_released_in_the_same_frame_is_not_lost()
    {
        Press(81, 52);
        foreach (var key in new[] { Key.End, Key.Backspace })
        {
            InputFeed.Press(key);
            // Press and release come without a frame between them, so code that looked just at
            // which keys are down now would miss both keys.
            InputFeed.Release(key);
            Frames(3);
        }
        Press(50, 60);
        // End puts the cursor behind the last letter and Backspace removes it, which turns
        // "ActorView" into "ActorVie". The click on an empty place comes first, to finish the
        // input.
        Assert.Equal("ActorVie", _view.Name);
    }

    [Fact]
    public void What_is_typed_belongs_to_the_object_that_was_chosen_before_the_next_click()
    {
        Press(81, 52);
        InputFeed.Type("X");
        Frames(1);
        // This click chooses another object while the text is still being edited. The X must go to
        // the view, and GameGlobal must keep its name.
        Press(81, 5.5f);
        Assert.Contains("X", _view.Name, StringComparison.Ordinal);
        Assert.NotNull(World.Find("GameGlobal"));
    }

    [Fact]
    public void Numbers_can_be_typed_with_a_comma()
    {
        Press(76, 59.5f);
        Press(76, 59.5f);
        InputFeed.Type("7,5");
        Frames(2);
        // The comma must count as a decimal sign; read as a separator of thousands it would give
        // 75.
        Assert.Equal(7.5f, _view.Transform.LocalPosition.X);
    }
}
