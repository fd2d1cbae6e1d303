using System.Numerics;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Layout;

/// <summary>Whenever the scroll view above comes to rest, scrolls on until one of this object's children is in its middle.</summary>
public sealed class CenterOnChild : Component
{
    /// <summary>Units from the middle at which a child still counts as centred.</summary>
    private const float Slack = 0.5f;

    public float strength = 8;

    /// <summary>A drag over more than these units leads at least to the next child; 0 for always the nearest one.</summary>
    public float throwDistance;

    /// <summary>Called with the child when the view begins to move to it.</summary>
    public Action<SceneObject>? onCenter;

    public CallbackList onFinished = new();

    private ScrollView? _view;

    /// <summary>Where the view was told to go last.</summary>
    private Vector3 _target;

    public SceneObject? centeredObject { get; private set; }

    /// <summary>Centres the child that is nearest to the middle of the view.</summary>
    public void Recenter()
    {
        if (FindView() is { } view && FindNearest(view) is { } child)
            CenterOn(child);
    }

    public void CenterOn(SceneObject child)
    {
        if (FindView() is not { } view)
            return;
        centeredObject = child;
        MoveTo(child, view);
        onCenter?.Invoke(child);
    }

    /// <summary>The player has dragged the view this far, and lets go.</summary>
    internal void EndDrag(ScrollView view, Vector3 moved)
    {
        if (FindNearest(view) is not { } child)
            return;
        if (throwDistance > 0 && child == centeredObject)
        {
            var along = view.movement == ScrollMovement.Horizontal ? -moved.X : moved.Y;
            var pages = Owner.Children.Where(static page => page.Active).ToList();
            if (MathF.Abs(along) > throwDistance)
                child = pages.ElementAtOrDefault(pages.IndexOf(child) + MathF.Sign(along)) ?? child;
        }
        CenterOn(child);
    }

    /// <summary>The child that contains an object.</summary>
    internal SceneObject PageOf(SceneObject place)
    {
        while (place.Parent is { } parent && parent != Owner)
            place = parent;
        return place;
    }

    /// <summary>The view has to know its pages before it scrolls to its edge.</summary>
    protected override void OnStart() => FindView();

    protected override void OnLateFrame()
    {
        if (FindView() is not { IsAtRest: true } view)
            return;
        if (centeredObject is not { IsDestroyed: false, ActiveInHierarchy: true } child || PageOf(child).Parent != Owner)
            Recenter();
        else if (DistanceTo(child, view).Length() < Slack)
            return;
        // The child has moved, such as when a grid has put it in its place.
        else if (view.Transform.LocalPosition == _target)
            MoveTo(child, view);
        // The view has, by the wheel or a scroll bar.
        else
            Recenter();
    }

    private ScrollView? FindView()
    {
        if (_view is null && Owner.GetAbove<ScrollView>() is { } view)
        {
            _view = view;
            view.Pages = this;
        }
        return _view;
    }

    private SceneObject? FindNearest(ScrollView view) =>
        Owner.Children.Where(static child => child.Active).MinBy(child => DistanceTo(child, view).LengthSquared());

    private void MoveTo(SceneObject child, ScrollView view)
    {
        view.Halt();
        view.IsNew = false;
        _target = view.Transform.LocalPosition + DistanceTo(child, view);
        SpringPanel.Begin(view.Owner, _target, strength).onFinished.Set(onFinished.Run, oneShot: true);
    }

    /// <summary>How far the view would have to move for the child to be in its middle.</summary>
    private static Vector3 DistanceTo(SceneObject child, ScrollView view)
    {
        var transform = view.Transform;
        var distance = transform.ToLocal(view.panel.worldCenter) - transform.ToLocal(child.Transform.Position);
        return new(view.canMoveHorizontally ? distance.X : 0, view.canMoveVertically ? distance.Y : 0, 0);
    }
}

/// <summary>Centres its object in the scroll view when it is clicked.</summary>
public sealed class CenterOnClick : Component
{
    public void OnClick()
    {
        if (Owner.GetAbove<CenterOnChild>() is { } list)
            list.CenterOn(list.PageOf(Owner));
    }
}
