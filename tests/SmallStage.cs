/*
 * Sets up a small fight for tests. The constructor starts the global managers, makes an object
 * that holds those of the fight, lays a floor and fetches from Lua the function that makes actors.
 * Join then records an actor in ActorManager and calls that function to put it into the scene.
 * From then on Steps, which sits on the fight object, drives the managers in each fixed step and
 * each frame. The managers are reached through their static instances, not through the stage.
 */
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Effects;
using Zvk.Client.Stage.Figures;
using Zvk.Client.Tables;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;
using Zvk.Scripting;

namespace Zvk.Tests;

/// <summary>
/// A floor, the managers of a fight, and actors as the game makes them. There are no rules, and nobody acts unless the test says so.
/// A frame of <see cref="Clock.FixedStep"/> is a step of the fight.
/// </summary>
public sealed class SmallStage
{
    private readonly Func<ActorGameInfo, SceneObject> _create;

    /// <summary>Builds the stage. The scene must be empty, without managers.</summary>
    public SmallStage()
    {
        AppFacade.Instance.StartUp(new SceneObject("managers"));
        AppFacade.Instance.AddManager<GameDebug>();
        AppFacade.Instance.AddManager<ResourceManager>();
        AppFacade.Instance.AddManager<LuaManager>();
        AppFacade.Instance.AddManager<GameEvent>();
        AppFacade.Instance.AddManager<XlsxDataManager>();
        AppFacade.Instance.AddManager<DataBindingManager>();
        AppFacade.Instance.AddManager<EffectPoolManager>();
        AppFacade.Instance.AddManager<CommandManager>();
        ActionLogicDataManager.InitLogicData();
        // A fixed seed lets chance fall the same way in each run.
        Chance.Seed(1);

        var fight = new SceneObject("fight");
        fight.Add<FightConfig>();
        fight.Add<FrameManager>();
        fight.Add<ActorManager>();
        fight.Add<AttackBoxManager>();
        fight.Add<BulletPoolManager>();
        fight.Add<FightLuaLogic>();
        fight.Add<Steps>();
        new SceneObject("floor") { Layer = Layers.Find(GameLogic.g_LayerColliderPlane) }.Add<BoxCollider>(box =>
        {
            // The middle lies half a unit down and the box is 1 high, so its top is exactly at
            // height 0.
            box.Centre = new(0, -0.5f, 0);
            box.Size = new(240, 1, 20);
        });
        // Needs the LuaManager that was added above. The first result of the script is a function,
        // which becomes the delegate that Join calls.
        _create = ((LuaFunction)LuaManager.Instance!.DoString("return require 'Fight/actors'")[0]!).To<Func<ActorGameInfo, SceneObject>>();
    }

    /// <summary>Puts an actor into a seat: people on the left side, creatures on the right.</summary>
    public ActorProcess Join(int actor, int seat = 1, bool assist = false)
    {
        // The number of the actor decides its team. Actor 2001 in seat 2 gets the unique id 2 *
        // 100 + 2 = 202, so two actors in the same seat of a team would share an id.
        var (team, type) = actor < 2000 ? (1, ACTOR_TYPE.AT_MultiNetAIPlayer) : (2, ACTOR_TYPE.AT_PKNetAIPlayer);
        ActorManager.Instance!.CreateActorGameInfo(new()
        {
            UniqueID = team * 100 + seat,
            Team = team,
            Seat = seat,
            BaseSeat = seat,
            IsAssist = assist,
            ActorInfo = new() { Id = (uint)actor, Attrs = { new STAttr { Type = 1, Value = 1000 } } },
            DynamicAttrs = { new DynamicSTAttr { Type = 1, Value = 1000 } },
        }, type, "", 0);
        // Takes the last info of the list, which has to be the one that was just created.
        _create(ActorManager.Instance!.GetGameInfoList()[^1]);
        var joined = ActorManager.Instance!.GetActorInfo(team * 100 + seat)!;
        joined.SetRoundComboInfo(0, card: 1, s_card: 0, seat: 0);
        return joined;
    }

    /// <summary>Updates the managers in each step, as a fight does.</summary>
    private sealed class Steps : DelegatedBehaviour
    {
        protected override void OnCreated() => RegisterGameEventAuto("FightRoundBase_AITarget", (Action<ActorProcess, int>)Aim);

        protected override void OnFixedStep()
        {
            // The late updates come after actors, bullets and attack boxes have had their update,
            // and the frame info is collected last, so that it holds the state at the end of the
            // step.
            var delta = GameTime.deltaTime;
            CommandManager.Instance!.ManualUpdate();
            ActorManager.Instance!.ManualUpdateLogic(delta);
            BulletPoolManager.Instance!.UpdateBullet(delta);
            AttackBoxManager.Instance!.UpdateAttackBox(delta);
            ActorManager.Instance!.ManualLateUpdateLogic(delta);
            BulletPoolManager.Instance!.LateUpdateBullet(delta);
            ActorManager.Instance!.CollectFrameInfo();
            BulletPoolManager.Instance!.CollectFrameInfo();
        }

        protected override void OnFrame()
        {
            ActorManager.Instance!.ManualUpdateRender(GameTime.deltaTime);
            BulletPoolManager.Instance!.UpdateBulletRender(GameTime.deltaTime);
        }

        private static void Aim(ActorProcess actor, int seat) => actor.InstallAITargetActor(ActorManager.Instance!.GetRoundAITarget(actor, seat));
    }
}
