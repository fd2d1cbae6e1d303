using Zvk.Client.Content;
using Zvk.Client.Core.Start;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Objects;

// Pictures of the game, to keep and to share. What only a shared picture shows lies far below the interface.
public static partial class GameUtility
{
    /// <summary>Below the interface, in its units: the first strip or the one picture stands here, each further strip as far again.</summary>
    private const float ShareDistance = 5000;

    private const int ShareHeight = 1080;

    /// <summary>1700 to 1080: what is shared leaves out the sides of wide screens.</summary>
    private const float WidestStrip = 1.574074f;

    /// <summary>The game as the player sees it, as JPG. Also written to the path, if there is one.</summary>
    public static byte[] ScreenCapture(string? savePath)
    {
        if (GameGlobal.Instance?.RenderTexture is not { } screen)
            return [];
        var picture = new Texture(screen.Width, screen.Height, nameof(ScreenCapture));
        Read(screen, 0, screen.Width, picture, 0);
        return Save(picture.Picture!.EncodeJpg(), savePath);
    }

    /// <summary>What windows have laid out for sharing, as JPG of that width. Also written to the path, if there is one.</summary>
    public static byte[] ScreenCaptureBig(int width, string? savePath)
    {
        var screen = new RenderTexture(width, ShareHeight);
        RenderShared(screen, 1);
        var picture = new Texture(width, ShareHeight, nameof(ScreenCaptureBig));
        Read(screen, 0, width, picture, 0);
        screen.Destroy();
        return Save(picture.Picture!.EncodeJpg(), savePath);
    }

    /// <summary>
    /// Adds one strip to a long picture, from the left. The first of them makes the picture; hand it in again for the others.
    /// </summary>
    public static Texture? ScreenCaptureByStep(int stepCount, int currentStep, bool cutLeft, Texture? tex)
    {
        if (GameGlobal.Instance?.RenderTexture is not { } screen)
            return tex;
        var width = (int)Math.Min(screen.Width, screen.Height * WidestStrip);
        RenderShared(screen, currentStep);
        if (currentStep == 1)
            tex = new Texture(stepCount * width, screen.Height, nameof(ScreenCaptureByStep));
        if (tex.IsAlive())
            Read(screen, cutLeft ? screen.Width - width : 0, width, tex, (currentStep - 1) * width);
        return tex;
    }

    /// <summary>The texture as PNG. Also written to the path, if there is one.</summary>
    public static byte[] GetCombinePicture(Texture tex, string? savePath) => Save(tex.Picture?.EncodePng() ?? [], savePath);

    private static void RenderShared(RenderTexture target, int step)
    {
        var interfaceCamera = World.Find("CameraUI");
        var place = new SceneObject("CameraShare");
        InitLocalPosition(place.Transform, interfaceCamera?.Transform);
        place.Transform.LocalPosition = new(0, -ShareDistance * step, 0);
        var camera = place.Add<Camera>(camera =>
        {
            camera.CullingMask = interfaceCamera?.Get<Camera>()?.CullingMask ?? 0;
            camera.Clear = ClearKind.Depth;
            camera.Orthographic = true;
            camera.OrthographicSize = 1;
            camera.Depth = 1;
            camera.TargetTexture = target;
        });
        camera.Render();
        place.DestroyNow();
    }

    /// <summary>Copies a strip of full height. Shared pictures have no see-through places.</summary>
    private static void Read(RenderTexture source, int from, int width, Texture picture, int to)
    {
        var active = RenderTexture.Active;
        RenderTexture.Active = source;
        picture.ReadPixels(from, 0, width, source.Height, to);
        RenderTexture.Active = active;
        foreach (ref var pixel in picture.Picture!.Pixels.AsSpan())
            pixel = pixel with { A = 255 };
    }

    private static byte[] Save(byte[] file, string? savePath)
    {
        if (!string.IsNullOrEmpty(savePath))
            ResourceManager.Instance?.WriteBytes(savePath, file, 0);
        return file;
    }
}
