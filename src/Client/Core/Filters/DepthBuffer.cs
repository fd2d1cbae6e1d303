/*
 * Asks the camera for depth data once, on creation, then draws the effect into a reduced texture
 * on each render and enlarges that to the destination.
 */
using Zvk.Engine.Graphics;

namespace Zvk.Client.Core.Filters;

/// <summary>Shows the distance of things instead of their colours. Sprites have no depth and aren't seen.</summary>
public sealed class DepthBuffer : EffectBase
{
    public DepthTextureMode m_depthTextureMode = DepthTextureMode.Depth;

    private Camera? _camera;

    protected override void OnCreated()
    {
        _camera = Get<Camera>();
        if (_camera is not null)
            _camera.DepthTextureMode = m_depthTextureMode;
    }

    protected override void OnRenderImageImpl(RenderTexture source, RenderTexture? destination)
    {
        // The third component tells the shader which projection the depth comes from: 1 for
        // orthographic, 0 for perspective.
        if (_camera is not null)
            material.SetVector("_DepthRange", new(_camera.Near, _camera.Far, _camera.Orthographic ? 1 : 0, 0));
        // Left unfilled, since the next copy draws over it.
        var small = DownSampleTemporary(source, copy: false);
        RenderTexture.Copy(source, small, material);
        RenderTexture.Copy(small, destination);
        RenderTexture.Release(small);
    }
}
