using System.Collections;
using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Widgets;
using Zvk.Widgets.Layout;

namespace Zvk.Client.Ui.Lists;

/// <summary>
/// A long list in a scroll view that needs few objects: a child that leaves the view at one end comes back at the other end and
/// shows another item. Items may differ in height; an item's position is its upper edge.
/// </summary>
public partial class ReuseTable : Component
{
    /// <summary>Fills a child, whose sibling index is given, with an item. The child's height is read right afterwards.</summary>
    public delegate void OnInitializeItem(SceneObject place, int siblingIndex, int dataIndex);

    /// <summary>Returns the widget of a child that is as high as the whole item.</summary>
    public delegate Widget? OnGetChildWidget(Transform child);

    private const string Tag = "ReuseTable";

    public OnInitializeItem? onInitializeItem;

    /// <summary>If null, the child's own widget is used.</summary>
    public OnGetChildWidget? onGetChildWidget;

    /// <summary>Whether the list may choose the end from which the scroll view shows it.</summary>
    public bool mAllowedPivotChange = true;

    /// <summary>Half the gap between two items in y.</summary>
    public Vector2 padding;

    private Panel? _panel;
    private ScrollView? _view;

    /// <summary>The item that the topmost child shows.</summary>
    private int _index;

    // The topmost and the lowest child. The others follow each other like a ring between them.
    private int _first;
    private int _last;
    private bool _isResetting;

    /// <summary>Set while the list is inactive and has to be laid out again: the child and the item to begin with.</summary>
    private (Transform Child, int Item)? _awaited;

    public int dataCount { get; private set; }

    /// <summary>There are more items than children to show them.</summary>
    public bool isFullAndNeedReuse { get; private set; }

    /// <summary>The last item has come into view since a child was last moved.</summary>
    public bool isRepositedBottom { get; private set; }

    public int firstActiveIndex => isFullAndNeedReuse ? _first : 0;
    public int lastActiveIndex => isFullAndNeedReuse ? _last : dataCount - 1;

    private int Count => Owner.Children.Count;

    /// <summary>
    /// Sets the number of items. If there is a child for each, the list is laid out at once. Otherwise it keeps showing the same
    /// until <see cref="ResetPosition"/> or <see cref="WrapDataMinDistance"/>.
    /// </summary>
    public void SetDataCount(int count)
    {
        if (onGetChildWidget is null)
            GameDebug.LogError(Tag, "onGetChildWidget function is null !");
        Owner.Active = count > 0;
        if (count <= 0 || FindView() is null)
            return;
        dataCount = count;
        isFullAndNeedReuse = Count < count;
        if (!isFullAndNeedReuse)
            WrapStaticData();
    }

    /// <summary>Shows a short list from its beginning and a long one from its end, unless the pivot is to stay as it is.</summary>
    public void ResetPosition(bool maintainPivot = false)
    {
        if (_view is null)
            return;
        _isResetting = true;
        if (!isFullAndNeedReuse)
        {
            ChoosePivot(Pivot.Top);
            LayOutFromEdge();
            PivotCheck();
        }
        else if (!maintainPivot)
        {
            ChoosePivot(Pivot.Bottom);
        }
        LayOutFromEdge();
        if (_view.contentPivot.Row() == 2)
            isRepositedBottom = true;
        _isResetting = false;
    }

    /// <summary>Moves children that have left the view at one end to the other end, where they show the next items.</summary>
    public virtual void WrapContent()
    {
        SwitchChildren();
        if (_view is not { canMoveVertically: true } || Count >= dataCount)
            return;
        if (_view.mIsForward)
            WrapDown();
        else
            WrapUp();
    }

    /// <summary>Aligns a list that fits into the view to the top, and a longer one to the bottom.</summary>
    public void PivotCheck() => ChoosePivot(!Owner.ActiveInHierarchy || IsLastActiveTransInView() ? Pivot.Top : Pivot.Bottom);

    public bool IsLastActiveTransInView() =>
        lastActiveIndex >= 0 && lastActiveIndex < Count && IsVisible(lastActiveIndex);

    public virtual void UpdateItem(Transform item, int index) => onInitializeItem?.Invoke(item.Owner, item.Owner.SiblingIndex, index);

    public virtual void OnMove(Panel panel)
    {
        if (!_isResetting)
            WrapContent();
    }

    protected override void BaseCreated()
    {
        FindView();
        _last = Count - 1;
        _panel?.onClipMove += OnMove;
    }

    protected override void BaseEnabled()
    {
        if (_awaited is not null)
            StartRoutine(LayOutAgain());
    }

    protected override void BaseDestroyed()
    {
        _panel?.onClipMove -= OnMove;
        onInitializeItem = null;
        onGetChildWidget = null;
    }

    private IEnumerator LayOutAgain()
    {
        // The children become active only after this object.
        yield return null;
        if (_awaited is var (child, item))
            WrapDataMinDistance(child, item);
    }

    /// <summary>Also called before OnCreated, because a list may be filled while its window is still inactive.</summary>
    private ScrollView? FindView()
    {
        _panel ??= Owner.GetAbove<Panel>();
        return _view ??= _panel?.Get<ScrollView>();
    }

    private void LayOutFromEdge()
    {
        WrapStaticData();
        _view!.ResetPosition();
    }

    private void ChoosePivot(Pivot pivot)
    {
        if (mAllowedPivotChange)
            _view?.contentPivot = pivot;
    }

    private void WrapDown()
    {
        while (_index + Count < dataCount && HasLeft(_first, above: true))
        {
            var moved = _first;
            Put(moved, Y(_last) - 2 * padding.Y - Height(_last));
            _last = moved;
            _first = Next(moved);
            Show(moved, _index + Count);
            _index++;
            Moved();
        }
        if (!isRepositedBottom && IsLastActiveTransInView())
            isRepositedBottom = true;
    }

    private void WrapUp()
    {
        while (_index > 0 && HasLeft(_last, above: false))
        {
            var moved = _last;
            _index--;
            Show(moved, _index);
            Put(moved, Y(_first) + 2 * padding.Y + Height(moved));
            _first = moved;
            _last = Previous(moved);
            Moved();
        }
    }

    private void Moved()
    {
        isRepositedBottom = false;
        _view!.InvalidateBounds();
    }

    /// <summary>Whether a child has left the view on that side. A jump may do this to all children at once.</summary>
    private bool HasLeft(int child, bool above) =>
        WidgetOf(child) is { } widget && !_panel!.IsVisible(widget) && _panel.Transform.ToLocal(Place(child).Position).Y > Middle == above;

    private float Middle => _panel!.clipCenter.Y + _panel.clipOffset.Y;

    private void SwitchChildren()
    {
        for (var i = 0; i < Count; i++)
        {
            if (Owner.Children[i].Active != i < dataCount)
                WidgetTools.SetActive(Owner.Children[i], i < dataCount);
        }
    }

    private Transform Place(int child) => Owner.Children[child].Transform;

    private int Next(int child) => (child + 1) % Count;
    private int Previous(int child) => (child + Count - 1) % Count;

    private float Y(int child) => Place(child).LocalPosition.Y;

    private void Put(int child, float y) => Place(child).LocalPosition = Place(child).LocalPosition with { Y = y };

    /// <summary>Fills a child. An error in the script's callback must not stop the whole list.</summary>
    private void Show(int child, int item)
    {
        try
        {
            UpdateItem(Place(child), item);
        }
        catch (Exception error)
        {
            Log.Exception(error, this);
        }
    }

    private Widget? WidgetOf(int child) => onGetChildWidget is { } find ? find(Place(child)) : Place(child).Owner.Get<Widget>();

    private int Height(int child) => WidgetOf(child)?.height ?? 0;

    private bool IsVisible(int child) => _panel!.IsVisible(WidgetOf(child));
}
