using System.Numerics;
using Zvk.Client.Core.Objects;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Stage.Pad;

/// <summary>
/// A picture at a fixed place on the screen, independent of the windows. The local position of its object is that place: (0, 0) is the
/// lower left corner, (1, 1) the upper right one.
/// </summary>
public sealed class ScreenTexture : Component
{
    private TextureWidget _widget = null!;

    /// <summary>The picture. Without one there is nothing to see or to touch.</summary>
    public Texture? Picture { get; set; }

    /// <summary>The area that it covers, in pixels from its place.</summary>
    public Rect Area { get; set; }

    public float Alpha { get; set; } = 1;

    /// <summary>The place in pixels.</summary>
    public Vector2 Place => new(Transform.LocalPosition.X * Screen.Width, Transform.LocalPosition.Y * Screen.Height);

    public bool HitTest(Vector2 point) => IsActive && Picture is not null && Area.Contains(point - Place);

    protected override void OnCreated() => _widget = new SceneObject("Picture", Owner) { Layer = Owner.Layer }.Add<TextureWidget>();

    // Late, so that it is where its control has put it in this frame.
    protected override void OnLateFrame()
    {
        if (Picture is null || Area.Width <= 0 || UIBaseProcess.Instance?.GetCamera() is not { } camera)
            return;
        // Pixels of the screen have to be converted to units of the interface, which may have bars around it.
        var depth = MathF.Abs(camera.Transform.Position.Z - Transform.Position.Z);
        var position = ToInterface(Place + Area.Centre);
        _widget.mainTexture = Picture;
        _widget.alpha = Alpha;
        (_widget.width, _widget.height) = ((int)Area.Width, (int)Area.Height);
        _widget.Transform.LocalScale = new((ToInterface(Place + Area.Centre + new Vector2(Area.Width, 0)).X - position.X) / Area.Width);
        _widget.Transform.Position = position;

        Vector3 ToInterface(Vector2 point) => camera.ScreenToWorld(GameUtility.DeviceToUIPoint(new(point, depth)));
    }
}
