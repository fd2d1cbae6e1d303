using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actors;

/// <summary>Belongs to the body of an actor: knows the actor's id, and sets what the body collides with.</summary>
public sealed class ActorComponent : Component
{
    private const float AssistRadius = 0.02f;

    private CollisionTypeEnum _collision;
    private CapsuleMover _body = null!;
    private int _id;

    public int GetID() => _id;

    /// <summary>Call it once, as soon as the actor's record exists.</summary>
    public void InitComponent(ActorGameInfo gameinfo)
    {
        _id = gameinfo.UniqueID;
        _body = Get<CapsuleMover>()!;
        if (gameinfo.IsAssist)
        {
            _body.Radius = AssistRadius;
            _collision = CollisionTypeEnum.CollisionTypePlane;
        }
        else
        {
            AddActorClickCollider();
        }
        SetControllerLayer((int)gameinfo.m_actorType, (int)_collision);
    }

    /// <summary>Gives the actor a collider of the size of its body, which players can click.</summary>
    public void AddActorClickCollider()
    {
        var box = Owner.Child(GameLogic.g_ActorColliderName)!.Get<BoxCollider>()!;
        (box.Enabled, box.IsTrigger) = (true, true);
        box.Owner.Layer = Layers.Find(GameLogic.g_LayerColliderNothing);
        box.Centre = new(0, _body.Height / 2, 0);
        box.Size = new(_body.Radius * 2, _body.Height, _body.Radius * 2);
    }

    /// <summary>Puts the body on the layer for its actor type and collision type. For other combinations the layer stays.</summary>
    public void SetControllerLayer(int type, int col)
    {
        var layer = (CollisionTypeEnum)col switch
        {
            CollisionTypeEnum.CollisionTypePlane => GameLogic.g_LayerColliderToPlane,
            CollisionTypeEnum.CollisionTypeAll when GameLogic.IsPlayerActor((ACTOR_TYPE)type) => GameLogic.g_LayerColliderPlayer,
            CollisionTypeEnum.CollisionTypeAll when GameLogic.IsMonsterActor((ACTOR_TYPE)type) => GameLogic.g_LayerColliderMonster,
            _ => null,
        };
        if (layer is not null)
            Owner.Layer = Layers.Find(layer);
    }

    /// <summary>Destroys the whole actor, and its picture with it.</summary>
    public void DestroyComponent() => Owner.Destroy();
}
