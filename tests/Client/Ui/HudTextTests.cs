using System.Numerics;
using Zvk.Client.Ui.Hud;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Widgets.Labels;

namespace Zvk.Tests.Client.Ui;

/// <summary>Texts over somebody who stands in the middle of the picture.</summary>
public sealed class HudTextTests : GameTest
{
    private readonly SceneObject _somebody = new("Somebody");
    private readonly UIFollowTarget _follow = Make<UIFollowTarget>();
    private readonly HUDText _texts;

    public HudTextTests()
    {
        // A unit of the interface is a hundredth of the world's, as seen from 10 away.
        _follow.Owner.SetParent(new SceneObject("Numbers"));
        _follow.Owner.Parent!.Transform.LocalScale = new(0.01f);
        var (game, ui) = (Make<Camera>(), Make<Camera>());
        game.Transform.Position = new(0, 0, -20);
        ui.Transform.Position = new(0, 0, -10);
        _follow.Init(_somebody.Transform, game, ui, new(0, 1, 0));
        _texts = _follow.Add<HUDText>();
    }

    private Label[] Shown => [.. _follow.Owner.Parent!.GetAllBelow<Label>().Where(label => label.Transform.LocalPosition.Y > -5000).OrderBy(label => label.text)];

    private void Add(string text, bool jump = true, bool world = false) => _texts.Add(text, Color.White, Vector3.Zero, 0, jump, world);

    [Fact]
    public void A_text_pops_up_rises_fades_and_is_used_again()
    {
        _texts.Init(2, _somebody.Transform);
        Add("12");
        Frames(1, 0.05f);
        Assert.Equal(1, Shown[0].alpha);
        // Clocks that ran for hours know a moment less exactly.
        Assert.Equal(0.104f, Shown[0].Transform.LocalScale.X, 0.02f);
        Frames(29, 0.05f);
        Assert.Equal((1f, 20f), (Shown[0].Transform.LocalScale.X, MathF.Round(Shown[0].Transform.LocalPosition.Y, 1)));
        Frames(15, 0.05f);
        Assert.InRange(Shown[0].alpha, 0.1f, 0.5f);
        Frames(20, 0.05f);
        Assert.False(_texts.isVisible);
        for (var i = 0; i < 5; i++)
            Add($"{i}");
        Frames(1, 0.05f);
        Assert.Equal(["0", "1"], Shown.Select(label => label.text));
        Assert.Equal(2, _follow.Owner.Parent!.GetAllBelow<Label>().Count);
    }

    [Fact]
    public void Older_ones_keep_above_those_that_came_in_the_same_moment()
    {
        _texts.Init(5, _somebody.Transform);
        Add("a");
        Add("b");
        Add("c");
        Add("d", jump: false);
        Frames(10, 0.05f);
        var places = Shown.Select(label => label.Transform.LocalPosition.Y).ToArray();
        Assert.Equal([48, 32, 16, 0], places.Select(y => MathF.Round(y - places[3])));
    }

    [Fact]
    public void What_belongs_to_a_place_stays_there_when_somebody_goes()
    {
        _texts.Init(5, _somebody.Transform);
        Add("stays", world: true);
        Add("goes");
        _somebody.Transform.Position = new(2.01f, 0.01f, 0);
        Frames(10, 0.05f);
        // One up and two to the right, seen from twice as far away.
        Assert.Equal(new(100, 50, 0), _follow.Transform.LocalPosition);
        var stays = Shown[1].Transform.LocalPosition;
        Assert.Equal((0f, true), (stays.X, stays.Y is > 50 and < 90));
        Assert.Equal(0, Shown[0].Transform.LocalPosition.X);
    }

    [Fact]
    public void What_follows_somebody_high_up_keeps_below_its_limit()
    {
        _follow.highest = 80;
        _somebody.Transform.Position = new(2.01f, 7, 0);
        Frames(1);
        Assert.Equal(new(100, 80, 0), _follow.Transform.LocalPosition);
    }

    [Theory]
    [InlineData(2, 1.5f)]
    [InlineData(0.5f, 0.8f)]
    public void Texts_are_as_large_as_whom_they_belong_to_within_limits(float size, float expected)
    {
        _somebody.Transform.LocalScale = new(size);
        _texts.Init(1, _somebody.Transform);
        Assert.Equal(expected, _texts.m_scaleCurve.Evaluate(1));
    }

    [Fact]
    public void What_is_switched_off_shows_nothing()
    {
        _texts.Init(1, _somebody.Transform);
        _texts.Enabled = false;
        Add("12");
        Assert.False(_texts.isVisible);
    }

    [Fact]
    public void What_belongs_to_a_place_goes_with_whom_it_belonged_to()
    {
        var place = _follow.Owner.Parent!;
        _texts.Init(1, _somebody.Transform);
        Add("12", world: true);
        _follow.Owner.Active = false;
        Assert.Empty(place.GetAllBelow<Label>());
        _follow.Owner.Active = true;
        Assert.Single(place.GetAllBelow<Label>());
        _follow.Owner.Destroy();
        Frames(1);
        Assert.Empty(place.Children);
    }
}
