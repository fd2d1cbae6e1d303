using Zvk.Engine.Graphics;
using Zvk.Widgets.Sprites;

namespace Zvk.Widgets.Screens;

/// <summary>Shows the picture of another camera in the texture widget on its object, in the resolution of the screen.</summary>
public sealed class Viewport : Component
{
    public Camera? camera;

    private RenderTexture? _texture;

    protected override void OnLateFrame()
    {
        if (!camera.IsAlive() || Get<TextureWidget>() is not { } widget)
            return;
        var width = (int)MathF.Round(widget.width * WidgetRoot.PixelsPerUnit);
        var height = (int)MathF.Round(widget.height * WidgetRoot.PixelsPerUnit);
        if (_texture is { IsDestroyed: false } && _texture.Width == width && _texture.Height == height)
            return;
        _texture?.Destroy();
        _texture = new RenderTexture(width, height);
        camera.TargetTexture = _texture;
        widget.mainTexture = _texture;
    }

    protected override void OnDestroyed() => _texture?.Destroy();
}

/// <summary>Makes the camera on its object orthographic and exactly as high as the interface.</summary>
public sealed class OrthographicCamera : Component
{
    protected override void OnEnabled() => Follow();

    protected override void OnLateFrame() => Follow();

    private void Follow()
    {
        if (Get<Camera>() is not { } camera || Owner.GetAbove<WidgetRoot>() is not { } root)
            return;
        camera.Orthographic = true;
        camera.OrthographicSize = root.manualHeight * root.Transform.Scale.Y / 2;
    }
}

/// <summary>Renders what stands in front of its object to a texture, as for icons. The fields are the settings of the camera.</summary>
public sealed class SnapshotPoint : Component
{
    public bool isOrthographic = true;
    public float nearClip = -100;
    public float farClip = 100;
    public float fieldOfView = 35;
    public float orthoSize = 1;

    /// <summary>Takes a picture with a transparent background.</summary>
    public Texture Take(int width, int height)
    {
        var texture = new RenderTexture(width, height);
        var eye = new SceneObject("Eye", Owner);
        var camera = eye.Add<Camera>(camera =>
        {
            (camera.Enabled, camera.TargetTexture, camera.Background) = (false, texture, Color.Clear);
            (camera.Orthographic, camera.OrthographicSize, camera.FieldOfView) = (isOrthographic, orthoSize, fieldOfView);
            (camera.Near, camera.Far) = (nearClip, farClip);
        });
        camera.Render();
        eye.DestroyNow();
        return texture;
    }
}
