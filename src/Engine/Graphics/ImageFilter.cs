using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Changes the whole picture of the camera on its object. Several filters run one after the other, in component order. Such a camera can
/// draw over the colours of an earlier one, but always clears depth, so nothing drawn before hides its picture.
/// </summary>
public abstract class ImageFilter : Component
{
    /// <summary>Draws the source into the destination; null is the window.</summary>
    protected abstract void OnRenderImage(RenderTexture source, RenderTexture? destination);

    /// <summary>Runs the filters and returns the source to the pool. If a filter throws, the picture stays as it was before it.</summary>
    internal static void Run(List<ImageFilter> filters, RenderTexture source, RenderTexture? target)
    {
        for (var i = 0; i < filters.Count; i++)
        {
            var last = i == filters.Count - 1;
            var destination = last ? target : RenderTexture.Acquire(source.Width, source.Height, 0, source.Format);
            try
            {
                filters[i].OnRenderImage(source, destination);
            }
            catch (Exception error)
            {
                Log.Exception(error, filters[i]);
                RenderTexture.Copy(source, destination);
            }
            finally
            {
                RenderTexture.Release(source);
            }
            source = destination!;
        }
    }
}
