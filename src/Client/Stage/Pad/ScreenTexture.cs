using System.Numerics;
using Zvk.Client.Ui;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Stage.Pad;

/// <summary>
/// A picture on the screen itself, whatever the windows do. Its object's local position says where: (0, 0) is the lower left corner, (1, 1)
/// the upper right one.
/// </summary>
public sealed class ScreenTexture : Component
{
    private TextureWidget _widget = null!;

    /// <summary>Without one there is nothing to see, and nothing to touch.</summary>
    public Texture? Picture { get; set; }

    /// <summary>What it covers, in pixels from its place.</summary>
    public Rect Area { get; set; }

    public float Alpha { get; set; } = 1;

    /// <summary>In pixels.</summary>
    public Vector2 Place => new(Transform.LocalPosition.X * Screen.Width, Transform.LocalPosition.Y * Screen.Height);

    public bool HitTest(Vector2 point) => IsActive && Picture is not null && Area.Contains(point - Place);

    protected override void OnCreated() => _widget = new SceneObject("Picture", Owner) { Layer = Owner.Layer }.Add<TextureWidget>();

    // Late, so that it is where its control has put it in this frame.
    protected override void OnLateFrame()
    {
        if (UIBaseProcess.Instance?.GetCamera() is not { } camera)
            return;
        var (from, to) = (Place + new Vector2(Area.X, Area.Y), Place + new Vector2(Area.Right, Area.Top));
        var depth = Vector3.Distance(camera.Transform.Position, Vector3.Zero);
        var (low, high) = (camera.ScreenToWorld(new(from, depth)), camera.ScreenToWorld(new(to, depth)));
        _widget.mainTexture = Picture;
        _widget.alpha = Alpha;
        (_widget.width, _widget.height) = ((int)MathF.Round(high.X - low.X), (int)MathF.Round(high.Y - low.Y));
        var middle = (low + high) / 2;
        if (Vector3.DistanceSquared(_widget.Transform.Position, middle) > 0)
            _widget.Transform.Position = middle;
    }
}
