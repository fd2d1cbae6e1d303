using System.Numerics;
using System.Runtime.InteropServices;
using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Text;
using Zvk.Widgets.Labels;

namespace Zvk.Widgets;

/// <summary>
/// Draws the widgets on its object and below it, except those below another panel. Panels are drawn in the order of their depth, and so are
/// the widgets of a panel.
/// </summary>
public sealed class Panel : WidgetRectangle
{
    /// <summary>The render queue of the first batch. The next batches take the numbers after it.</summary>
    public const int FirstRenderQueue = 3000;

    private static readonly List<Panel> _panels = [];
    private static float _pixelsPerUnit;
    private static int _glyphRevision;

    private readonly List<Widget> _found = [];
    private readonly List<Widget> _drawn = [];
    private readonly List<Batch> _batches = [];
    private readonly Dictionary<(int Depth, Texture?, Material?), int> _lookRanks = [];
    private int _batchCount;
    private readonly List<(int Depth, int Look, int Order)> _keys = [];
    private ClipArea? _clip;
    private PanelRenderer? _renderer;
    private bool _isArranged;
    private bool _hasChanged;
    private int _depth;
    private float _alpha = 1;
    private bool _clips;
    private Vector2 _clipCenter;
    private Vector2 _clipSize = new(300, 200);
    private Vector2 _clipOffset;

    /// <summary>Raised in every frame after all panels have been updated: for effects that follow widgets.</summary>
    public static event Action? Updated;

    /// <summary>Called when the clip area has moved or changed its size, as scrolling does.</summary>
    public Action<Panel>? onClipMove;

    /// <summary>Panels of a greater depth are drawn above others. Setting it also sets <see cref="sortingOrder"/>.</summary>
    public int depth
    {
        get => _depth;
        set => _depth = sortingOrder = value;
    }

    /// <summary>The place of the panel in the drawing order of all renderers.</summary>
    public int sortingOrder { get; set; }

    public override float alpha
    {
        get => _alpha;
        set
        {
            if (_alpha == value)
                return;
            _alpha = value;
            if (Owner is not null)
                MarkAlphaChanged(Owner);
        }
    }

    /// <summary>
    /// Whether the panel has a clip area. Nothing outside of it can be seen or touched, nor outside those of panels above.
    /// </summary>
    public bool clips { get => _clips; set => StoreClip(ref _clips, value); }

    /// <summary>The centre of the clip area before scrolling.</summary>
    public Vector2 clipCenter { get => _clipCenter; set => StoreClip(ref _clipCenter, value); }

    public Vector2 clipSize { get => _clipSize; set => StoreClip(ref _clipSize, value); }

    /// <summary>How far scrolling has moved the clip area relative to the panel.</summary>
    public Vector2 clipOffset { get => _clipOffset; set => StoreClip(ref _clipOffset, value); }

    /// <summary>The width of the soft edges inside the clip area: x for left and right, y for bottom and top.</summary>
    public Vector2 clipSoftness { get; set; }

    /// <summary>The size of the clip area, or else of the whole screen.</summary>
    public Vector2 viewSize => new(Box.Width, Box.Height);

    public IReadOnlyList<Batch> batches => _batches[.._batchCount];

    internal override Rect Box
    {
        get
        {
            var size = _clips ? _clipSize : WidgetRoot.ScreenSize;
            var corner = (_clips ? _clipCenter + _clipOffset : default) - size / 2;
            return new(corner.X, corner.Y, size.X, size.Y);
        }
    }

    /// <summary>The clip areas of panels above don't hide it: an open list is shown as a whole.</summary>
    internal bool IsOnTop { get; set; }

    private Panel? Outer => IsOnTop ? null : Owner.Parent?.GetAbove<Panel>();

    /// <summary>The clip area of this panel, or else of the nearest one above that has one.</summary>
    internal ClipArea? Clip
    {
        get
        {
            var outer = Outer?.Clip;
            if (!_clips)
                return outer;
            _clip ??= new(Transform);
            _clip.Rect = Box;
            _clip.Softness = clipSoftness;
            _clip.Outer = outer;
            return _clip;
        }
    }

    /// <summary>
    /// Whether the widget is active and at least partly within the clip areas. It may be transparent: windows fill their lists while they
    /// fade in.
    /// </summary>
    public bool IsVisible(Widget? widget)
    {
        if (!widget.IsAlive() || !widget.IsActive)
            return false;
        for (var panel = this; panel is not null; panel = panel.Outer)
        {
            if (panel._clips && !panel.Overlaps(widget))
                return false;
        }
        return true;
    }

    /// <summary>Whether no clip area hides a point of the world.</summary>
    public bool Shows(Vector3 point)
    {
        for (var panel = this; panel is not null; panel = panel.Outer)
        {
            var local = panel.Transform.ToLocal(point);
            if (panel._clips && !panel.Box.Contains(new(local.X, local.Y)))
                return false;
        }
        return true;
    }

    /// <summary>Rebuilds all batches before the next frame is drawn.</summary>
    public void RebuildBatches() => MarkArrangement();

    public override void SetRectangle(float x, float y, float width, float height)
    {
        var position = Transform.LocalPosition;
        clipSize = new(MathF.Max(Widget.MinimumSize, MathF.Round(width)), MathF.Max(Widget.MinimumSize, MathF.Round(height)));
        clipCenter = new Vector2(x + width / 2 - position.X, y + height / 2 - position.Y) - _clipOffset;
    }

    internal void MarkArrangement() => _isArranged = false;

    internal void MarkChanged() => _hasChanged = true;

    internal void Draw(DrawList list)
    {
        for (var i = 0; i < _batchCount; i++)
        {
            if (_batches[i].Quads.QuadCount > 0)
                list.Add(_renderer!, _batches[i].Quads);
        }
    }

    protected override void OnCreated()
    {
        _renderer = Owner.GetOrAdd<PanelRenderer>();
        _renderer.Panel = this;
        UpdateWidgetPanels();
    }

    protected override void OnEnabled()
    {
        _panels.Add(this);
        _renderer!.Enabled = true;
        MarkArrangement();
    }

    protected override void OnDisabled()
    {
        _panels.Remove(this);
        _renderer!.Enabled = false;
    }

    protected override void OnDestroyed()
    {
        UpdateWidgetPanels();
    }

    /// <summary>Updates the geometry of whatever has changed. Called once a frame, after all logic.</summary>
    public static void UpdateAll()
    {
        UpdateAllAnchors();
        if (_pixelsPerUnit != WidgetRoot.PixelsPerUnit)
        {
            _pixelsPerUnit = WidgetRoot.PixelsPerUnit;
            Label.RefillAll();
        }
        GlyphPage.DrawAhead();
        Refresh();
        // Glyphs have moved in their texture meanwhile, so the texts written before are outdated. If even the second round finds no room
        // for all of them, the next frame tries again.
        if (_glyphRevision != GlyphPage.Revision)
        {
            _glyphRevision = GlyphPage.Revision;
            Label.RefillAll();
            Refresh();
        }
        GlyphPage.Apply();
        Updated?.Invoke();
    }

    private static void Refresh()
    {
        for (var i = 0; i < _panels.Count; i++)
            _panels[i].TakeChanges();
    }

    private void TakeChanges()
    {
        _renderer!.SortingOrder = sortingOrder;
        if (_hasChanged && _isArranged)
            FillChanged();
        if (!_isArranged)
            Arrange();
        else
            WriteChanged();
        _hasChanged = false;
        var clip = Clip;
        for (var i = 0; i < _batchCount; i++)
        {
            _batches[i].Quads.Clip = clip;
            _batches[i].EndFrame();
        }
    }

    /// <summary>Rebuilds the geometry of the widgets that ask for it. One with another texture belongs into another batch.</summary>
    private void FillChanged()
    {
        foreach (var widget in _found)
        {
            if ((widget.Pending & Widget.Change.Filled) == 0)
                continue;
            var texture = widget.Shape.Texture;
            widget.FillShape();
            if (widget.Shape.Texture != texture)
                _isArranged = false;
        }
    }

    private void WriteChanged()
    {
        for (var i = 0; i < _drawn.Count; i++)
        {
            var widget = _drawn[i];
            var moving = widget.SeenTransform != widget.Transform.Revision;
            if (widget.Pending == Widget.Change.None && !moving)
                continue;
            if (!widget.Drawer!.TryWrite(widget, moving))
                widget.Drawer.WriteAll();
            widget.Settle();
            if (moving && widget.KeepsToPixels)
                widget.Pending = Widget.Change.Moved;
        }
    }

    /// <summary>Sorts the widgets and divides them into batches. Neighbours with the same texture and material share one.</summary>
    private void Arrange()
    {
        _isArranged = true;
        foreach (var widget in _found)
        {
            // Another panel may draw it by now.
            if (widget.panel == this)
                widget.Drawer = null;
        }
        _found.Clear();
        _drawn.Clear();
        Gather(Owner);
        Sort();

        _batchCount = 0;
        Widget? last = null;
        var end = int.MaxValue;
        foreach (var widget in _drawn)
        {
            if (last is null || widget.depth > end || last.alwaysDrawn || widget.alwaysDrawn
                || last.Shape.Texture != widget.Shape.Texture || last.material != widget.material)
            {
                if (_batchCount == _batches.Count)
                    _batches.Add(new());
                _batches[_batchCount].Begin(widget.Shape.Texture, widget.material, FirstRenderQueue + _batchCount);
                _batchCount++;
                end = int.MaxValue;
            }
            if (widget.endsBatch)
                end = widget.depth;
            _batches[_batchCount - 1].Add(widget);
            widget.Settle();
            last = widget;
        }
        for (var i = 0; i < _batchCount; i++)
            _batches[i].WriteAll();
    }

    private void Gather(SceneObject obj)
    {
        for (var i = 0; i < obj.Components.Count; i++)
        {
            if (obj.Components[i] is not Widget { IsActive: true } widget)
                continue;
            _found.Add(widget);
            if ((widget.Pending & Widget.Change.Filled) != 0)
                widget.FillShape();
            if (widget.Shape.Texture is not null || widget.alwaysDrawn)
                _drawn.Add(widget);
        }
        for (var i = 0; i < obj.Children.Count; i++)
        {
            var child = obj.Children[i];
            if (child.ActiveInHierarchy && child.Get<Panel>() is null)
                Gather(child);
        }
    }

    /// <summary>
    /// Sorts by depth. At the same depth, widgets with the same texture and material come together, in the order in which they first appear
    /// in the scene.
    /// </summary>
    private void Sort()
    {
        _keys.Clear();
        for (var i = 0; i < _drawn.Count; i++)
            _keys.Add((_drawn[i].depth, RankOfLook(_drawn[i]), i));
        CollectionsMarshal.AsSpan(_keys).Sort(CollectionsMarshal.AsSpan(_drawn));
        _lookRanks.Clear();
    }

    private int RankOfLook(Widget widget)
    {
        var look = (widget.depth, widget.Shape.Texture, widget.material);
        if (!_lookRanks.TryGetValue(look, out var rank))
            _lookRanks[look] = rank = _lookRanks.Count;
        return rank;
    }

    /// <summary>Makes the widgets below look for their nearest panel again.</summary>
    private void UpdateWidgetPanels()
    {
        foreach (var widget in Owner.GetAllBelow<Widget>())
        {
            if (widget.IsActive)
                widget.FindPanel();
        }
    }

    private bool Overlaps(Widget widget)
    {
        var (box, bounds) = (Box, widget.Bounds.Transform(WidgetTools.ToSpace(widget.Transform, Transform)));
        return bounds.Max.X > box.X && bounds.Min.X < box.Right && bounds.Max.Y > box.Y && bounds.Min.Y < box.Top;
    }

    private void StoreClip<T>(ref T field, T value) where T : IEquatable<T>
    {
        if (field.Equals(value))
            return;
        field = value;
        MarkBoxChanged();
        onClipMove?.Invoke(this);
    }
}
