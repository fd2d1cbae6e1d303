using Zvk.Client.Content;
using Zvk.Client.Scene;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Objects;

// Screenshots, to save and to share. What only shared pictures show is laid out far below the visible interface.
public static partial class GameUtility
{
    /// <summary>
    /// How far below the interface the first strip of a shared picture lies, in units of the interface. Each further strip is as far
    /// below the last.
    /// </summary>
    private const float ShareDistance = 5000;

    private const int ShareHeight = 1080;

    /// <summary>Widest aspect ratio of a shared strip (1700:1080). The sides of wider screens are left out.</summary>
    private const float WidestStrip = 1.574074f;

    /// <summary>The game as the player sees it, as JPG. With a path, it is also written to that file.</summary>
    public static byte[] ScreenCapture(string? savePath)
    {
        if (GameGlobal.Instance?.RenderTexture is not { } screen)
            return [];
        var picture = new Texture(screen.Width, screen.Height, nameof(ScreenCapture));
        Read(screen, 0, screen.Width, picture, 0);
        return Save(picture.Picture!.EncodeJpg(), savePath);
    }

    /// <summary>What windows have laid out for sharing, as JPG of that width. With a path, it is also written to that file.</summary>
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
    /// Adds one strip to a wide picture, from left to right. The first step creates the picture; pass it in again for the others.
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

    /// <summary>The texture as PNG. With a path, it is also written to that file.</summary>
    public static byte[] GetCombinePicture(Texture tex, string? savePath) => Save(tex.Picture?.EncodePng() ?? [], savePath);

    private static void RenderShared(RenderTexture target, int step)
    {
        var interfaceCamera = World.Find("CameraUI");
        var holder = new SceneObject("CameraShare");
        InitLocalPosition(holder.Transform, interfaceCamera?.Transform);
        holder.Transform.LocalPosition = new(0, -ShareDistance * step, 0);
        var camera = holder.Add<Camera>(camera =>
        {
            camera.CullingMask = interfaceCamera?.Get<Camera>()?.CullingMask ?? 0;
            camera.Clear = ClearKind.Depth;
            camera.Orthographic = true;
            camera.OrthographicSize = 1;
            camera.Depth = 1;
            camera.TargetTexture = target;
        });
        camera.Render();
        holder.DestroyNow();
    }

    /// <summary>Copies a strip of full height, and makes it opaque.</summary>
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
