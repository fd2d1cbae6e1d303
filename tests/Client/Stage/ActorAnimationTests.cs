/*
 * Tests the sets of animations that move a figure: flat ones made of sprites, and one that plays
 * the clips of a model. An action names a move; the set finds it, gives the action its length,
 * plays it and reports its end through a callback. The tests advance time by hand with
 * UpdateAnimation and compare the warnings in the log. Each has a fresh actor with a picture below
 * it, to which the set is added.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Content;
using Zvk.Client.Core.Managers;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Tests.Client.Stage;

/// <summary>Sets of animations, made from the figures of the sample game.</summary>
public sealed class ActorAnimationTests : GameTest
{
    private readonly SceneObject _actor = new("actor");
    private readonly SceneObject _picture;

    public ActorAnimationTests()
    {
        // The facade must be started before it can take managers. What the start logs is cleared
        // at the end, since some tests compare the warnings exactly.
        AppFacade.Instance.StartUp(new SceneObject("managers"));
        AppFacade.Instance.AddManager<ResourceManager>();
        _picture = new("ActorAnim", _actor);
        _picture.Add<SpriteRenderer>();
        Logged.Clear();
    }

    /// <summary>
    /// Read anew at each use, so it holds what was logged up to that moment.
    /// </summary>
    private string[] Warnings => LoggedOf("Actor", "Resource");

    [Fact]
    public void An_action_shows_its_own_move_one_of_another_figure_or_an_empty_frame()
    {
        var actions = new[] { Action("stand"), Action("hop", "attack_1", "tobo"), Action("wait", "0.5"), Action("dance"), Action("swim", set: "eel") };
        // "wait" names a number and not a move, so it shows an empty frame for that time. Its hit
        // range ends at 0.7, later than 0.5, so the action is extended to 0.7.
        actions[2].hitDataList.Add(new ActionHitData { HitBox = new() { A = new(), B = new() { X = 1 }, Range = { new TickRange { End = 0.7f } } } });
        var set = Make(actions);
        // Only the first three actions are compared, as Zip stops at the shorter list. The other
        // two have no animation: for "dance" the log says that the table has a superfluous entry
        // to delete, for "swim" that the resource was not found.
        Assert.All(actions.Zip([24 / 15f, 14 / 15f, 0.7f]), static pair => Assert.Equal(pair.Second, pair.First.totalDuration, 1e-5));
        Assert.Equal(AnimationState2D.Transparent, set.GetAnimationState2D("wait")!.mSpriteList[0]!.Texture.Name);
        Assert.Contains("logic表里面多余配置了 mira_dance 动画, 快删掉.", Warnings);
        Assert.Contains("找不到资源 swim", Warnings);
    }

    [Fact]
    public void The_end_of_an_animation_is_reported_once_and_an_unknown_one_only_warns()
    {
        var set = Make(Action("attack_1"));
        var ended = new List<string>();
        set.SetAnimEndCallback(ended.Add);
        var playing = set.SyncAnimation("attack_1", 2);
        for (var i = 0; i < 20; i++)
            set.UpdateAnimation(0.05f);
        Assert.Equal("attack_1", Assert.Single(ended));
        Assert.Equal(1, playing.GetNormalizedTime());
        Assert.True(set.SyncAnimation("sing", 1).IsNull());
        // After an unknown name there is nothing to play; the update must neither fail nor warn a
        // second time.
        set.UpdateAnimation(1);
        Assert.Equal(["sing"], Warnings);
    }

    [Fact]
    public void A_model_plays_its_clips()
    {
        var model = new SceneObject("model");
        // The clips have no curves, as only their lengths count here. "bite" lasts nine steps; at
        // speed 2, four steps bring it to 8 / 9 and the fifth to its end, which the later ones
        // must not report again.
        model.Add<ClipAnimation>(clips => clips.Clips = [new("rest", [], length: 9), new("bite", [], length: Clock.FixedStep * 9)]);
        var set = _picture.Add<ActorAnimation3D>();
        set.InitAnimation3D(model, "dragon", 1);
        var ended = new List<string>();
        set.SetAnimEndCallback(ended.Add);
        var playing = set.SyncAnimation("bite", 2);
        Play(4);
        Assert.Empty(ended);
        Assert.Equal(8 / 9f, playing.GetNormalizedTime(), 1e-4f);
        Play(4);
        Assert.Equal("bite", Assert.Single(ended));
        Assert.True(set.SyncAnimation("sing", 1).IsNull());
        Assert.Equal(["sing"], Warnings);

        void Play(int steps)
        {
            for (var i = 0; i < steps; i++)
            {
                // The frame moves the clip itself, and the set then looks at how far it has come,
                // so each step needs both in this order.
                Frames(1);
                set.UpdateAnimation(Clock.FixedStep);
            }
        }
    }

    [Fact]
    public void A_held_object_follows_the_hand_whichever_way_the_actor_faces()
    {
        var set = Make(Action("stand"));
        // Hooks have to be named before InitAnimation, which makes an object for them below
        // HookRoot.
        set.m_hooks.AddRange(["", "nothing"]);
        set.InitAnimation(_actor.Transform);
        set.SyncAnimation("stand", 1);
        set.UpdateRenderPosition();
        var held = _picture.Child("HookRoot/nothing")!.Transform;
        var right = held.Position;
        Assert.InRange(right.X, 0.1f, 0.5f);
        // Facing left mirrors the hand: X changes its sign, while Z stays as it was.
        _actor.Transform.Rotation = GameDefine.LEFT;
        set.UpdateRenderPosition();
        Assert.Equal(-right.X, held.Position.X, 1e-4);
        Assert.Equal(right.Z, held.Position.Z, 1e-4);

        set.ResetAnimationRotate(90, init: true, new(20, 0, 0));
        set.UpdateRenderPosition();
        // The second call would show an offset that is added each time and not set.
        set.UpdateRenderPosition();
        // Not exact: after a fight in the same process, pictures lean towards the camera of that fight.
        Assert.True(Vector3.Distance(_picture.Transform.Position, new(-0.2f, -0.2f, 0)) < 0.03f);
    }

    [Theory]
    [InlineData("attack", 0, 0.5f, "")]
    [InlineData("defence_loop", 0, 0, "")]
    [InlineData("attack", 0.5f, 0.5f, "保护时间大于动作时间")]
    public void An_action_lasts_as_long_as_its_animation(string name, float protect, float protected_, string warning)
    {
        var action = Action(name);
        action.protectTime = protect;
        ActorAnimation.FixLogicData(action, 0.5f);
        // The first call fixes the length at 0.5 and the second, with 9, must change nothing. A
        // protection time of 0 becomes the whole length for "attack" but stays 0 for
        // "defence_loop". One of 0.5 set by hand, as long as the action, brings the warning that
        // protection exceeds the action.
        ActorAnimation.FixLogicData(action, 9);
        Assert.Equal((0.5f, protected_, 0.5f), (action.totalDuration, action.protectTime, action.comboEnd));
        Assert.Contains(warning, string.Concat(Warnings), StringComparison.Ordinal);
    }

    /// <summary>
    /// Adds the set to the picture and then prepares it for "mira". The lengths of the given
    /// actions are filled in on the way, so tests can read them afterwards from the same objects.
    /// </summary>
    private ActorAnimation2D Make(params ActionLogicData[] actions)
    {
        var set = ResourceManager.Instance!.AddActorAnimation2D(_picture.Transform, "mira", [.. actions]);
        set.InitAnimation2D("mira");
        return set;
    }

    /// <summary>
    /// Without a move of its own the action plays the one that bears its name.
    /// </summary>
    private static ActionLogicData Action(string name, string? move = null, string set = "mira") =>
        new(0, set, name, new ActionLogicDataProto { Name = name, Animate = move ?? name, ComboRange = new() });
}
