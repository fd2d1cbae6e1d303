using System.Numerics;
using Zvk.Widgets.Layout;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Drag;

/// <summary>Makes a list item scroll the view it stands in.</summary>
public sealed class DragScrollView : Component
{
    /// <summary>The nearest one above, unless another is set.</summary>
    public ScrollView? scrollView;

    private ScrollView? View => scrollView.Alive() ?? Owner.GetAbove<ScrollView>();

    public void OnPress(bool down) => View?.OnPress(down);
    public void OnDrag(Vector2 way) => View?.OnDrag(way);
    public void OnScroll(float notches) => View?.OnScroll(notches);
}

/// <summary>Moves an object with the finger that drags this one.</summary>
public sealed class DragObject : Component
{
    /// <summary>This object, when none is set.</summary>
    public SceneObject? target;

    /// <summary>How much of the way counts, for each axis.</summary>
    public Vector2 scale = Vector2.One;

    /// <summary>Springs back into the panel's view when it is let go outside.</summary>
    public bool staysInPanel;

    public void OnPress(bool down)
    {
        var place = target.Alive() ?? Owner;
        if (down)
            place.Get<SpringPosition>()?.Enabled = false;
        else if (staysInPanel && place.GetAbove<Panel>() is { } panel)
            Return(place, panel);
    }

    public void OnDrag(Vector2 way)
    {
        var place = (target.Alive() ?? Owner).Transform;
        place.LocalPosition += new Vector3(way * scale, 0);
    }

    private static void Return(SceneObject place, Panel panel)
    {
        var (view, box) = (panel.Box, WidgetTools.CalculateRelativeWidgetBounds(panel.Owner, place));
        var way = new Vector3(Back(box.Min.X, box.Max.X, view.X, view.Right), Back(box.Min.Y, box.Max.Y, view.Y, view.Top), 0);
        if (way != Vector3.Zero)
            SpringPosition.Begin(place, place.Transform.LocalPosition + way, 13);
    }

    private static float Back(float low, float high, float from, float to) => low < from ? from - low : high > to ? to - high : 0;
}

/// <summary>Sizes a widget by one of its corners or sides.</summary>
public sealed class DragResize : Component
{
    public Widget? target;

    /// <summary>The side or corner that follows the finger.</summary>
    public Pivot pivot = Pivot.BottomRight;

    public int minWidth = 100;
    public int minHeight = 100;
    public int maxWidth = 100000;
    public int maxHeight = 100000;

    public void OnDrag(Vector2 way)
    {
        if (!target.IsAlive())
            return;
        var (box, place) = (target.Box, target.Transform.LocalPosition);
        var (column, row) = (pivot.Column() - 1, 1 - pivot.Row());
        var width = Math.Clamp(box.Width + column * way.X, minWidth, maxWidth);
        var height = Math.Clamp(box.Height + row * way.Y, minHeight, maxHeight);
        // The opposite side stays.
        var left = place.X + (column < 0 ? box.Right - width : box.X);
        var bottom = place.Y + (row < 0 ? box.Top - height : box.Y);
        target.SetRectangle(left, bottom, width, height);
    }
}

/// <summary>A camera that fingers push over a scene, no further than the bounds of some content.</summary>
public sealed class DraggableCamera : Component
{
    private const float Friction = 4;

    /// <summary>What must stay in view; nothing holds it when none is set.</summary>
    public SceneObject? rootForBounds;

    public Vector2 scale = Vector2.One;

    private Vector2 _speed;
    private bool _held;

    public void Press(bool down)
    {
        _held = down;
        if (down)
            _speed = Vector2.Zero;
    }

    public void Drag(Vector2 way)
    {
        var unit = (Owner.GetAbove<WidgetRoot>() ?? World.FindComponent<WidgetRoot>())?.Transform.Scale.Y ?? 1;
        var moved = way * scale * unit;
        _speed = Vector2.Lerp(_speed, moved / MathF.Max(RealTime.deltaTime, 0.001f), 0.6f);
        Move(moved);
    }

    protected override void OnFrame()
    {
        if (_held || _speed.LengthSquared() < 1e-8f)
            return;
        Move(_speed * RealTime.deltaTime);
        _speed *= MathF.Exp(-Friction * RealTime.deltaTime);
    }

    private void Move(Vector2 way)
    {
        var place = Transform.Position - new Vector3(way, 0);
        if (rootForBounds.IsAlive())
        {
            var box = WidgetTools.CalculateRelativeWidgetBounds(rootForBounds).Transform(rootForBounds.Transform.World);
            place = Vector3.Clamp(place, box.Min with { Z = place.Z }, box.Max with { Z = place.Z });
        }
        Transform.Position = place;
    }
}

/// <summary>Pushes a draggable camera when this object is dragged.</summary>
public sealed class DragCamera : Component
{
    public DraggableCamera? draggableCamera;

    public void OnPress(bool down) => draggableCamera.Alive()?.Press(down);
    public void OnDrag(Vector2 way) => draggableCamera.Alive()?.Drag(way);
}
