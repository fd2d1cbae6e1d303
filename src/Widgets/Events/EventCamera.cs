using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Widgets.Labels;

namespace Zvk.Widgets.Events;

public enum ControlScheme
{
    Mouse,
    Touch,
    Controller,
}

/// <summary>
/// Tells objects what the player does to them, as seen by the camera on the same object. <see cref="PointerEvents"/>
/// lists what they hear; each pointer keeps to the object it was pressed on until it is let go.
/// </summary>
public sealed class EventCamera : Component
{
    /// <summary>Units a pressed pointer may tremble before it drags. Fingers tremble more.</summary>
    private const float MouseSlack = 6, TouchSlack = 20;

    private const float DoubleClickTime = 0.35f;
    private const float TooltipTime = 1;

    /// <summary>For so many seconds after a click, another one so few units away means the same thing, whatever has come to lie there.</summary>
    private const float Haste = 0.4f, HandSlack = 12;

    /// <summary>Things also move under a pointer that rests.</summary>
    private const float LookAgainAfter = 0.1f;

    private const int MouseId = -1;

    /// <summary>The state of the mouse or a finger.</summary>
    private sealed class Contact(int id)
    {
        public readonly int Id = id;
        public Vector2 Position;
        public Vector2 Moved;
        public SceneObject? Over;
        public SceneObject? Pressed;
        public bool Down;

        /// <summary>This press is the second half of a double click.</summary>
        public bool Again;
        public bool Dragging;
        public SceneObject? DraggedOver;
        public float LookedAt = float.MinValue;
        public float RestingSince;
        public bool Explained;
    }

    /// <summary>A game pad leads through the interface as the keyboard does.</summary>
    private static readonly (PadButton, Key)[] _padKeys =
        [(PadButton.Up, Key.Up), (PadButton.Down, Key.Down), (PadButton.Left, Key.Left), (PadButton.Right, Key.Right), (PadButton.South, Key.Enter)];

    private static readonly HashSet<Key> _used = [];

    private readonly Contact _mouse = new(MouseId);
    private readonly List<Contact> _fingers = [];
    private SceneObject? _selected;
    private SceneObject? _clicked;
    private string _clickedWords = "";
    private bool _clickedTwice;
    private Camera? _camera;
    private Vector2 _pointer;
    private Vector2 _clickedPlace;
    private float _clickedAt = float.MinValue;

    /// <summary>The one that listens now.</summary>
    public static EventCamera? current { get; private set; }

    /// <summary>Turns a pixel of the window into one of the interface's picture; the game sets it where the two differ.</summary>
    public static Func<Vector2, Vector2>? PointerMap { get; set; }

    /// <summary>False for what the player can't mean yet, since it has only just come, or is going; the game knows.</summary>
    public static Func<SceneObject, bool>? Listens { get; set; }

    /// <summary>The object under the mouse or the first finger.</summary>
    public static SceneObject? hoveredObject => current?.First.Over.Alive();

    /// <summary>What the pointer whose event is being told stands over, also while it drags something.</summary>
    public SceneObject? objectUnderPointer => Find(_pointer);

    /// <summary>The object pressed last: it hears the keys.</summary>
    public static SceneObject? selectedObject
    {
        get => current?._selected.Alive();
        set => current?.Select(value);
    }

    /// <summary>What the player used last.</summary>
    public static ControlScheme controlScheme { get; private set; }

    /// <summary>While a click is told: it is the second half of a double click.</summary>
    public static bool isSecondClick { get; private set; }

    /// <summary>The pointer is over something of the interface.</summary>
    public static bool isOverInterface => hoveredObject is not null;

    /// <summary>Where the pointer of the event that is being told stands, in the world.</summary>
    public static Vector3 pointerPosition { get; private set; }

    public static Action<SceneObject>? clicked;
    public static Action<SceneObject>? doubleClicked;
    public static Action<SceneObject, bool>? hovered;
    public static Action<SceneObject, bool>? pressed;
    public static Action<SceneObject, bool>? selected;

    /// <summary>Hears the keys that the selected object made no use of.</summary>
    public static Action<Key>? leftOver;

    /// <summary>One bit for each object layer that hears of anything.</summary>
    public int receiverMask = -1;

    /// <summary>Off: only the first finger counts.</summary>
    public bool allowMultiTouch = true;

    [Momentary]
    public Camera? camera => _camera ??= Get<Camera>();

    private Contact First => _fingers.Count > 0 ? _fingers[0] : _mouse;

    /// <summary>The place on the interface's plane that shows at a pixel of its picture.</summary>
    public Vector3 ScreenToPlane(Vector2 point) => ViewportToPlane(camera!, point / new Vector2(camera!.PixelWidth, camera.PixelHeight));

    /// <summary>The same for any camera, by a share of its picture: 0, 0 is the lower left corner and 1, 1 the upper right.</summary>
    public static Vector3 ViewportToPlane(Camera camera, Vector2 point)
    {
        var forward = camera.Transform.Forward;
        var distance = forward.Z == 0 ? 0 : -camera.Transform.Position.Z / forward.Z;
        return camera.ViewportToWorld(new(point, distance)) with { Z = 0 };
    }

    /// <summary>What lies on top at a pixel of the interface's picture.</summary>
    public SceneObject? Find(Vector2 point) =>
        camera is { } eye ? HitTest.Find(eye, point, receiverMask & eye.CullingMask) : null;

    /// <summary>Calls every component of the object that has a method of that name.</summary>
    public static void Notify(SceneObject? target, string what, object? argument = null)
    {
        if (target is { IsDestroyed: false, ActiveInHierarchy: true })
            target.Send(what, argument);
    }

    /// <summary>Where the window shows a pixel of the interface's picture: the way back of <see cref="PointerMap"/>.</summary>
    public static Vector2 ToWindow(Vector2 point)
    {
        var size = new Vector2(Screen.Width, Screen.Height);
        var (low, high) = (Map(Vector2.Zero), Map(size));
        return (point - low) / (high - low) * size;
    }

    /// <summary>
    /// Says that somebody has made use of a key, so that nobody else does until it is pressed again: one press of Back ends one thing.
    /// </summary>
    public static void Use(Key key) => _used.Add(key);

    public static bool IsUsed(Key key) => _used.Contains(key);

    /// <summary>Whether a press on the object would count.</summary>
    public static bool IsReady(SceneObject place) => Listens?.Invoke(place) != false;

    /// <summary>Something below the object is held, or was clicked a moment ago and a second click may be on its way: nothing should move there now.</summary>
    public static bool IsHandOn(SceneObject place) => current is { } events
        && (IsIn(place, events.First.Pressed) || IsIn(place, events._clicked) && events.IsSoonAfterClick(Haste));

    protected override void OnEnabled() => current = this;

    protected override void OnDisabled()
    {
        if (current == this)
            current = null;
    }

    protected override void OnFrame()
    {
        if (current != this || camera is null)
            return;
        // What was written before a press elsewhere; the feed keeps back what comes after a click.
        TellKeys();
        FollowFingers();
        if (_fingers.Count == 0)
            FollowMouse();
    }

    internal static Vector2 Map(Vector2 point) => PointerMap?.Invoke(point) ?? point;

    private void FollowMouse()
    {
        var position = Map(Mouse.Position);
        if (position != _mouse.Position || Mouse.WasPressed())
            controlScheme = ControlScheme.Mouse;
        Follow(_mouse, position, Mouse.WasPressed(), Mouse.WasReleased(), MouseSlack);
        if (Mouse.Scroll.Y != 0)
            Notify(_mouse.Over, PointerEvents.Scroll, Mouse.Scroll.Y);
    }

    private void FollowFingers()
    {
        for (var i = 0; i < Touches.Current.Count; i++)
        {
            var touch = Touches.Current[i];
            var finger = _fingers.Find(known => known.Id == touch.Id);
            if (finger is null)
            {
                if (touch.Phase != TouchPhase.Began || !allowMultiTouch && _fingers.Count > 0)
                    continue;
                _fingers.Add(finger = new(touch.Id) { Position = Map(touch.Position) });
            }
            controlScheme = ControlScheme.Touch;
            var ends = touch.Phase >= TouchPhase.Ended;
            Follow(finger, Map(touch.Position), touch.Phase == TouchPhase.Began, ends, TouchSlack);
            if (!ends)
                continue;
            Hover(finger, null);
            _fingers.Remove(finger);
        }
    }

    private void Follow(Contact contact, Vector2 position, bool goesDown, bool goesUp, float slack)
    {
        _pointer = position;
        pointerPosition = ScreenToPlane(position);
        var way = (position - contact.Position) / WidgetRoot.PixelsPerUnit;
        contact.Position = position;
        var now = Clock.UnscaledTime;
        if (way != Vector2.Zero || goesDown || goesUp || now - contact.LookedAt > LookAgainAfter)
        {
            contact.LookedAt = now;
            var over = Find(position);
            // While something is held down, nothing else lights up.
            Hover(contact, contact.Down && over != contact.Pressed ? null : over);
            if (contact.Dragging)
                DragOver(contact, over);
            if (way != Vector2.Zero || goesDown)
                Explain(contact, false);
        }
        else if (!contact.Explained && now - contact.RestingSince > TooltipTime)
        {
            Explain(contact, true);
        }

        if (goesDown)
            Press(contact);
        else if (contact.Down && way != Vector2.Zero)
            Drag(contact, way, slack);
        if (goesUp && contact.Down)
            Release(contact);
    }

    private static bool IsIn(SceneObject place, SceneObject? thing)
    {
        while (thing.IsAlive() && thing != place)
            thing = thing.Parent;
        return thing == place;
    }

    private static void Explain(Contact contact, bool on)
    {
        contact.RestingSince = Clock.UnscaledTime;
        if (contact.Explained == on)
            return;
        contact.Explained = on;
        Notify(contact.Over, PointerEvents.Tooltip, on);
    }

    private static void Hover(Contact contact, SceneObject? over)
    {
        if (contact.Over == over)
            return;
        Explain(contact, false);
        var before = contact.Over;
        contact.Over = over;
        if (before.IsAlive())
        {
            Notify(before, PointerEvents.Hover, false);
            hovered?.Invoke(before, false);
        }
        if (over is not null)
        {
            Notify(over, PointerEvents.Hover, true);
            hovered?.Invoke(over, true);
        }
    }

    private void Press(Contact contact)
    {
        contact.Down = true;
        contact.Dragging = false;
        contact.Moved = Vector2.Zero;
        contact.Pressed = contact.Over;
        contact.Again = contact.Over == _clicked && !_clickedTwice && IsSoonAfterClick(DoubleClickTime);
        if (contact.Over is { } under && (!IsReady(under) || IsHasty(contact)))
        {
            contact.Pressed = null;
            return;
        }
        Select(contact.Pressed);
        if (contact.Pressed is null)
            return;
        Notify(contact.Pressed, PointerEvents.Press, true);
        pressed?.Invoke(contact.Pressed, true);
    }

    /// <summary>What a frame hears of has happened since the one before: when frames are long, that counts.</summary>
    private bool IsSoonAfterClick(float seconds) => Clock.UnscaledTime - Clock.UnscaledDelta - _clickedAt < seconds;

    /// <summary>The second half of a double click whose first half has put another thing there, or other words on it.</summary>
    private bool IsHasty(Contact contact) => IsSoonAfterClick(Haste)
        && Vector2.Distance(contact.Position, _clickedPlace) < HandSlack * WidgetRoot.PixelsPerUnit
        && (contact.Over != _clicked || WordsOn(contact.Over!) != _clickedWords);

    /// <summary>The words on an object without their numbers: a counter may be pressed as fast as one likes.</summary>
    private static string WordsOn(SceneObject place) =>
        string.Concat(place.GetAllBelow<Label>().SelectMany(static label => label.text).Where(char.IsLetter));

    private static void Drag(Contact contact, Vector2 way, float slack)
    {
        contact.Moved += way;
        if (contact.Pressed is not { } target)
            return;
        if (!contact.Dragging)
        {
            if (contact.Moved.Length() < slack)
                return;
            contact.Dragging = true;
            Notify(target, PointerEvents.DragStart);
            // The way that told a drag from a click counts too, else the object lags behind the finger for good.
            way = contact.Moved;
        }
        Notify(target, PointerEvents.Drag, way);
    }

    private static void DragOver(Contact contact, SceneObject? over)
    {
        if (contact.DraggedOver == over)
            return;
        Notify(contact.DraggedOver, PointerEvents.DragOut);
        contact.DraggedOver = over;
        Notify(over, PointerEvents.DragOver);
    }

    private void Release(Contact contact)
    {
        var target = contact.Pressed;
        contact.Down = false;
        contact.Pressed = null;
        contact.LookedAt = float.MinValue;
        if (target.IsAlive())
        {
            Notify(target, PointerEvents.Press, false);
            pressed?.Invoke(target, false);
        }
        if (contact.Dragging)
        {
            contact.Dragging = false;
            Notify(target, PointerEvents.DragEnd);
            DragOver(contact, null);
            var under = Find(contact.Position);
            if (under != target)
                Notify(under, PointerEvents.Drop, target);
            Hover(contact, under);
        }
        else if (target.IsAlive() && contact.Over == target)
        {
            Click(target, contact.Position, contact.Again);
        }
    }

    private void Click(SceneObject target, Vector2 place, bool again)
    {
        isSecondClick = again;
        _clickedWords = WordsOn(target);
        Notify(target, PointerEvents.Click);
        clicked?.Invoke(target);
        (_clicked, _clickedPlace, _clickedAt, _clickedTwice) = (target, place, Clock.UnscaledTime, again);
        if (!again)
            return;
        Notify(target, PointerEvents.DoubleClick);
        doubleClicked?.Invoke(target);
    }

    private void Select(SceneObject? target)
    {
        if (_selected == target)
            return;
        var before = _selected;
        _selected = target;
        if (before.IsAlive())
        {
            Notify(before, PointerEvents.Select, false);
            selected?.Invoke(before, false);
        }
        // The one let go may have chosen another.
        if (target is null || _selected != target)
            return;
        Notify(target, PointerEvents.Select, true);
        selected?.Invoke(target, true);
    }

    private void TellKeys()
    {
        _used.RemoveWhere(static key => !Keyboard.IsDown(key) && !Keyboard.WasReleased(key) || Keyboard.WasPressed(key));
        // Whoever hears of one may choose another to hear of the next.
        Keyboard.TellStrokes(static key => TellKey(key), static text => Notify(selectedObject, PointerEvents.Write, text));
        foreach (var (button, key) in _padKeys)
        {
            if (!GamePad.WasPressed(button))
                continue;
            controlScheme = ControlScheme.Controller;
            TellKey(key);
        }
    }

    private static void TellKey(Key key)
    {
        Notify(selectedObject, PointerEvents.Key, key);
        if (!IsUsed(key))
            leftOver?.Invoke(key);
    }
}
