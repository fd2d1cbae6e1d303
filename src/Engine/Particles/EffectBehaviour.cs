using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Particles;

/// <summary>A script that makers of effects put on the objects of their templates. <see cref="EffectKit"/> commands whole trees of them.</summary>
public abstract class EffectBehaviour : Component
{
    /// <summary>Seconds before it begins.</summary>
    public float Delay { get; set; }

    public bool IgnoreTimeScale { get; set; }

    /// <summary>A factor on its clock while the effect is in use.</summary>
    [Momentary]
    public float Speed { get; set; } = 1;

    /// <summary>Puts all it changed back, ready to run again from the start.</summary>
    public abstract void Rewind();

    protected abstract void Step(float seconds);

    protected override void BaseFrame() => Step((IgnoreTimeScale ? Clock.UnscaledDelta : Clock.Delta) * Speed);

    protected override void BaseDisabled() => Rewind();
}
