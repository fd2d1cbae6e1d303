using System.Numerics;
using Zvk.Client.Core;
using Zvk.Client.Core.Scene;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Desktop;

/// <summary>
/// The still picture that stands while the game gets ready. It fills the window, cut at the edges, but never cuts the name.
/// </summary>
public sealed class Title : Component
{
    public static readonly Color Dusk = new(0.07f, 0.2f, 0.23f);

    private const float HalfName = 6.1f;

    /// <summary>A layer of its own, so that its camera sees nothing of the game that comes to be behind it.</summary>
    private const int Layer = 30;

    private static Task<Picture>? _picture;

    private Camera _camera = null!;
    private Vector2 _half;

    /// <summary>Decodes the picture while the window opens.</summary>
    public static void Load() => _picture = Task.Run(static () =>
    {
        using var file = typeof(Title).Assembly.GetManifestResourceStream("title.jpg")!;
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return Picture.Decode(bytes)!;
    });

    protected override void OnCreated()
    {
        var texture = new Texture(_picture!.Result);
        _half = new Vector2(texture.Width, texture.Height) / Sprite.PixelsPerUnit / 2;
        Owner.Layer = Layer;
        Owner.Add<SpriteRenderer>().Sprite = new Sprite(texture);
        var eye = new SceneObject("Camera", Owner);
        eye.Transform.LocalPosition = new(0, 0, -10);
        _camera = eye.Add<Camera>(camera => (camera.Orthographic, camera.Depth, camera.Background, camera.CullingMask) = (true, 1000, Dusk, 1 << Layer));
        Fit();
    }

    protected override void OnLateFrame()
    {
        Fit();
        if (GameGlobal.Instance is { IsShown: true } && SceneBaseImpl.CurrentScene is { IsReady: true })
            Owner.Destroy();
    }

    private void Fit() =>
        _camera.OrthographicSize = Math.Max(Math.Min(_half.Y, _half.X / _camera.Aspect), HalfName / _camera.Aspect);
}
