using System.Numerics;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Layout;

/// <summary>After each drag or turn of the wheel, scrolls on until one of this object's children is centred in the scroll view above.</summary>
public sealed class CenterOnChild : Component
{
    public float strength = 8;

    /// <summary>A drag over more than these units leads at least to the next child; 0 for always the nearest one.</summary>
    public float throwDistance;

    /// <summary>Called with the child when the view begins to move to it.</summary>
    public Action<SceneObject>? onCenter;

    public CallbackList onFinished = new();

    private ScrollView? _view;
    private Vector3 _dragStart;

    public SceneObject? centeredObject { get; private set; }

    /// <summary>Centres the child that is nearest to the middle of the view.</summary>
    public void Recenter()
    {
        if (FindView() is not { } view)
            return;
        var middle = view.panel.worldCenter;
        var child = Owner.Children.Where(child => child.Active).MinBy(child => Vector3.DistanceSquared(child.Transform.Position, middle));
        if (child is null)
            return;
        if (throwDistance > 0 && child == centeredObject)
        {
            var moved = view.Transform.LocalPosition - _dragStart;
            var along = view.movement == ScrollMovement.Horizontal ? -moved.X : moved.Y;
            if (MathF.Abs(along) > throwDistance)
                child = Owner.Children.ElementAtOrDefault(child.SiblingIndex + MathF.Sign(along)) ?? child;
        }
        CenterOn(child);
    }

    public void CenterOn(SceneObject child)
    {
        if (FindView() is not { } view)
            return;
        var transform = view.Transform;
        var distance = transform.ToLocal(view.panel.worldCenter) - transform.ToLocal(child.Transform.Position);
        if (!view.canMoveHorizontally)
            distance.X = 0;
        if (!view.canMoveVertically)
            distance.Y = 0;
        centeredObject = child;
        view.Halt();
        view.IsNew = false;
        SpringPanel.Begin(view.Owner, transform.LocalPosition + distance with { Z = 0 }, strength).onFinished.Set(onFinished.Run, oneShot: true);
        onCenter?.Invoke(child);
    }

    /// <summary>The child that contains an object.</summary>
    internal SceneObject PageOf(SceneObject place)
    {
        while (place.Parent is { } parent && parent != Owner)
            place = parent;
        return place;
    }

    protected override void OnStart()
    {
        // A script may have chosen a child already, when none of them was in its place yet.
        if (centeredObject.IsAlive())
            CenterOn(centeredObject);
        // A new view first scrolls to its edge, where another child may be centred than now.
        else if (FindView() is { IsNew: false })
            Recenter();
    }

    protected override void OnDestroyed()
    {
        if (_view is null)
            return;
        _view.onDragStarted -= RememberStart;
        _view.onDragFinished -= Recenter;
        _view.onStoppedMoving -= RecenterAtRest;
    }

    private ScrollView? FindView()
    {
        if (_view is null && Owner.GetAbove<ScrollView>() is { } view)
        {
            _view = view;
            view.Pages = Owner;
            view.onDragStarted += RememberStart;
            view.onDragFinished += Recenter;
            view.onStoppedMoving += RecenterAtRest;
        }
        return _view;
    }

    private void RememberStart() => _dragStart = _view!.Transform.LocalPosition;

    private void RecenterAtRest()
    {
        // After a drag, the view is already on its way to a child.
        if (_view!.Get<SpringPanel>() is { Enabled: true })
            return;
        RememberStart();
        Recenter();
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
