using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Content;
using Zvk.Client.Stage.Figures;
using Zvk.Client.Tables;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Tests;

namespace Zvk.Bench;

/// <summary>The picture of a fight without its logic: actors that walk and strike, what they shoot and hold, and all their shadows.</summary>
public static class FigureRows
{
    private const int Tobo = 1002;
    private const int Actors = 20;
    private const int BulletsOfEach = 3;
    private const int PropsOfEach = 2;

    /// <summary>The sprites in the picture: each actor and each bullet has a shadow.</summary>
    private const int SpriteCount = Actors * (2 + 2 * BulletsOfEach + PropsOfEach);

    public static readonly Row[] All =
    [
        new($"figures: {Actors} actors with bullets, props and shadows, against {SpriteCount} sprites", 4,
            static () => Result.CompareBest(static () => TimeFigures(Actors), static () => TimeSprites(SpriteCount))),
        // More than 2, since the objects of more actors fit less well into the processor's caches.
        new($"figures: {Actors * 2} actors against {Actors}", 2.5, static () => Result.CompareBest(static () => TimeFigures(Actors * 2), static () => TimeFigures(Actors))),
    ];

    private static double TimeFigures(int actors) => SampleGame.Measure(() =>
    {
        var stage = new SmallStage();
        var held = XlsxDataManager.Data!.ActorConfig.Get(Tobo)!.HookObject;
        while (held.Count < PropsOfEach)
            held.Add(held[0]);
        AddCamera();
        Clock.StepLength = float.MaxValue;
        for (var i = 0; i < actors; i++)
        {
            var actor = stage.Join(Tobo, i + 1);
            actor.LogicTransform.Position = new(i % 10 - 5, 0, i / 10);
            new SceneObject("step").Add<Acting>().Actor = actor;
            for (var k = 0; k < BulletsOfEach; k++)
                Shoot(new(i % 10 - 5, 2 + k, i / 10));
        }
        var time = BestFrame();
        Clock.StepLength = Clock.FixedStep;
        return time;
    });

    private static double TimeSprites(int count) => SampleGame.Measure(() =>
    {
        AddCamera();
        for (var i = 0; i < count; i++)
        {
            var sprite = new SceneObject("sprite").Add<SpriteRenderer>();
            sprite.Sprite = new Sprite(Texture.White);
            sprite.Transform.Position = new(i % 20 - 10, i / 20, 0);
            sprite.Add<Moving>();
        }
        return BestFrame();
    });

    private static double BestFrame()
    {
        for (var start = Clock.RealTime; Clock.RealTime < start + 1;)
            Frame();
        // The game does the same at the end of a load. It also gives the next round other memory, which may suit the processor's caches
        // better or worse.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        // Frames are timed one by one: of several in a row, other programs always disturb one.
        return Enumerable.Range(0, 5000).Min(static _ => Result.Time(Frame));
    }

    private static void Frame() => GameLoop.Frame(1 / 60f);

    private static void AddCamera()
    {
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Orthographic = true;
        camera.OrthographicSize = 30;
        camera.Transform.Position = new(0, 0, -50);
    }

    /// <summary>Makes a bullet as actors do: a copy of an animation on an object of its own.</summary>
    private static void Shoot(Vector3 position)
    {
        var body = FrameManager.Instance!.CreateVisualObject(ResourceManager.Instance!.InstantiateTemplate("Logic/Actor", position, GameDefine.RIGHT)!.Transform).Owner;
        body.Transform.Position = position;
        var bullet = body.Add<Bullet>();
        bullet.State = ResourceManager.Instance.GetRuntimeAnimTable("Animation/Role/tobo")!.Child("tobo_walk")!.Clone(body).Get<AnimationState2D>()!;
        bullet.State.ManualStart();
        bullet.State.Play();
        bullet.Render = body.Child("ActorAnim")!.Get<SpriteRenderer>()!;
        bullet.Render.SharedMaterial = bullet.State.spRender!.SharedMaterial;
        bullet.State.SetSpriteRenderer(bullet.Render, changetexture: true);
        bullet.Shadow.InitShadow(body.Transform);
        bullet.Shadow.SetShadowParam(ActorShadowType.AST_Shadow, GameDefine.SHADOW_COLOR, true, default);
        bullet.Shadow.CreateShadow();
        bullet.State.Owner.Active = false;
    }

    /// <summary>Updates the picture of an actor as a fight does, but not what the actor decides.</summary>
    private sealed class Acting : Component
    {
        private ActorAnimation _animation = null!;

        public ActorProcess Actor = null!;

        protected override void OnStart() => _animation = Actor.m_visual.GetVisualObject().m_visualObject!.Owner.GetBelow<ActorAnimation>()!;

        protected override void OnFrame()
        {
            // Only the picture is moved: moving the actor itself isn't measured here.
            var position = Actor.LogicTransform.Position with { Y = Clock.FrameCount % 2 * 0.1f };
            FrameManager.Instance!.AddFrameInfo(Actor.m_visual.GetVisualObject(), position, flash: false);
            _animation.UpdateAnimation(Clock.Delta);
        }
    }

    private sealed class Moving : Component
    {
        protected override void OnFrame() => Transform.LocalPosition += new Vector3(Clock.FrameCount % 2 == 0 ? 0.1f : -0.1f, 0, 0);
    }

    private sealed class Bullet : Component
    {
        public readonly ActorShadow Shadow = new();
        public AnimationState2D State = null!;
        public SpriteRenderer Render = null!;

        protected override void OnFrame()
        {
            Transform.LocalPosition += new Vector3(Clock.FrameCount % 2 == 0 ? 0.1f : -0.1f, 0, 0);
            State.ManualUpdate(Clock.Delta);
            State.SetSpriteRenderer(Render, changetexture: false);
            State.SetSpriteRenderer(Shadow.GetShadowRender(), changetexture: false);
            Shadow.UpdateShadowPosition(State.mAnchor);
            Shadow.SetShadowRotate(GameDefine.SHADOW_RIGHT);
        }
    }
}
