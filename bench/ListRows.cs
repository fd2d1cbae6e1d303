/*
 * Measures whether long lists and flying texts stay cheap: scrolling time by list length, bytes
 * allocated in a frame, and widgets made while texts are sent again and again. Scroll builds a
 * list and returns only the action to be timed, so building stays out of the result. Flight sets
 * up a scene with comments and numbers; its Fill sends them off and its Frame advances the game by
 * a sixtieth of a second. The world is static and shared, so each row clears it when done, and a
 * new Flight also clears it before building.
 */
using System.Numerics;
using Zvk.Client.Core.Tasks;
using Zvk.Client.Ui.Hud;
using Zvk.Client.Ui.Lists;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;
using Zvk.Widgets.Motion;

namespace Zvk.Bench;

/// <summary>Long lists against short ones; comments and numbers that fly over the screen.</summary>
public static class ListRows
{
    private const int Comments = 30;
    private const int Numbers = 40;

    public static readonly Row[] All =
    [
        new("lists: scrolling 5,000 items, against 50", 1.2, () =>
        {
            World.Clear();
            // Both lists are built before the comparison starts and stand in the same world, so
            // every timed frame updates both; the sides differ in which list is moved.
            var result = Result.Compare(Scroll(5000), Scroll(50));
            World.Clear();
            return result;
        }),
        new("numbers: bytes allocated in a frame of 30 comments and 40 numbers", 0, () =>
        {
            var flight = new Flight();
            flight.Fill();
            var result = Result.Allocates(flight.Frame);
            World.Clear();
            return result;
        }),
        new("numbers: objects made by sending 300 more of each", 0, () =>
        {
            var flight = new Flight();
            flight.Fill();
            // Counted after a first Fill, so that what is made to reach the full number of texts
            // isn't held against the later rounds.
            var before = flight.Objects;
            // Each round sends 30 comments and 40 numbers, which makes 9,000 and 12,000 in all.
            for (var i = 0; i < 300; i++)
            {
                flight.Fill();
                Result.Repeat(5, flight.Frame);
            }
            var made = flight.Objects - before;
            World.Clear();
            // The count itself serves as the ratio, since nothing can be divided by the expected
            // zero.
            return new($"{made}", "0", made);
        }),
    ];

    /// <summary>Makes a list of items with uneven heights, and returns an action that scrolls in it.</summary>
    private static Action Scroll(int count)
    {
        GameLoop.Prepare.Add(Panel.UpdateAll);
        var root = new SceneObject("Root").Add<WidgetRoot>();
        var panel = new SceneObject("View", root.Owner).Add<Panel>();
        (panel.clips, panel.clipSize) = (true, new(800, 600));
        var view = panel.Add<ScrollView>();
        var table = new SceneObject("Items", panel.Owner).Add<ReuseTable>();
        table.onGetChildWidget = static child => child.Owner.Get<Widget>();
        table.onInitializeItem = static (label, _, item) =>
        {
            // Every third item has two lines, so the table can't rely on one height for all.
            label.Get<Label>()!.text = item % 3 == 0 ? "Mira\nand Tobo" : "Wren";
        };
        // The table gets 14 labels whatever the item count; onInitializeItem gives them new text
        // as they come to stand for other items.
        for (var i = 0; i < 14; i++)
            new SceneObject("Item", table.Owner).Add<Label>(label => (label.dynamicFont, label.pivot, label.fontSize, label.overflow) = (WidgetRows.Font, Pivot.TopLeft, 48, Overflow.ResizeFreely));
        table.SetDataCount(count);
        table.ResetPosition();
        return () =>
        {
            // Down and up again, so that each round begins where the last one did.
            foreach (var distance in (ReadOnlySpan<int>)[-30, 30])
            {
                // 50 moves of 30 make 1,500 units each way, with a frame after each move, so one
                // round is 100 frames.
                for (var i = 0; i < 50; i++)
                {
                    view.Move(new(0, distance, 0));
                    GameLoop.Frame(1 / 60f);
                }
            }
        };
    }

    private sealed class Flight
    {
        private readonly SceneObject _root;
        private readonly UIDanmuku _view;
        private readonly HUDText _numbers;
        /// <summary>
        /// Runs on through comments and numbers alike, so no text repeats: the first Fill sends
        /// comments 1 to 30 and numbers 31 to 70.
        /// </summary>
        private int _sent;

        /// <summary>
        /// The order matters: the view and its carrier exist before Execute, a frame passes, and
        /// only then is the pool made from the view and the routine started.
        /// </summary>
        public Flight()
        {
            World.Clear();
            GameLoop.Prepare.Add(Panel.UpdateAll);
            new SceneObject("Tasks").Add<TaskManager>();
            var comments = new SceneObject("Comments").Add<DanmukuManager>();
            _root = new SceneObject("Root").Add<WidgetRoot>().Owner;
            var (game, ui) = (new SceneObject("Game").Add<Camera>(), new SceneObject("Camera").Add<Camera>());
            game.Transform.Position = ui.Transform.Position = new(0, 0, -5);

            _view = Place("View").Add<UIDanmuku>();
            _view.MaxInScreen = Comments;
            var carrier = new SceneObject(UIDanmuku.CarrierName, _view.Owner);
            carrier.Add<Label>(label => (label.dynamicFont, label.overflow) = (WidgetRows.Font, Overflow.ResizeFreely));
            carrier.Add<TweenPosition>(tween => tween.Enabled = false);
            // The carrier is only a pattern for comments and must not show up itself.
            carrier.Active = false;
            _view.Execute();
            GameLoop.Frame(1 / 60f);
            comments.InitDanmuPool(_view.Owner);
            comments.StartDanmuRoutine();

            var follow = Place("Number").Add<UIFollowTarget>();
            follow.Init(game.Transform, game, ui, new(0, 0, 5));
            _numbers = follow.Add<HUDText>();
            _numbers.m_trueTypeFont = WidgetRows.Font;
            // Numbers fly for longer than is measured, so none of them lands.
            _numbers.m_offsetCurve = new(new KeyFrame(0, 0), new KeyFrame(4, 40));
            _numbers.Init(Numbers, _root.Transform);
        }

        /// <summary>
        /// Inactive widgets count too, so switching a pooled one on or off doesn't change the
        /// number; only making or destroying one does.
        /// </summary>
        public int Objects => _root.GetAllBelow<Widget>(includeInactive: true).Count;

        /// <summary>Sends off as many comments and numbers as can fly at once.</summary>
        public void Fill()
        {
            var comments = DanmukuManager.Instance!;
            for (var i = 0; i < Comments; i++)
            {
                // Resets the slot's entry before each comment. The remainder keeps the index
                // within the pool when it has fewer slots than the 30 comments.
                comments.DanmuPoolReady![i % _view.PoolSize] = 0;
                comments.InputDanmu($"Comment {++_sent}", isVip: false);
                comments.ResumeDanmuRoutine();
                // Two frames after each comment let the routine take it up before the next. With
                // the last frame below, one Fill lasts 61 frames, about a second.
                Frame();
                Frame();
            }
            for (var i = 0; i < Numbers; i++)
                _numbers.Add($"{++_sent}", Color.White, Vector3.Zero, 0, jump: true, world: i % 2 == 0);
            Frame();
        }

        public void Frame() => GameLoop.Frame(1 / 60f);

        private SceneObject Place(string name)
        {
            // Each part gets a panel of its own under the root, and the caller receives the object
            // inside it.
            var panel = new SceneObject("Panel", _root).Add<Panel>();
            return new(name, panel.Owner);
        }
    }
}
