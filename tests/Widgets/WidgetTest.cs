/*
 * Gives each test a fresh scene, camera and event camera, and helpers that build widgets, feed
 * input and run frames by hand. The scene, clock, input, log sink and window are static and shared
 * by the tests, which is why they must not run in parallel. The constructor resets that state and
 * Dispose resets it again. Time advances only when a helper runs a frame, so a test must call one
 * before it expects input to have taken effect.
 */
using System.Numerics;
using Xunit.Sdk;
using Xunit.v3;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;
using Zvk.Engine.Text;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;

[assembly: Parallelization(Mode = ParallelMode.None)]

namespace Zvk.Tests.Widgets;

/// <summary>
/// The base of tests with widgets: an empty interface of 1920 by 1080 units in an offscreen window, one unit a pixel. The last picture is saved
/// as <see cref="TestPicture"/> says.
/// </summary>
public abstract class WidgetTest : IDisposable
{
    /// <summary>
    /// Parsed when the type is initialised, so one malformed value here makes every test of the
    /// derived classes fail.
    /// </summary>
    protected static readonly Color Teal = Hex("12343B"), Plum = Hex("5B3758"), Ember = Hex("F2913D"), Paper = Hex("F6E7CB"), Glass = Hex("7FB7BE"), Lamp = Hex("FFF6DF");

    /// <summary>
    /// Created by the first test and reused by later ones, which take it over after the previous
    /// test has left it.
    /// </summary>
    private static Window? _window;

    /// <summary>
    /// Read by the field initialiser, before the constructor body replaces the sink, so Dispose can
    /// put back the one that was there.
    /// </summary>
    private readonly Action<LogLevel, string, object?> _sink = Log.Sink;
    /// <summary>
    /// Stays null when the test takes no screenshot.
    /// </summary>
    private Picture? _picture;

    protected WidgetTest()
    {
        GameLoop.Prepare.Add(Panel.UpdateAll);
        World.Clear();
        Clock.TimeScale = 1;
        InputFeed.Clear();
        // Keeps the level and the first line of the text, and drops the third argument, so tests
        // compare against short single lines.
        Log.Sink = (level, text, _) => Logged.Add($"{level}: {text.Split('\n')[0]}");
        if (_window is null)
            _window = new Window("Tests", 1920, 1080, offscreen: true);
        else
            _window.TakeOver();

        Root = new SceneObject("Root").Add<WidgetRoot>();
        Screen = Root.Add<Panel>();
        Camera = new SceneObject("Camera", Root.Owner).Add<Camera>();
        // With a field of view of 30 degrees, half the height of 1080 units fills the view at 540
        // / tan 15° ≈ 2015, which makes one unit one pixel.
        Camera.Transform.LocalPosition = new(0, 0, -2015);
        Camera.FieldOfView = 30;
        Camera.Near = 0.1f;
        Camera.Far = 100;
        Camera.Background = Plum;
        Events = Camera.Add<EventCamera>();
    }

    protected static Font Font => GameFiles.Load<Font>("Dependencies/Font/DefaultFont");

    protected List<string> Logged { get; } = [];
    protected WidgetRoot Root { get; }
    protected Panel Screen { get; }
    protected Camera Camera { get; }
    protected EventCamera Events { get; }

    public void Dispose()
    {
        // The sink is restored only after the world is cleared, so messages logged by the clearing
        // still go to this test's list.
        TestPicture.Save(this, _picture);
        World.Clear();
        Clock.TimeScale = 1;
        InputFeed.Clear();
        Log.Sink = _sink;
        _window!.Leave();
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Passes the same step to each frame: 60 frames at the default make one second, and a count of
    /// 0 does nothing.
    /// </summary>
    protected static void Frames(int count = 1, float seconds = 1 / 60f)
    {
        for (var i = 0; i < count; i++)
            GameLoop.Frame(seconds);
    }

    /// <summary>Moves the mouse to a position in units from the middle of the screen. Like all input here, this takes a frame.</summary>
    protected static void Move(float x, float y)
    {
        // The middle of the 1920 by 1080 window is (960, 540), so Move(100, -40) feeds (1060,
        // 500).
        InputFeed.MoveMouse(new(960 + x, 540 + y));
        Frames();
    }

    /// <summary>
    /// Position and button are fed before the same frame. The button stays down until Release.
    /// </summary>
    protected static void Press(float x, float y)
    {
        InputFeed.MoveMouse(new(960 + x, 540 + y));
        InputFeed.Press(MouseButton.Left);
        Frames();
    }

    protected static void Release(float x, float y)
    {
        InputFeed.MoveMouse(new(960 + x, 540 + y));
        InputFeed.Release(MouseButton.Left);
        Frames();
    }

    /// <summary>
    /// Takes two frames, so the press is handled before the release arrives.
    /// </summary>
    protected static void Click(float x, float y)
    {
        Press(x, y);
        Release(x, y);
    }

    /// <summary>
    /// The key is held for one frame and let go in the next, two frames in all.
    /// </summary>
    protected static void Strike(Key key)
    {
        InputFeed.Press(key);
        Frames();
        InputFeed.Release(key);
        Frames();
    }

    protected Picture Screenshot()
    {
        // Draws what the test has just changed, which also moves time on by 1/60 second. Only the
        // latest picture is remembered for saving.
        Frames();
        return _picture = _window!.Capture();
    }

    /// <summary>
    /// Without a parent the object goes directly below the root. The position is relative to the
    /// parent.
    /// </summary>
    protected T Add<T>(string name, float x, float y, int width, int height, SceneObject? parent = null, Pivot pivot = Pivot.Center, int depth = 0) where T : Widget, new()
    {
        var place = new SceneObject(name, parent ?? Root.Owner);
        place.Transform.LocalPosition = new(x, y, 0);
        return place.Add<T>(widget => (widget.pivot, widget.width, widget.height, widget.depth) = (pivot, width, height, depth));
    }

    /// <summary>Adds a view whose content, the objects below it, can be scrolled.</summary>
    protected ScrollView View(int width, int height, ScrollMovement movement = ScrollMovement.Vertical, SceneObject? parent = null, float softness = 0)
    {
        var place = new SceneObject("View", parent ?? Root.Owner);
        // The softness applies to the horizontal component only; the vertical one stays 0.
        place.Add<Panel>(panel => (panel.clips, panel.clipSize, panel.clipSoftness, panel.depth) = (true, new(width, height), new(softness, 0), 1));
        return place.Add<ScrollView>(view => view.movement = movement);
    }

    /// <summary>Where an object is, in units from the middle of the screen.</summary>
    protected Vector3 PlaceOf(SceneObject obj) => obj.Transform.Position / Root.Transform.Scale.Y;

    /// <summary>Adds a widget with a collider, so that the mouse finds it.</summary>
    protected SceneObject Touchable(string name, float x, float y, int width = 100, SceneObject? parent = null, int height = 60)
    {
        var widget = Add<Widget>(name, x, y, width, height, parent);
        widget.Add<BoxCollider2D>();
        widget.autoResizeCollider = true;
        return widget.Owner;
    }

    /// <summary>
    /// The position is that of the top left corner. With ResizeFreely the text determines the size,
    /// so width and height matter only for other overflow modes.
    /// </summary>
    protected Label Write(string text, float x, float y, int size = 28, SceneObject? parent = null, Overflow overflow = Overflow.ResizeFreely, int width = 300, int height = 100, Color? color = null)
    {
        var label = Add<Label>("Label", x, y, width, height, parent, Pivot.TopLeft, depth: 10);
        label.dynamicFont = Font;
        label.fontSize = size;
        label.overflow = overflow;
        // Teal cannot be a default argument because it is no compile-time constant, so null stands
        // for it.
        label.color = color ?? Teal;
        label.text = text;
        return label;
    }

    protected static Color Hex(string text) => Color.TryParse(text, out var color) ? color : throw new FormatException(text);

    /// <summary>Checks the colour at a position in units from the middle of the screen.</summary>
    protected static void AssertColor(Color expected, Picture picture, float x, float y, int tolerance = 3) =>
        TestPicture.AssertColor(expected, picture, x, y, tolerance);
}
