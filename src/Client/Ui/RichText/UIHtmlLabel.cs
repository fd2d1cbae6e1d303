using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Engine.Text;
using Zvk.Widgets;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.RichText;

/// <summary>
/// A text with tags such as <c>&lt;b&gt;</c>, built from small widgets: a label for each piece of text in one style, a sprite for
/// each picture. They are reused when the text changes. Its own font is that of text without a font tag, and must be set.
/// </summary>
public sealed partial class UIHtmlLabel : Label
{
    /// <summary>Shows the text in one plain label, which supports only some of the tags. Has to be set before the first text.</summary>
    public bool compatibleMode;

    private readonly HtmlContext _context = new();
    private BlackRoom _room = null!;

    /// <summary>The context label. It is never shown; new labels copy its style.</summary>
    private Label _look = null!;

    /// <summary>The parent of all lines.</summary>
    private Widget _layout = null!;

    private int _layoutWidth;
    private int _layoutHeight;
    private Vector2 _printedSize;
    private HorizontalAlignment? _bodyAlignment;
    private bool _isFull;
    private bool _working;

    public override Color color
    {
        get => base.color;
        set
        {
            var recoloured = base.color with { A = value.A } != value;
            base.color = value;
            // A change of alpha alone applies to the children by itself.
            if (recoloured)
                ProcessAgain();
        }
    }

    public override Vector2 printedSize
    {
        get
        {
            ProcessIfDue();
            return _printedSize;
        }
    }

    /// <summary>Does nothing: scripts call it, but there is nothing to clean.</summary>
    public void Clean() { }

    /// <summary>Lays out the text. Both arguments are ignored.</summary>
    public override void ProcessText(bool legacyMode = false, bool full = true)
    {
        // Resizing the label requests a layout again, and a template sets values before there is an owner.
        if (_working || Owner is null)
            return;
        _working = true;
        try
        {
            if (overflow == Overflow.ShrinkContent)
                RememberBox();
            if (_ontology is not null || compatibleMode && _room is null)
                ProcessCompatibly();
            else
                ProcessParts();
        }
        finally
        {
            _context.Release();
            _working = false;
            ClearDue();
        }
    }

    /// <summary>Draws nothing: the child widgets do.</summary>
    protected override void Fill(Geometry geometry) => ProcessIfDue();

    private void ProcessParts()
    {
        if (_room is null)
            SetUp();
        // The child widgets are activated once at the end, not at each step.
        _layout.Owner.Active = false;
        Reset();
        if (text == "")
        {
            ClearSize();
            return;
        }
        using var chunks = ObjectPool<HtmlCompiler>.Acquire();
        chunks.Compile(text);
        Assemble(chunks);
        _layout.Owner.Active = true;
    }

    private void SetUp()
    {
        _room = new(Owner);
        var look = FindOrCreate(Owner, "ContextLabel");
        look.Active = false;
        _look = look.GetOrAdd<Label>();
        _look.overflow = Overflow.ResizeFreely;
        _layout = FindOrCreate(Owner, "Layout").GetOrAdd<Widget>();
    }

    private void ClearSize()
    {
        if (overflow == Overflow.ResizeFreely)
            (width, height) = (0, 0);
        _printedSize = Vector2.Zero;
    }

    private void Reset()
    {
        _room.RecycleBelow(_layout.Owner);
        _look.pivot = _layout.pivot = pivot;
        _look.inlineCodes = inlineCodes;
        (_layout.width, _layout.height) = (0, 0);
        _layout.Transform.LocalPose = Pose.Origin;
        (_layoutWidth, _layoutHeight) = (0, 0);
        (_line, _cell, _impliedLine) = (null, null, null);
        _lineAlignment = VerticalAlignment2HtmlVerticalAlignment(verticalAlignment);
        (_isFull, _bodyAlignment) = (false, null);
        _context.Reset(this, _look);
    }

    private void Assemble(HtmlCompiler chunks)
    {
        NewLine();
        for (var i = 0; i < chunks.Count && !_isFull; i++)
        {
            if (chunks[i] is HtmlChunkTag tag)
                Resolve(tag, chunks, i);
            else
                ResolveLines(((HtmlChunkText)chunks[i]).Text, PunctuationAfter(chunks, i));
        }
        // A cell that was never closed still shows.
        if (_cell is not null)
            EndCell();
        EndLine();
        if (_bodyAlignment is { } bodyAlignment && bodyAlignment != alignment)
        {
            alignment = bodyAlignment;
            Reset();
            Assemble(chunks);
            return;
        }
        PostAlignment();
    }

    private void Resolve(HtmlChunkTag tag, HtmlCompiler chunks, int index)
    {
        switch (tag.Name)
        {
            case "b": ResolveBold(tag); break;
            case "i": ResolveItalic(tag); break;
            case "u" or "s": ResolveDecoration(tag); break;
            case "font": ResolveFont(tag); break;
            case "effect": ResolveEffect(tag); break;
            case "gradient": ResolveGradient(tag); break;
            case "a": ResolveLink(tag); break;
            case "cmt": ResolveComment(tag); break;
            case "indent": ResolveIndent(tag); break;
            case "line" or "l": ResolveLine(tag); break;
            case "br": ResolveBreak(); break;
            case "cell" or "c": ResolveCell(tag); break;
            case "img": ResolveImage(tag, PunctuationAfter(chunks, index)); break;
            case "body": ResolveBody(tag); break;
        }
    }

    private void ResolveLines(string words, float punctuation)
    {
        while (words.IndexOf('\n') is >= 0 and var feed)
        {
            ResolveText(words[..feed], 0);
            ResolveBreak();
            words = words[(feed + 1)..];
        }
        ResolveText(words, punctuation);
    }

    private void ResolveBody(HtmlChunkTag tag) => _bodyAlignment = tag.GetAttr("align") switch
    {
        "left" => HorizontalAlignment.Left,
        "right" => HorizontalAlignment.Right,
        "center" => HorizontalAlignment.Center,
        "automatic" => HorizontalAlignment.Automatic,
        "justified" => HorizontalAlignment.Justified,
        _ => _bodyAlignment,
    };

    /// <summary>The width of the punctuation at the beginning of the next piece of text, if only style tags lie between.</summary>
    private float PunctuationAfter(HtmlCompiler chunks, int index)
    {
        while (++index < chunks.Count && chunks[index] is HtmlChunkTag { Name: not ("br" or "line" or "l" or "cell" or "c" or "img") }) { }
        if (index >= chunks.Count || chunks[index] is not HtmlChunkText { Text: var words } || !LineBreaker.IsClosing(words[0]))
            return 0;
        var count = 1;
        while (count < words.Length && LineBreaker.IsClosing(words[count]))
            count++;
        return _look.MeasureWidth(words[..count]);
    }

    /// <summary>Copies the style of one label to another, but not its text.</summary>
    private static void InitializeLabel(Label target, Label reference)
    {
        LabelFont.Of(reference).ApplyTo(target);
        (target.fontSize, target.fontStyle, target.color) = (reference.fontSize, reference.fontStyle, reference.color);
        (target.useFloatSpacing, target.spacingX, target.spacingY) = (false, reference.spacingX, reference.spacingY);
        (target.effectStyle, target.effectColor, target.effectDistance) = (reference.effectStyle, reference.effectColor, reference.effectDistance);
        (target.applyGradient, target.gradientTop, target.gradientBottom) = (reference.applyGradient, reference.gradientTop, reference.gradientBottom);
        (target.depth, target.keepCrisp, target.padding, target.graify) = (reference.depth, reference.keepCrisp, reference.padding, reference.graify);
    }

    private static SceneObject FindOrCreate(SceneObject parent, string name) => parent.Child(name) ?? WidgetTools.AddChild(parent, name);
}
