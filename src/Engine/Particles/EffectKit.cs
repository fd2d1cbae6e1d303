using Zvk.Engine.Objects;

namespace Zvk.Engine.Particles;

/// <summary>
/// Controls an effect with all objects below it. Each call searches them again: for many calls to the same effect, keep its
/// <see cref="EffectParts"/>.
/// </summary>
public static class EffectKit
{
    /// <inheritdoc cref="EffectParts.PrepareReplay"/>
    public static void PrepareReplay(SceneObject? effect) => PartsOf(effect)?.PrepareReplay();

    /// <inheritdoc cref="EffectParts.Replay"/>
    public static void Replay(SceneObject? effect) => PartsOf(effect)?.Replay();

    /// <inheritdoc cref="EffectParts.Stop"/>
    public static void Stop(SceneObject? effect) => PartsOf(effect)?.Stop();

    /// <summary>Activates every object of the effect.</summary>
    public static void Activate(SceneObject? effect)
    {
        if (!effect.IsAlive())
            return;
        foreach (var child in effect.Children.ToArray())
            Activate(child);
        effect.Active = true;
    }

    /// <inheritdoc cref="EffectParts.SetAlpha"/>
    public static void SetAlpha(SceneObject? effect, float alpha) => PartsOf(effect)?.SetAlpha(alpha);

    /// <inheritdoc cref="EffectParts.ScaleSpeed"/>
    public static void ScaleSpeed(SceneObject? effect, float factor) => PartsOf(effect)?.ScaleSpeed(factor);

    /// <inheritdoc cref="EffectParts.SetSorting"/>
    public static void SetSorting(SceneObject? effect, string layer, int order) => PartsOf(effect)?.SetSorting(layer, order);

    /// <inheritdoc cref="EffectParts.SetRenderQueue"/>
    public static void SetRenderQueue(SceneObject? effect, int queue, bool sharedMaterial = false) => PartsOf(effect)?.SetRenderQueue(queue, sharedMaterial);

    /// <inheritdoc cref="EffectParts.SetRenderLayer"/>
    public static void SetRenderLayer(SceneObject? effect, string layer) => PartsOf(effect)?.SetRenderLayer(layer);

    private static EffectParts? PartsOf(SceneObject? effect) => effect.Alive() is { } alive ? new(alive) : null;
}
