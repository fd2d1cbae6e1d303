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

/// <summary>Somebody looks at Mira with a loaf in her hand, by the buttons of the view.</summary>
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
        _view.m_ViewAnim = set.Child("mira_stand")!.Get<AnimationState2D>();
        _view.mHookObject[2] = ResourceManager.Instance.GetResourceByType<Template>("Effect/Hook/Bread");
        Frames(2);
        _shown = _view.Owner.Child("mira_stand")!.Get<AnimationState2D>()!;
    }

    private SceneObject? Loaf => _shown.Owner.Child("HookRoot/Bread");

    [Fact]
    public void What_is_moved_while_a_frame_is_held_stays_there_in_that_frame()
    {
        Press(7, 27); // Pause
        while (_shown.index > 0)
            Press(32, 19);
        Loaf!.Transform.LocalPosition = new(1, 2, 0);
        Press(32, 19);
        Assert.Equal(_shown.mSpriteList.Count - 1, _shown.index);
        Assert.NotEqual(new(1, 2, 0), Loaf.Transform.LocalPosition);
        Press(32, 27);
        Assert.Equal((0, new Vector3(1, 2, 0)), (_shown.index, Loaf.Transform.LocalPosition));

        _view.mHookObject[2] = null;
        Frames(2);
        Assert.Null(Loaf);
    }

    [Fact]
    public void Buttons_say_what_they_do()
    {
        Frames(2);
        var (picture, corner) = (Window.Current!.Capture(), At(2, 14));
        var bright = 0;
        for (var i = 0; i < 128 * 43; i++)
            bright += picture[(int)corner.X + i % 128, (int)corner.Y + i / 128].R > 160 ? 1 : 0;
        Assert.InRange(bright, 50, 1000);
    }

    [Fact]
    public void Palettes_begin_anew_after_the_last()
    {
        var rows = new List<float>();
        for (var i = 0; i < 24; i++)
        {
            Press(21, 11);
            rows.Add(_shown.spRender!.Material.GetFloat("_PaletteIndex"));
        }
        Assert.Equal((1, 23, 0), (rows[0], rows[22], rows[23]));
    }

    [Fact]
    public void Panels_have_mouse_and_keys_before_the_game()
    {
        var place = _shown.Transform.LocalPosition;
        InputFeed.MoveMouse(At(7, 11));
        InputFeed.Press(MouseButton.Left);
        Frames(1);
        Assert.False(Mouse.IsDown() || Mouse.WasPressed());
        InputFeed.Release(MouseButton.Left);
        Frames(1);

        Press(81, 52); // A text field of the inspector
        Assert.True(TextInput.IsActive);
        InputFeed.Press(Key.D);
        Frames(1);
        Assert.Equal((false, place), (Keyboard.IsDown(Key.D), _shown.Transform.LocalPosition));

        Clipboard.Text = "Somebody";
        InputFeed.Press(Key.LeftControl);
        Frames(1);
        InputFeed.Press(Key.V);
        Frames(2);
        InputFeed.Release(Key.LeftControl);

        // The game goes on where no panel is.
        InputFeed.MoveMouse(At(50, 60));
        InputFeed.Press(MouseButton.Left);
        Frames(1);
        Assert.True(Mouse.WasPressed());
        Frames(1);
        Assert.Contains("Somebody", _view.Name, StringComparison.Ordinal);
        Assert.True(Keyboard.IsDown(Key.D) && _shown.Transform.LocalPosition.X > place.X);
    }

    [Fact]
    public void A_key_that_is_pressed_and_released_in_the_same_frame_counts()
    {
        Press(81, 52);
        foreach (var key in new[] { Key.End, Key.Backspace })
        {
            InputFeed.Press(key);
            InputFeed.Release(key);
            Frames(3);
        }
        Press(50, 60);
        Assert.Equal("ActorVie", _view.Name);
    }

    /// <summary>Hundredths of the window, from its upper left.</summary>
    private static Vector2 At(float x, float y) => new(Screen.Width * x / 100, Screen.Height * (1 - y / 100));

    private static void Press(float x, float y)
    {
        InputFeed.MoveMouse(At(x, y));
        InputFeed.Press(MouseButton.Left);
        InputFeed.Release(MouseButton.Left);
        Frames(3);
    }
}
