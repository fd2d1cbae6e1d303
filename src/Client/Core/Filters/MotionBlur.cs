/*
 * Keeps the last result in a texture of its own and gives it to the shader as input for the next
 * frame. Each render blends first and stores the new result afterwards, so older frames fade
 * gradually.
 */
using Zvk.Engine.Graphics;

namespace Zvk.Client.Core.Filters;

/// <summary>Blends each frame with the frames before it.</summary>
public sealed class MotionBlur : EffectBase
{
    public float m_blurAmount = 0.5f;

    /// <summary>
    /// Must outlive the frame, so it is created rather than taken from the pool, and Forget
    /// destroys it.
    /// </summary>
    private RenderTexture? _accumulated;

    protected override void OnRenderImageImpl(RenderTexture source, RenderTexture? destination)
    {
        var size = DownSampleSize(source, m_downsample);
        if (_accumulated is not { } before || before.Width != size.X || before.Height != size.Y)
        {
            Forget();
            // Starts with the current picture, so the first blend has no foreign content.
            _accumulated = before = DownSample(source, copy: true);
        }
        material.SetTexture("_AccumulatedTex", before);
        material.SetFloat("_BlurAmount", Math.Clamp(m_blurAmount, 0, 1));
        RenderTexture.Copy(source, destination, material);
        // The window can't be read, so its picture is drawn again into a texture.
        if (destination is null)
            Accumulate(source, before);
        else
            RenderTexture.Copy(destination, before);
    }

    protected override void OnDisabled() => Forget();

    private void Accumulate(RenderTexture source, RenderTexture before)
    {
        // The material reads the accumulated texture, so the result needs another target before it
        // can replace it.
        var shown = DownSampleTemporary(source, copy: false);
        RenderTexture.Copy(source, shown, material);
        RenderTexture.Copy(shown, before);
        RenderTexture.Release(shown);
    }

    private void Forget()
    {
        _accumulated?.Destroy();
        _accumulated = null;
    }
}
