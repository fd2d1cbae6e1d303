using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actors;

/// <summary>Says whose object it is, and whom the actor bumps into.</summary>
public sealed class ActorComponent : Component
{
    private const float AssistRadius = 0.02f;

    private CollisionTypeEnum _collision;
    private CapsuleMover _body = null!;
    private int _id;

    public int GetID() => _id;

    /// <summary>Once there is something to know about the actor, and before anybody touches it.</summary>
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

    /// <summary>Players can touch the actor where its body is.</summary>
    public void AddActorClickCollider()
    {
        var box = Owner.Child(GameLogic.g_ActorColliderName)!.Get<BoxCollider>()!;
        (box.Enabled, box.IsTrigger) = (true, true);
        box.Owner.Layer = Layers.Find(GameLogic.g_LayerColliderNothing);
        box.Centre = new(0, _body.Height / 2, 0);
        box.Size = new(_body.Radius * 2, _body.Height, _body.Radius * 2);
    }

    /// <summary>Who is neither player nor monster keeps its layer.</summary>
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

    /// <summary>The whole actor goes, and its picture with it.</summary>
    public void DestroyComponent() => Owner.Destroy();
}
