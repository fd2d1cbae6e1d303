/*
 * Measures picture filters, and figures, effects and skeletons shown among widgets, each against a
 * barer way to draw the same. The rows run inside WindowRows.With or SampleGame.Measure, which set
 * up the game around them. Window and Alone build the same 20 places with different contents, on
 * top of Panel and Place. Compare then switches the two scene objects on in turn and subtracts the
 * cost of a frame without either. Moving and BarePuppets are the components that animate the bare
 * sides.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Filters;
using Zvk.Client.Core.Objects;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Figures;
using Zvk.Client.Ui.Effects;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;
using Zvk.Engine.Puppets;
using Zvk.Widgets;
using Zvk.Widgets.Sprites;

namespace Zvk.Bench;

/// <summary>Filters that change the whole picture, and figures and effects that stand between the widgets of a window.</summary>
public static class ScreenRows
{
    private const int Count = 20;
    private const int BlurTimes = 3;

    public static readonly Row[] All =
    [
        new("screen: a window over the blurred town, against one without blur", 1.3, () => WindowRows.With(static windows =>
        {
            Scenes.Add(nameof(SceneBalance), static () => new SceneObject(nameof(SceneBalance)).Add<SceneBalance>());
            Scenes.Load(nameof(SceneBalance));
            Frame();
            GameGlobal.Instance!.SetRenderTextureResolution(720);
            var panel = Panel();
            GameUtility.ChangeObjectLayer(ResourceManager.Instance!.InstantiateTemplateAttached("Places/Quay/Quay", Vector3.Zero, Quaternion.Identity, panel.Transform), panel.Layer);
            Result.Repeat(10, Frame);
            // The window is opened once only to find its blur. Open switches this same object
            // later, so it relies on AcquireWindow handing out the recycled window again.
            var blur = windows.AcquireWindow("Settings")!.Owner.GetBelow<UIBlur>()!.Owner;
            windows.RecycleWindow(windows.FindWindow("Settings")!, immediate: true);
            return Result.Compare(() => Open(blurred: true), () => Open(blurred: false));

            // The blur draws the town once more, so the bare way does so, too.
            void Open(bool blurred)
            {
                // Set while the window is still recycled, so that it already opens with or without
                // its blur.
                blur.Active = blurred;
                if (!blurred)
                    GameGlobal.Instance!.ForceRender();
                windows.AcquireWindow("Settings");
                Frame();
                BareBloom.Finish();
                windows.RecycleWindow(windows.FindWindow("Settings")!, immediate: true);
            }
        })),
        new("screen: bloom, against the same passes called bare", 1.2, () => SampleGame.Measure(static () =>
        {
            GameGlobal.InitGlobal();
            var bloom = new SceneObject("Bloom").Add<Bloom>();
            bloom.m_shader = ResourceManager.Instance!.GetResourceByType<Shader>("Shader/Filters/Blur");
            (bloom.m_effectQuality, bloom.m_downsample, bloom.m_blurIteration) = (EffectBase.EffectQuality.Quality_Medium, 2, BlurTimes);
            var (source, result) = (new RenderTexture(1280, 720, 0, RenderTextureFormat.Halves), new RenderTexture(1280, 720, 0, RenderTextureFormat.Halves));
            // Must get the size and the number of blurs that the filter has above, or the two
            // would no longer do equal work.
            var bare = new BareBloom(1280, 720, BlurTimes);
            return Result.Compare(() =>
            {
                bloom.DoRenderImage(source, result);
                BareBloom.Finish();
            }, bare.Draw);
        })),
        new($"screen: {Count} figures and effects in a window, against them alone", 1.3, () => WindowRows.With(static _ => Compare(Window(), Alone()))),
        new($"screen: bytes allocated in a frame by {Count} figures and effects", 0, () => WindowRows.With(static _ =>
        {
            Window();
            return Result.Allocates(Frame);
        })),
        new($"screen: {Count} skeletons, against their poses in one batch", 2, () => WindowRows.With(static _ =>
        {
            var puppet = ResourceManager.Instance!.GetResourceByType<Puppet>("Puppets/tobo")!;
            var panel = Panel();
            for (var i = 0; i < Count; i++)
                Place(panel, i).Add<SkeletonGenerator>().SetSkeleton(puppet)!.Move = "waiting";
            // Shares the parent and layer of the panel. One renderer writes all 20 figures, so no
            // places are needed here.
            var bare = new SceneObject("Bare", UIBaseProcess.Instance!.Owner) { Layer = panel.Layer };
            bare.Add<BarePuppets>(puppets => puppets.Puppet = puppet);
            return Compare(panel, bare);
        })),
    ];

    private static void Frame() => GameLoop.Frame(1 / 60f);

    /// <summary>Compares how much longer a frame takes with one of them than with neither.</summary>
    private static Result Compare(SceneObject ours, SceneObject bare)
    {
        // Best times of three states: 0 shows neither, 1 only ours, 2 only the bare way. Taking
        // turns in every round spreads outside disturbance over all three.
        var best = new double[3];
        Array.Fill(best, double.MaxValue);
        for (var round = 0; round < 200; round++)
        {
            for (var i = 0; i < best.Length; i++)
            {
                (ours.Active, bare.Active) = (i == 1, i == 2);
                // Not timed: this frame takes the cost of switching the objects on or off, so that
                // the next five show only the steady cost.
                Frame();
                best[i] = Math.Min(best[i], Result.Time(static () => Result.Repeat(5, Frame)) / 5);
            }
        }
        // With 2.0 ms for neither, 3.3 ms for ours and 3.0 ms for bare, the ratio is 1.3 / 1.0 =
        // 1.3. Whole frames would give only 1.1 and hide the difference.
        var (more, less) = (best[1] - best[0], best[2] - best[0]);
        return new(Result.Text(more), Result.Text(less), more / less);
    }

    private static SceneObject Window()
    {
        var panel = Panel();
        for (var i = 0; i < Count; i++)
        {
            var slot = Place(panel, i);
            // Cycles through actors 1001 to 1004. A missing one stops the row, since an empty
            // place would make ours look cheaper than it is.
            _ = slot.Add<ActorUIPreview>().ResetActor(1001 + i % 4, 0) ?? throw new InvalidOperationException("there is no such actor");
            new SceneObject("Effect", slot) { Layer = slot.Layer }.Add<EffectGenerator>(static effect => effect.m_EffectName = "P_click_01_L");
        }
        return panel;
    }

    /// <summary>The same figures and particles, but nothing keeps them in order between the widgets.</summary>
    private static SceneObject Alone()
    {
        var panel = Panel();
        for (var i = 0; i < Count; i++)
        {
            var slot = Place(panel, i);
            // The names must follow the order of the ids in Window, so that both sides show the
            // same figure in the same place.
            var figure = ResourceManager.Instance!.GetActorPreviewTemplate(new[] { "mira", "tobo", "ilse", "wren" }[i % 4])!;
            figure.SetParent(slot, keepWorldPose: false);
            // The place is scaled by 0.4 already, so the figure ends up at 180 * 0.4 = 72 panel
            // units for each of its own.
            figure.Transform.LocalScale = new(180);
            figure.Children[0].Layer = slot.Layer;
            figure.Add<Moving>();
        }
        foreach (var slot in panel.Children)
            GameLogic.CreateUIEffectOnce("P_click_01_L", slot.Transform, once: false, setParent: true, order: 0);
        return panel;
    }

    private static SceneObject Panel()
    {
        var above = UIBaseProcess.Instance!.Owner;
        return new SceneObject("Panel", above) { Layer = above.Layer }.Add<Panel>().Owner;
    }

    private static SceneObject Place(SceneObject panel, int number)
    {
        var slot = new SceneObject("Place", panel) { Layer = panel.Layer };
        // Ten to a row, 180 apart and centred on 0, with rows 400 apart: number 13 stands at x = 3
        // * 180 - 810 = -270 and y = 400 - 400 = 0. BarePuppets repeats these numbers and the
        // scale below, so change them together.
        slot.Transform.LocalPosition = new(number % 10 * 180 - 810, number / 10 * 400 - 400, 0);
        slot.Transform.LocalScale = new(0.4f);
        // Gives every place a widget of its own, so that the figures have something to stand
        // between.
        slot.Add<TextureWidget>(static widget => (widget.mainTexture, widget.endsBatch) = (Texture.White, true));
        return slot;
    }

    /// <summary>
    /// Drives the animation of a bare figure by hand: OnStart finds and starts it, and OnFrame
    /// advances it by the unscaled time of the frame.
    /// </summary>
    private sealed class Moving : Component
    {
        private AnimationState2D _state = null!;

        protected override void OnStart()
        {
            _state = Owner.GetBelow<AnimationState2D>()!;
            _state.ManualStart();
            _state.Play();
            _state.ChangeShaderTexture(_state.spRender!);
        }

        protected override void OnFrame() => _state.ManualUpdate(Clock.UnscaledDelta);
    }

    /// <summary>Draws all puppets in one renderer.</summary>
    private sealed class BarePuppets : Renderer
    {
        /// <summary>
        /// Must be set before OnStart, which sizes the buffers by it; the callback given to Add
        /// does so.
        /// </summary>
        public Puppet Puppet = null!;

        private readonly QuadBatch _quads = new();
        private PartPose[] _pose = [];
        private int[] _shown = [];
        private float _frame;

        /// <summary>
        /// One pose for each part and one entry for each set. All figures and frames reuse these
        /// buffers, so drawing needs no new arrays.
        /// </summary>
        protected override void OnStart() => (_pose, _shown, _quads.Texture) = (new PartPose[Puppet.Figure.Parts.Length], new int[Puppet.Figure.Sets.Length], Puppet.Page);

        protected override void OnFrame()
        {
            // Counts in frames of the animation, not seconds: at a rate of 30, a delta of 1/60 s
            // adds 0.5.
            _frame += Clock.Delta * Puppet.Figure.Rate;
            // The batch keeps its quads from frame to frame, so without this they would pile up.
            _quads.Clear();
            for (var i = 0; i < Count; i++)
                Write(new(i % 10 * 180 - 810, i / 10 * 400 - 400));
        }

        protected internal override void Draw(DrawList list) => list.Add(this, _quads);

        private void Write(Vector2 origin)
        {
            var figure = Puppet.Figure;
            // Poses the figure anew for every copy, although all stand alike, so the bare way also
            // pays for 20 poses. It has to come before the loop, which reads both buffers.
            figure.Pose(figure.Moves[0], _frame, _pose, _shown);
            for (var i = 0; i < figure.Pieces.Length; i++)
            {
                if (!Figure.Shows(figure.Pieces[i], _shown))
                    continue;
                // The pieces of the puppet and of its figure are parallel lists: the same index
                // means the same piece.
                var (drawn, onPage) = Puppet.Pieces[i];
                var matrix = _pose[figure.Pieces[i].Part].Matrix;
                // Pixels on the page become texture coordinates from 0 to 1: x = 256 on a page
                // 1024 wide gives 0.25.
                var low = new Vector2(onPage.X / Puppet.Page.Width, onPage.Y / Puppet.Page.Height);
                var high = new Vector2(onPage.Right / Puppet.Page.Width, onPage.Top / Puppet.Page.Height);
                // The corners go round the piece from left bottom over the top to right bottom,
                // and each must keep the texture coordinate of its own corner, or the picture
                // would be twisted.
                var corners = _quads.Add();
                corners[0] = new(Stand(drawn.Left, drawn.Bottom), low, Color32.White);
                corners[1] = new(Stand(drawn.Left, drawn.Top), new(low.X, high.Y), Color32.White);
                corners[2] = new(Stand(drawn.Right, drawn.Top), high, Color32.White);
                corners[3] = new(Stand(drawn.Right, drawn.Bottom), new(high.X, low.Y), Color32.White);

                // Applies the pose of the part, then the scale of a place, and turns y over. From
                // an origin of (-270, 0), a posed point (100, 50) becomes (40, 20) and lands at
                // (-230, -20).
                Vector3 Stand(float x, float y)
                {
                    var point = Vector2.Transform(new(x, y), matrix) * 0.4f;
                    return new(origin.X + point.X, origin.Y - point.Y, 0);
                }
            }
        }
    }
}
