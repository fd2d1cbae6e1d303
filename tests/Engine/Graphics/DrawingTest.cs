using Zvk.Engine.Graphics;

namespace Zvk.Tests.Engine.Graphics;

/// <summary>The base of tests that really draw, into a texture. The last picture is saved as <see cref="TestPicture"/> says.</summary>
public abstract class DrawingTest : EngineTest
{
    private static Window? _window;

    private Picture? _picture;

    protected DrawingTest()
    {
        // All tests share one window. Each may run on another thread, which then has to take the window over.
        if (_window is null)
            _window = new Window("Tests", 320, 180, offscreen: true);
        else
            _window.TakeOver();
    }

    public override void Dispose()
    {
        TestPicture.Save(this, _picture);
        base.Dispose();
        SortingLayers.Declare("Default");
        _window!.Leave();
        GC.SuppressFinalize(this);
    }

    protected static Window Window => _window!;

    /// <summary>An orthographic camera at z −10 that shows 3.2 by 1.8 units, 100 pixels each, the origin in the middle.</summary>
    protected static Camera Camera(int width = 320, int height = 180)
    {
        var camera = new SceneObject("Camera").Add<Camera>();
        camera.Transform.Position = new(0, 0, -10);
        camera.Orthographic = true;
        camera.OrthographicSize = height / 200f;
        camera.TargetTexture = new RenderTexture(width, height);
        return camera;
    }

    protected static SpriteRenderer Square(Color color, float x, float y, float z = 0, int pixels = 40)
    {
        var renderer = new SceneObject("Square").Add<SpriteRenderer>();
        renderer.Sprite = new Sprite(Texture.White, new(0, 0, pixels, pixels), new(0.5f));
        renderer.Color = color;
        renderer.Transform.Position = new(x, y, z);
        return renderer;
    }

    protected Picture Screenshot(Camera camera)
    {
        camera.Render();
        return Keep(camera.TargetTexture!.Read());
    }

    protected Picture Keep(Picture picture) => _picture = picture;

    /// <summary>Checks the colour at a position in units, as <see cref="Camera"/> shows it.</summary>
    protected static void AssertColor(Color expected, Picture picture, float x, float y, int tolerance = 2) =>
        TestPicture.AssertColor(expected, picture, x * 100, y * 100, tolerance);
}
