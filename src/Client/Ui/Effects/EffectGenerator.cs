using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Effects;

/// <summary>Shows an effect of the interface ("Effect/UI") right above its widget. Effects are made for a screen 2 units high.</summary>
public sealed class EffectGenerator : PanelFollower
{
    public string m_EffectName = "";

    /// <summary>The effect is removed when it has been played.</summary>
    public bool m_once;
    public bool m_attachToParent = true;
    public bool m_autoPlay = true;

    /// <summary>Also play it each time that this component is enabled, except for the first time.</summary>
    public bool m_playOnEnable;
    public bool m_closeOnDisable;

    /// <summary>The effect fades with its widget.</summary>
    public bool m_alphaChange = true;
    public bool m_resetRotation;

    /// <summary>The effect's render queue is written into its materials, though others may use them too.</summary>
    public bool m_shareMaterial;

    /// <summary>Seconds before it plays by itself.</summary>
    public float m_delay;

    private EffectParts? _parts;

    [Momentary]
    public SceneObject? m_effectInstance => _parts?.Effect.Alive();

    /// <summary>Seconds; 0 without an effect.</summary>
    public float Duration => m_effectInstance is { } effect ? GameUtility.GetEffectDuration(effect) : 0;

    protected override bool HasContent => m_effectInstance is not null;

    private protected override float SeenAlpha => Widget.Alive()?.finalAlpha ?? base.SeenAlpha;

    /// <summary>Makes the effect again, from <see cref="m_EffectName"/>.</summary>
    public void Reset()
    {
        if (m_EffectName == "")
            return;
        m_effectInstance?.Destroy();
        _parts = null;
        if (GameLogic.CreateUIEffectOnce(m_EffectName, Transform, once: false, m_attachToParent, m_renderOrder) is not { } effect)
            return;
        effect.Transform.LocalScale *= Transform.LocalScale;
        if (m_resetRotation)
            effect.Transform.LocalRotation = Quaternion.Identity;
        effect.Active = false;
        _parts = new(effect);
        BeginFollowing(m_renderOrder);
        if (!m_once)
            _parts.PrepareReplay();
        if (m_autoPlay && m_delay == 0)
            Play(null);
        else if (m_autoPlay)
            DelayInvokeInSeconds(m_delay, () => Play(null));
    }

    /// <summary>
    /// Plays the effect from its start. The callback is called after its length in scaled game time, but never without an effect.
    /// </summary>
    public void Play(Action? callback)
    {
        if (m_effectInstance is not { } effect)
            return;
        effect.Active = false;
        _parts!.Replay();
        if (m_once)
            GameLogic.DestroyAfter(effect, speed: 1);
        if (callback is not null)
            DelayInvokeInScaledSeconds(Duration, callback);
    }

    protected override void TakeOrder(int order) => _parts!.SetSorting("", order);

    protected override void TakeQueue(int queue) => _parts!.SetRenderQueue(queue, m_shareMaterial);

    protected override void TakeAlpha(float alpha)
    {
        if (m_alphaChange)
            _parts!.SetAlpha(alpha);
    }

    protected override void OnStart() => Reset();

    protected override void OnEnabled()
    {
        if (m_playOnEnable)
            Play(null);
    }

    protected override void OnDisabled()
    {
        if (m_closeOnDisable && m_effectInstance is { } effect)
            effect.Active = false;
    }
}
