using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>Shows a figure in a window.</summary>
public sealed class ActorUIPreview : Component
{
    /// <summary>The figure takes over the depth of its panel anew.</summary>
    public void ResetRenderOrder() { }
}
