using System.Numerics;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Layout;

/// <summary>After each drag the scroll view above glides on until one of this object's children stands in its middle.</summary>
public sealed class CenterOnChild : Component
{
    public float strength = 8;

    /// <summary>A throw faster than that, in units, goes on to the next child; 0 for always the nearest.</summary>
    public float throwDistance;

    /// <summary>Told the child that is going to the middle.</summary>
    public Action<SceneObject>? onCenter;

    public CallbackList onFinished = new();

    private ScrollView? _view;
    private Vector3 _start;

    public SceneObject? centeredObject { get; private set; }

    /// <summary>Takes the child nearest to the middle there.</summary>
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
            var way = view.Transform.LocalPosition - _start;
            var along = view.movement == ScrollMovement.Horizontal ? -way.X : way.Y;
            if (MathF.Abs(along) > throwDistance)
                child = Owner.Children.ElementAtOrDefault(child.SiblingIndex + MathF.Sign(along)) ?? child;
        }
        CenterOn(child);
    }

    public void CenterOn(SceneObject child)
    {
        if (FindView() is not { } view)
            return;
        var place = view.Transform;
        var way = place.ToLocal(view.panel.worldCenter) - place.ToLocal(child.Transform.Position);
        if (!view.canMoveHorizontally)
            way.X = 0;
        if (!view.canMoveVertically)
            way.Y = 0;
        centeredObject = child;
        view.Halt();
        SpringPanel.Begin(view.Owner, place.LocalPosition + way with { Z = 0 }, strength).onFinished.Set(onFinished.Run, oneShot: true);
        onCenter?.Invoke(child);
    }

    protected override void OnStart() => Recenter();

    protected override void OnDestroyed()
    {
        if (_view is null)
            return;
        _view.onDragStarted -= Remember;
        _view.onDragFinished -= Recenter;
    }

    private ScrollView? FindView()
    {
        if (_view is null && Owner.GetAbove<ScrollView>() is { } view)
        {
            _view = view;
            view.onDragStarted += Remember;
            view.onDragFinished += Recenter;
        }
        return _view;
    }

    private void Remember() => _start = _view!.Transform.LocalPosition;
}

/// <summary>Brings its object to the middle of the scroll view when it is clicked.</summary>
public sealed class CenterOnClick : Component
{
    public void OnClick()
    {
        if (Owner.GetAbove<CenterOnChild>() is not { } list)
            return;
        var child = Owner;
        while (child.Parent is { } parent && parent != list.Owner)
            child = parent;
        list.CenterOn(child);
    }
}
