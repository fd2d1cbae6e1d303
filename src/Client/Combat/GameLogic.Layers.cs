using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;
using static Zvk.Client.Combat.Actors.ACTOR_TYPE;

namespace Zvk.Client.Combat;

// The names of object layers, and which of them actors and bullets are on.
public static partial class GameLogic
{
    public const string g_LayerAttackPlayer = "AttackPlayer";
    public const string g_LayerAttackMonster = "AttackMonster";
    public const string g_LayerAttackObject = "AttackObject";
    public const string g_LayerAttackAll = "AttackAll";
    public const string g_LayerInjuredPlayer = "InjuredPlayer";
    public const string g_LayerInjuredMonster = "InjuredMonster";
    public const string g_LayerInjuredObject = "InjuredObject";
    public const string g_LayerInjuredAll = "InjuredAll";
    public const string g_LayerColliderPlayer = "ColliderPlayer";
    public const string g_LayerColliderMonster = "ColliderMonster";
    public const string g_LayerColliderObject = "ColliderObject";
    public const string g_LayerColliderPlane = "ColliderPlane";
    public const string g_LayerColliderWall = "ColliderWall";
    public const string g_LayerColliderToPlane = "ColliderToPlane";
    public const string g_LayerColliderToWall = "ColliderToWall";
    public const string g_LayerColliderNothing = "ColliderNothing";
    public const string g_LayerParticleBack = "ParticleBack";
    public const string g_LayerParticleForward = "ParticleForward";
    public const string g_LayerUINormal = "UI";
    public const string g_LayerUIModel = "UIModel";
    public const string g_LayerSceneMain = "SceneMain";
    public const string g_LayerSceneFront = "SceneFront";
    public const string g_LayerRenderTexture = "RenderTexture";

    /// <summary>The names of child objects in the templates of actors and bullets.</summary>
    public const string g_InjuredNameActor = "ActorInjured";
    public const string g_InjuredNameObject = "ObjectInjured";
    public const string g_ActorColliderName = "ActorCollider";
    public const string g_ActorShadowName = "ActorShadow";
    public const string g_ActorAnimName = "ActorAnim";

    private const string DefaultLayer = "Default";

    private static readonly List<Collider> _colliders = [];

    /// <summary>Puts the colliders of an attack on the layer that decides whom they hit.</summary>
    public static void SetAttactLayer(SceneObject obj, ACTOR_TYPE type) => SetColliderLayer(obj, type switch
    {
        AT_MainPlayer or AT_MultiNetAIPlayer or AT_PVENetPlayer => g_LayerAttackPlayer,
        AT_Monster or AT_BossNetMonster or AT_PVENetMonster or AT_PKNetAIPlayer or AT_PVPNetPlayer => g_LayerAttackMonster,
        AT_DamageObj => g_LayerAttackObject,
        AT_BossNetPlayer => g_LayerColliderNothing,
        AT_All => g_LayerAttackAll,
        _ => DefaultLayer,
    });

    /// <summary>Puts the colliders of an actor on the layer that decides who can hit them.</summary>
    public static void SetInjuredLayer(SceneObject obj, ACTOR_TYPE type) => SetColliderLayer(obj, type switch
    {
        AT_MainPlayer or AT_MultiNetAIPlayer => g_LayerInjuredPlayer,
        AT_Monster or AT_BossNetMonster or AT_PVENetMonster or AT_PKNetAIPlayer or AT_PVPNetPlayer => g_LayerInjuredMonster,
        AT_DamageObj => g_LayerInjuredObject,
        AT_BossNetPlayer or AT_PVENetPlayer => g_LayerColliderNothing,
        _ => DefaultLayer,
    });

    /// <summary>Puts a bullet on the layer that lets everybody hit it, or nobody, as its row in the table says.</summary>
    public static void SetBulletInjuredLayer(SceneObject obj, int id)
    {
        var target = GetSpecTarget(id);
        var hit = target is SpecTargetEnum.SpecTargetOwner or SpecTargetEnum.SpecTargetAll or SpecTargetEnum.SpecTargetNoObstacle;
        if (!hit && target != SpecTargetEnum.SpecTargetNone)
            GameDebug.LogWarning(Tag, target);
        obj.Layer = Layers.Find(hit ? g_LayerInjuredAll : g_LayerColliderNothing);
    }

    public static bool IsCommonInjured(SceneObject obj) => obj.Name is g_InjuredNameActor or g_InjuredNameObject;

    /// <summary>Sets the layer of all objects with a collider, from <paramref name="obj"/> down.</summary>
    private static void SetColliderLayer(SceneObject obj, string name)
    {
        var layer = Layers.Find(name);
        obj.GetAllBelow(_colliders);
        foreach (var collider in _colliders)
            collider.Owner.Layer = layer;
        _colliders.Clear();
    }
}
