/*
 * Draws the source straight into the destination through the material, without a texture in
 * between.
 */
using Zvk.Engine.Graphics;

namespace Zvk.Client.Core.Filters;

/// <summary>Takes the colours away.</summary>
public sealed class Grayscale : EffectBase
{
    protected override void OnRenderImageImpl(RenderTexture source, RenderTexture? destination) => RenderTexture.Copy(source, destination, material);
}
