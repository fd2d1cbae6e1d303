using Zvk.Client.Core.Time;
using Zvk.Engine.Animation;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;

namespace Zvk.Client.Stage.Effects;

/// <summary>The effect on its object goes on while the game is paused by its time scale.</summary>
public sealed class UnscaledTimeEffect : Component
{
    /// <summary>So slow a game counts as paused.</summary>
    public float m_timeScaleThreshold = 0.01f;

    private readonly List<ParticleSystem> m_ParList = [];
    private readonly List<EffectBehaviour> m_EffectScriptList = [];
    private readonly Dictionary<ClipAnimation, IReadOnlyList<ClipState>> m_AnimMap = [];
    private bool m_lastFramePaused;

    protected override void OnCreated()
    {
        // Those that never follow the game's time stay as they are.
        Owner.GetAllBelow(m_ParList, includeInactive: true);
        m_ParList.RemoveAll(static system => system.IgnoreTimeScale);
        Owner.GetAllBelow(m_EffectScriptList, includeInactive: true);
        m_EffectScriptList.RemoveAll(static script => script.IgnoreTimeScale);
        foreach (var animation in Owner.GetAllBelow<ClipAnimation>(includeInactive: true))
            m_AnimMap[animation] = animation.States;
    }

    protected override void OnFrame()
    {
        var paused = GameTime.timeScale <= m_timeScaleThreshold;
        if (paused)
            AdvanceClips(GameTime.unscaledDeltaTime);
        if (paused == m_lastFramePaused)
            return;
        m_lastFramePaused = paused;
        foreach (var system in m_ParList)
            system.IgnoreTimeScale = paused;
        foreach (var script in m_EffectScriptList)
            script.IgnoreTimeScale = paused;
    }

    /// <summary>Each goes as far as its end.</summary>
    private void AdvanceClips(float seconds)
    {
        foreach (var states in m_AnimMap.Values)
        {
            for (var i = 0; i < states.Count; i++)
            {
                if (states[i] is { Enabled: true, Length: > 0 } state)
                    state.Time = Math.Min(state.Time + seconds, state.Length);
            }
        }
    }
}
