using System.Numerics;

namespace Zvk.Widgets.Layout;

/// <summary>
/// Shows a long or endless list with a few objects: those that leave the scroll view on one side come back on the other and show another
/// item.
/// </summary>
public sealed class WrapContent : Component
{
    /// <summary>Units from one item to the next.</summary>
    public int itemSize = 100;

    /// <summary>The indices of the first and the last item; the same number in both for an endless list.</summary>
    public int minIndex;

    public int maxIndex;

    /// <summary>
    /// Called when an object is to show another item: with the object, its index among the children, and the index of the item.
    /// </summary>
    public Action<SceneObject, int, int>? onInitializeItem;

    private readonly List<SceneObject> _children = [];
    private Panel? _panel;
    private ScrollView? _view;

    private bool IsHorizontal => _view?.movement == ScrollMovement.Horizontal;

    private bool HasEnds => minIndex != maxIndex;

    /// <summary>Takes over the current children in their order, and shows the first items.</summary>
    public void CollectChildren()
    {
        FindView();
        _children.Clear();
        _children.AddRange(Owner.Children);
        ResetPositions();
    }

    public void ResetPositions()
    {
        for (var i = 0; i < _children.Count; i++)
            Place(i, i);
        _view?.InvalidateBounds();
        // An endless list also has items before the first one, even if nobody has scrolled it yet.
        Wrap();
    }

    /// <summary>Moves objects that have left the view to its other side.</summary>
    public void Wrap()
    {
        // A new view still scrolls to its edge: that has to be the first item, not one before it.
        if (_panel is null || _children.Count == 0 || _view is { IsNew: true })
            return;
        var count = _children.Count;
        var middle = Transform.ToLocal(_panel.worldCenter);
        var shown = (IsHorizontal ? middle.X : -middle.Y) / itemSize;
        for (var i = 0; i < count; i++)
        {
            var before = IndexAt(_children[i].Transform.LocalPosition);
            var index = before - (int)MathF.Round((before - shown) / count) * count;
            // Near an end of the list: the nearest item that exists.
            while (HasEnds && index < minIndex)
                index += count;
            while (HasEnds && index > maxIndex && index - count >= minIndex)
                index -= count;
            if (index == before)
                continue;
            Place(i, index);
            _view?.InvalidateBounds();
        }
    }

    protected override void OnStart()
    {
        CollectChildren();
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

    private int IndexAt(Vector3 position) => (int)MathF.Round((IsHorizontal ? position.X : -position.Y) / itemSize);

    private void Place(int slot, int index)
    {
        _children[slot].Transform.LocalPosition = IsHorizontal ? new(index * itemSize, 0, 0) : new(0, -index * itemSize, 0);
        _children[slot].Active = !HasEnds || index >= minIndex && index <= maxIndex;
        onInitializeItem?.Invoke(_children[slot], slot, index);
    }
}
