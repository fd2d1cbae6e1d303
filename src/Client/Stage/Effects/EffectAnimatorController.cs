/*
 * Gives animation clips several method names to call, which all end in PlayEffect; that starts the
 * generators of the first list in their order, within the same call.
 */
using Zvk.Client.Ui.Effects;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>Lets animation clips play effects. All methods play the first list, whatever their number.</summary>
public sealed class EffectAnimatorController : Component
{
    public List<EffectGenerator> generators = [];
    public List<EffectGenerator> generators1 = [];
    public List<EffectGenerator> generators2 = [];
    public List<EffectGenerator> generators3 = [];
    public List<EffectGenerator> generators4 = [];

    public void PlayEffect()
    {
        foreach (var generator in generators)
            generator.Play(null);
    }

    public void PlayEffect1() => PlayEffect();
    public void PlayEffect2() => PlayEffect();
    public void PlayEffect3() => PlayEffect();
    public void PlayEffect4() => PlayEffect();
    /// <summary>
    /// The argument has no influence on what plays: the generators field is used here too.
    /// </summary>
    public void PlayList(List<EffectGenerator> list) => PlayEffect();
}
