/*
 * Tests the picture that a window's UIBlur takes of the scene behind the window. The constructor
 * registers and loads a scene of two colours, then sets the render resolution with a frame on
 * either side. Open acquires the Settings window and runs a frame before it returns the blur, so
 * that a picture is there to read. Shown, Right and AssertBlurred then look at the render texture
 * on the blur's TextureWidget, pixel by pixel.
 */
using Zvk.Client.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Tests.Client.Scene;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Client.Ui;

/// <summary>Windows over a scene that is red on the left and blue on the right.</summary>
public class UIBlurTests : SceneTest
{
    private readonly Window _window = TestWindow.Take();

    public UIBlurTests()
    {
        Scenes.Add("SceneTwoColours", static () =>
        {
            var scene = new SceneObject("SceneTwoColours");
            var camera = new SceneObject("Camera", scene).Add<Camera>();
            (camera.Background, camera.Orthographic, camera.CullingMask) = (new(1, 0, 0), true, 1);
            // The pivot (0, 0.5) puts the left edge of the sprite at x = 0. Scaled by 1000 it
            // therefore fills the right half and leaves the camera's red background visible on the
            // left.
            var right = new SceneObject("Right", scene).Add<SpriteRenderer>();
            (right.Sprite, right.Color) = (new Sprite(Texture.White, new(0, 0, 4, 4), new(0, 0.5f)), new(0, 0, 1));
            (right.Transform.Position, right.Transform.LocalScale) = (new(0, 0, 10), new(1000));
            scene.Add<SceneBalance>();
        });
        Scenes.Load("SceneTwoColours");
        Frames(1);
        Game.SetRenderTextureResolution(720);
        Frames(1);
    }

    private static UIWindowManager Windows => UIWindowManager.Instance!;

    public override void Dispose()
    {
        // The base test is torn down while the test window is still held, and only then is the
        // window given back.
        base.Dispose();
        _window.Leave();
    }

    [Fact]
    public void A_window_shows_a_blurred_picture_of_what_lies_behind_it()
    {
        AssertBlurred(Open());
        // After a restart of the game all managers are new, but the render camera is still the same.
        Game.UninitManagers();
        Game.InitManagers();
        Scenes.Load("SceneTwoColours");
        Frames(2);
        AssertBlurred(Open());
    }

    [Fact]
    public void A_window_that_is_closing_is_not_part_of_the_picture()
    {
        Windows.AcquireWindow("Message");
        Frames(30);
        // No frame passes between closing Message and opening Settings, so a closing that needs
        // frames is still under way when the picture is taken.
        Windows.RecycleWindow("Message");
        AssertBlurred(Open());
    }

    [Fact]
    public void A_window_that_lies_above_is_not_part_of_the_picture()
    {
        Windows.AcquireWindow("Message");
        Frames(30);
        AssertBlurred(Open());
    }

    [Fact]
    public void Blurring_the_background_leaves_hidden_parts_of_the_window_hidden()
    {
        var window = Open().Owner.GetAbove<UILuaWindow>()!;
        var (seen, hidden) = (window.Owner.Add<SpriteRenderer>(), new SceneObject("Hidden", window.Owner).Add<SpriteRenderer>());
        hidden.Enabled = false;
        window.Owner.GetBelow<UIBlur>()!.UpdateTexture();
        // Taking the picture has to bring back the state of each renderer. Enabling them all
        // afterwards would also show the hidden one.
        Assert.Equal((true, false), (seen.Enabled, hidden.Enabled));
    }

    [Fact]
    public void A_saved_blur_outlives_its_window_and_no_texture_leaks()
    {
        var blur = Open();
        blur.SaveTexture();
        // Saving twice still leaves one saved picture, which is why the second UseSavedTexture
        // below finds none.
        blur.SaveTexture();
        Windows.RecycleWindow("Settings");
        Frames(30);
        Assert.Null(Shown(blur));
        // Without the blue sprite the scene is red all over. Blue at the right edge can then come
        // from the saved picture only.
        World.Find("SceneTwoColours")!.GetBelow<SpriteRenderer>()!.Enabled = false;
        Frames(1);

        blur = Open();
        Assert.InRange(Right(blur).R, 250, 255);
        blur.UseSavedTexture();
        Assert.InRange(Right(blur).B, 250, 255);
        // No second saved picture is left, so the window keeps the one that it shows.
        blur.UseSavedTexture();
        Assert.InRange(Right(blur).B, 250, 255);

        // By now a picture has been made and saved. Three more rounds of closing, opening and
        // saving must get by with the existing textures.
        var made = Gpu.TexturesMade;
        for (var i = 0; i < 3; i++)
        {
            Windows.RecycleWindow("Settings");
            Frames(30);
            Open().SaveTexture();
        }
        Assert.Equal(made, Gpu.TexturesMade);
    }

    private static UIBlur Open()
    {
        var window = Windows.AcquireWindow("Settings")!;
        Frames(1);
        return window.Owner.GetBelow<UIBlur>()!;
    }

    private static RenderTexture? Shown(UIBlur blur) => blur.Get<TextureWidget>()!.mainTexture as RenderTexture;

    private static Color32 Right(UIBlur blur)
    {
        var picture = Shown(blur)!.Read();
        return picture[picture.Width - 5, picture.Height / 2];
    }

    /// <summary>Checks that the picture has the scene's two colours at its sides and a smooth transition between them.</summary>
    private static void AssertBlurred(UIBlur blur)
    {
        var picture = Shown(blur)!.Read();
        var row = Enumerable.Range(0, picture.Width).Select(x => picture[x, picture.Height / 2]).ToArray();
        Assert.Equal((new Color32(255, 0, 0), new Color32(0, 0, 255)), (row[2], row[^3]));
        Assert.All(row, static color => Assert.InRange(color.R + color.B, 250, 260));
        // A hard edge would have hardly any mixed pixels, and a blur that is too wide would have
        // more than 30.
        Assert.InRange(row.Count(static color => color.R is > 20 and < 235), 3, 30);
    }
}
