/*
 * Draws batches of quads through a small renderer of its own and checks the pixels of the picture,
 * or that drawing is refused. Each test fills the panel's list first. Rendering the camera then
 * calls Draw, which hands the batches to the draw list in that order. Two tests examine nested
 * clip areas, one the limit on the number of quads, and one that different paint modes need only
 * one draw call.
 */
using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;

namespace Zvk.Tests.Engine.Graphics;

public class BatchTests : DrawingTest
{
    private static readonly Color _red = new(1, 0, 0);

    /// <summary>Gives batches to the draw list, as the panel of a window does.</summary>
    private sealed class Panel : Renderer
    {
        public readonly List<QuadBatch> Batches = [];

        protected internal override bool ComesFirst => true;

        protected internal override void Draw(DrawList list)
        {
            foreach (var batch in Batches)
                list.Add(this, batch);
        }
    }

    [Fact]
    public void Nested_clip_areas_with_soft_edges_cut_correctly_even_when_turned()
    {
        var camera = Camera();
        var outer = new SceneObject("Outer");
        var panel = new SceneObject("Panel", outer).Add<Panel>();
        // The quarter turn swaps the sides: the inner area reaches 0.8 along the picture's x and
        // 0.6 along its y. The outer area isn't turned and cuts y at 0.3. The soft edge is 0.4
        // wide, so x = 0.6 lies in its middle and shows half the red.
        panel.Transform.LocalEuler = new(0, 0, 90);
        var area = new ClipArea(panel.Transform)
        {
            Rect = new(-0.6f, -0.8f, 1.2f, 1.6f),
            Softness = new(0, 0.4f),
            Outer = new ClipArea(outer.Transform) { Rect = new(-1, -0.3f, 3, 0.6f) },
        };
        // The quad is larger than the view, so the shape that is seen comes from the clip areas
        // alone.
        var batch = new QuadBatch { Clip = area };
        batch.Add(new(-2, -2, 4, 4), new(0, 0, 1, 1), _red);
        panel.Batches.Add(batch);

        var picture = Screenshot(camera);

        AssertColor(_red, picture, 0, 0);
        AssertColor(_red, picture, 0, 0.28f);
        AssertColor(Color.Black, picture, 0, 0.32f);
        // The panel's y runs along the picture's x: there its edges are soft.
        AssertColor(new(0.5f, 0, 0), picture, 0.6f, 0, tolerance: 6);
        AssertColor(new(0.5f, 0, 0), picture, -0.6f, 0, tolerance: 6);
        AssertColor(Color.Black, picture, 0.82f, 0);
    }

    [Fact]
    public void A_long_chain_of_nested_clip_areas_cuts_correctly()
    {
        var camera = Camera();
        var panel = new SceneObject("Panel").Add<Panel>();
        ClipArea? area = null;
        // Each area takes the one before it as its outer area, so the last is cut by all 40. Only
        // the first is small, with edges at 0.3. The others are shifted by up to 0.39, and every
        // second one is mirrored and doubled, but none comes closer to the middle than 0.6. If the
        // first were lost along the chain, red would show at 0.32.
        for (var i = 0; i < 40; i++)
        {
            var frame = new SceneObject("Area", panel.Owner).Transform;
            (frame.LocalPosition, frame.LocalScale) = (new(i * 0.01f, 0, 0), new(i % 2 == 0 ? 1 : -2, 1, 1));
            area = new ClipArea(frame) { Rect = i == 0 ? new(-0.3f, -0.3f, 0.6f, 0.6f) : new(-1, -1, 2, 2), Outer = area };
            // The outer areas have quads of their own: these must not change how the inner ones are cut.
            var batch = new QuadBatch { Clip = area };
            batch.Add(new(-2, -2, 4, 4), new(0, 0, 1, 1), _red);
            panel.Batches.Add(batch);
        }

        var picture = Screenshot(camera);

        AssertColor(_red, picture, 0, 0);
        AssertColor(_red, picture, 0.28f, 0);
        AssertColor(Color.Black, picture, 0.32f, 0);
        AssertColor(Color.Black, picture, -0.32f, 0);
    }

    /// <summary>Downloaded scripts can add any number of quads. If the sizes overflowed, these would be written over the program's memory.</summary>
    [Fact]
    public void A_frame_with_more_quads_than_fit_into_memory_is_refused()
    {
        var batch = new QuadBatch();
        // 32,768 quads, listed 1,024 times, make 33,554,432. With four corners each, 16 bytes a
        // corner would already reach 2^31, one more than an int can hold. The list repeats the
        // same batch, so the test itself needs little memory.
        batch.Add(1 << 15);
        new SceneObject("Panel").Add<Panel>().Batches.AddRange(Enumerable.Repeat(batch, 1 << 10));
        Assert.Throws<InvalidOperationException>(Camera().Render);
    }

    [Fact]
    public void Quads_with_different_paint_modes_share_one_draw_call()
    {
        var camera = Camera();
        var panel = new SceneObject("Panel").Add<Panel>();
        var leaf = new Texture(8, 8, "Leaf");
        Array.Fill(leaf.Picture!.Pixels, new Color32(0, 200, 0));
        var batch = new QuadBatch { Texture = leaf };
        Color32 tint = new Color(0.4f, 0, 0);
        // Mode n is drawn from x = n × 0.5 - 1.25 with a width of 0.4, so the centres lie at
        // -1.05, -0.55 and so on, where the colours are read below.
        for (var mode = PaintMode.Normal; mode <= PaintMode.Light; mode++)
            batch.Add(new((int)mode * 0.5f - 1.25f, -0.2f, 0.4f, 0.4f), new(0, 0, 1, 1), mode is PaintMode.Normal or PaintMode.Grey or PaintMode.Light ? Color32.White : tint, mode);
        panel.Batches.Add(batch);
        // The blue square lies behind the quads. It shows which modes cover the background and
        // which add to it: only Light keeps the 0.5 of blue.
        Square(new(0, 0, 0.5f), 1, 0).SortingOrder = -1;
        var calls = Gpu.DrawCalls;

        var picture = Screenshot(camera);

        // The counter keeps running, so only the difference counts. It includes the square behind,
        // which has to share the call as well.
        Assert.Equal(1, Gpu.DrawCalls - calls);
        var green = 200 / 255f;
        AssertColor(new(0, green, 0), picture, -1.05f, 0);
        // Grey weights green by 0.587, so 200 / 255 becomes about 0.46 in all three channels.
        AssertColor(new(green * 0.587f, green * 0.587f, green * 0.587f), picture, -0.55f, 0);
        AssertColor(new(0.4f, 0, 0), picture, -0.05f, 0);
        AssertColor(new(0.4f, green, 0), picture, 0.45f, 0);
        AssertColor(new(0, green, 0.5f), picture, 0.95f, 0);
    }
}
