using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Particles;

/// <summary>
/// Commands to an effect and all below it, inactive objects too. What its attachers add later inherits the settings.
/// </summary>
public static class EffectKit
{
    /// <summary>Puts everything to its beginning and lets it wait for <see cref="Replay"/>.</summary>
    public static void PrepareReplay(SceneObject? effect)
    {
        foreach (var behaviour in All<EffectBehaviour>(effect))
            behaviour.Rewind();
        foreach (var trail in All<TrailRenderer>(effect))
            trail.Clear();
        foreach (var system in All<ParticleSystem>(effect))
        {
            system.Stop(withChildren: false);
            system.Clear(withChildren: false);
        }
    }

    /// <summary>Shows the effect from its start, whatever it was doing.</summary>
    public static void Replay(SceneObject? effect)
    {
        if (!effect.IsAlive())
            return;
        PrepareReplay(effect);
        effect.Active = true;
        foreach (var system in effect.GetAllBelow<ParticleSystem>())
        {
            if (system.PlayOnEnable)
                system.Play(withChildren: false);
        }
    }

    /// <summary>Switches on every object of the effect.</summary>
    public static void Activate(SceneObject? effect)
    {
        if (!effect.IsAlive())
            return;
        foreach (var child in effect.Children.ToArray())
            Activate(child);
        effect.Active = true;
    }

    /// <summary>1 shows all as it was made. Says nothing about colours: they keep their own opacity.</summary>
    public static void SetAlpha(SceneObject? effect, float alpha)
    {
        foreach (var renderer in All<Renderer>(effect))
            renderer.Opacity = alpha;
        foreach (var attacher in All<EffectAttacher>(effect))
            attacher.Alpha = alpha;
    }

    /// <summary>Multiplies the speed of all scripts. Particles have a speed of their own.</summary>
    public static void ScaleSpeed(SceneObject? effect, float factor)
    {
        foreach (var behaviour in All<EffectBehaviour>(effect))
            behaviour.Speed *= factor;
    }

    /// <summary>An empty layer leaves the layers as they are.</summary>
    public static void SetSorting(SceneObject? effect, string layer, int order)
    {
        foreach (var renderer in All<Renderer>(effect))
        {
            if (layer != "")
                renderer.SortingLayer = layer;
            renderer.SortingOrder = order;
        }
        foreach (var attacher in All<EffectAttacher>(effect))
        {
            if (layer != "")
                attacher.m_SortingLayer = layer;
            attacher.m_SortingOrder = order;
            attacher.SetsOrder = true;
        }
    }

    /// <summary>On the renderers' own materials, or on those they share with others; −1 changes nothing.</summary>
    public static void SetRenderQueue(SceneObject? effect, int queue, bool sharedMaterial = false)
    {
        if (queue == -1)
            return;
        foreach (var renderer in All<Renderer>(effect))
        {
            if (renderer.RenderQueue == queue)
                continue;
            if (sharedMaterial && renderer.SharedMaterial is { } shared)
                shared.RenderQueue = queue;
            else if (!sharedMaterial)
                renderer.Material.RenderQueue = queue;
        }
        foreach (var attacher in All<EffectAttacher>(effect))
        {
            attacher.m_RenderQueue = queue;
            attacher.m_SharedMaterial = sharedMaterial;
        }
    }

    /// <summary>Gives the object layer of that name to the effect itself and to all that shows something; empty changes nothing.</summary>
    public static void SetRenderLayer(SceneObject? effect, string layer)
    {
        if (!effect.IsAlive() || Layers.Find(layer) is not (>= 0 and var number))
            return;
        effect.Layer = number;
        foreach (var renderer in All<Renderer>(effect))
            renderer.Owner.Layer = number;
        foreach (var attacher in All<EffectAttacher>(effect))
            attacher.m_RendLayer = layer;
    }

    private static List<T> All<T>(SceneObject? effect) where T : class =>
        effect.Alive()?.GetAllBelow<T>(includeInactive: true) ?? [];
}
