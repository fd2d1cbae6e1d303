/*
 * Measures how long rich text labels take to lay out a changed text, and whether showing a text
 * again makes new scene objects. Make builds a panel with one label, and Show sets the text and
 * updates the panels at once, so that a timing covers the whole way to the quads. Compare times
 * two kinds of label or two lengths of text against each other, then clears the scene.
 */
using Zvk.Client.Ui.RichText;
using Zvk.Engine.Objects;
using Zvk.Engine.Text;
using Zvk.Widgets;
using Zvk.Widgets.Labels;

namespace Zvk.Bench;

/// <summary>Texts with tags, from setting them until the panel has their quads.</summary>
public static class RichTextRows
{
    private const string Sentence = "守塔人，第二十四盏灯回来了。它只是去看了看海，楼梯有二百一十一级，我刚全部扫完，请记得擦脚。";

    private static readonly string _plain = Repeat(300);
    /// <summary>
    /// 300 characters make 5 chunks of 60, each with one opening and one closing tag: 10 tags,
    /// around the same visible characters as the plain text.
    /// </summary>
    private static readonly string _marked = string.Concat(_plain.Chunk(60).Select(static part =>
        $"{new string(part[..20])}<b>{new string(part[20..30])}</b>{new string(part[30..])}"));

    private static Font? _font;

    public static readonly Row[] All =
    [
        new("rich text: 300 Chinese characters with 10 tags, against plain", 3, () => Compare<UIHtmlLabel, Label>(_marked, _plain)),
        new("rich text: 4,000 characters in a run, against 1,000", 4.5, () => Compare<UIHtmlLabel, UIHtmlLabel>(Repeat(4000), Repeat(1000))),
        new("rich text: scene objects made by showing the same text again", 0, () =>
        {
            var (panel, label) = Make<UIHtmlLabel>();
            Show(label, _marked);
            // Counted after the first showing, so only objects made by emptying the label and
            // filling it again raise the result. Any growth breaks the limit of 0.
            var before = Count(panel.Owner);
            Show(label, "");
            Show(label, _marked);
            var made = Count(panel.Owner) - before;
            World.Clear();
            return new($"{made}", "0", made);
        }),
    ];

    private static Result Compare<TOurs, TBare>(string ours, string bare) where TOurs : Label, new() where TBare : Label, new()
    {
        // Each has a panel of its own, which then needn't sort the quads of the other.
        var (_, label) = Make<TOurs>();
        var (_, other) = Make<TBare>();
        var turn = 0;
        var result = Result.Compare(() => Change(label, ours), () => Change(other, bare));
        World.Clear();
        return result;

        // The last character alternates between two neighbours, so no call sets the text that is
        // already there. Both labels share the counter, so the number of repeats must stay even:
        // with 11, a label would end one round and begin the next with the same character.
        void Change(Label changed, string text) => Result.Repeat(10, () => Show(changed, text[..^1] + (char)('一' + ++turn % 2)));
    }

    private static (Panel Panel, Label Label) Make<T>() where T : Label, new()
    {
        _font ??= WidgetRows.LoadFont("wqy-microhei");
        var panel = new SceneObject("Panel").Add<Panel>();
        var label = new SceneObject("Text", panel.Owner).Add<T>(label =>
            (label.dynamicFont, label.fontSize, label.overflow, label.width) = (_font, 32, Overflow.ResizeHeight, 900));
        return (panel, label);
    }

    private static void Show(Label label, string text)
    {
        label.text = text;
        Panel.UpdateAll();
    }

    /// <summary>
    /// One sentence more than the whole ones that fit, so there is always enough to cut from.
    /// </summary>
    private static string Repeat(int length) => string.Concat(Enumerable.Repeat(Sentence, length / Sentence.Length + 1))[..length];

    private static int Count(SceneObject parent) => 1 + parent.Children.Sum(Count);
}
