using Zvk.Client.Scene;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Desktop;

/// <summary>
/// The still picture that is shown while the game gets ready: the dark town at its start, the lit one when it starts over. The patch scene
/// begins with the same picture, so that the change is not seen.
/// </summary>
public sealed class Title : Component
{
    public static readonly Color Dusk = new(0.07f, 0.2f, 0.23f);

    /// <summary>The colour of the bars beside the picture, the same as in the template CameraRender.</summary>
    private static readonly Color _night = new(0.043f, 0.133f, 0.157f);

    private const float FadeTime = 0.25f;

    /// <summary>Width by height of the part of the picture that every window shows.</summary>
    private const float ShownAspect = 16f / 9;

    /// <summary>The title has a layer of its own, so that its camera doesn't draw the game that is being made behind it.</summary>
    private const int Layer = 30;

    private static Task<Picture>? _picture;

    private Texture _texture = null!;
    private SpriteRenderer _renderer = null!;
    private Camera _camera = null!;
    private float _alpha;

    /// <summary>Whether the title hides all of the game.</summary>
    public static bool CoversAll { get; private set; }

    /// <summary>Decodes the picture on another thread while the window opens.</summary>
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
        _renderer = Owner.Add<SpriteRenderer>();
        _renderer.Sprite = new Sprite(_texture);
        var eye = new SceneObject("Camera", Owner);
        eye.Transform.LocalPosition = new(0, 0, -10);
        _camera = eye.Add<Camera>(camera => (camera.Orthographic, camera.Depth, camera.CullingMask, camera.Background) = (true, 1000, 1 << Layer, _night));
        // When the game starts over from the patch scene, whose window closes at once, the title shows at once. Over any other scene it
        // fades in.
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
        _renderer.Color = Color.White with { A = _alpha };
        _camera.Clear = _alpha < 1 ? ClearKind.Depth : ClearKind.Color;
        _camera.OrthographicSize = _texture.Height / Sprite.PixelsPerUnit / 2 * Math.Max(1, ShownAspect / _camera.Aspect);
    }
}
