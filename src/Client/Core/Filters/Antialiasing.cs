using Zvk.Engine.Graphics;

namespace Zvk.Client.Core.Filters;

/// <summary>Smooths the steps of slanting edges.</summary>
public sealed class Antialiasing : EffectBase
{
    /// <summary>
    /// Weaker edges stay as they are. The first limit counts in dark places; the second, a share of the brightness, in bright ones.
    /// </summary>
    public float edgeThresholdMin = 0.05f;
    public float edgeThreshold = 0.2f;

    /// <summary>The higher, the less of an edge is smoothed.</summary>
    public float edgeSharpness = 4;

    protected override void OnRenderImageImpl(RenderTexture source, RenderTexture? destination)
    {
        material.SetFloat("_EdgeThresholdMin", edgeThresholdMin);
        material.SetFloat("_EdgeThreshold", edgeThreshold);
        material.SetFloat("_EdgeSharpness", edgeSharpness);
        RenderTexture.Copy(source, destination, material);
    }
}
