using Zvk.Engine.Graphics;

namespace Zvk.Client.Core.Filters;

/// <summary>Blurs the whole picture.</summary>
public sealed class GaussianBlur : EffectBase
{
    /// <summary>Above 1 the blur reaches farther, but shows a grid. More iterations don't.</summary>
    public float m_blurDistance = 1;

    public int m_blurIteration = 1;

    protected override void OnRenderImageImpl(RenderTexture source, RenderTexture? destination)
    {
        var soft = DownSampleTemporary(source, copy: true);
        Blur(soft, m_blurDistance, m_blurIteration);
        RenderTexture.Copy(soft, destination);
        RenderTexture.Release(soft);
    }
}
