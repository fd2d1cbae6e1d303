using System.Numerics;
using Zvk.Widgets.Layout;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Drag;

/// <summary>Scrolls the scroll view that its object lies in when the object is dragged.</summary>
public sealed class DragScrollView : Component
{
    /// <summary>Null for the nearest one above this object.</summary>
    public ScrollView? scrollView;

    private ScrollView? View => scrollView.Alive() ?? Owner.GetAbove<ScrollView>();

    public void OnPress(bool down) => View?.OnPress(down);
    public void OnDrag(Vector2 delta) => View?.OnDrag(delta);
    public void OnScroll(float notches) => View?.OnScroll(notches);
}

/// <summary>Moves an object when this one is dragged.</summary>
public sealed class DragObject : Component
{
    /// <summary>The object that moves; null for this one.</summary>
    public SceneObject? target;

    /// <summary>A factor for the movement along each axis; 0 keeps the object from moving along it.</summary>
    public Vector2 scale = Vector2.One;

    /// <summary>Moves the object back into its panel's view when it is released outside.</summary>
    public bool staysInPanel;

    public void OnPress(bool down)
    {
        var obj = target.Alive() ?? Owner;
        if (down)
            obj.Get<SpringPosition>()?.Enabled = false;
        else if (staysInPanel && obj.GetAbove<Panel>() is { } panel)
            Return(obj, panel);
    }

    public void OnDrag(Vector2 delta)
    {
        var transform = (target.Alive() ?? Owner).Transform;
        transform.LocalPosition += new Vector3(delta * scale, 0);
    }

    private static void Return(SceneObject obj, Panel panel)
    {
        var (view, box) = (panel.Box, WidgetTools.CalculateRelativeWidgetBounds(panel.Owner, obj));
        var shift = new Vector3(ShiftInto(box.Min.X, box.Max.X, view.X, view.Right), ShiftInto(box.Min.Y, box.Max.Y, view.Y, view.Top), 0);
        if (shift != Vector3.Zero)
            SpringPosition.Begin(obj, obj.Transform.LocalPosition + shift, 13);
    }

    /// <summary>What is larger than the view has to cover it.</summary>
    private static float ShiftInto(float min, float max, float from, float to)
    {
        var last = to - (max - min);
        return Math.Clamp(min, MathF.Min(from, last), MathF.Max(from, last)) - min;
    }
}

/// <summary>Resizes a widget when its object, a handle, is dragged.</summary>
public sealed class DragResize : Component
{
    public Widget? target;

    /// <summary>The side or corner of the widget that follows the pointer.</summary>
    public Pivot pivot = Pivot.BottomRight;

    public int minWidth = 100;
    public int minHeight = 100;
    public int maxWidth = 100000;
    public int maxHeight = 100000;

    public void OnDrag(Vector2 delta)
    {
        if (!target.IsAlive())
            return;
        var (box, position, turn) = (target.Box, target.Transform.LocalPosition, target.Transform.LocalRotation);
        // The movement along the sides of the widget, which may be turned
        var pulled = Vector3.Transform(new(delta, 0), Quaternion.Inverse(turn));
        var (column, row) = (pivot.Column() - 1, 1 - pivot.Row());
        var width = Math.Clamp(box.Width + column * pulled.X, minWidth, maxWidth);
        var height = Math.Clamp(box.Height + row * pulled.Y, minHeight, maxHeight);
        // The opposite side stays where it is.
        target.SetRectangle(column < 0 ? box.Right - width : box.X, row < 0 ? box.Top - height : box.Y, width, height);
        target.Transform.LocalPosition = position + Vector3.Transform(target.Transform.LocalPosition with { Z = 0 }, turn);
    }
}

/// <summary>A camera that the player drags over a scene, within the bounds of some content.</summary>
public sealed class DraggableCamera : Component
{
    private const float Friction = 4;

    /// <summary>The object whose widgets the camera's centre can't leave; null for no bounds.</summary>
    public SceneObject? rootForBounds;

    public Vector2 scale = Vector2.One;

    private Vector2 _speed;
    private bool _isHeld;

    public void Press(bool down)
    {
        _isHeld = down;
        if (down)
            _speed = Vector2.Zero;
    }

    public void Drag(Vector2 delta)
    {
        var unit = (Owner.GetAbove<WidgetRoot>() ?? World.FindComponent<WidgetRoot>())?.Transform.Scale.Y ?? 1;
        var moved = delta * scale * unit;
        _speed = Vector2.Lerp(_speed, moved / MathF.Max(RealTime.deltaTime, 0.001f), 0.6f);
        Move(moved);
    }

    protected override void OnFrame()
    {
        if (_isHeld || _speed.LengthSquared() < 1e-8f)
            return;
        Move(_speed * RealTime.deltaTime);
        _speed *= MathF.Exp(-Friction * RealTime.deltaTime);
    }

    private void Move(Vector2 delta)
    {
        var position = Transform.Position - new Vector3(delta, 0);
        if (rootForBounds.IsAlive())
        {
            var box = WidgetTools.CalculateRelativeWidgetBounds(rootForBounds).Transform(rootForBounds.Transform.World);
            position = Vector3.Clamp(position, box.Min with { Z = position.Z }, box.Max with { Z = position.Z });
        }
        Transform.Position = position;
    }
}

/// <summary>Moves a draggable camera when this object is dragged.</summary>
public sealed class DragCamera : Component
{
    public DraggableCamera? draggableCamera;

    public void OnPress(bool down) => draggableCamera.Alive()?.Press(down);
    public void OnDrag(Vector2 delta) => draggableCamera.Alive()?.Drag(delta);
}
