/*
 * Checks how a panel gathers widgets into batches, in which order these are drawn and what
 * clipping and anchors do. Picture and Clip build the scene, Frames lets the panels update, and
 * then a test looks at the batches or at pixels of a screenshot. Coordinates count from the middle
 * of the screen. A texture from Plain is a separate one, which matters because widgets can share a
 * batch only with the same texture.
 */
using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Widgets;

public class PanelTests : WidgetTest
{
    [Fact]
    public void Widgets_of_a_list_share_their_batches_by_depth_and_texture()
    {
        // 150 widgets come from 50 items, but there are just three pairs of depth and texture.
        // Batches must form across the items, not within them.
        var card = Plain("Card", Paper);
        for (var i = 0; i < 50; i++)
        {
            var item = new SceneObject($"Item {i}", Root.Owner);
            Picture(card, 0, i * 20 - 500, depth: 1, item);
            Picture(Texture.White, 20, i * 20 - 500, depth: 2, item);
            Write("灯塔", 40, i * 20 - 490, 18, item).depth = 3;
        }
        Frames();

        Assert.Equal(3, Screen.batches.Count);
        // Consecutive render queues fix the drawing order: cards first, then white pictures, then
        // texts.
        Assert.Equal([Panel.FirstRenderQueue, Panel.FirstRenderQueue + 1, Panel.FirstRenderQueue + 2], Screen.batches.Select(batch => batch.renderQueue));
        Camera.Render();
        // The counter keeps running, so the second rendering is measured as a difference. Three
        // batches are expected, and one more call is allowed.
        var calls = Gpu.DrawCalls;
        Camera.Render();
        Assert.InRange(Gpu.DrawCalls - calls, 1, 4);
    }

    [Fact]
    public void A_widget_stays_above_its_backdrop_even_if_its_texture_was_used_before()
    {
        // This picture opens a white batch at depth 0. If the last picture joined it, it would be
        // drawn before the backdrop and vanish behind it.
        Picture(Texture.White, 300, 0);
        Picture(Plain("Backdrop", Paper), 0, 0, depth: 1);
        Picture(Texture.White, 0, 0, depth: 1).color = Ember;
        AssertColor(Ember, Screenshot(), 0, 0);
    }

    [Fact]
    public void A_widget_that_ends_its_batch_shares_it_only_with_widgets_of_its_depth()
    {
        var places = new[] { 1, 2, 2, 3 }.Select(depth => Picture(Texture.White, 0, 0, depth)).ToArray();
        Frames();
        Assert.Single(Screen.batches);
        // The flag is set on the first of two widgets with depth 2. The other one may still join
        // the batch, but the widget with depth 3 has to start the next one.
        places[1].endsBatch = true;
        Frames();
        Assert.Equal([0, 0, 0, 1], places.Select(place => place.batch!.renderQueue - Panel.FirstRenderQueue));
    }

    [Fact]
    public void Widgets_and_panels_of_a_higher_depth_cover_lower_ones()
    {
        var low = Picture(Texture.White, 0, 0, depth: 1);
        var high = Picture(Plain("Other", Color.White), 0, 0, depth: 2);
        (low.color, high.color) = (Ember, Glass);
        AssertColor(Glass, Screenshot(), 0, 0);
        Assert.True(high.batch!.renderQueue > low.batch!.renderQueue);

        // A changed depth must reorder the batches, even though the widgets were created in the
        // other order.
        low.depth = 3;
        AssertColor(Ember, Screenshot(), 0, 0);

        var window = new SceneObject("Window", Root.Owner).Add<Panel>();
        window.depth = 1;
        // The widget has depth 0 and still covers low with depth 3, because the depths of the
        // panels are compared first.
        Picture(Texture.White, 0, 0, depth: 0, window.Owner).color = Lamp;
        AssertColor(Lamp, Screenshot(), 0, 0);
        window.alpha = 0;
        AssertColor(Ember, Screenshot(), 0, 0);
        low.alpha = 0;
        // No frame runs in between: a widget that has become invisible leaves its batch at once.
        Assert.Null(low.batch);
    }

    [Fact]
    public void A_widget_that_has_moved_to_another_panel_goes_on_changing()
    {
        var above = new SceneObject("Above", Root.Owner).Add<Panel>();
        var widget = Picture(Texture.White, 0, 0, depth: 0, above.Owner);
        Frames();
        widget.Owner.SetParent(Root.Owner);
        // This frame moves the widget into its new panel. The colour changes afterwards, so the
        // new panel has to notice it and not the old one.
        Frames();
        widget.color = Ember;
        AssertColor(Ember, Screenshot(), 0, 0);
    }

    [Fact]
    public void The_additional_parameter_of_a_widget_reaches_its_shader()
    {
        // The shader paints mode.y as red, so a parameter of 0.5 must give half red.
        var widget = Picture(Texture.White, 0, 0);
        (widget.material, widget.additionalParam) = (new(new Shader("Number", "vec4 paint() { return vec4(mode.y, 0.0, 0.0, 1.0); }")), 0.5f);
        AssertColor(new(0.5f, 0, 0), Screenshot(), 0, 0);
    }

    [Fact]
    public void A_still_screen_allocates_nothing_and_changed_widgets_are_drawn_again()
    {
        // Twenty columns and fifteen rows, 50 units apart. Widget 210 stands in column 10 and row
        // 10, which is (0, 100).
        var widgets = Enumerable.Range(0, 300).Select(i => Picture(Texture.White, i % 20 * 50 - 500, i / 20 * 50 - 400)).ToArray();
        var label = Write("1", 0, 0, 40, color: Lamp);
        // Two things allocate a little, once: a resting pointer asks for a tooltip, and after 300 frames destroyed renderers are dropped.
        Frames(310);
        var before = GC.GetAllocatedBytesForCurrentThread();
        Frames(10);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);

        widgets[210].color = Ember;
        // From (0, 100) to (0, 400), above the top row at 300. The pixels must show three things:
        // the widget in its new place, the background in the old one, and its neighbour at (50,
        // 100) unchanged.
        widgets[210].Transform.LocalPosition += new Vector3(0, 300, 0);
        label.text = "12345";
        var picture = Screenshot();
        AssertColor(Ember, picture, 0, 400);
        AssertColor(Plum, picture, 0, 100);
        AssertColor(Color.White, picture, 50, 100);
    }

    [Fact]
    public void Nested_clip_areas_both_cut_and_scrolling_changes_what_is_visible()
    {
        // The areas of 400 by 200 and 200 by 400 overlap in a square of 200, so pixels are visible
        // up to 100 from the middle and not at 105.
        var outer = Clip(Root.Owner, 400, 200);
        var inner = Clip(outer.Owner, 200, 400);
        var widget = Picture(Texture.White, 0, 0, parent: inner.Owner);
        (widget.width, widget.height) = (1000, 1000);
        var picture = Screenshot();
        AssertColor(Color.White, picture, 95, 95);
        AssertColor(Plum, picture, 105, 0);
        AssertColor(Plum, picture, 0, 105);

        // The upper edge now fades between y = 50 and y = 100, so at 75 the widget and the
        // background are mixed half and half.
        outer.clipSoftness = new(0, 50);
        AssertColor(Color.Lerp(Plum, Color.White, 0.5f), Screenshot(), 0, 75, tolerance: 6);

        // The picture spans x from 130 to 170, outside the inner area, which ends at 100. The
        // offset of 100 moves that area to 0 to 200.
        var far = Picture(Texture.White, 150, 0, parent: inner.Owner);
        Assert.False(inner.IsVisible(far));
        inner.clipOffset = new(100, 0);
        Assert.True(inner.IsVisible(far));
    }

    [Fact]
    public void The_anchored_sides_of_a_widget_follow_their_target_and_the_screen()
    {
        var card = Picture(Texture.White, 100, 50);
        (card.width, card.height) = (300, 200);
        var line = Picture(Texture.White, 0, 0);
        line.SetAnchor(card.Owner, left: 10, right: -10);
        // 10 units less on both sides give 300 - 20 = 280. The other two sides lie on the card's,
        // hence the height of 200.
        Assert.Equal((280, 200), (line.width, line.height));

        card.width = 500;
        Frames();
        Assert.Equal((480, 200), (line.width, line.height));
        Assert.Equal(card.worldCenter.X, line.worldCenter.X, 0.001f);

        line.SetAnchor(Root.Owner);
        Assert.Equal((1920, 1080), (line.width, line.height));
    }

    [Fact]
    public void Texts_look_the_same_after_the_glyph_page_was_full_and_cleared()
    {
        // The glyphs of this label are thrown away when the page is cleared, so it must fetch them
        // again by itself and look as before.
        var label = Write("灯塔", -400, 0, 60, color: Lamp);
        var first = Screenshot();
        // These are more characters than the page holds.
        for (var code = 0x4E00; code < 0x4E00 + 3000; code++)
            Engine.Text.GlyphPage.Find(Font, code, 72 + code % 4, default);
        Frames(2);

        var again = Screenshot();
        // The green channel may differ by 2, since glyphs can land elsewhere on the page and be
        // sampled slightly differently.
        Assert.All(Enumerable.Range(0, first.Pixels.Length), i => Assert.InRange(again.Pixels[i].G - first.Pixels[i].G, -2, 2));
        Assert.Contains(Logged, line => line.Contains("glyph page"));
        Assert.NotNull(label.batch);
    }

    [Fact]
    public void Texts_stay_visible_while_characters_are_prepared_for_others()
    {
        Write("灯塔", -400, 0, 60, color: Lamp);
        var first = Screenshot();
        var again = first;
        var page = Engine.Text.GlyphPage.Revision;
        // Runs until the page has changed. A picture is taken after each request, so the last one
        // shows the label right after the change.
        for (var code = 0x5000; Engine.Text.GlyphPage.Revision == page; code += 5)
        {
            Font.RequestCharacters(string.Concat(Enumerable.Range(code, 5).Select(next => (char)next)), 200);
            again = Screenshot();
        }
        Frames(20); // Finishes the requests: the rest would slow down the next test.
        Assert.All(Enumerable.Range(0, first.Pixels.Length), i => Assert.InRange(again.Pixels[i].G - first.Pixels[i].G, -2, 2));
    }

    private Panel Clip(SceneObject parent, int width, int height)
    {
        var panel = new SceneObject("Clip", parent).Add<Panel>();
        (panel.clips, panel.clipSize, panel.depth) = (true, new(width, height), 1);
        return panel;
    }

    private TextureWidget Picture(Texture texture, float x, float y, int depth = 0, SceneObject? parent = null)
    {
        var widget = Add<TextureWidget>("Picture", x, y, 40, 40, parent, depth: depth);
        widget.mainTexture = texture;
        return widget;
    }

    private static Texture Plain(string name, Color color)
    {
        var texture = new Texture(4, 4, name);
        // Filled before a widget uses the texture, so that the plain colour is what gets drawn.
        Array.Fill(texture.Picture!.Pixels, color);
        return texture;
    }
}
