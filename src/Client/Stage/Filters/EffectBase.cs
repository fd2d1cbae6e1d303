using Zvk.Engine.Graphics;

namespace Zvk.Client.Stage.Filters;

/// <summary>A filter over a camera's whole picture, which can also be asked for a picture of its own.</summary>
public abstract class EffectBase : ImageFilter
{
    /// <summary>Kind of the pictures in between; the default is that of the source.</summary>
    public RenderTextureFormat m_format;

    /// <summary>How often the pictures in between are halved.</summary>
    public int m_downsample = 1;

    public static RenderTexture DownSample(RenderTexture source, int level, bool temporary, RenderTextureFormat format, bool copy)
    {
        var (width, height) = ((source.Width + (1 << level) - 1) >> level, (source.Height + (1 << level) - 1) >> level);
        if (format == RenderTextureFormat.Default)
            format = source.Format;
        var small = temporary ? RenderTexture.Acquire(width, height, 0, format) : new RenderTexture(width, height, 0, format);
        if (copy)
            RenderTexture.Copy(source, small);
        return small;
    }

    public RenderTexture DownSample(RenderTexture source, bool copy) => DownSample(source, m_downsample, temporary: false, m_format, copy);

    public void DoRenderImage(RenderTexture source, RenderTexture? destination) => OnRenderImageImpl(source, destination);

    protected sealed override void OnRenderImage(RenderTexture source, RenderTexture? destination) => OnRenderImageImpl(source, destination);

    protected abstract void OnRenderImageImpl(RenderTexture source, RenderTexture? destination);
}
