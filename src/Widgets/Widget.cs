using Zvk.Engine.Graphics;

namespace Zvk.Widgets;

/// <summary>
/// A rectangle in a window, drawn by the nearest <see cref="Panel"/> above it. This class itself draws nothing: it serves as a container,
/// or as a size for layouts.
/// </summary>
public class Widget : WidgetRectangle
{
    public const int MinimumSize = 2;

    /// <summary>What the panel must update for a widget, the cheapest first.</summary>
    [Flags]
    internal enum Change
    {
        None = 0,

        /// <summary>The position or the alpha. The geometry stays the same.</summary>
        Moved = 1,

        /// <summary>The geometry, because shape, colour or text have changed.</summary>
        Filled = 2,
    }

    internal Change Pending = Change.Filled;
    internal int SeenTransform;

    /// <summary>The range of the widget's quads in its batch.</summary>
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

    /// <summary>Changing it moves what the widget draws, not the object.</summary>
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

    /// <summary>Widgets of a greater depth are drawn above others of the same panel.</summary>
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
                MarkAlphaChanged(Owner);
        }
    }

    /// <summary>The alpha of <see cref="color"/>. At 0 neither this widget nor those below it are drawn or can be touched.</summary>
    public override float alpha
    {
        get => _color.A;
        set => color = color with { A = value };
    }

    /// <summary>
    /// Draws the widget in greyscale. If several of this, <see cref="solidColor"/> and <see cref="tintAsAdd"/> are set, the first counts.
    /// </summary>
    public bool graify { get; set => Store(ref field, value); }

    /// <summary>Fills the picture's shape with the colour.</summary>
    public bool solidColor { get; set => Store(ref field, value); }

    /// <summary>Adds the colour to the picture instead of multiplying them.</summary>
    public bool tintAsAdd { get; set => Store(ref field, value); }

    /// <summary>A number that the shader gets.</summary>
    public float additionalParam { get; set => Store(ref field, value); }

    /// <summary>A material with a shader of its own; null for the one that all widgets share.</summary>
    public Material? material { get; set => StoreOrder(ref field, value); }

    /// <summary>The panel that draws the widget; null while none does.</summary>
    public Panel? panel { get; private set; }

    /// <summary>The batch that the widget is drawn with, for effects that belong right above it; null while it is not drawn.</summary>
    public Batch? batch => Drawer is not null && finalAlpha > 0 ? Drawer : null;

    /// <summary>Widgets of a greater depth go into another batch, so that an effect can be drawn between this widget and them.</summary>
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

    /// <summary>
    /// Gets a batch of its own even without a texture, and so keeps those below it and those above it in different batches.
    /// </summary>
    public virtual bool alwaysDrawn => false;

    /// <summary>The alpha that the colours of the geometry are multiplied with.</summary>
    internal virtual float DrawnAlpha => finalAlpha;

    /// <summary>Whether the widget is aligned to the pixels of the screen while it does not move.</summary>
    internal virtual bool KeepsToPixels => false;

    /// <summary>The size in units. Labels that are as large as their text lay it out first.</summary>
    private protected virtual (int Width, int Height) Size => (_width, _height);

    /// <summary>Rebuilds the widget's geometry before the next frame is drawn.</summary>
    public virtual void MarkChanged() => Refill();

    public override void SetRectangle(float x, float y, float width, float height)
    {
        SetSize((int)MathF.Round(width), (int)MathF.Round(height));
        var box = Box;
        var position = Transform.LocalPosition;
        Transform.LocalPosition = new(x - box.X, y - box.Y, position.Z);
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

    /// <summary>Writes the widget's geometry, in its local space. Called after anything about it has changed.</summary>
    protected internal virtual void Fill(Geometry geometry) { }

    /// <summary>Rebuilds the geometry without a new layout of the text.</summary>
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

    /// <summary>For setters of what decides in which batch the widget is drawn.</summary>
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

    /// <summary>Called by the panel when it has applied all changes.</summary>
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
        MarkBoxChanged();
        MarkChanged();
    }
}
