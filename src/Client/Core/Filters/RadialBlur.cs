using System.Numerics;
using Zvk.Engine.Graphics;

namespace Zvk.Client.Core.Filters;

/// <summary>Blurs the picture in circles around a point, or away from it.</summary>
public abstract class RadialBlur : EffectBase
{
    public float m_blurStrength = 0.5f;
    public float m_blurDistance = 0.5f;

    /// <summary>From (0, 0) in the lower left corner to (1, 1).</summary>
    public Vector2 m_center = new(0.5f);

    private protected abstract bool Spins { get; }

    protected override void OnRenderImageImpl(RenderTexture source, RenderTexture? destination)
    {
        var small = DownSampleTemporary(source, copy: true);
        material.SetKeyword("SPINS", Spins);
        material.SetFloat("_BlurStrength", m_blurStrength);
        material.SetFloat("_BlurDistance", m_blurDistance);
        material.SetVector("_Center", new(m_center, 0, 0));
        RenderTexture.Copy(small, destination, material);
        RenderTexture.Release(small);
    }
}
