using System.Runtime.CompilerServices;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Effects;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;
using Zvk.Engine.Physics;
using Zvk.Engine.Templates;

namespace Zvk.Client.Core.Objects;

// Operations on an object with everything below it, and on effects. With null they do nothing. Most of them include inactive objects.
public static partial class GameUtility
{
    /// <summary>Every effect counts as at least this long, in seconds.</summary>
    private const float ShortestEffect = 0.1f;

    private static readonly ConditionalWeakTable<Template, StrongBox<float>> _templateLengths = [];

    public static void ChangeObjectLayer(SceneObject? obj, int layer)
    {
        if (obj is null)
            return;
        obj.Layer = layer;
        foreach (var child in obj.Children)
            ChangeObjectLayer(child, layer);
    }

    /// <summary>Changes the layer of those objects that show a mesh.</summary>
    public static void ChangeRenderLayer(SceneObject? obj, int layer)
    {
        foreach (var renderer in All<MeshRenderer>(obj))
        {
            if (renderer.Enabled)
                renderer.Owner.Layer = layer;
        }
    }

    public static void SetRenderLayer(SceneObject? obj, string layer) => PartsOf(obj)?.SetRenderLayer(layer);

    public static void SetRenderQueue(SceneObject? obj, int queue, bool sharedMaterial = false) => PartsOf(obj)?.SetRenderQueue(queue, sharedMaterial);

    /// <summary>Sets the sorting layer and order. An empty name keeps the layer.</summary>
    public static void SetRenderSorting(SceneObject? obj, string name, int order) => PartsOf(obj)?.SetSorting(name, order);

    public static void SetModelOrder(SceneObject? obj, int val)
    {
        foreach (var sprite in All<SpriteRenderer>(obj))
            sprite.SortingOrder = val;
    }

    /// <summary>Meshes that belong to effects keep their colour, unless they have bones.</summary>
    public static void SetModelColor(SceneObject? obj, Color val)
    {
        foreach (var sprite in All<SpriteRenderer>(obj))
            sprite.Color = val;
        foreach (var mesh in ModelMeshes(obj))
            mesh.Material.Color = val;
    }

    public static void SetModelOutline(SceneObject? obj, float val)
    {
        foreach (var mesh in ModelMeshes(obj))
            mesh.Material.SetFloat("_Outline", val);
    }

    public static void SetColliderEnable(SceneObject? obj, bool enable)
    {
        foreach (var collider in All<Collider>(obj))
            collider.Enabled = enable;
    }

    /// <summary>Shows or hides the renderers of all active objects below an object.</summary>
    public static void SetRenderVisible(SceneObject? obj, bool visible)
    {
        foreach (var renderer in Active<Renderer>(obj))
            renderer.Enabled = visible;
    }

    /// <summary>Active objects only. Particles that move in world space stay visible until they end.</summary>
    public static void SetModelVisible(SceneObject? obj, bool visible)
    {
        foreach (var renderer in Active<Renderer>(obj))
        {
            var particles = renderer.Get<ParticleSystem>();
            if (visible)
                particles?.Play();
            else
                particles?.Stop();
            if (visible || particles is not { Space: SimulationSpace.World })
                renderer.Enabled = visible;
        }
    }

    /// <summary>Moves an object below the parent (none: to the top level), at its origin, without rotation or scale.</summary>
    public static void InitLocalPosition(Transform? trans, Transform? parent = null)
    {
        if (trans is null)
            return;
        trans.Owner.SetParent(parent?.Owner);
        trans.LocalPose = Pose.Origin;
    }

    // These do nothing: objects cast no shadows, and particles have the right size from the start.
    public static void CloseRenderShadow(SceneObject? obj) { }
    public static void SetParticleRenderSize(SceneObject? particle) { }

    public static void InitParticleSize(SceneObject? particle, float size)
    {
        foreach (var system in All<ParticleSystem>(particle))
            system.StartSize *= size;
    }

    /// <summary>Multiplies the speed of an effect. The factor must be above 0 and at most 100, or it counts as 1.</summary>
    public static void InitParticleSpeed(SceneObject? particle, float speed = 1)
    {
        if (particle is null)
            return;
        speed = InRange(speed, speed is > 0 and <= 100);
        foreach (var system in Active<ParticleSystem>(particle))
            system.SimulationSpeed *= speed;
        PartsOf(particle)?.ScaleSpeed(speed);
    }

    /// <summary>Lets the existing particles finish, and hides the rest of the effect.</summary>
    public static void StopParticleSilent(SceneObject? particle) => PartsOf(particle)?.Stop();

    public static void SetParticlePlay(SceneObject? particle, bool play)
    {
        foreach (var mesh in Active<MeshRenderer>(particle))
            mesh.Enabled = play;
        foreach (var system in Active<ParticleSystem>(particle))
        {
            if (play)
                system.Play();
            else
                system.Stop();
        }
    }

    /// <summary>
    /// Seconds that an effect lasts, with all others that it attaches. The speed must be above 0 and below 5, or it counts as 1.
    /// </summary>
    public static float GetEffectDuration(SceneObject? particle, float speed = 1) => particle switch
    {
        null => 1,
        _ when particle.Get<EffectSequence>() is { } sequence => sequence.duration / speed,
        _ => LengthOf(particle) / InRange(speed, speed is > 0 and < 5),
    };

    private static float LengthOf(SceneObject effect)
    {
        var length = ShortestEffect;
        foreach (var system in All<ParticleSystem>(effect))
            length = Math.Max(length, system.Length);
        foreach (var animation in All<EffectCurveAnimation>(effect))
            length = Math.Max(length, animation.Delay + animation.Duration);
        foreach (var animation in All<EffectSpriteAnimation>(effect))
            length = Math.Max(length, animation.Delay + animation.AnimationTime);
        foreach (var attacher in All<EffectAttacher>(effect))
        {
            if (attacher.AttachTemplate is { } template)
                length = Math.Max(length, attacher.Delay + LengthOf(template));
            else
                GameDebug.LogWarning(Tag, attacher.Name, attacher.Owner);
        }
        return length;
    }

    /// <summary>Measured once for each template, on an inactive instance.</summary>
    private static float LengthOf(Template template) => _templateLengths.GetValue(template, static template =>
    {
        var holder = new SceneObject("Measured") { Active = false };
        var length = GetEffectDuration(template.Instantiate(holder));
        holder.DestroyNow();
        return new(length);
    }).Value;

    private static float InRange(float speed, bool fits)
    {
        if (fits)
            return speed;
        GameDebug.LogWarning(Tag, speed);
        return 1;
    }

    private static EffectParts? PartsOf(SceneObject? effect) => effect is null ? null : new(effect);

    private static IEnumerable<MeshRenderer> ModelMeshes(SceneObject? obj) => All<MeshRenderer>(obj).Where(static mesh => mesh is SkinnedMeshRenderer || mesh.Get<EffectBehaviour>() is null);

    private static List<T> All<T>(SceneObject? obj) where T : class => obj?.GetAllBelow<T>(includeInactive: true) ?? [];

    private static List<T> Active<T>(SceneObject? obj) where T : class => obj?.GetAllBelow<T>() ?? [];
}
