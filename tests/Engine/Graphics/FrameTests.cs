/*
 * Checks how cameras share the window and how they relate world, screen and layers. Some tests
 * take away the target texture that Camera() gives, run whole frames and capture the window; the
 * others compare values from a camera or LayerMask, once also against a rendered picture. Window
 * size and layer names outlive a test, so the tests that change them set them back.
 */
using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Engine.Graphics;

public class FrameTests : DrawingTest
{
    [Fact]
    public void The_window_shows_all_cameras_in_the_order_of_their_depth()
    {
        var front = Camera();
        var back = Camera();
        front.TargetTexture = back.TargetTexture = null;
        (front.Depth, front.Clear, front.CullingMask) = (1, ClearKind.Depth, 2);
        (back.Background, back.CullingMask) = (new(0, 0, 1), 1);
        // Red covers x from -0.2 to 0.2 and green from 0 to 0.4, so they overlap at 0.1. Green
        // must win there through the depth of its camera, although red has the higher sorting
        // order.
        Square(new(1, 0, 0), 0, 0).SortingOrder = 5;
        Square(new(0, 1, 0), 0.2f, 0).Owner.Layer = 1;

        Frames(2);
        var picture = Keep(Window.Capture());

        AssertColor(new(1, 0, 0), picture, -0.1f, 0);
        AssertColor(new(0, 1, 0), picture, 0.1f, 0);
        AssertColor(new(0, 0, 1), picture, 0.8f, 0.5f);
    }

    [Fact]
    public void A_resized_window_is_drawn_to_its_edges()
    {
        var camera = Camera();
        camera.TargetTexture = null;
        camera.Background = new(1, 1, 0);
        var calls = 0;
        void Count() => calls++;
        Screen.Resized += Count;

        Window.Resize(400, 300);
        Frames(1);
        var picture = Keep(Window.Capture());
        Screen.Resized -= Count;
        // Comes before the asserts, so that a failing one does not leave the shared window at 400
        // by 300. Count is already removed and does not see this change.
        Window.Resize(320, 180);

        Assert.Equal((400, 300, 1), (picture.Width, picture.Height, calls));
        Assert.Equal(new Color32(255, 255, 0), picture[399, 299]);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_point_of_the_world_is_found_on_the_screen_and_back_again(bool orthographic)
    {
        var camera = Camera();
        camera.Orthographic = orthographic;
        camera.OrthographicSize = 5;
        // At a height of 25000 neighbouring floats lie about 0.002 apart, so the limits of 0.01
        // below leave room for only a few rounding steps.
        camera.Transform.Position = new(3, 25000, -8);
        camera.Transform.LocalEuler = new(7.5f, 20, 0);
        var point = new Vector3(3.5f, 25000, 2);

        var seen = camera.WorldToScreen(point);
        var ray = camera.ScreenToRay(new(seen.X, seen.Y));
        // In the orthographic case 10 units fill 180 pixels, so this square is only about 1.4
        // pixels wide and proves the position almost to the pixel.
        var square = Square(new(1, 0, 0), 0, 0, pixels: 8);
        square.Transform.Position = point;
        var picture = Screenshot(camera);

        Assert.Equal(new Color32(255, 0, 0), picture[(int)seen.X, (int)seen.Y]);
        Assert.True(Vector3.Distance(point, camera.ScreenToWorld(seen)) < 0.01f);
        Assert.True(Vector3.Cross(point - ray.Origin, ray.Direction).Length() < 0.01f);
    }

    [Theory]
    [InlineData("SceneMain, SceneFront", 0b0110)]
    [InlineData("all but SceneMain, SceneFront", ~0b0110)]
    [InlineData("none", 0)]
    [InlineData("8", 8)]
    [InlineData("SceneMain, Attic", null)]
    public void The_layers_that_a_camera_sees_can_be_written_by_their_names(string text, int? expected)
    {
        Layers.SetName(1, "SceneMain");
        Layers.SetName(2, "SceneFront");

        var known = LayerMask.TryParse(text, out var mask);

        Assert.Equal(expected, known ? mask.Bits : null);
        Layers.SetName(1, "");
        Layers.SetName(2, "");
    }

    [Fact]
    public void A_camera_with_a_field_of_view_of_0_still_knows_where_things_are()
    {
        var camera = Camera();
        (camera.Orthographic, camera.FieldOfView) = (false, 0);

        // The point lies 2 + 10 = 12 in front of the camera. With no angle to divide by, x and y
        // must come out as the middle, not as infinity.
        Assert.Equal(new(0.5f, 0.5f, 12), camera.WorldToViewport(new(3, 1, 2)));
    }
}
