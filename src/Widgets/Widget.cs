using Zvk.Engine.Graphics;

namespace Zvk.Widgets;

/// <summary>
/// Something of a size in a window, drawn by the nearest <see cref="Panel"/> above it. This class itself draws nothing:
/// it is the plain widget that others are laid out in.
/// </summary>
public class Widget : WidgetRectangle
{
    public const int MinimumSize = 2;

    /// <summary>What the panel has to do for a widget, the cheapest first.</summary>
    [Flags]
    internal enum Change
    {
        None = 0,

        /// <summary>Same shape at another place or with another alpha.</summary>
        Moved = 1,

        /// <summary>Another shape, colour or text.</summary>
        Filled = 2,
    }

    internal Change Pending = Change.Filled;
    internal int SeenTransform;

    /// <summary>Where the widget stands in its batch.</summary>
    internal int FirstQuad, QuadCount;
    internal Batch? Drawer;
    internal readonly Geometry Shape = new();

    private int _width = 100;
    private int _height = 100;
    private Pivot _pivot = Pivot.Center;
    private Color _color = Color.White;

    public int width
    {
        get => Size.Width;
        set => SetSize(value, _height);
    }

    public int height
    {
        get => Size.Height;
        set => SetSize(_width, value);
    }

    /// <summary>Changing it moves what is drawn, not the object.</summary>
    public Pivot pivot
    {
        get => _pivot;
        set
        {
            if (_pivot == value)
                return;
            _pivot = value;
            BoxChanged();
        }
    }

    /// <summary>Higher ones lie above lower ones of the same panel.</summary>
    public int depth { get; set => StoreOrder(ref field, value); }

    public virtual Color color
    {
        get => _color;
        set
        {
            if (_color == value)
                return;
            var before = _color;
            _color = value;
            if (before with { A = value.A } != value)
                Refill();
            if (before.A != value.A && Owner is not null)
                TellAlpha(Owner);
        }
    }

    /// <summary>The colour's own opacity. At 0 neither this widget nor those below it are drawn or can be touched.</summary>
    public override float alpha
    {
        get => _color.A;
        set => color = color with { A = value };
    }

    /// <summary>Drawn in greys. Of the three ways to draw the first that is set counts.</summary>
    public bool graify { get; set => Store(ref field, value); }

    /// <summary>Drawn as its outline filled with the colour.</summary>
    public bool solidColor { get; set => Store(ref field, value); }

    /// <summary>The colour is added instead of multiplied.</summary>
    public bool tintAsAdd { get; set => Store(ref field, value); }

    /// <summary>A number for the shader.</summary>
    public float additionalParam { get; set => Store(ref field, value); }

    /// <summary>A shader of its own; null for the one that all widgets share.</summary>
    public Material? material { get; set => StoreOrder(ref field, value); }

    /// <summary>What draws it; null while nothing does.</summary>
    public Panel? panel { get; private set; }

    /// <summary>The drawn group it is part of, for effects that belong right above it; null while it is not drawn.</summary>
    public Batch? batch => Drawer is not null && finalAlpha > 0 ? Drawer : null;

    /// <summary>Nothing of a higher depth shares a batch with it, so that an effect on it lies between them.</summary>
    public bool endsBatch { get; set => StoreOrder(ref field, value); }

    internal override Rect Box
    {
        get
        {
            var (wide, high) = Size;
            var part = _pivot.Part();
            return new(-part.X * wide, -part.Y * high, wide, high);
        }
    }

    internal PaintMode PaintMode => graify ? PaintMode.Grey : solidColor ? PaintMode.SolidColor : tintAsAdd ? PaintMode.TintAdded : PaintMode.Normal;

    /// <summary>Drawn although it has nothing to show: it keeps those below it and those above it in different batches.</summary>
    public virtual bool alwaysDrawn => false;

    /// <summary>What its own colours are multiplied with.</summary>
    internal virtual float DrawnAlpha => finalAlpha;

    /// <summary>Drawn for the pixels of the screen: at rest it stands where they begin.</summary>
    internal virtual bool KeepsToPixels => false;

    /// <summary>Asked for before each reading, so that texts that size their label can be laid out first.</summary>
    private protected virtual (int Width, int Height) Size => (_width, _height);

    /// <summary>Draws it anew before the next picture.</summary>
    public virtual void MarkChanged() => Refill();

    public override void SetRectangle(float x, float y, float width, float height)
    {
        SetSize((int)MathF.Round(width), (int)MathF.Round(height));
        var corner = Box;
        var position = Transform.LocalPosition;
        Transform.LocalPosition = new(x - corner.X, y - corner.Y, position.Z);
    }

    protected override void BaseEnabled()
    {
        base.BaseEnabled();
        FindPanel();
    }

    protected override void BaseDisabled()
    {
        base.BaseDisabled();
        LeavePanel();
    }

    protected override void BaseParentChanged()
    {
        base.BaseParentChanged();
        if (IsActive)
            FindPanel();
    }

    /// <summary>Gives the shape in the widget's own space; called after anything about it has changed.</summary>
    protected internal virtual void Fill(Geometry geometry) { }

    /// <summary>Draws the widget anew without laying out its text again.</summary>
    internal void Refill()
    {
        Pending |= Change.Filled;
        panel?.MarkChanged();
    }

    internal void MarkFaded() => Pending |= Change.Moved;

    private protected void SetSize(int newWidth, int newHeight)
    {
        newWidth = Math.Max(MinimumSize, newWidth);
        newHeight = Math.Max(MinimumSize, newHeight);
        if (newWidth == _width && newHeight == _height)
            return;
        _width = newWidth;
        _height = newHeight;
        BoxChanged();
    }

    private protected void Store<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        MarkChanged();
    }

    /// <summary>For what decides with whom it is drawn.</summary>
    private void StoreOrder<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        panel?.MarkArrangement();
    }

    internal void FillShape()
    {
        Shape.Clear();
        Fill(Shape);
        Pending = Change.Moved;
    }

    /// <summary>Called by the panel when it has taken over all changes.</summary>
    internal void Settle()
    {
        Pending = Change.None;
        SeenTransform = Transform.Revision;
    }

    internal void FindPanel()
    {
        var found = Owner.GetAbove<Panel>();
        if (found == panel)
        {
            panel?.MarkArrangement();
            return;
        }
        LeavePanel();
        panel = found;
        panel?.MarkArrangement();
    }

    private void LeavePanel()
    {
        panel?.MarkArrangement();
        panel = null;
        Drawer = null;
    }

    private void BoxChanged()
    {
        TakeBox();
        MarkChanged();
    }
}
