/*
 * Checks what the player really sees, by reading pixels from a test window and from the render
 * textures behind it. Most tests open a scene whose camera paints everything red, choose a
 * resolution with SetRenderTextureResolution, let some frames run, and compare colours and sizes.
 * Plain red makes any bar, cover or light easy to tell from the picture. A changed window size
 * takes several frames to reach the texture, so the number of frames between the steps matters.
 */
using Zvk.Client.Core.Filters;
using Zvk.Client.Core.Objects;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Cartoons;
using Zvk.Client.Ui.Hud;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Client.Scene;

public class PictureTests : SceneTest
{
    private readonly Window _window = TestWindow.Take();

    /// <summary>A filter that changes nothing.</summary>
    public sealed class PlainFilter : EffectBase
    {
        protected override void OnRenderImageImpl(RenderTexture source, RenderTexture? destination) => RenderTexture.Copy(source, destination);
    }

    public override void Dispose()
    {
        // Tests that never resize the window count on 1280 by 720, so that size is restored before
        // the window is given up.
        base.Dispose();
        _window.Resize(1280, 720);
        _window.Leave();
    }

    /// <summary>
    /// Registers and opens a scene with a pure red camera, and gives back that camera. The scene is
    /// found through SceneBalance.Instance, which is set only once the scene has loaded, hence the
    /// frame before it.
    /// </summary>
    private static Camera OpenRedScene()
    {
        Scenes.Add("SceneRed", () =>
        {
            var scene = new SceneObject("SceneRed");
            var camera = new SceneObject("Camera", scene).Add<Camera>();
            camera.Background = new(1, 0, 0);
            scene.Add<SceneBalance>();
        });
        Scenes.Load("SceneRed");
        Frames(1);
        return SceneBalance.Instance!.Owner.GetBelow<Camera>()!;
    }

    /// <summary>The last two numbers are the sizes of the bars beside the picture and above it.</summary>
    [Theory]
    [InlineData(1280, 720, 0, 0)]
    [InlineData(1024, 768, 0, 96)]
    [InlineData(2400, 1000, 89, 0)]
    public void The_picture_is_shown_whole_in_any_window(int width, int height, int side, int above)
    {
        // The picture keeps a shape between 16:9 and 20:9 and bars fill the rest. At 1024 by 768
        // it is 1024 * 9 / 16 = 576 high, which leaves (768 - 576) / 2 = 96 above. At 2400 by 1000
        // it is 1000 * 20 / 9 = 2222 wide, which leaves 89 at each side.
        _window.Resize(width, height);
        OpenRedScene();
        Game.SetRenderTextureResolution(720);
        Frames(1);

        var shown = _window.Capture();
        Assert.Equal((width, height), (shown.Width, shown.Height));
        AssertRed(shown, side, above);
        // The texture keeps the chosen height whatever the window's; only its display is scaled.
        Assert.Equal(720, Game.RenderTexture!.Height);
    }

    [Fact]
    public void The_resolution_grows_with_the_window_up_to_the_players_choice()
    {
        OpenRedScene();
        // The player allows 1080, but the window is only 720 high, so the texture gets no more
        // than that.
        Game.SetRenderTextureResolution(1080);
        var small = Game.RenderTexture!;
        Assert.Equal((1280, 720), (small.Width, small.Height));
        // Asking for the same resolution again must keep the texture, since cameras and materials
        // refer to it.
        Game.SetRenderTextureResolution(1080);
        Assert.Same(small, Game.RenderTexture);

        _window.Resize(2560, 1440);
        Frames(1);
        // Right after the resize the old texture is still in use, stretched over the whole window.
        // It is replaced some frames later, with the player's 1080 as the limit and not the
        // window's 1440, and the old one is destroyed.
        Assert.Same(small, Game.RenderTexture);
        AssertRed(_window.Capture(), 0, 0);
        Frames(10);
        Assert.Equal((1920, 1080), (Game.RenderTexture!.Width, Game.RenderTexture.Height));
        Assert.True(small.IsDestroyed);
        AssertRed(_window.Capture(), 0, 0);
    }

    [Fact]
    public void Flying_comments_begin_outside_of_the_picture_also_after_it_became_wider()
    {
        OpenRedScene();
        Game.SetRenderTextureResolution(720);
        var comments = new SceneObject("Comments", UIBaseProcess.Instance!.Owner).Add<UIDanmuku>();
        Frames(1);
        _window.Resize(1600, 720);
        // Eleven frames leave time for the delayed change of resolution. The expected 2400 is 1080
        // * 1600 / 720, the new width at a height of 1080 units; the old window would have given
        // 1920.
        Frames(11);
        Assert.Equal(2400, comments.ScreenWidth);
    }

    [Fact]
    public void Players_can_save_and_share_screenshots()
    {
        OpenRedScene();
        Game.SetRenderTextureResolution(720);
        Frames(1);
        var path = Path.Combine(Folders.Persistent, "quay.jpg");
        var file = GameUtility.ScreenCapture(path);
        var seen = Picture.Decode(file)!;
        Assert.Equal((1280, 720), (seen.Width, seen.Height));
        // The file is a JPEG and so loses some detail, which is why the red is checked with a
        // margin.
        Assert.True(seen[640, 360] is { R: > 250, G: < 5 });
        Assert.Equal(file, File.ReadAllBytes(path));

        // Each sheet has its own colour, so the pixels below tell which step was captured: green
        // for the first, blue for the second.
        ShowForSharing(1, new(0, 1, 0));
        ShowForSharing(2, new(0, 0, 1));
        var big = Picture.Decode(GameUtility.ScreenCaptureBig(1500, null))!;
        Assert.Equal((1500, 1080), (big.Width, big.Height));
        Assert.True(big[750, 540] is { G: > 250, B: < 5 });

        var strips = GameUtility.ScreenCaptureByStep(2, 1, false, null);
        // The strips of the first step are passed back in, so that the second is added to them.
        // Joined, they lie side by side, each 1133 wide: x = 500 falls into the first and 1133 +
        // 500 into the second.
        strips = GameUtility.ScreenCaptureByStep(2, 2, false, strips)!;
        var whole = Picture.Decode(GameUtility.GetCombinePicture(strips, null))!;
        Assert.Equal((2 * 1133, 720), (whole.Width, whole.Height));
        Assert.Equal([new(0, 255, 0), new(0, 0, 255)], [whole[500, 360], whole[1133 + 500, 360]]);
    }

    /// <summary>
    /// Puts a plain coloured sheet below the normal view, at -5000 for step 1 and -10000 for step
    /// 2. It takes the layer of CameraUI, so that the cameras which draw that layer see it. The
    /// white sprite takes on exactly the given colour.
    /// </summary>
    private static void ShowForSharing(int step, Color color)
    {
        var under = World.Find("CameraUI")!;
        var sheet = new SceneObject("sheet", under) { Layer = under.Layer };
        sheet.Transform.LocalPosition = new(0, -5000 * step, 2015);
        sheet.Transform.LocalScale = new(100_000);
        sheet.Add<SpriteRenderer>(sprite => (sprite.Sprite, sprite.Color) = (Texture.White.Sprite, color));
    }

    [Fact]
    public void Render_textures_that_no_camera_uses_are_released()
    {
        var camera = OpenRedScene();
        Game.SetRenderTextureResolution(720);
        var other = new SceneObject("other").Add<Camera>();
        var picture = Game.AssignCameraRenderTexture(other, "Cartoon_1")!;
        // The camera has to be gone before the release, as a texture counts as used while a camera
        // has it. The scene's own texture survives for that reason.
        other.Owner.DestroyNow();
        Game.ReleaseUnusedRenderTexture();
        Assert.Null(Game.GetRenderTextureContext("Cartoon_1"));
        Assert.True(picture.IsDestroyed);
        Assert.Same(camera.TargetTexture, Game.RenderTexture);
    }

    [Fact]
    public void A_plane_shows_the_picture_of_its_camera_also_after_a_new_resolution()
    {
        OpenRedScene();
        Game.SetRenderTextureResolution(720);
        var camera = new SceneObject("camera").Add<Camera>();
        var plane = new SceneObject("plane", camera.Owner).Add<MeshRenderer>();
        // EmoteCamera connects the camera's texture with the plane below it as soon as it is
        // added; no frame runs before the check.
        var shown = camera.Owner.Add<EmoteCamera>();
        Assert.NotNull(plane.Material.MainTexture);
        Assert.Same(camera.TargetTexture, plane.Material.MainTexture);

        // A new resolution replaces the texture, so the plane must be given the new one or it
        // would go on showing the old.
        Game.SetRenderTextureResolution(360);
        Frames(1);
        Assert.Equal(360, plane.Material.MainTexture!.Height);
        Assert.Same(camera.TargetTexture, plane.Material.MainTexture);

        // Its end must clear both references, on the camera and on the material.
        shown.DestroyNow();
        Assert.Null(plane.Material.MainTexture);
        Assert.Null(camera.TargetTexture);
    }

    [Fact]
    public void A_filtered_copy_of_the_picture_can_be_made_at_once()
    {
        OpenRedScene();
        Game.SetRenderTextureResolution(720);
        // The filter is added switched off, so ordinary rendering makes no texture for it. Only
        // the forced update below does, at half the size: 640 by 360 from 1280 by 720.
        World.FindComponents<Camera>().Find(camera => camera.Depth == 100)!.Owner.Add<PlainFilter>(filter => filter.Enabled = false);
        Game.ForceRender();
        Assert.Null(Game.GetGlobalTexture(typeof(PlainFilter)));
        var copy = Game.UpdateGlobalTexture(typeof(PlainFilter), force: true)!;
        Assert.Equal((640, 360), (copy.Width, copy.Height));
        Assert.Equal(255, copy.Read()[320, 180].R);
        Assert.Same(copy, Game.GetGlobalTexture(typeof(PlainFilter)));
        // A type that is no filter yields null and not an error.
        Assert.Null(Game.UpdateGlobalTexture(typeof(Camera)));
    }

    [Fact]
    public void A_light_appears_under_the_finger()
    {
        OpenRedScene();
        Game.SetRenderTextureResolution(720);
        InputFeed.Touch(1, TouchPhase.Began, new(320, 540));
        Frames(4);

        var shown = _window.Capture();
        // The red scene has no green, so each pixel with a clear share of green belongs to the
        // light. An index i becomes column i % width and row i / width; the averages then give the
        // middle of the light, which must lie within 5 pixels of the touch.
        var lit = Enumerable.Range(0, shown.Width * shown.Height).Select(i => (X: i % shown.Width, Y: i / shown.Width))
            .Where(pixel => shown[pixel.X, pixel.Y].G > 64).ToArray();
        Assert.InRange(lit.Average(pixel => pixel.X), 315, 325);
        Assert.InRange(lit.Average(pixel => pixel.Y), 535, 545);
        Assert.InRange(lit.Length, 200, 5000);

        // The picture that is held while scenes change doesn't have the light.
        Configure(new() { SceneName = nameof(SceneBalance) });
        Game.ChangeLevel("SceneRed");
        Frames(1);
        Assert.True(UIBaseProcess.Instance!.HoldsPicture);
        Assert.All(((RenderTexture)UIBaseProcess.Instance.m_heldPicture!.mainTexture!).Read().Pixels, static pixel => Assert.Equal((255, 0), (pixel.R, pixel.G)));
    }

    [Fact]
    public void A_scene_that_is_left_while_it_fades_in_is_held_without_its_cover()
    {
        OpenRedScene();
        Game.SetRenderTextureResolution(720);
        Frames(60);
        var root = UIBaseProcess.Instance!;
        root.SetBlack(true, null);
        Frames(20);
        root.FadeOut(null);
        // After three frames the fade is still under way, so the black cover lies partly over the
        // scene. Were it held too, the red below would be darker than 255.
        Frames(3);
        root.HoldPicture();
        Frames(20);
        Assert.True(root.HoldsPicture);
        AssertRed(_window.Capture(), 0, 0);
    }

    /// <summary>
    /// Checks two opposite corners and the middle, each corner two pixels inside the picture, away
    /// from a blended edge. If there are bars, the pixel halfway into them is checked too: with 89
    /// at the side that is (44, 0), with 96 above it is (0, 48).
    /// </summary>
    private static void AssertRed(Picture shown, int side, int above)
    {
        foreach (var (x, y) in (ReadOnlySpan<(int, int)>)[(side + 2, above + 2), (shown.Width - side - 3, shown.Height - above - 3), (shown.Width / 2, shown.Height / 2)])
            Assert.Equal((255, 0, 0), (shown[x, y].R, shown[x, y].G, shown[x, y].B));
        if (side > 0 || above > 0)
            Assert.Equal((11, 34, 40), (shown[side / 2, above / 2].R, shown[side / 2, above / 2].G, shown[side / 2, above / 2].B)); // night teal
    }
}
