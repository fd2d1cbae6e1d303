using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Graphics;

/// <summary>Changes the whole picture of the camera on its object. Several work one after the other, in component order.</summary>
public abstract class ImageFilter : Component
{
    /// <summary>Draws the source into the destination; null is the window.</summary>
    protected abstract void OnRenderImage(RenderTexture source, RenderTexture? destination);

    internal static void Run(List<ImageFilter> filters, RenderTexture? target, bool hdr)
    {
        var format = hdr ? RenderTextureFormat.Halves : RenderTextureFormat.Bytes;
        var (width, height) = target is null ? (Screen.Width, Screen.Height) : (target.Width, target.Height);
        var source = RenderTexture.Acquire(width, height, 0, format);
        Gpu.CopyFrame(target, source);
        for (var i = 0; i < filters.Count; i++)
        {
            var last = i == filters.Count - 1;
            var destination = last ? target : RenderTexture.Acquire(width, height, 0, format);
            filters[i].OnRenderImage(source, destination);
            RenderTexture.Release(source);
            source = destination!;
        }
    }
}
