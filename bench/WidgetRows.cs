/*
 * Measures what a panel of 1,000 widgets costs when nothing or one label changes, against
 * rebuilding the whole panel, and how many draw calls a part of it takes. Fill clears the world,
 * builds the widgets and runs one frame, so that the first build of the panel is not measured.
 * Measure or the row itself clears the world at the end. The font is loaded once and shared by the
 * rows.
 */
using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Text;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Bench;

/// <summary>What a window costs while nothing happens in it, against building it.</summary>
public static class WidgetRows
{
    private const int Count = 1000;

    private static Font? _font;

    internal static Font Font => _font ??= LoadFont("fredoka-medium");

    public static readonly Row[] All =
    [
        new("widgets: a frame of 1,000 at rest, against filling all again", 0.05, () =>
        {
            var (panel, _) = Fill();
            return Measure(static () => { }, () => Rebuild(panel));
        }),
        new("widgets: one changed label of 1,000, against filling all again", 0.05, () =>
        {
            var (panel, labels) = Fill();
            var turn = 0;
            // The index is taken after turn is raised, so the first change goes to label 1. There
            // are 333 labels, an odd number, so a label gets the other text on its next turn and
            // each change is a real one.
            return Measure(() => labels[++turn % labels.Count].text = turn % 2 == 0 ? "Tobo 123" : "Mira 4567", () => Rebuild(panel));
        }),
        new("widgets: bytes allocated with 1,000 at rest", 0, () =>
        {
            Fill();
            var result = Result.Allocates(Frame);
            World.Clear();
            return result;
        }),
        new("widgets: draw calls of 50 list items with 3 widgets each", 1, () =>
        {
            DrawingRows.Start();
            var (panel, _) = Fill();
            // Keeps the first 150 widgets, 50 groups of three. The copy is needed because
            // destroying a child changes the list, and the camera is added later so that it stays.
            foreach (var child in panel.Owner.Children.Skip(150).ToArray())
                child.DestroyNow();
            var camera = new SceneObject("Camera", panel.Owner).Add<Camera>();
            // From 2015 units away, 30 degrees show about 2 × 2015 × tan 15° = 1080 units.
            camera.Transform.LocalPosition = new(0, 0, -2015);
            (camera.FieldOfView, camera.Near) = (30, 0.1f);
            // Lets the panel drop the destroyed widgets before it is drawn.
            Frame();
            camera.Render();
            var draws = Gpu.DrawCalls;
            World.Clear();
            return new($"{draws}", "4", draws / 4.0);
        }),
    ];

    /// <summary>Cards with a picture and a label, in three depths as list items have them.</summary>
    private static (Panel Panel, List<Label> Labels) Fill()
    {
        World.Clear();
        GameLoop.Prepare.Add(Panel.UpdateAll);
        var root = new SceneObject("Root").Add<WidgetRoot>();
        var panel = root.Add<Panel>();
        var pictures = new[] { new Texture(64, 64, "Card"), new Texture(64, 64, "Icon") };
        var labels = new List<Label>();
        for (var i = 0; i < Count; i++)
        {
            var item = new SceneObject("Widget", root.Owner);
            // There are 40 to a row: widget 41 is the second of the second row, at -760, -414.
            item.Transform.LocalPosition = new(i % 40 * 40 - 800, i / 40 * 36 - 450, 0);
            if (i % 3 == 2)
                labels.Add(item.Add<Label>(label => (label.dynamicFont, label.fontSize, label.text, label.depth) = (Font, 24, $"Mira {i}", 3)));
            else
                item.Add<TextureWidget>(widget => (widget.mainTexture, widget.width, widget.height, widget.depth) = (pictures[i % 3], 36, 32, i % 3 + 1));
        }
        Frame();
        return (panel, labels);
    }

    internal static Font LoadFont(string name)
    {
        var bundle = Bundle.Open(Path.Combine(AppContext.BaseDirectory, "game/Patch/assetbundle/dependencies/font", name))!;
        var font = (Font)bundle.Take()!;
        // The bundle has to be closed: the game opens it as well when its windows are measured.
        bundle.Unload(withAssets: false);
        return font;
    }

    /// <summary>
    /// Rebuilds at once; the frame that follows in Frames is timed on both sides.
    /// </summary>
    private static void Rebuild(Panel panel)
    {
        WidgetTools.MarkChanged(panel.Owner);
        panel.RebuildBatches();
    }

    private static Result Measure(Action ours, Action all)
    {
        var result = Result.Compare(() => Frames(ours), () => Frames(all));
        World.Clear();
        return result;
    }

    private static void Frames(Action change) => Result.Repeat(20, () =>
    {
        change();
        Frame();
    });

    private static void Frame() => GameLoop.Frame(Clock.FixedStep);
}
