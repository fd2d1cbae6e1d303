using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Filters;

/// <summary>A filter over a camera's whole picture, which can also be asked for a picture of its own. What it does lies in its shader.</summary>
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

    /// <summary>Kind of the pictures in between; the default is that of the source.</summary>
    public RenderTextureFormat m_format;

    /// <summary>How often the pictures in between are halved.</summary>
    public int m_downsample = 1;

    private Material? _material;

    /// <summary>Made at first use, and anew after the filter was switched off.</summary>
    public Material material
    {
        get
        {
            if (_material is null)
            {
                _material = new(m_shader ?? throw new InvalidOperationException($"The filter {GetType().Name} has no shader"));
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

    /// <summary>What was switched on before stays on: the best quality counts.</summary>
    public void ApplySampleMode() => _material?.EnableKeyword(_keywords[(int)m_effectQuality]);

    /// <summary>In whole pixels, rounded up.</summary>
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

    /// <summary>From the pool: whoever asks gives it back.</summary>
    public RenderTexture DownSampleTemporary(RenderTexture source, bool copy) => DownSample(source, m_downsample, temporary: true, m_format, copy);

    public void DoRenderImage(RenderTexture source, RenderTexture? destination) => OnRenderImageImpl(source, destination);

    protected sealed override void OnRenderImage(RenderTexture source, RenderTexture? destination) => OnRenderImageImpl(source, destination);

    protected abstract void OnRenderImageImpl(RenderTexture source, RenderTexture? destination);

    protected override void BaseDisabled()
    {
        _material?.Destroy();
        _material = null;
    }

    /// <summary>Softens a picture in place, so many times across and upward.</summary>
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
