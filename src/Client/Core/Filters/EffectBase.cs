using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;

namespace Zvk.Client.Core.Filters;

/// <summary>
/// A filter over the whole picture of a camera. It can also be applied to another picture. What it does is up to its shader.
/// </summary>
public abstract class EffectBase : ImageFilter
{
    public enum EffectQuality
    {
        Quality_Low,
        Quality_Medium,
        Quality_High,
    }

    private static readonly string[] _keywords = ["QUALITY_LOW", "QUALITY_MEDIUM", "QUALITY_HIGH"];

    public Shader? m_shader;
    public EffectQuality m_effectQuality;

    /// <summary>The format of the textures in between; the default is that of the source.</summary>
    public RenderTextureFormat m_format;

    /// <summary>How often the size of the textures in between is halved.</summary>
    public int m_downsample = 1;

    private Material? _material;

    /// <summary>Made when it is first used, and again after the filter was disabled.</summary>
    public Material material
    {
        get
        {
            if (_material is null)
            {
                _material = new(m_shader ?? throw new InvalidOperationException($"The filter {GetType().Name} has no shader: set its m_shader"));
                ApplySampleMode();
            }
            return _material;
        }
    }

    [Momentary]
    public EffectQuality sampleMode
    {
        get => m_effectQuality;
        set
        {
            m_effectQuality = value;
            ApplySampleMode();
        }
    }

    /// <summary>Enables the shader keyword for the quality. Keywords from before stay enabled: the best quality counts.</summary>
    public void ApplySampleMode() => _material?.EnableKeyword(_keywords[(int)m_effectQuality]);

    /// <summary>The size of a texture that is halved <paramref name="level"/> times, in whole pixels, rounded up.</summary>
    public static Vector2 DownSampleSize(RenderTexture source, int level)
    {
        return new(Part(source.Width), Part(source.Height));

        int Part(int length) => (length + (1 << level) - 1) >> level;
    }

    public static RenderTexture DownSample(RenderTexture source, int level, bool temporary, RenderTextureFormat format, bool copy)
    {
        var size = DownSampleSize(source, level);
        var (width, height) = ((int)size.X, (int)size.Y);
        if (format == RenderTextureFormat.Default)
            format = source.Format;
        var small = temporary ? RenderTexture.Acquire(width, height, 0, format) : new RenderTexture(width, height, 0, format);
        if (copy)
            RenderTexture.Copy(source, small);
        return small;
    }

    public RenderTexture DownSample(RenderTexture source, bool copy) => DownSample(source, m_downsample, temporary: false, m_format, copy);

    /// <summary>Takes a texture from the pool. The caller has to release it.</summary>
    public RenderTexture DownSampleTemporary(RenderTexture source, bool copy) => DownSample(source, m_downsample, temporary: true, m_format, copy);

    public void DoRenderImage(RenderTexture source, RenderTexture? destination) => OnRenderImageImpl(source, destination);

    protected sealed override void OnRenderImage(RenderTexture source, RenderTexture? destination) => OnRenderImageImpl(source, destination);

    protected abstract void OnRenderImageImpl(RenderTexture source, RenderTexture? destination);

    protected override void BaseDisabled()
    {
        _material?.Destroy();
        _material = null;
    }

    /// <summary>Blurs a picture in place, this many times to the side and upward.</summary>
    private protected void Blur(RenderTexture picture, float distance, int times)
    {
        material.SetFloat("_BlurDistance", distance);
        var other = RenderTexture.Acquire(picture.Width, picture.Height, 0, picture.Format);
        for (var i = 0; i < times; i++)
        {
            RenderTexture.Copy(picture, other, material, pass: 0);
            RenderTexture.Copy(other, picture, material, pass: 1);
        }
        RenderTexture.Release(other);
    }
}
