using Zvk.Client.Content;
using Zvk.Client.Core.Scene;
using Zvk.Client.Core.Start;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Desktop;

/// <summary>
/// The still picture that stands while the game gets ready: the dark town at its start, the lit one when it starts over. The patch
/// scene begins with the same, so that one passes into the other.
/// </summary>
public sealed class Title : Component
{
    public static readonly Color Dusk = new(0.07f, 0.2f, 0.23f);

    private const float FadeTime = 0.25f;

    /// <summary>The narrowest part of the picture that the game shows, 16 to 9.</summary>
    private const float HalfWidth = 9.6f;
    private const float HalfHeight = 5.4f;

    /// <summary>A layer of its own, so that its camera sees nothing of the game that comes to be behind it.</summary>
    private const int Layer = 30;

    private static Task<Picture>? _picture;

    private Texture _texture = null!;
    private SpriteRenderer _sheet = null!;
    private Camera _camera = null!;
    private float _alpha;

    /// <summary>Nothing of the game can be seen yet.</summary>
    public static bool CoversAll { get; private set; }

    /// <summary>Decodes the picture while the window opens.</summary>
    public static void Load() => _picture = Task.Run(static () =>
    {
        var name = GameGlobal.Instance is null ? "title-dark.jpg" : "title.jpg";
        using var file = typeof(Title).Assembly.GetManifestResourceStream(name)!;
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        return Picture.Decode(bytes)!;
    });

    public static void Show() => new SceneObject(nameof(Title)) { SurvivesSceneLoads = true }.Add<Title>();

    protected override void OnCreated()
    {
        if (_picture is null)
            Load();
        _texture = new Texture(_picture!.Result);
        _picture = null;
        Owner.Layer = Layer;
        _sheet = Owner.Add<SpriteRenderer>();
        _sheet.Sprite = new Sprite(_texture);
        var eye = new SceneObject("Camera", Owner);
        eye.Transform.LocalPosition = new(0, 0, -10);
        _camera = eye.Add<Camera>(camera => (camera.Orthographic, camera.Depth, camera.CullingMask) = (true, 1000, 1 << Layer));
        // The patch scene's window closes at once when the game starts over; any other scene goes slowly.
        _alpha = SceneBaseImpl.CurrentScene.Alive() is null or ScenePatch ? 1 : 0;
        Arrange();
    }

    protected override void OnLateFrame()
    {
        // Most editors have no scene component.
        var isReady = SceneBaseImpl.CurrentScene?.IsReady ?? GameGlobal.g_EditMode;
        var isNeeded = GameGlobal.Instance is not { IsShown: true, IsResetting: false } || !isReady;
        _alpha = Math.Clamp(_alpha + Clock.UnscaledDelta / (isNeeded ? FadeTime : -FadeTime), 0, 1);
        Arrange();
        if (!isNeeded && _alpha == 0)
            Owner.Destroy();
    }

    protected override void OnDestroyed()
    {
        _texture.Destroy();
        CoversAll = false;
    }

    private void Arrange()
    {
        CoversAll = _alpha == 1;
        _sheet.Color = Color.White with { A = _alpha };
        _camera.Clear = _alpha < 1 ? ClearKind.Depth : ClearKind.Color;
        _camera.OrthographicSize = Math.Max(HalfHeight, HalfWidth / _camera.Aspect);
    }
}
