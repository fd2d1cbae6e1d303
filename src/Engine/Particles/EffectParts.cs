using System.Runtime.InteropServices;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Particles;

/// <summary>
/// All components of an effect that can be controlled, inactive ones too. They are collected once, so the effect must not get others later.
/// What its attachers add is no problem: it gets the same settings.
/// </summary>
public sealed class EffectParts
{
    private readonly record struct OriginalState(SceneObject Object, bool Active, int Layer);

    private readonly List<EffectBehaviour> _behaviours = [];
    private readonly List<EffectAttacher> _attachers = [];
    private readonly List<TrailRenderer> _trails = [];
    private readonly List<ParticleSystem> _systems = [];
    private readonly List<Renderer> _renderers = [];

    // The original state, for Restore.
    private readonly Pose _pose;
    private readonly List<OriginalState> _states = [];
    private readonly List<float> _speeds = [];
    private readonly List<float> _opacities = [];
    private readonly List<string> _passedLayers = [];
    private readonly int _layer;

    public EffectParts(SceneObject effect)
    {
        Effect = effect;
        (_pose, _layer) = (effect.Transform.LocalPose, effect.Layer);
        effect.GetAllBelow(_behaviours, includeInactive: true);
        effect.GetAllBelow(_attachers, includeInactive: true);
        effect.GetAllBelow(_trails, includeInactive: true);
        effect.GetAllBelow(_systems, includeInactive: true);
        effect.GetAllBelow(_renderers, includeInactive: true);
        foreach (var system in _systems)
            _speeds.Add(system.SimulationSpeed);
        foreach (var renderer in _renderers)
        {
            _opacities.Add(renderer.Opacity);
            if (renderer.Owner != effect)
                _states.Add(new(renderer.Owner, renderer.Owner.Active, renderer.Owner.Layer));
        }
        foreach (var attacher in _attachers)
            _passedLayers.Add(attacher.m_RendLayer);
    }

    public SceneObject Effect { get; }

    public ReadOnlySpan<ParticleSystem> Systems => CollectionsMarshal.AsSpan(_systems);

    /// <summary>Whether it consists of particles alone, which are all gone.</summary>
    internal bool IsOver =>
        _systems.Count > 0 && _systems.Count == _renderers.Count && _attachers.Count == 0 && _systems.TrueForAll(static system => !system.IsPlaying);

    /// <summary>
    /// Resets what was changed while the effect was in use: its local pose, active flags, layers, speed, opacity.
    /// </summary>
    public void Restore()
    {
        Effect.Transform.LocalPose = _pose;
        Effect.Layer = _layer;
        foreach (var (part, active, layer) in _states)
            (part.Active, part.Layer) = (active, layer);
        foreach (var behaviour in _behaviours)
            behaviour.Speed = 1;
        for (var i = 0; i < _systems.Count; i++)
            _systems[i].SimulationSpeed = _speeds[i];
        for (var i = 0; i < _renderers.Count; i++)
            (_renderers[i].Opacity, _renderers[i].Fade) = (_opacities[i], 1);
        for (var i = 0; i < _attachers.Count; i++)
            (_attachers[i].m_RendLayer, _attachers[i].Alpha) = (_passedLayers[i], 1);
    }

    /// <summary>Returns everything to its start, where it waits for <see cref="Replay"/>.</summary>
    public void PrepareReplay()
    {
        foreach (var behaviour in _behaviours)
            behaviour.Rewind();
        foreach (var trail in _trails)
            trail.Clear();
        foreach (var system in _systems)
        {
            system.Stop();
            system.Clear();
        }
    }

    /// <summary>Plays the effect from its start, whatever it was doing.</summary>
    public void Replay()
    {
        PrepareReplay();
        Effect.Active = true;
        foreach (var system in _systems)
        {
            if (system.PlayOnEnable && system.Owner.ActiveInHierarchy)
                system.Play();
        }
    }

    /// <summary>Makes no new particles, but lets the present ones live to their end. Everything else is hidden at once.</summary>
    public void Stop()
    {
        foreach (var renderer in _renderers)
        {
            if (!renderer.Owner.ActiveInHierarchy)
                continue;
            if (renderer.Get<ParticleSystem>() is { } system)
                system.Stop();
            else
                renderer.Owner.Active = false;
        }
    }

    /// <summary>Multiplies the opacity of everything in the effect: 1 shows it as it was made.</summary>
    public void SetAlpha(float alpha)
    {
        foreach (var renderer in _renderers)
            renderer.Fade = alpha;
        foreach (var attacher in _attachers)
            attacher.Alpha = alpha;
    }

    /// <summary>
    /// Multiplies the speed of all <see cref="EffectBehaviour"/>s. That of particles is <see cref="ParticleSystem.SimulationSpeed"/>.
    /// </summary>
    public void ScaleSpeed(float factor)
    {
        foreach (var behaviour in _behaviours)
            behaviour.Speed *= factor;
    }

    /// <summary>An empty layer leaves the layers as they are.</summary>
    public void SetSorting(string layer, int order)
    {
        foreach (var renderer in _renderers)
        {
            if (layer != "")
                renderer.SortingLayer = layer;
            renderer.SortingOrder = order;
        }
        foreach (var attacher in _attachers)
        {
            if (layer != "")
                attacher.m_SortingLayer = layer;
            attacher.m_SortingOrder = order;
            attacher.SetsOrder = true;
        }
    }

    /// <summary>Sets the render queue of the renderers' own materials, or of those they share with others; −1 changes nothing.</summary>
    public void SetRenderQueue(int queue, bool sharedMaterial = false)
    {
        if (queue == -1)
            return;
        foreach (var renderer in _renderers)
        {
            if (renderer.RenderQueue == queue)
                continue;
            if (sharedMaterial && renderer.SharedMaterial is { } shared)
                shared.RenderQueue = queue;
            else if (!sharedMaterial)
                renderer.Material.RenderQueue = queue;
        }
        foreach (var attacher in _attachers)
        {
            attacher.m_RenderQueue = queue;
            attacher.m_SharedMaterial = sharedMaterial;
        }
    }

    /// <summary>
    /// Moves the effect's root and all objects with a renderer to the object layer with this name; an empty name changes nothing.
    /// </summary>
    public void SetRenderLayer(string layer)
    {
        if (Layers.Find(layer) is not (>= 0 and var number))
            return;
        Effect.Layer = number;
        foreach (var renderer in _renderers)
            renderer.Owner.Layer = number;
        foreach (var attacher in _attachers)
            attacher.m_RendLayer = layer;
    }
}
