/*
 * Puts figures, effects and puppets on the middle one of three widgets and checks that they are
 * drawn with it and fade with it. The constructor builds an outer panel, an inner panel of depth 7
 * and the widgets Paper, Under and Edge. Followers are added to Under; after a frame their
 * renderers should carry the depth of the inner panel as sorting order and the render queue of
 * Under's batch. Changes of alpha or depth are likewise read only after another frame.
 */
using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Figures;
using Zvk.Client.Ui.Effects;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Puppets;
using Zvk.Tests.Client.Scene;
using Zvk.Widgets;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Client.Ui;

/// <summary>Figures and effects between two widgets of a window.</summary>
public class PanelFollowerTests : SceneTest
{
    private const int Tobo = 1002;
    private const int Wren = 1004;

    /// <summary>
    /// Field initializers run before the constructor of the base class, so the window is taken
    /// before the scene test sets itself up. Dispose goes the other way round.
    /// </summary>
    private readonly Window _window = TestWindow.Take();
    private readonly Panel _outer;
    private readonly Panel _panel;
    private readonly TextureWidget _under;

    public PanelFollowerTests()
    {
        Open<SceneBalance>();
        _outer = new SceneObject("Window", UIBaseProcess.Instance!.Owner).Add<Panel>();
        _panel = new SceneObject("Inner", _outer.Owner).Add<Panel>();
        _panel.depth = 7;
        Widget("Paper", 1);
        _under = Widget("Under", 2);
        // The three widgets share one texture. Ending the batch here keeps Edge out of it, so a
        // follower with the queue of this batch can lie between Under and Edge.
        _under.endsBatch = true;
        Widget("Edge", 3);
    }

    public override void Dispose()
    {
        base.Dispose();
        _window.Leave();
    }

    [Fact]
    public void A_figure_is_drawn_right_above_its_widget_and_fades_with_the_window()
    {
        var preview = _under.Owner.Add<ActorUIPreview>();
        var figure = preview.ResetActor(Tobo, 0)!;
        Frames(1);
        // This figure has two kinds of renderer, and both have to follow the widget. The sprite
        // takes the alpha in its colour, the mesh in the "_TintColor" of its material.
        var (body, bread) = (figure.GetBelow<SpriteRenderer>()!, figure.GetBelow<MeshRenderer>()!);
        Assert.Equal((7, _under.batch!.renderQueue), (body.SortingOrder, body.RenderQueue));
        Assert.Equal((7, _under.batch.renderQueue), (bread.SortingOrder, bread.RenderQueue));

        _outer.alpha = 0.5f;
        _panel.depth = 9;
        Frames(1);
        // The alpha was set on the outer panel and the depth on the inner one, so the figure takes
        // the alpha of the whole chain of panels but the order of the panel it is in.
        Assert.Equal((0.5f, 0.5f, 9), (body.Color.A, bread.Material.GetColor("_TintColor").A, body.SortingOrder));

        body.SortingOrder = 1;
        // Asks for the order to be applied again, which the next frame does. The value set by hand
        // is then replaced by the panel's depth.
        preview.ResetRenderOrder();
        Frames(1);
        Assert.Equal(9, body.SortingOrder);
    }

    [Fact]
    public void A_figure_in_a_window_moves_during_a_pause_and_changes_clothes_in_place()
    {
        var preview = _under.Owner.Add<ActorUIPreview>();
        var figure = preview.ResetActor(Wren, 0)!;
        var state = figure.GetBelow<AnimationState2D>()!;
        Zvk.Engine.Frame.Clock.TimeScale = 0;
        preview.SetPlaySpeed(2);
        Frames(4);
        // Four frames at double speed make eight steps although TimeScale is 0, so the figure does
        // not run on the scaled clock.
        Assert.Equal(8 * Zvk.Engine.Frame.Clock.FixedStep, state.time, 1e-3f);

        // The same id with another outfit keeps the figure and only changes the palette index. An
        // id that gives no figure returns null and destroys the old one.
        Assert.Same(figure, preview.ResetActor(Wren, 1));
        Assert.Equal(1, figure.GetBelow<SpriteRenderer>()!.Material.GetFloat("_PaletteIndex"));
        Assert.Null(preview.ResetActor(4711, 0));
        Assert.True(figure.IsDestroyed);
    }

    [Fact]
    public void Previewing_many_figures_unloads_unused_pictures_but_not_the_atlas_of_all_windows()
    {
        var resources = ResourceManager.Instance!;
        var (atlas, sheet) = (resources.GetUIAtlas("Interface"), resources.GetResourceByType<Sheet>("Animation/Preview/miraFrames"));
        var preview = _under.Owner.Add<ActorUIPreview>();
        for (var id = 1001; id <= 1004; id++)
        {
            // Runs before each of the four previews, so the sheet has to survive the first three.
            // Only the fourth unloads it, and the next request then loads a new instance.
            Assert.Same(sheet, resources.GetResourceByType<Sheet>("Animation/Preview/miraFrames"));
            preview.ResetActor(id, 0);
        }
        Assert.NotSame(sheet, resources.GetResourceByType<Sheet>("Animation/Preview/miraFrames"));
        Assert.Same(atlas, resources.GetUIAtlas("Interface"));
    }

    [Fact]
    public void An_effect_is_drawn_right_above_its_widget_and_fades_with_it()
    {
        var generator = _under.Owner.Add<EffectGenerator>(static effect => effect.m_EffectName = "P_BGani_01_L");
        Frames(2);
        var renderers = generator.m_effectInstance!.GetAllBelow<Renderer>();
        Assert.Equal(8, renderers.Count);
        Assert.All(renderers, renderer => Assert.Equal((7, _under.batch!.renderQueue, 1), (renderer.SortingOrder, renderer.RenderQueue, renderer.Fade)));

        (_outer.alpha, _under.alpha) = (0.5f, 0.5f);
        Frames(1);
        // The alphas of panel and widget are multiplied: 0.5 * 0.5 = 0.25.
        Assert.All(renderers, static renderer => Assert.Equal(0.25f, renderer.Fade));
    }

    [Fact]
    public void An_effect_without_a_name_never_plays_and_one_with_a_name_calls_back()
    {
        var called = 0;
        var generator = _under.Owner.Add<EffectGenerator>(static effect =>
            (effect.m_autoPlay, effect.m_closeOnDisable, effect.m_playOnEnable) = (false, true, true));
        Frames(1);
        generator.Play(() => called++);
        Frames(60);
        // Without a name Play makes no instance and drops its callback for good: the count below
        // is 1 and not 2 after the second Play.
        Assert.Equal((0, null, 0), (called, generator.m_effectInstance, generator.Duration));

        generator.m_EffectName = "P_click_01_L";
        // Takes up the new name. The instance is made but stays inactive, as m_autoPlay is off.
        generator.Reset();
        Assert.False(generator.m_effectInstance!.Active);
        generator.Play(() => called++);
        Frames(60);
        Assert.Equal((1, true), (called, generator.m_effectInstance.Active));
        // With m_closeOnDisable and m_playOnEnable set, the instance is hidden and shown along
        // with the component and is not made anew.
        generator.Enabled = false;
        Assert.False(generator.m_effectInstance.Active);
        generator.Enabled = true;
        Assert.True(generator.m_effectInstance.Active);
    }

    [Fact]
    public void An_effect_that_plays_once_after_a_delay_is_removed_after_it_not_before()
    {
        var generator = _under.Owner.Add<EffectGenerator>(static effect => (effect.m_EffectName, effect.m_once, effect.m_delay) = ("P_click_01_L", true, 1));
        Frames(40);
        // A missing instance gives null, which fails here as well. If the delay were counted as
        // playing time, the effect could be gone by now.
        Assert.True(generator.m_effectInstance?.Active);
        Frames(40);
        Assert.Null(generator.m_effectInstance);
    }

    [Fact]
    public void A_puppet_is_drawn_at_its_widget_and_fades_with_it()
    {
        var generator = _under.Owner.Add<SkeletonGenerator>();
        var puppet = ResourceManager.Instance!.GetResourceByType<Puppet>("Puppets/tobo")!;
        var tobo = generator.SetSkeleton(puppet)!;
        // Setting the puppet that is already shown returns the same object, so callers may repeat
        // the call. Null takes the puppet away, and it is destroyed by the next frame.
        Assert.Same(tobo, generator.SetSkeleton(puppet));
        _outer.alpha = 0.5f;
        Frames(1);
        Assert.Equal((7, _under.batch!.renderQueue, 0.5f, new Vector3(100)), (tobo.SortingOrder, tobo.RenderQueue, tobo.Fade, tobo.Transform.LocalScale));
        Assert.Null(generator.SetSkeleton(null));
        Frames(1);
        Assert.True(tobo.IsDestroyed);
    }

    private TextureWidget Widget(string name, int depth) => new SceneObject(name, _panel.Owner).Add<TextureWidget>(widget => (widget.mainTexture, widget.depth) = (Texture.White, depth));
}
