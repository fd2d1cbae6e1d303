using System.Numerics;
using Zvk.Engine.Templates;
using Zvk.Engine.Text;

namespace Zvk.Widgets.Labels;

/// <summary>
/// Shows a text. Setting the text of a label with a font lays it out at once, so that its size can be read right after. A line is exactly
/// as high as the font size and the line spacing.
/// </summary>
public class Label : Widget
{
    private static readonly HashSet<Label> _all = [];
    private static readonly TextBlock _measured = new();

    internal readonly TextBlock Block = new();

    private string _text = "";
    private Font? _dynamicFont;
    private WidgetFont? _bitmapFont;
    private Overflow _overflow = Overflow.ClampContent;
    private int _maxWidth;
    private int _maxHeight;
    private bool _needsLayout = true;
    private bool _processing;
    private int _glyphRevision;
    private bool _created;

    public string text
    {
        get => _text;
        set => Store(ref _text, value ?? "", atOnce: true);
    }

    public Font? dynamicFont { get => _dynamicFont; set => Store(ref _dynamicFont, value, atOnce: true); }

    /// <summary>A font made of sprites. It takes precedence over a dynamic font.</summary>
    public WidgetFont? bitmapFont { get => _bitmapFont; set => Store(ref _bitmapFont, value, atOnce: true); }

    /// <summary>The name of one of the game's sprite fonts. Setting it also sets <see cref="bitmapFont"/>.</summary>
    public string bitmapFontPath
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            bitmapFont = value == "" ? null : WidgetFont.Source?.Invoke(value);
        }
    } = "";

    public int fontSize { get; set => Store(ref field, Math.Max(1, value), atOnce: true); } = 28;

    public FontStyle fontStyle { get; set => Store(ref field, value, atOnce: true); }

    public HorizontalAlignment alignment { get; set => Store(ref field, value, atOnce: true); }

    public VerticalAlignment verticalAlignment { get; set => Store(ref field, value, atOnce: false); }

    /// <summary>
    /// Setting it to <see cref="Overflow.ShrinkContent"/> makes the label's current size the limit for the text, unless
    /// <see cref="maxWidth"/> is set. If the label is anchored on its left and right, the text always shrinks to the width between them.
    /// </summary>
    public Overflow overflow
    {
        get => _overflow;
        set
        {
            if (_overflow == value)
                return;
            if (value == Overflow.ShrinkContent && _created)
                RememberBox();
            Store(ref _overflow, value, atOnce: false);
        }
    }

    /// <summary>The largest width and height of text that shrinks.</summary>
    public int maxWidth { get => _maxWidth; set => Store(ref _maxWidth, value, atOnce: true); }

    public int maxHeight { get => _maxHeight; set => Store(ref _maxHeight, value, atOnce: true); }

    /// <summary>False: line feeds count as spaces, and nothing wraps.</summary>
    public bool multiLine { get; set => Store(ref field, value, atOnce: true); } = true;

    /// <summary>0 for no limit.</summary>
    public int maxLineCount { get; set => Store(ref field, value, atOnce: true); }

    /// <summary>Text that is cut off ends in "…".</summary>
    public bool ellipsis { get; set => Store(ref field, value, atOnce: true); }

    /// <summary>Additional units between characters.</summary>
    public int spacingX { get; set => Store(ref field, value, atOnce: true); }

    /// <summary>Additional units between lines.</summary>
    public int spacingY { get; set => Store(ref field, value, atOnce: true); }

    /// <summary>Uses <see cref="floatSpacingX"/> and <see cref="floatSpacingY"/> instead of the spacings above.</summary>
    public bool useFloatSpacing { get; set => Store(ref field, value, atOnce: true); }

    public float floatSpacingX { get; set => Store(ref field, value, atOnce: true); }
    public float floatSpacingY { get; set => Store(ref field, value, atOnce: true); }

    public LabelEffect effectStyle { get; set => Store(ref field, value, atOnce: false); }
    public Color effectColor { get; set => Store(ref field, value, atOnce: false); } = Color.Black;

    /// <summary>The offset of a shadow (right and down) or an outline, in units.</summary>
    public Vector2 effectDistance { get; set => Store(ref field, value, atOnce: false); } = Vector2.One;

    /// <summary>Multiplies the text colour by a gradient from the top of each line to its bottom.</summary>
    public bool applyGradient { get; set => Store(ref field, value, atOnce: false); }

    public Color gradientTop { get; set => Store(ref field, value, atOnce: false); } = Color.White;
    public Color gradientBottom { get; set => Store(ref field, value, atOnce: false); } = new(0.7f, 0.7f, 0.7f);

    /// <summary>Renders the glyphs in the scale of the label's object, so that enlarged text stays sharp.</summary>
    public bool keepCrisp { get; set => Store(ref field, value, atOnce: false); }

    /// <summary>Interprets [b], [i], [u], [s] and colours in brackets. False: brackets are text.</summary>
    public bool inlineCodes { get; set => Store(ref field, value, atOnce: true); } = true;

    public SymbolStyle symbolStyle { get; set => Store(ref field, value, atOnce: true); } = SymbolStyle.Normal;

    /// <summary>Units left free at both sides of justified text.</summary>
    public float padding { get; set => Store(ref field, value, atOnce: false); }

    /// <summary>Ignores the alpha of the widgets and panels above, except 0.</summary>
    public bool useSelfAlpha { get; set; }

    /// <summary>How many characters are drawn. The layout is always that of the whole text.</summary>
    [Momentary]
    public int visibleLetters
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Refill();
        }
    } = int.MaxValue;

    /// <summary>The size of the laid-out text, not rounded.</summary>
    public virtual Vector2 printedSize
    {
        get
        {
            ProcessIfDue();
            return Block.PrintedSize;
        }
    }

    /// <summary>The text without inline codes.</summary>
    public string plainText => inlineCodes ? InlineCodes.Strip(_text) : _text;

    /// <summary>The dynamic font that draws the text; null if sprites do.</summary>
    internal Font? UsedFont => _bitmapFont.Alive() is { } font ? font.dynamicFont.Alive() : _dynamicFont.Alive();

    /// <summary>The selection and the caret; null while the text is not being edited.</summary>
    internal TextSelection? Selection
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Refill();
        }
    }

    internal override float DrawnAlpha => useSelfAlpha && finalAlpha > 0 ? alpha : finalAlpha;

    /// <summary>The width that was set. Reading it never lays out the text.</summary>
    internal int BoxWidth => base.Size.Width;

    internal override bool KeepsToPixels => true;

    internal bool HasFont => _bitmapFont.IsAlive() || _dynamicFont.IsAlive();

    internal Vector2 Spacing => useFloatSpacing ? new(floatSpacingX, floatSpacingY) : new(spacingX, spacingY);

    private protected override (int Width, int Height) Size
    {
        get
        {
            ProcessIfDue();
            return base.Size;
        }
    }

    public override void MarkChanged()
    {
        _needsLayout = true;
        base.MarkChanged();
    }

    /// <summary>
    /// Lays out the text, and resizes the label where its overflow mode says so. Labels that show their text in another way override it;
    /// both arguments are there for them.
    /// </summary>
    public virtual void ProcessText(bool legacyMode = false, bool full = true)
    {
        var (width, height) = base.Size;
        var isHeld = _overflow == Overflow.ShrinkContent && leftAnchor.target.IsAlive() && rightAnchor.target.IsAlive();
        if (isHeld)
            _maxWidth = width;
        else if (_overflow == Overflow.ShrinkContent)
            RememberBox();
        Block.Arrange(this, width, height);
        if (isHeld || _overflow == Overflow.ResizeHeight)
            SetSize(width, ToEven(Block.PrintedSize.Y));
        else if (_overflow is Overflow.ShrinkContent or Overflow.ResizeFreely)
            SetSize(ToEven(Block.PrintedSize.X), ToEven(Block.PrintedSize.Y));
        ClearDue();
    }

    /// <summary>
    /// How much of the text fits into a width if a line begins at index <paramref name="from"/>: <c>End</c> is the index behind the last
    /// character that fits, <c>Break</c> the last index at which the line may break. Neither lies within a character or a code.
    /// </summary>
    public (int End, int Break) MeasureFit(int from, float width)
    {
        ProcessIfDue();
        var letters = Block.Letters;
        var (first, after) = (0, letters.Length);
        while (first < after)
        {
            var middle = (first + after) / 2;
            if (letters[middle].Index < from)
                first = middle + 1;
            else
                after = middle;
        }
        var fit = LineBreaker.Measure(letters[first..], width, Block.Spacing.X);
        return (IndexAfter(letters[first..], fit.Count, from), IndexAfter(letters[first..], fit.Break, from));
    }

    /// <summary>The width of another text on one line, in this label's font and style.</summary>
    public float MeasureWidth(string text) => HasFont ? _measured.Measure(this, text) : 0;

    /// <summary>Rebuilds the geometry of all labels, after glyphs have moved in their texture.</summary>
    internal static void RefillAll()
    {
        foreach (var label in _all)
            label.Refill();
    }

    /// <summary>Marks the layout as up to date.</summary>
    protected void ClearDue() => _needsLayout = false;

    /// <summary>Lays out the text if something has changed since the last time and the label has a font.</summary>
    protected void ProcessIfDue()
    {
        if (!_needsLayout || _processing || !HasFont)
            return;
        _processing = true;
        try
        {
            ProcessText();
        }
        finally
        {
            _processing = false;
        }
    }

    /// <summary>For setters: marks the label as changed, and lays out the text at once if the label has been created.</summary>
    protected void ProcessAgain()
    {
        MarkChanged();
        if (_created)
            ProcessIfDue();
    }

    /// <summary>Makes the label's current size the limit for text that shrinks, unless one is set.</summary>
    protected void RememberBox()
    {
        if (_maxWidth == 0)
            (_maxWidth, _maxHeight) = base.Size;
    }

    protected override void BaseCreated()
    {
        base.BaseCreated();
        _created = true;
    }

    protected override void BaseEnabled()
    {
        base.BaseEnabled();
        _all.Add(this);
        // Glyphs may have moved in their texture while the label was inactive.
        if (_glyphRevision != GlyphPage.Revision)
            Refill();
        ProcessIfDue();
    }

    protected override void BaseDisabled()
    {
        base.BaseDisabled();
        _all.Remove(this);
    }

    protected internal override void Fill(Geometry geometry)
    {
        ProcessIfDue();
        _glyphRevision = GlyphPage.Revision;
        if (HasFont)
            TextPainter.Fill(this, geometry);
    }

    /// <summary>Rounds a length to an even number of units, so that centred text begins at a whole unit.</summary>
    private static int ToEven(float length)
    {
        var whole = Math.Max(MinimumSize, (int)MathF.Round(length));
        return whole + (whole & 1);
    }

    private int IndexAfter(ReadOnlySpan<Letter> letters, int count, int from) =>
        count == 0 ? from : count < letters.Length ? letters[count].Index : _text.Length;

    private void Store<T>(ref T field, T value, bool atOnce)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        if (atOnce)
            ProcessAgain();
        else
            MarkChanged();
    }
}
