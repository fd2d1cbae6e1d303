/*
 * Checks the texts that pop up over an actor: their movement, stacking, limits and reuse of
 * labels. UIFollowTarget carries the actor's place from the game's camera over to that of the
 * interface, and HUDText puts labels there. The constructor connects the two, but each test that
 * shows texts has to call Init on HUDText before it adds any.
 */
using System.Numerics;
using Zvk.Client.Ui.Hud;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Widgets.Labels;

namespace Zvk.Tests.Client.Ui;

/// <summary>Texts over an actor who stands in the middle of the picture.</summary>
public sealed class HudTextTests : GameTest
{
    private readonly SceneObject _actor = new("Actor");
    private readonly UIFollowTarget _follow = Make<UIFollowTarget>();
    private readonly HUDText _texts;

    public HudTextTests()
    {
        // One unit of the interface is a hundredth of a world unit, seen from a distance of 10.
        _follow.Owner.SetParent(new SceneObject("Numbers"));
        _follow.Owner.Parent!.Transform.LocalScale = new(0.01f);
        var (game, ui) = (Make<Camera>(), Make<Camera>());
        game.Transform.Position = new(0, 0, -20);
        ui.Transform.Position = new(0, 0, -10);
        // The texts belong 1 above the actor. Seen from 20 away, that is as high as 0.5 seen from
        // 10, which makes 50 units of the interface.
        _follow.Init(_actor.Transform, game, ui, new(0, 1, 0));
        _texts = _follow.Add<HUDText>();
    }

    /// <summary>
    /// Labels far below the picture count as unused and are left out. The rest are sorted by text,
    /// so an index follows the alphabet and not the order of adding.
    /// </summary>
    private Label[] Shown => [.. _follow.Owner.Parent!.GetAllBelow<Label>().Where(label => label.Transform.LocalPosition.Y > -5000).OrderBy(label => label.text)];

    private void Add(string text, bool jump = true, bool world = false) => _texts.Add(text, Color.White, Vector3.Zero, 0, jump, world);

    [Fact]
    public void A_text_pops_up_rises_and_fades_and_its_label_is_used_again()
    {
        _texts.Init(2, _actor.Transform);
        Add("12");
        Frames(1, 0.05f);
        Assert.Equal(1, Shown[0].alpha);
        // Not exact, since a clock that has run for hours has fewer digits for parts of a second.
        Assert.Equal(0.104f, Shown[0].Transform.LocalScale.X, 0.02f);
        // After 30 steps, 1.5 seconds, the text has its full size and has risen by 20; at 2.25
        // seconds it is fading, and at 3.25 it is gone.
        Frames(29, 0.05f);
        Assert.Equal((1f, 20f), (Shown[0].Transform.LocalScale.X, MathF.Round(Shown[0].Transform.LocalPosition.Y, 1)));
        Frames(15, 0.05f);
        Assert.InRange(Shown[0].alpha, 0.1f, 0.5f);
        Frames(20, 0.05f);
        Assert.False(_texts.isVisible);
        // Init allowed 2 labels, so of five texts at once only the first two appear, in the labels
        // already there.
        for (var i = 0; i < 5; i++)
            Add($"{i}");
        Frames(1, 0.05f);
        Assert.Equal(["0", "1"], Shown.Select(label => label.text));
        Assert.Equal(2, _follow.Owner.Parent!.GetAllBelow<Label>().Count);
    }

    [Fact]
    public void Texts_of_the_same_moment_stack_up_with_the_oldest_on_top()
    {
        _texts.Init(5, _actor.Transform);
        Add("a");
        Add("b");
        Add("c");
        Add("d", jump: false);
        Frames(10, 0.05f);
        var places = Shown.Select(label => label.Transform.LocalPosition.Y).ToArray();
        // Measured from the newest text, so that the common rise drops out: each older one is 16
        // higher.
        Assert.Equal([48, 32, 16, 0], places.Select(y => MathF.Round(y - places[3])));
    }

    [Fact]
    public void A_text_bound_to_a_place_stays_there_when_the_actor_moves()
    {
        _texts.Init(5, _actor.Transform);
        Add("stays", world: true);
        Add("goes");
        _actor.Transform.Position = new(2.01f, 0.01f, 0);
        Frames(10, 0.05f);
        // The actor stands 1 up and 2 to the right, and the game's camera is twice as far away as that of the interface.
        Assert.Equal(new(100, 50, 0), _follow.Transform.LocalPosition);
        var stays = Shown[1].Transform.LocalPosition;
        // The bound text keeps the actor's old place, 0 across and 50 up plus its own rise, while
        // the other one stays at 0 relative to the moved target.
        Assert.Equal((0f, true), (stays.X, stays.Y is > 50 and < 90));
        Assert.Equal(0, Shown[0].Transform.LocalPosition.X);
    }

    [Fact]
    public void Texts_of_an_actor_high_up_stay_below_their_limit()
    {
        _follow.highest = 80;
        // At 7 + 1 = 8 up, the texts would be at 400; only the height is cut to 80, not the 100
        // across.
        _actor.Transform.Position = new(2.01f, 7, 0);
        Frames(1);
        Assert.Equal(new(100, 80, 0), _follow.Transform.LocalPosition);
    }

    [Theory]
    [InlineData(2, 1.5f)]
    [InlineData(0.5f, 0.8f)]
    public void Texts_grow_and_shrink_with_their_actor_within_limits(float size, float expected)
    {
        // The size must be set before Init, which makes the scale curve from it: 2 is held at 1.5,
        // and 0.5 at 0.8.
        _actor.Transform.LocalScale = new(size);
        _texts.Init(1, _actor.Transform);
        Assert.Equal(expected, _texts.m_scaleCurve.Evaluate(1));
    }

    [Fact]
    public void A_disabled_text_component_shows_nothing()
    {
        _texts.Init(1, _actor.Transform);
        _texts.Enabled = false;
        Add("12");
        Assert.False(_texts.isVisible);
    }

    [Fact]
    public void A_text_bound_to_a_place_disappears_with_its_actor()
    {
        var parent = _follow.Owner.Parent!;
        _texts.Init(1, _actor.Transform);
        Add("12", world: true);
        // The bound label must follow the target's state: hidden with it, back with it, and gone
        // from the parent once it is destroyed.
        _follow.Owner.Active = false;
        Assert.Empty(parent.GetAllBelow<Label>());
        _follow.Owner.Active = true;
        Assert.Single(parent.GetAllBelow<Label>());
        _follow.Owner.Destroy();
        Frames(1);
        Assert.Empty(parent.Children);
    }
}
