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

/// <summary>What is seen of a fight. Actors walk and strike, what they send flies along, and all of it has shadows.</summary>
public static class FigureRows
{
    private const int Tobo = 1002;
    private const int Actors = 20;
    private const int FlyingForEach = 3;
    private const int HeldByEach = 2;

    /// <summary>Actors and what flies have a shadow each.</summary>
    private const int Seen = Actors * (2 + 2 * FlyingForEach + HeldByEach);

    public static readonly Row[] All =
    [
        new($"figures: {Actors} actors, what flies, shadows, props, against {Seen} sprites", 4, static () => Result.CompareBest(static () => TimeFigures(Actors), static () => TimeSprites(Seen))),
        new($"figures: twice as many against {Actors} actors", 2.2, static () => Result.CompareBest(static () => TimeFigures(Actors * 2), static () => TimeFigures(Actors))),
    ];

    private static double TimeFigures(int actors)
    {
        var time = 0.0;
        SampleGame.Measure(() =>
        {
            var stage = new SmallStage();
            var held = XlsxDataManager.Data!.ActorConfig.Get(Tobo)!.HookObject;
            while (held.Count < HeldByEach)
                held.Add(held[0]);
            Look();
            Clock.StepLength = float.MaxValue;
            for (var i = 0; i < actors; i++)
            {
                var actor = stage.Join(Tobo, i + 1);
                actor.LogicTransform.Position = new(i % 10 - 5, 0, i / 10);
                new SceneObject("step").Add<Acting>().Actor = actor;
                for (var k = 0; k < FlyingForEach; k++)
                    Send(new(i % 10 - 5, 2 + k, i / 10));
            }
            time = Best();
            Clock.StepLength = Clock.FixedStep;
            return new("", "", 0);
        });
        return time;
    }

    private static double TimeSprites(int count)
    {
        var time = 0.0;
        SampleGame.Measure(() =>
        {
            Look();
            for (var i = 0; i < count; i++)
            {
                var sprite = new SceneObject("sprite").Add<SpriteRenderer>();
                sprite.Sprite = new Sprite(Texture.White);
                sprite.Transform.Position = new(i % 20 - 10, i / 20, 0);
                sprite.Add<Moving>();
            }
            time = Best();
            return new("", "", 0);
        });
        return time;
    }

    private static double Best()
    {
        for (var start = Clock.RealTime; Clock.RealTime < start + 1;)
            Frame();
        // As at the end of a load; and the next round gets other memory, which may suit the processor's caches better or worse.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive, blocking: true, compacting: true);
        // One by one: of several in a row, one is always disturbed.
        return Enumerable.Range(0, 5000).Min(static _ => Result.Time(Frame));
    }

    private static void Frame() => GameLoop.Frame(1 / 60f);

    private static void Look()
    {
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Orthographic = true;
        camera.OrthographicSize = 30;
        camera.Transform.Position = new(0, 0, -50);
    }

    /// <summary>As actors send things: a copy of an animation, on a body of its own.</summary>
    private static void Send(Vector3 place)
    {
        var body = FrameManager.Instance!.CreateVisualObject(ResourceManager.Instance!.InstantiateTemplate("Logic/Actor", place, GameDefine.RIGHT)!.Transform).Owner;
        body.Transform.Position = place;
        var flying = body.Add<Flying>();
        flying.State = ResourceManager.Instance.GetRuntimeAnimTable("Animation/Role/tobo")!.Child("tobo_walk")!.Clone(body).Get<AnimationState2D>()!;
        flying.State.ManualStart();
        flying.State.Play();
        flying.Render = body.Child("ActorAnim")!.Get<SpriteRenderer>()!;
        flying.Render.SharedMaterial = flying.State.spRender!.SharedMaterial;
        flying.State.SetSpriteRenderer(flying.Render, changetexture: true);
        flying.Shadow.InitShadow(body.Transform);
        flying.Shadow.SetShadowParam(ActorShadowType.AST_Shadow, GameDefine.SHADOW_COLOR, true, default);
        flying.Shadow.CreateShadow();
        flying.State.Owner.Active = false;
    }

    /// <summary>As a fight shows its actors, but without what they decide.</summary>
    private sealed class Acting : Component
    {
        private ActorAnimation _animation = null!;

        public ActorProcess Actor = null!;

        protected override void OnStart() => _animation = Actor.m_visual.GetVisualObject().m_visualObject!.Owner.GetBelow<ActorAnimation>()!;

        protected override void OnFrame()
        {
            // Where its picture is to go: what moves the actor itself is no part of this.
            var place = Actor.LogicTransform.Position with { Y = Clock.FrameCount % 2 * 0.1f };
            FrameManager.Instance!.AddFrameInfo(Actor.m_visual.GetVisualObject(), place, flash: false);
            _animation.UpdateAnimation(Clock.Delta);
        }
    }

    private sealed class Moving : Component
    {
        protected override void OnFrame() => Transform.LocalPosition += new Vector3(Clock.FrameCount % 2 == 0 ? 0.1f : -0.1f, 0, 0);
    }

    private sealed class Flying : Component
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
