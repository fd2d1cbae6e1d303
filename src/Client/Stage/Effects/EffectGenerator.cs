using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>Shows an effect of the interface under its widget.</summary>
public sealed class EffectGenerator : Component
{
    public string m_EffectName = "";

    /// <summary>The effect takes over the depth of its panel anew.</summary>
    public void ResetRenderOrder() { }
}
