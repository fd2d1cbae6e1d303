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

    private readonly List<ParticleSystem> _particles = [];
    private readonly List<EffectBehaviour> _scripts = [];
    private readonly Dictionary<ClipAnimation, IReadOnlyList<ClipState>> _clips = [];
    private bool _wasPaused;

    protected override void OnCreated()
    {
        // Those that never follow the game's time stay as they are.
        Owner.GetAllBelow(_particles, includeInactive: true);
        _particles.RemoveAll(static system => system.IgnoreTimeScale);
        Owner.GetAllBelow(_scripts, includeInactive: true);
        _scripts.RemoveAll(static script => script.IgnoreTimeScale);
        foreach (var animation in Owner.GetAllBelow<ClipAnimation>(includeInactive: true))
            _clips[animation] = animation.States;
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

    /// <summary>Each goes as far as its end.</summary>
    private void AdvanceClips(float seconds)
    {
        foreach (var states in _clips.Values)
        {
            for (var i = 0; i < states.Count; i++)
            {
                if (states[i] is { Enabled: true, Length: > 0 } state)
                    state.Time = Math.Min(state.Time + seconds, state.Length);
            }
        }
    }
}
