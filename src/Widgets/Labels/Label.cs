using System.Numerics;
using Zvk.Engine.Templates;
using Zvk.Engine.Text;

namespace Zvk.Widgets.Labels;

/// <summary>
/// Shows a text. Setting the text of a label with a font lays it out at once, so its size can be read in the next line.
/// A line is exactly as high as the font size and the line spacing.
/// </summary>
public class Label : Widget
{
    private static readonly List<Label> _all = [];
    private static readonly TextBlock _measured = new();

    internal readonly TextBlock Block = new();

    private string _text = "";
    private Font? _dynamicFont;
    private WidgetFont? _bitmapFont;
    private Overflow _overflow = Overflow.ClampContent;
    private int _maxWidth;
    private int _maxHeight;
    private bool _due = true;
    private bool _processing;
    private int _glyphs;
    private int _place;
    private bool _created;

    public string text
    {
        get => _text;
        set => Store(ref _text, value ?? "", atOnce: true);
    }

    public Font? dynamicFont { get => _dynamicFont; set => Store(ref _dynamicFont, value, atOnce: true); }

    /// <summary>A font of pictures. It goes before a dynamic one.</summary>
    public WidgetFont? bitmapFont { get => _bitmapFont; set => Store(ref _bitmapFont, value, atOnce: true); }

    /// <summary>The name of a picture font among the game's; setting another one brings it along.</summary>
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

    /// <summary>Shrinking text keeps to the label's size of this moment, unless <see cref="maxWidth"/> was set before.</summary>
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

    /// <summary>The box that shrinking text must fit in.</summary>
    public int maxWidth { get => _maxWidth; set => Store(ref _maxWidth, value, atOnce: true); }

    public int maxHeight { get => _maxHeight; set => Store(ref _maxHeight, value, atOnce: true); }

    /// <summary>Off: line feeds count as spaces, and nothing wraps.</summary>
    public bool multiLine { get; set => Store(ref field, value, atOnce: true); } = true;

    /// <summary>0 for as many as there are.</summary>
    public int maxLineCount { get; set => Store(ref field, value, atOnce: true); }

    /// <summary>Text that had to be cut ends in "…".</summary>
    public bool ellipsis { get; set => Store(ref field, value, atOnce: true); }

    /// <summary>Units between letters.</summary>
    public int spacingX { get; set => Store(ref field, value, atOnce: true); }

    /// <summary>Units between lines.</summary>
    public int spacingY { get; set => Store(ref field, value, atOnce: true); }

    /// <summary>Takes the two spacings with fractions instead.</summary>
    public bool useFloatSpacing { get; set => Store(ref field, value, atOnce: true); }

    public float floatSpacingX { get; set => Store(ref field, value, atOnce: true); }
    public float floatSpacingY { get; set => Store(ref field, value, atOnce: true); }

    public LabelEffect effectStyle { get; set => Store(ref field, value, atOnce: false); }
    public Color effectColor { get; set => Store(ref field, value, atOnce: false); } = Color.Black;

    /// <summary>Units that the copies of an effect stand off: right and down for a shadow.</summary>
    public Vector2 effectDistance { get; set => Store(ref field, value, atOnce: false); } = Vector2.One;

    /// <summary>Each line goes from one colour to the other, from its top to its bottom.</summary>
    public bool applyGradient { get; set => Store(ref field, value, atOnce: false); }

    public Color gradientTop { get; set => Store(ref field, value, atOnce: false); } = Color.White;
    public Color gradientBottom { get; set => Store(ref field, value, atOnce: false); } = new(0.7f, 0.7f, 0.7f);

    /// <summary>Also draws the letters anew for the scale of the label's own object, so that enlarged text stays sharp.</summary>
    public bool keepCrisp { get; set => Store(ref field, value, atOnce: false); }

    /// <summary>Reads [b], [i], [u], [s] and colours in brackets; off: brackets are text.</summary>
    public bool inlineCodes { get; set => Store(ref field, value, atOnce: true); } = true;

    public SymbolStyle symbolStyle { get; set => Store(ref field, value, atOnce: true); } = SymbolStyle.Normal;

    /// <summary>What justified text keeps clear at both sides.</summary>
    public float padding { get; set => Store(ref field, value, atOnce: false); }

    /// <summary>Drawn with the alpha of its own colour, whatever lies above it.</summary>
    public bool useSelfAlpha { get; set; }

    /// <summary>How many letters are drawn; the text is laid out as a whole all the same.</summary>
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

    /// <summary>The size of the text as it stands, without rounding.</summary>
    public virtual Vector2 printedSize
    {
        get
        {
            ProcessIfDue();
            return Block.PrintedSize;
        }
    }

    /// <summary>The text as it reads, codes left out.</summary>
    public string plainText => inlineCodes ? InlineCodes.Strip(_text) : _text;

    /// <summary>The dynamic font that draws the text, if one does.</summary>
    internal Font? UsedFont => _bitmapFont.Alive() is { } font ? font.dynamicFont.Alive() : _dynamicFont.Alive();

    /// <summary>Set while the text is being edited.</summary>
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

    /// <summary>The width that was given, without a layout.</summary>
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
        _due = true;
        base.MarkChanged();
    }

    /// <summary>
    /// Lays the text out and sizes the label by it. Labels that show their text in another way override it;
    /// both arguments are there for them.
    /// </summary>
    public virtual void ProcessText(bool legacyMode = false, bool full = true)
    {
        var (width, height) = base.Size;
        if (_overflow == Overflow.ShrinkContent)
            RememberBox();
        Block.Arrange(this, width, height);
        if (_overflow is Overflow.ShrinkContent or Overflow.ResizeFreely)
            SetSize(Whole(Block.PrintedSize.X), Whole(Block.PrintedSize.Y));
        else if (_overflow == Overflow.ResizeHeight)
            SetSize(width, Whole(Block.PrintedSize.Y));
        ClearDue();
    }

    /// <summary>
    /// How far the text fits into a width from one of its letters on, and behind which letter it may break there. All are places in
    /// the text, and none lies within a letter or a code.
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
        return (Behind(letters[first..], fit.Count, from), Behind(letters[first..], fit.Break, from));
    }

    /// <summary>How wide other words would print on one line in this label's look.</summary>
    public float MeasureWidth(string words) => HasFont ? _measured.Measure(this, words) : 0;

    /// <summary>The glyphs of all texts lie elsewhere now.</summary>
    internal static void RefillAll()
    {
        foreach (var label in _all)
            label.Refill();
    }

    /// <summary>The text needs no layout until something changes again.</summary>
    protected void ClearDue() => _due = false;

    /// <summary>Lays the text out if something has changed since the last time, and there is a font for it.</summary>
    protected void ProcessIfDue()
    {
        if (!_due || _processing || !HasFont)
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

    /// <summary>For setters: the text is laid out anew, at once if the label has begun to live.</summary>
    protected void ProcessAnew()
    {
        MarkChanged();
        if (_created)
            ProcessIfDue();
    }

    /// <summary>Shrinking text keeps to the size that the label has now, unless it was given another.</summary>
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
        _place = _all.Count;
        _all.Add(this);
        // While it was away its letters may have moved.
        if (_glyphs != GlyphPage.Revision)
            Refill();
        ProcessIfDue();
    }

    protected override void BaseDisabled()
    {
        base.BaseDisabled();
        // The last one moves up: looking for this one among thousands would take longer than anything else.
        var last = _all[^1];
        (_all[_place], last._place) = (last, _place);
        _all.RemoveAt(_all.Count - 1);
    }

    protected internal override void Fill(Geometry geometry)
    {
        ProcessIfDue();
        _glyphs = GlyphPage.Revision;
        if (HasFont)
            TextPainter.Fill(this, geometry);
    }

    /// <summary>Printed sizes count in whole units, and evenly, so that centred text sits on whole units too.</summary>
    private static int Whole(float length)
    {
        var whole = Math.Max(MinimumSize, (int)MathF.Round(length));
        return whole + (whole & 1);
    }

    private int Behind(ReadOnlySpan<Letter> letters, int count, int from) =>
        count == 0 ? from : count < letters.Length ? letters[count].Index : _text.Length;

    private void Store<T>(ref T field, T value, bool atOnce)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        if (atOnce)
            ProcessAnew();
        else
            MarkChanged();
    }
}
