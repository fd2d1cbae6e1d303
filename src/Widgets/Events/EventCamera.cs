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
/// Sends the events of the mouse, fingers and keys to the objects that the camera on the same object sees. <see cref="PointerEvents"/>
/// lists them. A pressed pointer sends its events to the object that it was pressed on until it is released.
/// </summary>
public sealed class EventCamera : Component
{
    /// <summary>
    /// Units that a pressed pointer may move before that counts as a drag. Some hands tremble, and fingers move more than a mouse.
    /// </summary>
    private const float MouseSlack = 14, TouchSlack = 20;

    private const float DoubleClickTime = 0.35f;
    private const float TooltipTime = 1;

    /// <summary>
    /// Within these seconds and units of a click, a press on anything but the clicked object is ignored: the player meant what was there
    /// before.
    /// </summary>
    private const float HasteTime = 0.4f, HasteDistance = 12;

    /// <summary>Seconds after which the object under a resting pointer is looked up again, since objects move too.</summary>
    private const float LookupInterval = 0.1f;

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

        /// <summary>False once the window of the pressed object has closed: another question may be there at the release.</summary>
        public bool MayClick;

        /// <summary>This press may become the second half of a double click.</summary>
        public bool IsSecond;
        public bool Dragging;
        public SceneObject? DraggedOver;
        public float LastLookup = float.MinValue;
        public float RestingSince;
        public bool ShowsTooltip;
    }

    /// <summary>The keys that the buttons of a game pad stand for.</summary>
    private static readonly (PadButton, Key)[] _padKeys =
        [(PadButton.Up, Key.Up), (PadButton.Down, Key.Down), (PadButton.Left, Key.Left), (PadButton.Right, Key.Right), (PadButton.South, Key.Enter)];

    private static readonly HashSet<Key> _usedKeys = [];

    private readonly Contact _mouse = new(MouseId);
    private readonly List<Contact> _fingers = [];
    private SceneObject? _selected;
    private SceneObject? _clicked;
    private string _clickedText = "";
    private bool _wasDoubleClick;
    private Camera? _camera;
    private Vector2 _pointer;
    private Vector2 _clickedPosition;
    private float _clickedAt = float.MinValue;

    /// <summary>The active event camera, if any.</summary>
    public static EventCamera? current { get; private set; }

    /// <summary>Converts a window pixel to a pixel of the interface's picture. The game sets it where the two differ.</summary>
    public static Func<Vector2, Vector2>? PointerMap { get; set; }

    /// <summary>
    /// Whether an object accepts presses; or, if the second argument says that it is pressed already, whether that still counts. The game
    /// says no while the object's window is opening or closing: the player can't have meant it.
    /// </summary>
    public static Func<SceneObject, bool, bool>? Listens { get; set; }

    /// <summary>The object under the mouse or the first finger.</summary>
    public static SceneObject? hoveredObject => current?.MainPointer.Over.Alive();

    /// <summary>The object under the pointer whose event is being sent, also during a drag.</summary>
    public SceneObject? objectUnderPointer => Find(_pointer);

    /// <summary>The object that gets the keys: usually the one that was pressed last.</summary>
    public static SceneObject? selectedObject
    {
        get => current?._selected.Alive();
        set => current?.Select(value);
    }

    /// <summary>The kind of device that the player used last.</summary>
    public static ControlScheme controlScheme { get; private set; }

    /// <summary>During the event of a click: whether it is the second half of a double click.</summary>
    public static bool isSecondClick { get; private set; }

    /// <summary>Whether the pointer is over an object of the interface.</summary>
    public static bool isOverInterface => hoveredObject is not null;

    /// <summary>The world position of the pointer whose event is being sent.</summary>
    public static Vector3 pointerPosition { get; private set; }

    public static Action<SceneObject>? clicked;
    public static Action<SceneObject>? doubleClicked;
    public static Action<SceneObject, bool>? hovered;
    public static Action<SceneObject, bool>? pressed;
    public static Action<SceneObject, bool>? selected;

    /// <summary>Called with each key that the selected object has not used.</summary>
    public static Action<Key>? leftOver;

    /// <summary>One bit for each object layer that gets events.</summary>
    public int receiverMask = -1;

    /// <summary>False: only the first finger counts.</summary>
    public bool allowMultiTouch = true;

    [Momentary]
    public Camera? camera => _camera ??= Get<Camera>();

    private Contact MainPointer => _fingers.Count > 0 ? _fingers[0] : _mouse;

    /// <summary>The point on the interface's plane that is drawn at a pixel of its picture.</summary>
    public Vector3 ScreenToPlane(Vector2 point) => ViewportToPlane(camera!, point / new Vector2(camera!.PixelWidth, camera.PixelHeight));

    /// <summary>
    /// The same for any camera. The point is a share of its picture: 0, 0 is the lower left corner and 1, 1 the upper right.
    /// </summary>
    public static Vector3 ViewportToPlane(Camera camera, Vector2 point)
    {
        var forward = camera.Transform.Forward;
        var distance = forward.Z == 0 ? 0 : -camera.Transform.Position.Z / forward.Z;
        return camera.ViewportToWorld(new(point, distance)) with { Z = 0 };
    }

    /// <summary>The topmost object at a pixel of the interface's picture.</summary>
    public SceneObject? Find(Vector2 point) =>
        camera is { } eye ? HitTest.Find(eye, point, receiverMask & eye.CullingMask) : null;

    /// <summary>Calls the method of that name on every component of the object that has one, unless the object is inactive.</summary>
    public static void Notify(SceneObject? target, string method, object? argument = null)
    {
        if (target is { IsDestroyed: false, ActiveInHierarchy: true })
            target.Send(method, argument);
    }

    /// <summary>Converts a pixel of the interface's picture to a window pixel: the inverse of <see cref="PointerMap"/>.</summary>
    public static Vector2 ToWindow(Vector2 point)
    {
        var size = new Vector2(Screen.Width, Screen.Height);
        var (low, high) = (Map(Vector2.Zero), Map(size));
        return (point - low) / (high - low) * size;
    }

    /// <summary>
    /// Marks a key as used, so that nothing else reacts to it until it is pressed again: one press of Back closes one thing.
    /// </summary>
    public static void Use(Key key) => _usedKeys.Add(key);

    public static bool IsUsed(Key key) => _usedKeys.Contains(key);

    /// <summary>Whether a press on the object would count.</summary>
    public static bool IsReady(SceneObject obj) => Listens?.Invoke(obj, false) != false;

    /// <summary>
    /// Whether the object or one below it is pressed, or was clicked so recently that a second click may follow: its content should not
    /// move now.
    /// </summary>
    public static bool IsHandOn(SceneObject obj) => current is { } events
        && (IsWithin(obj, events.MainPointer.Pressed) || IsWithin(obj, events._clicked) && events.IsSoonAfterClick(HasteTime));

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
        // Keys come first: they were typed before a press of this frame. Those typed after a click wait for the next frame.
        SendKeys();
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
        var delta = (position - contact.Position) / WidgetRoot.PixelsPerUnit;
        contact.Position = position;
        var now = Clock.UnscaledTime;
        contact.MayClick &= contact.Pressed is not { } held || Listens?.Invoke(held, true) != false;
        if (delta != Vector2.Zero || goesDown || goesUp || now - contact.LastLookup > LookupInterval)
        {
            contact.LastLookup = now;
            var over = Find(position);
            // While an object is pressed, no other one is hovered.
            Hover(contact, contact.Down && over != contact.Pressed ? null : over);
            if (contact.Dragging)
                DragOver(contact, over);
            if (delta != Vector2.Zero || goesDown)
                SetTooltip(contact, false);
        }
        else if (!contact.ShowsTooltip && now - contact.RestingSince > TooltipTime)
        {
            SetTooltip(contact, true);
        }

        if (goesDown)
            Press(contact);
        else if (contact.Down && delta != Vector2.Zero)
            Drag(contact, delta, slack);
        if (goesUp && contact.Down)
            Release(contact);
    }

    internal static bool IsWithin(SceneObject ancestor, SceneObject? obj)
    {
        while (obj.IsAlive() && obj != ancestor)
            obj = obj.Parent;
        return obj == ancestor;
    }

    private static void SetTooltip(Contact contact, bool on)
    {
        contact.RestingSince = Clock.UnscaledTime;
        if (contact.ShowsTooltip == on)
            return;
        contact.ShowsTooltip = on;
        Notify(contact.Over, PointerEvents.Tooltip, on);
    }

    private static void Hover(Contact contact, SceneObject? over)
    {
        if (contact.Over == over)
            return;
        SetTooltip(contact, false);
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
        contact.MayClick = true;
        contact.IsSecond = contact.Over == _clicked && !_wasDoubleClick && IsSoonAfterClick(DoubleClickTime);
        if (contact.Over is { } under && (!IsReady(under) || IsTooHasty(contact)))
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

    /// <summary>
    /// Whether the last click was less than that long ago. The length of this frame doesn't count, since its input may have come at its
    /// start.
    /// </summary>
    private bool IsSoonAfterClick(float seconds) => Clock.UnscaledTime - Clock.UnscaledDelta - _clickedAt < seconds;

    /// <summary>
    /// Whether the press follows a click that has put another object or another text in this place: the player has not seen that yet.
    /// </summary>
    private bool IsTooHasty(Contact contact) => IsSoonAfterClick(HasteTime)
        && Vector2.Distance(contact.Position, _clickedPosition) < HasteDistance * WidgetRoot.PixelsPerUnit
        && (contact.Over != _clicked || LettersOn(contact.Over!) != _clickedText);

    /// <summary>The letters on an object. Digits are left out, so that a button with a counter can be clicked at any speed.</summary>
    private static string LettersOn(SceneObject obj) =>
        string.Concat(obj.GetAllBelow<Label>().SelectMany(static label => label.text).Where(char.IsLetter));

    private static void Drag(Contact contact, Vector2 delta, float slack)
    {
        contact.Moved += delta;
        if (contact.Pressed is not { } target)
            return;
        if (!contact.Dragging)
        {
            if (contact.Moved.Length() < slack)
                return;
            contact.Dragging = true;
            Notify(target, PointerEvents.DragStart);
            // The distance before the drag was recognised counts too, or the object would lag behind the pointer.
            delta = contact.Moved;
        }
        Notify(target, PointerEvents.Drag, delta);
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
        contact.LastLookup = float.MinValue;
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
        else if (target.IsAlive() && contact.Over == target && contact.MayClick)
        {
            Click(target, contact.Position, contact.IsSecond);
        }
    }

    private void Click(SceneObject target, Vector2 position, bool isSecond)
    {
        isSecondClick = isSecond;
        _clickedText = LettersOn(target);
        Notify(target, PointerEvents.Click);
        clicked?.Invoke(target);
        // A click by keyboard sends the same event, but never comes through here.
        isSecondClick = false;
        (_clicked, _clickedPosition, _clickedAt, _wasDoubleClick) = (target, position, Clock.UnscaledTime, isSecond);
        if (!isSecond)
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
        // The handlers above may have selected another object.
        if (target is null || _selected != target)
            return;
        Notify(target, PointerEvents.Select, true);
        selected?.Invoke(target, true);
    }

    private void SendKeys()
    {
        _usedKeys.RemoveWhere(static key => !Keyboard.IsDown(key) && !Keyboard.WasReleased(key) || Keyboard.WasPressed(key));
        // Each stroke goes to the object that is selected by then: the stroke before may have changed it.
        Keyboard.TellStrokes(static key => SendKey(key), static text => Notify(selectedObject, PointerEvents.Write, text));
        foreach (var (button, key) in _padKeys)
        {
            if (!GamePad.WasPressed(button))
                continue;
            controlScheme = ControlScheme.Controller;
            SendKey(key);
        }
    }

    private static void SendKey(Key key)
    {
        Notify(selectedObject, PointerEvents.Key, key);
        if (!IsUsed(key))
            leftOver?.Invoke(key);
    }
}
