/*
 * Compiles the text into chunks, joins them into one string with bracket codes, and hands that to
 * a child label together with this label's settings. The child does the layout, and its size then
 * flows back into this label and _printedSize. The child is kept between calls, so its settings
 * have to be copied again each time there is text.
 */
using System.Numerics;
using Zvk.Engine.Objects;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.RichText;

// Shows the text in one plain label instead of many widgets. Only tags that have a code in plain labels count.
public sealed partial class UIHtmlLabel
{
    private Label? _ontology;

    private void ProcessCompatibly()
    {
        _ontology ??= FindOrCreate(Owner, "Ontology").GetOrAdd<Label>();
        _ontology.Transform.LocalPose = Pose.Origin;
        if (text == "")
        {
            _ontology.text = "";
            ClearSize();
            return;
        }
        using var chunks = ObjectPool<HtmlCompiler>.Acquire();
        chunks.Compile(text);
        SyncLabel(this, _ontology, AssembleBBCodeText(chunks));
        _printedSize = _ontology.printedSize;
    }

    private static string AssembleBBCodeText(HtmlCompiler chunks)
    {
        using var codes = ObjectPool<PoolableStringBuilder>.Acquire();
        foreach (var chunk in chunks)
            codes.Append(chunk is HtmlChunkTag tag ? CodeOf(tag) : ((HtmlChunkText)chunk).Text);
        return codes.ToString();
    }

    /// <summary>
    /// For example, a bold x followed by a br tag becomes "[b]x[/b]" and a line feed. A font tag
    /// that opens without a readable colour adds nothing.
    /// </summary>
    private static string CodeOf(HtmlChunkTag tag) => tag.Name switch
    {
        "b" or "i" or "u" or "s" => tag.IsClosing ? $"[/{tag.Name}]" : $"[{tag.Name}]",
        "br" => "\n",
        "font" when tag.IsClosing => "[-]",
        "font" when TryGet(tag, "color", out var text) && ColorParser.TryParse(text, out var color) => $"[{color.ToString()[1..]}]",
        _ => "",
    };

    private static void SyncLabel(Label from, Label to, string text)
    {
        // Otherwise each change of a property would lay out the old text again.
        to.text = "";
        InitializeLabel(to, from);
        (to.alignment, to.verticalAlignment, to.pivot) = (from.alignment, from.verticalAlignment, from.pivot);
        (to.useFloatSpacing, to.floatSpacingX, to.floatSpacingY) = (from.useFloatSpacing, from.floatSpacingX, from.floatSpacingY);
        (to.multiLine, to.ellipsis, to.inlineCodes, to.symbolStyle) = (from.multiLine, from.ellipsis, from.inlineCodes, from.symbolStyle);
        (to.solidColor, to.tintAsAdd) = (from.solidColor, from.tintAsAdd);
        (to.overflow, to.width, to.height) = (from.overflow, from.width, from.height);
        (to.maxWidth, to.maxHeight) = (from.maxWidth, from.maxHeight);
        to.color = from.color with { A = 1 };
        // Set after the settings above, so that the sizes read below belong to the new text in its
        // final style.
        to.text = text;
        to.Transform.LocalPosition = Vector3.Zero;
        // Only a size that the overflow mode leaves to the content is copied back: both for
        // ResizeFreely, the height alone for ResizeHeight, and neither otherwise.
        if (from.overflow == Overflow.ResizeFreely)
            (from.width, from.height) = (to.width, to.height);
        else if (from.overflow == Overflow.ResizeHeight)
            from.height = to.height;
    }
}
