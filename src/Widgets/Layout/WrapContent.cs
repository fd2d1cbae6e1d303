using System.Numerics;

namespace Zvk.Widgets.Layout;

/// <summary>
/// An endless list of a few objects: those that leave a scroll view on one side come back on the other, to show another
/// item.
/// </summary>
public sealed class WrapContent : Component
{
    /// <summary>Units from one item to the next.</summary>
    public int itemSize = 100;

    /// <summary>The first and the last item; both 0 for no end.</summary>
    public int minIndex;

    public int maxIndex;

    /// <summary>Fills an object: it gets the object, its number among the children, and the number of the item.</summary>
    public Action<SceneObject, int, int>? onInitializeItem;

    private readonly List<SceneObject> _children = [];
    private Panel? _panel;
    private ScrollView? _view;

    private bool IsHorizontal => _view?.movement == ScrollMovement.Horizontal;

    private bool HasEnds => minIndex != maxIndex;

    /// <summary>Takes the children in their order and puts them back to the beginning.</summary>
    public void SortBasedOnHierarchy()
    {
        FindView();
        _children.Clear();
        _children.AddRange(Owner.Children);
        ResetChildPositions();
    }

    public void ResetChildPositions()
    {
        for (var i = 0; i < _children.Count; i++)
        {
            _children[i].Transform.LocalPosition = IsHorizontal ? new(i * itemSize, 0, 0) : new(0, -i * itemSize, 0);
            Initialize(i);
        }
        _view?.InvalidateBounds();
    }

    /// <summary>Moves what has left the view to its other side.</summary>
    public void Wrap()
    {
        if (_panel is null || _children.Count == 0)
            return;
        var length = itemSize * _children.Count;
        var middle = Transform.ToLocal(_panel.worldCenter);
        for (var i = 0; i < _children.Count; i++)
        {
            var place = _children[i].Transform.LocalPosition;
            var away = IsHorizontal ? place.X - middle.X : place.Y - middle.Y;
            var jumps = MathF.Round(away / length);
            if (jumps == 0)
                continue;
            var moved = IsHorizontal ? place with { X = place.X - jumps * length } : place with { Y = place.Y - jumps * length };
            var index = IndexAt(moved);
            if (HasEnds && (index < minIndex || index > maxIndex))
                continue;
            _children[i].Transform.LocalPosition = moved;
            Initialize(i);
            _view?.InvalidateBounds();
        }
    }

    protected override void OnStart()
    {
        SortBasedOnHierarchy();
        if (_panel is not null)
            _panel.onClipMove += OnClipMove;
    }

    protected override void OnDestroyed()
    {
        if (_panel is not null)
            _panel.onClipMove -= OnClipMove;
    }

    private void OnClipMove(Panel _) => Wrap();

    private void FindView()
    {
        _panel = Owner.GetAbove<Panel>();
        _view = _panel?.Get<ScrollView>();
    }

    private int IndexAt(Vector3 place) => (int)MathF.Round((IsHorizontal ? place.X : -place.Y) / itemSize);

    private void Initialize(int slot)
    {
        var index = IndexAt(_children[slot].Transform.LocalPosition);
        _children[slot].Active = !HasEnds || index >= minIndex && index <= maxIndex;
        onInitializeItem?.Invoke(_children[slot], slot, index);
    }
}
