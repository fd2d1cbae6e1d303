using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Text;
using Zvk.Widgets.Labels;

namespace Zvk.Widgets;

/// <summary>
/// Draws the widgets on its object and below it, down to the next panel. Panels lie above each other by their depth,
/// the widgets of one by theirs.
/// </summary>
public sealed class Panel : WidgetRectangle
{
    /// <summary>Batches take the queues from here on, in their order.</summary>
    public const int FirstRenderQueue = 3000;

    private static readonly List<Panel> _panels = [];
    private static float _pixelsPerUnit;
    private static int _glyphs;

    private readonly List<Widget> _found = [];
    private readonly List<Widget> _drawn = [];
    private readonly List<Batch> _batches = [];
    private readonly Dictionary<(int Depth, Texture?, Material?), int> _looks = [];
    private int _batchCount;
    private (long Depth, int Order)[] _keys = [];
    private Widget[] _sorted = [];
    private ClipArea? _clip;
    private PanelRenderer? _renderer;
    private bool _arranged;
    private bool _changed;
    private int _depth;
    private float _alpha = 1;
    private bool _clips;
    private Vector2 _clipCenter;
    private Vector2 _clipSize = new(300, 200);
    private Vector2 _clipOffset;

    /// <summary>Raised in every frame after all panels have taken over what changed: for effects that follow them.</summary>
    public static event Action? Updated;

    /// <summary>Called when the clip area has moved or changed its size, as scrolling does.</summary>
    public Action<Panel>? onClipMove;

    /// <summary>Setting it sets <see cref="sortingOrder"/> too: what lies above what is one question.</summary>
    public int depth
    {
        get => _depth;
        set => _depth = sortingOrder = value;
    }

    /// <summary>Its place among all renderers.</summary>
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
                TellAlpha(Owner);
        }
    }

    /// <summary>Nothing shows or can be touched outside of the clip area, nor outside those of panels above.</summary>
    public bool clips { get => _clips; set => StoreClip(ref _clips, value); }

    /// <summary>The middle of the clip area before scrolling.</summary>
    public Vector2 clipCenter { get => _clipCenter; set => StoreClip(ref _clipCenter, value); }

    public Vector2 clipSize { get => _clipSize; set => StoreClip(ref _clipSize, value); }

    /// <summary>How far scrolling has moved the clip area against the panel.</summary>
    public Vector2 clipOffset { get => _clipOffset; set => StoreClip(ref _clipOffset, value); }

    /// <summary>How far inside its edges the picture fades out: left and right, then below and above.</summary>
    public Vector2 clipSoftness { get; set; }

    /// <summary>What it shows at once: the clip area, or else the whole screen.</summary>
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

    private Panel? Outer => Owner.Parent?.GetAbove<Panel>();

    /// <summary>Its own clip area or that of the nearest panel above that has one.</summary>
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

    /// <summary>The widget is active and some of it lies within the clip area, even if it is transparent: windows fill their lists while they fade in.</summary>
    public bool IsVisible(Widget? widget)
    {
        if (!widget.IsAlive() || !widget.IsActive)
            return false;
        for (var panel = this; panel is not null; panel = panel.Outer)
        {
            if (panel._clips && !panel.Meets(widget))
                return false;
        }
        return true;
    }

    /// <summary>A point of the world that no clip area hides.</summary>
    public bool Shows(Vector3 point)
    {
        for (var panel = this; panel is not null; panel = panel.Outer)
        {
            var place = panel.Transform.ToLocal(point);
            if (panel._clips && !panel.Box.Contains(new(place.X, place.Y)))
                return false;
        }
        return true;
    }

    /// <summary>Sorts and writes all of it anew before the next picture.</summary>
    public void RebuildBatches() => MarkArrangement();

    public override void SetRectangle(float x, float y, float width, float height)
    {
        var place = Transform.LocalPosition;
        clipSize = new(MathF.Max(Widget.MinimumSize, MathF.Round(width)), MathF.Max(Widget.MinimumSize, MathF.Round(height)));
        clipCenter = new Vector2(x + width / 2 - place.X, y + height / 2 - place.Y) - _clipOffset;
    }

    internal void MarkArrangement() => _arranged = false;

    internal void MarkChanged() => _changed = true;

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
        TellWidgets();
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
        TellWidgets();
    }

    /// <summary>Once a frame, when all logic is over: refills what changed.</summary>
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
        // Glyphs that were found before the page changed lie elsewhere now. If even the second round finds no room for
        // all of them, the next frame goes on.
        if (_glyphs != GlyphPage.Revision)
        {
            _glyphs = GlyphPage.Revision;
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
        if (_changed && _arranged)
            FillChanged();
        if (!_arranged)
            Arrange();
        else
            WriteChanged();
        _changed = false;
        var clip = Clip;
        for (var i = 0; i < _batchCount; i++)
        {
            _batches[i].Quads.Clip = clip;
            _batches[i].EndFrame();
        }
    }

    /// <summary>New shapes for those that ask for one. Another texture belongs into another batch.</summary>
    private void FillChanged()
    {
        foreach (var widget in _found)
        {
            if ((widget.Pending & Widget.Change.Filled) == 0)
                continue;
            var texture = widget.Shape.Texture;
            widget.FillShape();
            if (widget.Shape.Texture != texture)
                _arranged = false;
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

    /// <summary>Sorts the widgets and deals them out to batches: neighbours that look alike share one.</summary>
    private void Arrange()
    {
        _arranged = true;
        foreach (var widget in _found)
            widget.Drawer = null;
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

    private void Gather(SceneObject place)
    {
        for (var i = 0; i < place.Components.Count; i++)
        {
            if (place.Components[i] is not Widget { IsActive: true } widget)
                continue;
            _found.Add(widget);
            if ((widget.Pending & Widget.Change.Filled) != 0)
                widget.FillShape();
            if (widget.Shape.Texture is not null || widget.alwaysDrawn)
                _drawn.Add(widget);
        }
        for (var i = 0; i < place.Children.Count; i++)
        {
            var child = place.Children[i];
            if (child.ActiveInHierarchy && child.Get<Panel>() is null)
                Gather(child);
        }
    }

    /// <summary>By depth; equal depths by what they are drawn with, in the order it first comes up, then by their place in the tree.</summary>
    private void Sort()
    {
        var count = _drawn.Count;
        if (_keys.Length < count)
        {
            _keys = new (long, int)[count * 2];
            _sorted = new Widget[count * 2];
        }
        for (var i = 0; i < count; i++)
        {
            _sorted[i] = _drawn[i];
            _keys[i] = ((long)_drawn[i].depth << 32 | (uint)RankOfLook(_drawn[i]), i);
        }
        Array.Sort(_keys, _sorted, 0, count);
        for (var i = 0; i < count; i++)
            _drawn[i] = _sorted[i];
        Array.Clear(_sorted, 0, count);
        _looks.Clear();
    }

    private int RankOfLook(Widget widget)
    {
        var look = (widget.depth, widget.Shape.Texture, widget.material);
        if (!_looks.TryGetValue(look, out var rank))
            _looks[look] = rank = _looks.Count;
        return rank;
    }

    /// <summary>The widgets below have another nearest panel now.</summary>
    private void TellWidgets()
    {
        foreach (var widget in Owner.GetAllBelow<Widget>())
        {
            if (widget.IsActive)
                widget.FindPanel();
        }
    }

    private bool Meets(Widget widget)
    {
        var (box, bounds) = (Box, widget.Bounds.Transform(WidgetTools.Way(widget.Transform, Transform)));
        return bounds.Max.X > box.X && bounds.Min.X < box.Right && bounds.Max.Y > box.Y && bounds.Min.Y < box.Top;
    }

    private void StoreClip<T>(ref T field, T value) where T : IEquatable<T>
    {
        if (field.Equals(value))
            return;
        field = value;
        TakeBox();
        onClipMove?.Invoke(this);
    }
}
