/*
 * Looks at the widgets below a label's "Layout" object rather than at their coordinates: whether
 * they are reused, how they are styled, how they react to clicks and what remains of them when the
 * text changes. Assigning a text lays it out, and Parts then yields its labels and images in
 * order, so tests pick a run by its index or take the last one. Several tests assign a second text
 * to the same label, because leftovers of the first would show up only then. The last test covers
 * compatible mode, where one inner label stands in for the layout.
 */
using Zvk.Client.Core.Managers;
using Zvk.Client.Ui.RichText;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Drag;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;

namespace Zvk.Tests.Client.Ui.RichText;

/// <summary>The widgets that a rich text is made of.</summary>
public class PartTests : RichTextTest
{
    /// <summary>
    /// Mixes cells, a bold run, a link, a picture and a small comment, so that reuse is tested for
    /// different kinds of widgets at once.
    /// </summary>
    private const string Letter = "<l><c width=40>ab</c><c>cd</c></l><b>灯亮了</b><a href=Shop>镇海灯亮了</a><img src='Interface.white' width=9 height=9/><cmt text=a>b</cmt>";

    [Fact]
    public void A_text_that_is_shown_again_reuses_its_widgets()
    {
        var label = Make(Letter);
        var (before, places) = (Show(label), Places(label));
        label.text = "";
        Assert.Empty(label.Owner.Child("Layout")!.Children);
        label.text = Letter;
        Assert.Equal(before, Show(label));
        // Compares the widgets as sets, so they may come back in another order, but none may be
        // new or missing.
        Assert.Equal(places, Places(label));
        // The open cell in front changes the layout, which may need additional widgets at first.
        // After five rounds their number has to be stable, also when the words differ.
        for (var i = 0; i < 5; i++)
            label.text = "<c>ab" + Letter;
        var later = Places(label).Count;
        label.text = "<c>cd" + Letter;
        Assert.Equal(later, Places(label).Count);

        // Inactive widgets are included, as those that wait for reuse would otherwise escape the
        // count.
        static HashSet<Widget> Places(UIHtmlLabel label) => [.. label.Owner.GetAllBelow<Widget>(includeInactive: true)];
    }

    [Fact]
    public void Unused_widgets_of_a_text_take_no_room()
    {
        var label = Make("abc<br/>abcdefghij<br/><cmt text=abcdefghijabcdefghij>b</cmt>");
        label.text = "abc";
        // Leftover widgets are measured even when inactive. The result may still be no larger than
        // the label's width of 100 and its one line of 20.
        var bounds = WidgetTools.CalculateRelativeWidgetBounds(label.Owner, label.Owner, considerInactive: true);
        Assert.Equal((100, 20), (bounds.Size.X, bounds.Size.Y));
    }

    [Theory]
    [InlineData("<font color=red><font size=30>x</font></font>", "#FF0000FF 30 Normal None")]
    [InlineData("<font color=red>y</font>x", "#123456FF 20 Normal None")]
    [InlineData("<font color=red><font size=30>y</font>x", "#FF0000FF 20 Normal None")]
    [InlineData("<font color=#00ff0080>x</font>", "#00FF0080 20 Normal None")]
    [InlineData("<b><i>x</i></b>", "#123456FF 20 BoldAndItalic None")]
    [InlineData("<b><b>y</b><i>x", "#123456FF 20 BoldAndItalic None")]
    [InlineData("<b><i>y</b>x", "#123456FF 20 Italic None")]
    [InlineData("<effect style=shadow>x", "#123456FF 20 Normal Shadow")]
    [InlineData("<effect style=shadow><effect style=glow>x", "#123456FF 20 Normal None")]
    [InlineData("<u><s>y</u>x", "#123456FF 20 Normal None", "[s]x[/s]")]
    [InlineData("</b></font></a></c></l></u>x", "#123456FF 20 Normal None")]
    [InlineData("<font face=Nowhere>x", "#123456FF 20 Normal None")]
    public void Words_look_as_their_tags_say(string text, string look, string words = "x")
    {
        var label = Make(text);
        // The colour is set after the layout, so it has to reach runs that already exist, except
        // where a font tag gives its own. The expected #123456FF shows that the alpha of 0.5
        // doesn't enter a run's colour.
        label.color = new Color(0x12 / 255f, 0x34 / 255f, 0x56 / 255f, 0.5f);
        // The x comes last in each text, after any y, so the last part is the run under test.
        var run = (Label)Parts(label.Owner.Child("Layout")!).Last();
        Assert.Equal((words, look), (run.text, $"{run.color} {run.fontSize} {run.fontStyle} {run.effectStyle}"));
        Assert.Equal(text.Contains("Nowhere"), Logged.Exists(static line => line.Contains("Font with name <Nowhere> was not found.")));
    }

    [Fact]
    public void Tags_draw_lines_where_codes_in_the_text_have_no_effect()
    {
        var label = Make("<u>[b]x</u>");
        label.inlineCodes = false;
        var run = (Label)Parts(label.Owner.Child("Layout")!).Last();
        // The typed [b] survives as plain text, while the underline from the tag leaves no trace
        // there.
        Assert.Equal("[b]x", run.plainText);
    }

    [Fact]
    public void A_text_that_fades_is_not_laid_out_again()
    {
        var label = Make("<font color=#ff000080>a</font>b");
        // The array keeps the runs from before the fade. A lazy sequence would be read anew below
        // and would then match itself.
        var runs = Parts(label.Owner.Child("Layout")!).ToArray();
        label.alpha = 0.5f;
        // The label's alpha multiplies that of the tag: 128 * 0.5 = 64 for the a, and 255 * 0.5,
        // rounded to 128, for the b.
        Assert.Equal([64, 128], runs.Select(static run => (int)MathF.Round(run.finalAlpha * 255)));
        Assert.Equal(runs, Parts(label.Owner.Child("Layout")!));
    }

    [Fact]
    public void A_clicked_link_reports_its_target_and_dragging_it_scrolls_the_page()
    {
        var heard = new List<string?>();
        var listener = new SceneObject("Listener").Add<Listener>();
        listener.RegisterGameEvent("OnLinkClick", param => heard.Add((string?)param[0]));
        var label = Make("<a href=Map>a<a href=Shop><img src='Interface.white' width=30 height=10/></a></a>b");
        var parts = Parts(label.Owner.Child("Layout")!).ToArray();
        // The b stands outside both links and has no trigger, so it is passed over. The picture
        // reports Shop, the inner of its two links.
        foreach (var part in parts)
            part.Get<EventTrigger>()?.OnClick();
        Assert.Equal(["Map", "Shop"], heard);
        Assert.Equal((new(15, 5), new(30, 10)), (parts[1].Get<BoxCollider2D>()!.offset, parts[1].Get<BoxCollider2D>()!.size));
        Assert.NotNull(parts[1].Get<DragScrollView>());
        // Widgets that served as links may be reused here, so each part must be back to a single
        // component, without trigger, collider or scrolling.
        label.text = "ab<img src='Interface.white'/>";
        Assert.All(Parts(label.Owner.Child("Layout")!), static part => Assert.Single(part.Owner.Components));
    }

    [Fact]
    public void In_compatible_mode_a_single_label_shows_what_it_can_of_a_rich_text()
    {
        var label = new SceneObject("Text").Add<UIHtmlLabel>(label =>
        {
            (label.compatibleMode, label.overflow) = (true, Overflow.ResizeFreely);
            label.bitmapFont = Make("").bitmapFont;
        });
        label.text = "<b>a<font color=red>b</font></b><font size=3>c</font><br/><cmt text=x>d</cmt><img src=a.b/>";
        var inner = label.Owner.Child("Ontology")!.Get<Label>()!;
        // Bold and colour become codes and the line break a newline, while the picture and the
        // small comment's text are dropped. The font tag with only a size writes no opening code,
        // yet its end still writes [-].
        Assert.Equal("[b]a[FF0000FF]b[-][/b]c[-]\nd", inner.text);
        Assert.Equal((inner.width, inner.height), (label.width, label.height));
        label.text = "";
        Assert.Equal(("", 2), (inner.text, label.width));
    }

    private sealed class Listener : DelegatedBehaviour;
}
