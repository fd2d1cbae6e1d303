using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Particles;

/// <summary>
/// Base of the components that animate the objects of an effect's template. <see cref="EffectParts"/> controls all of them at once.
/// </summary>
public abstract class EffectBehaviour : Component
{
    /// <summary>Seconds from the start of the effect until this component begins.</summary>
    public float Delay { get; set; }

    public bool IgnoreTimeScale { get; set; }

    /// <summary>How fast its time passes, set while the effect is in use.</summary>
    [Momentary]
    public float Speed { get; set; } = 1;

    /// <summary>Undoes all that it has changed, so that it can run again from the start.</summary>
    public abstract void Rewind();

    protected abstract void Step(float seconds);

    protected override void BaseFrame() => Step((IgnoreTimeScale ? Clock.UnscaledDelta : Clock.Delta) * Speed);

    protected override void BaseDisabled() => Rewind();
}
