using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Stage.Editors;

// An actor that tries the stage out: it walks with W, S, A and D, and the camera follows it.
public sealed partial class EditStage
{
    /// <summary>The speed of the actor and of the camera, in units a second.</summary>
    private const float Speed = 25;

    private const int TestActor = 1001;

    private Transform? _actor;
    private ActorAnimation? _animation;
    private Vector3? _shownBornPoint;
    private (ActorShadowType, Color, bool, Vector4) _shownShadow;

    /// <summary>Gives the walking actor the shadow that the stage has now.</summary>
    public void RefreshShadow()
    {
        _shownShadow = (shadowType, shadowColor, shadowAmbient, shadowLightDir);
        _animation?.ClearShadowRender();
        _animation?.InitShadowRender(shadowType, shadowColor, shadowAmbient, shadowLightDir);
    }

    /// <summary>Starts the animation again when it has ended.</summary>
    public void OnAnimationFinish(string action) => _animation?.SyncAnimation(action, 1);

    private void CreateTestActor()
    {
        var record = new ActorGameInfo { m_actorType = ACTOR_TYPE.AT_MainPlayer, m_bornPos = bornPoint, m_bornDir = GameDefine.GetQuaternion(bornDir) };
        record.DebugInit(TestActor);
        ResourceManager.Instance?.InstantiateTemplate("Logic/Scene/FightLuaObject", Vector3.Zero, Quaternion.Identity);
        Add<ActorManager>();
        if (FightLuaLogic.Instance?.CreateGameActor?.Invoke(record) is not { } actor)
        {
            GameDebug.LogWarning(Tag, "在场景中创建角色出现问题！");
            return;
        }
        _actor = actor.Transform;
        actor.Layer = Layers.Find(GameLogic.g_LayerColliderPlayer);
        _animation = actor.Child("ActorAnim")?.Get<ActorAnimation>();
        if (_animation is null)
            return;
        _animation.InitAnimation(_actor);
        RefreshShadow();
        _animation.SetAnimEndCallback(OnAnimationFinish);
        OnAnimationFinish($"{_animation.GetActor()}_stand");
    }

    private void UpdateTestActor(float delta)
    {
        if (_animation is not null)
        {
            if (_shownShadow != (shadowType, shadowColor, shadowAmbient, shadowLightDir))
                RefreshShadow();
            _animation.UpdateAnimation(delta);
            _animation.UpdateRenderPosition();
        }
        if (_actor is null)
            return;
        _actor.Rotation = GameDefine.GetQuaternion(bornDir);
        _actor.Owner.Get<CapsuleMover>()?.Move(HeldDirection() * Speed * delta);
        mainCam?.Position = mainCam.Position with { X = _actor.Position.X };
    }

    private void PlaceTestActor()
    {
        if (_shownBornPoint == bornPoint)
            return;
        _shownBornPoint = bornPoint;
        _actor?.Position = GameDefine.GetBornPoint(bornPoint);
    }

    /// <summary>The direction of the key that is held. Of several keys only one counts.</summary>
    private static Vector3 HeldDirection() =>
        Keyboard.IsDown(Key.D) ? Vector3.UnitX
        : Keyboard.IsDown(Key.A) ? -Vector3.UnitX
        : Keyboard.IsDown(Key.S) ? -Vector3.UnitZ
        : Keyboard.IsDown(Key.W) ? Vector3.UnitZ
        : Vector3.Zero;
}
