using Zvk.Engine.Graphics;

namespace Zvk.Client.Core.Filters;

/// <summary>Turns light into dark, and each colour into its opposite.</summary>
public sealed class Inverse : EffectBase
{
    protected override void OnRenderImageImpl(RenderTexture source, RenderTexture? destination) => RenderTexture.Copy(source, destination, material);
}
