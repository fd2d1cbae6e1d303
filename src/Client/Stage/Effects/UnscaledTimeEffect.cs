using Zvk.Client.Core.Time;
using Zvk.Engine.Animation;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;

namespace Zvk.Client.Stage.Effects;

/// <summary>The effect on its object goes on while the game is paused by its time scale.</summary>
public sealed class UnscaledTimeEffect : Component
{
    /// <summary>The highest time scale that counts as paused.</summary>
    public float m_timeScaleThreshold = 0.01f;

    private readonly List<ParticleSystem> _particles = [];
    private readonly List<EffectBehaviour> _scripts = [];
    private readonly List<IReadOnlyList<ClipState>> _clips = [];
    private bool _wasPaused;

    protected override void OnCreated()
    {
        // What ignores the time scale already is left alone.
        Owner.GetAllBelow(_particles, includeInactive: true);
        _particles.RemoveAll(static system => system.IgnoreTimeScale);
        Owner.GetAllBelow(_scripts, includeInactive: true);
        _scripts.RemoveAll(static script => script.IgnoreTimeScale);
        foreach (var animation in Owner.GetAllBelow<ClipAnimation>(includeInactive: true))
            _clips.Add(animation.States);
    }

    protected override void OnFrame()
    {
        var paused = GameTime.timeScale <= m_timeScaleThreshold;
        if (paused)
            AdvanceClips(GameTime.unscaledDeltaTime);
        if (paused == _wasPaused)
            return;
        _wasPaused = paused;
        foreach (var system in _particles)
            system.IgnoreTimeScale = paused;
        foreach (var script in _scripts)
            script.IgnoreTimeScale = paused;
    }

    /// <summary>Advances the clips, at most to their ends.</summary>
    private void AdvanceClips(float seconds)
    {
        foreach (var states in _clips)
        {
            for (var i = 0; i < states.Count; i++)
            {
                if (states[i] is { Enabled: true, Length: > 0 } state)
                    state.Time = Math.Min(state.Time + seconds, state.Length);
            }
        }
    }
}
