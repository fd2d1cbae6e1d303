/*
 * Checks the size that labels take from their text under different overflow modes. The expected
 * numbers can be worked out by hand, since an ideograph is as wide as the font size and label
 * sizes are rounded up to even numbers. Most checks run without a frame in between, so the size
 * has to be right as soon as a property is read.
 */
using Zvk.Widgets.Labels;

namespace Zvk.Tests.Widgets.Labels;

public class LabelTests : WidgetTest
{
    [Fact]
    public void A_label_that_resizes_has_the_size_of_a_new_text_at_once()
    {
        var label = Write("灯塔灯", 0, 0, size: 31);

        // Ideographs are as wide as the font size; odd sizes go up by one.
        Assert.Equal((94, 32), (label.width, label.height));
        label.text = "灯\n塔";
        // Two lines of 31 make 62, and the single character of 31 becomes 32.
        Assert.Equal((32, 62), (label.width, label.height));
        label.text = "";
        // Even an empty label keeps a size of 2 by 2.
        Assert.Equal((2, 2), (label.width, label.height));
    }

    [Fact]
    public void A_tab_separates_words_like_a_blank()
    {
        var label = Write("1. 灯", 0, 0);
        var width = label.width;
        label.text = "1.\t灯";
        Assert.Equal(width, label.width);
    }

    [Fact]
    public void Text_that_shrinks_fits_its_box_and_the_label_takes_the_size_of_the_text()
    {
        var label = Write("", 0, 0, size: 40, overflow: Overflow.ClampContent, width: 300, height: 40);
        // The box of 300 by 40 becomes the upper limit, while width and height follow the text
        // from now on.
        label.overflow = Overflow.ShrinkContent;
        Assert.Equal((300, 40), (label.maxWidth, label.maxHeight));

        label.text = "灯塔";
        Assert.Equal((80, 40), (label.width, label.height));
        label.text = "灯塔照亮了整个港口灯塔照";
        // Twelve ideographs fit into 300 at size 25, and the height of 25 goes up to 26. The limit
        // stays, so a shorter text could grow again.
        Assert.Equal((300, 26), (label.width, label.height));
        Assert.Equal((300, 40), (label.maxWidth, label.maxHeight));
    }

    [Fact]
    public void Text_that_shrinks_between_two_anchors_fits_between_them_whenever_they_move()
    {
        var button = Add<Widget>("Button", 0, 0, 200, 60);
        var label = Write("灯塔灯塔灯塔", 0, 0, size: 40, overflow: Overflow.ShrinkContent);
        label.multiLine = false;
        label.leftAnchor.Set(button.Owner, 0, 20);
        label.rightAnchor.Set(button.Owner, 1, -20);
        label.UpdateAnchors();
        // The anchors leave 200 - 20 - 20 = 160, and six characters fit at size 26, since 160 / 6
        // = 26.7.
        Assert.Equal((160, 26), (label.width, label.height));

        button.width = 340;
        label.UpdateAnchors();
        // Now 300 units are free and six characters at 40 need 240, so the full font size returns.
        Assert.Equal((300, 40), (label.width, label.height));
    }

    [Fact]
    public void A_text_that_is_too_long_for_its_label_ends_in_dots()
    {
        var label = Write("灯塔照亮港口", 0, 0, size: 20, overflow: Overflow.ClampContent, width: 60, height: 20);
        // Three of the six characters fit into 60.
        Assert.Equal(60, label.printedSize.X);

        label.ellipsis = true;
        var dots = Font.Measure("…", 20);

        // The dots need room too, so the third character gives way: two characters of 20 and the
        // dots remain.
        Assert.Equal(40 + dots, label.printedSize.X, 0.01f);
        Assert.Equal((60, 20), (label.width, label.height));
    }

    [Fact]
    public void Skin_tones_take_no_room_and_rare_spaces_as_much_as_others()
    {
        Assert.Equal(Font.Measure("👍1", 20), Font.Measure("👍🏽1\u20E3", 20));
        Assert.Equal(Font.Measure("5 %", 20), Font.Measure("5\u202F%", 20));
        Assert.Equal(Font.Measure("5 %", 20), Font.Measure("5\u2028%", 20));
    }

    [Fact]
    public void A_label_that_was_filled_while_inactive_knows_its_size()
    {
        // The properties are set one by one on an inactive object, the font last, and the size
        // must still be right without activation.
        var place = new SceneObject("Later", Root.Owner) { Active = false };
        var label = place.Add<Label>();
        label.overflow = Overflow.ResizeFreely;
        label.text = "灯塔";
        label.fontSize = 30;
        label.dynamicFont = Font;

        Assert.Equal((60, 30), (label.width, label.height));
    }
}
