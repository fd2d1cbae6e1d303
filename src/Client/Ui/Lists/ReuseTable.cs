using System.Collections;
using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Widgets;
using Zvk.Widgets.Layout;

namespace Zvk.Client.Ui.Lists;

/// <summary>
/// A long list in a scroll view, shown by the few objects that lie below this one: what leaves the view at one end comes back
/// at the other with another item. Items may differ in height; an item's place is its upper edge.
/// </summary>
public partial class ReuseTable : Component
{
    /// <summary>Fills an object, which stands at that place among the children, with an item. Its height is read right afterwards.</summary>
    public delegate void OnInitializeItem(SceneObject place, int siblingIndex, int dataIndex);

    /// <summary>Names the widget that is as high as the whole item.</summary>
    public delegate Widget? OnGetChildWidget(Transform child);

    private const string Tag = "ReuseTable";

    public OnInitializeItem? onInitializeItem;

    /// <summary>Without it the widget of the child itself counts.</summary>
    public OnGetChildWidget? onGetChildWidget;

    /// <summary>The list may choose the end from which the scroll view shows it.</summary>
    public bool mAllowedPivotChange = true;

    /// <summary>Half the gap between two items in y.</summary>
    public Vector2 padding;

    private Panel? _panel;
    private ScrollView? _view;

    /// <summary>The item that the uppermost child shows.</summary>
    private int _index;

    // The uppermost and the lowest child: the others follow each other in a ring.
    private int _first;
    private int _last;
    private bool _isResetting;

    /// <summary>The child and the item that a list out of sight was laid around.</summary>
    private (Transform Child, int Item)? _awaited;

    public int dataCount { get; private set; }

    /// <summary>There are more items than objects to show them.</summary>
    public bool isFullAndNeedReuse { get; private set; }

    /// <summary>The last item has come into view since the list last moved an object.</summary>
    public bool isRepositedBottom { get; private set; }

    public int firstActiveIndex => isFullAndNeedReuse ? _first : 0;
    public int lastActiveIndex => isFullAndNeedReuse ? _last : dataCount - 1;

    private int Count => Owner.Children.Count;

    /// <summary>
    /// A list that its objects can show as a whole is laid out at once. Otherwise only the number changes, and what is shown stays:
    /// <see cref="ResetPosition"/> or <see cref="WrapDataMinDistance"/> lay it out.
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

    /// <summary>What has left the view comes back at its other end.</summary>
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

    /// <summary>A list that fits shows from its upper end, and one that doesn't from its lower.</summary>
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
        // Its children show after it.
        yield return null;
        if (_awaited is var (child, item))
            WrapDataMinDistance(child, item);
    }

    /// <summary>A list may be filled before its window is active.</summary>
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

    /// <summary>Out of view on that side. A jump may carry away all of them at once.</summary>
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

    /// <summary>One item that a script fails to fill must not stop the whole list.</summary>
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
