using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Effects;

/// <summary>One step of an effect sequence.</summary>
[OwnedData]
public sealed class EffectBundle
{
    /// <summary>Seconds.</summary>
    public float m_duration;
}

/// <summary>An effect of several steps, one after the other.</summary>
public sealed class EffectSequence : Component
{
    public EffectBundle[] m_EffectBundleArray = [];

    /// <summary>Seconds that all steps take.</summary>
    public float duration => m_EffectBundleArray.Sum(static step => step.m_duration);
}
