using Zvk.Engine.Graphics;

namespace Zvk.Client.Core.Filters;

/// <summary>Lets bright things glow.</summary>
public sealed class Bloom : EffectBase
{
    private const int CombinePass = 2;
    private const int BrightPass = 3;

    public float m_blurDistance = 1;
    public int m_blurIteration = 1;

    /// <summary>What is darker than this doesn't glow.</summary>
    public float m_brightnessThreshold = 1;

    public float m_bloomIntensive = 1;

    /// <summary>Light below this fades out.</summary>
    public float m_bloomThreshold = 0.5f;

    /// <summary>How much light is added to what is white already.</summary>
    public float m_bloomExposure = 0.1f;

    /// <summary>Lets only bright parts glow instead of the whole picture.</summary>
    public bool m_HDR = true;

    /// <summary>Shows the light alone.</summary>
    public bool m_debug;

    protected override void OnRenderImageImpl(RenderTexture source, RenderTexture? destination)
    {
        material.SetFloat("_BrightnessThreshold", m_brightnessThreshold);
        material.SetFloat("_BloomIntensive", m_bloomIntensive);
        material.SetFloat("_BloomThreshold", m_bloomThreshold);
        material.SetFloat("_BloomExposure", m_bloomExposure);
        material.SetTexture("_OriginalTex", source);
        var light = DownSampleTemporary(source, copy: !m_HDR);
        if (m_HDR)
            RenderTexture.Copy(source, light, material, BrightPass);
        Blur(light, m_blurDistance, m_blurIteration);
        if (m_debug)
            RenderTexture.Copy(light, destination);
        else
            RenderTexture.Copy(light, destination, material, CombinePass);
        RenderTexture.Release(light);
    }

    protected override void OnEnabled() => SetHdr(true);

    protected override void OnDisabled() => SetHdr(false);

    private void SetHdr(bool on)
    {
        if (Get<Camera>() is { } camera)
            camera.Hdr = on;
    }
}
