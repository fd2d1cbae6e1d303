/*
 * Builds one screen with six cards of widgets, types into its input field and takes a screenshot.
 * The test calls one method for each card; they place their widgets relative to the card's middle
 * through the helpers Card, Sprite, Caption and Clip, which share the atlas and the title font.
 * Depths order the layers: 0 for a card, 1 for sprites and titles, higher numbers for what lies on
 * them. Rows made from enums show their members without a list to maintain. The checks at the end
 * look at the typed value, a few pixels and the log.
 */
using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Text;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Drag;
using Zvk.Widgets.Events;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Layout;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Widgets;

/// <summary>Shows all widgets at once, for people to look at. The checks only say that nothing is missing.</summary>
public class GalleryTests : WidgetTest
{
    /// <summary>
    /// Mixes Latin letters, ideographs, digits and signs, so that wrapping and cutting meet both
    /// words and characters without blanks.
    /// </summary>
    private const string Mixed = "Bread is out of the oven! 灯塔的光照亮了整个港口。100.5% done";

    /// <summary>
    /// The test searches the screenshot for exactly this colour to find the typed text.
    /// </summary>
    private static readonly Color _ink = Hex("1B1B2A");

    private readonly Font _title = GameFiles.Load<Font>("Dependencies/Font/TitleFont");
    private readonly Atlas _atlas;

    // Loaded here and not with the fields, since the base class empties the world first.
    public GalleryTests() => _atlas = GameFiles.LoadAtlas("Interface");

    [Fact]
    public void All_kinds_of_widgets_can_be_shown_on_one_screen()
    {
        Camera.Background = Hex("22525B");
        SpriteTypes(Card("Pictures", -620, 250, 600, 540));
        Modes(Card("Ways to draw", -620, -290, 600, 440));
        Texts(Card("Texts", 20, 250, 600, 540));
        Clips(Card("Clipped", 20, -290, 600, 440));
        var field = Controls(Card("Controls", 640, 0, 560, 1020));
        Frames(2);
        // The input field lies at (0, 330) on a card whose middle is at x = 640. The click gives
        // it the focus that the typing below needs.
        Press(640, 330);
        Release(640, 330);
        InputFeed.Type("Mira");
        // Text that is still being composed is shown but doesn't belong to the value yet, which is
        // why the value below is only "Mira".
        InputFeed.Compose("deng", 4);
        Frames(2);
        var picture = Screenshot();

        // The pixel search further down starts at x = 640 - 205 = 435, the left edge of the
        // field's text, and runs 150 pixels along the height of the field.
        Assert.Equal("Mira", field.value);
        // The first card reaches from -920 to -320 and from -20 to 520, so this point lies on its
        // bare paper, near the upper left corner.
        AssertColor(Paper, picture, -880, 450);
        // Characters that were typed after the first picture.
        Assert.Contains(_ink, Enumerable.Range(435, 150).Select(x => (Color)picture[960 + x, 540 + 330]));
        // A notice about a full glyph page is no error: other tests may have filled it.
        Assert.DoesNotContain(Logged, static line => !line.StartsWith("Info"));
    }

    private void SpriteTypes(SceneObject card)
    {
        // Five columns of 115 fill the row from -230 to 230. A sixth would be centred at 345,
        // outside the card, whose edge is at 300.
        var x = -230f;
        foreach (var type in Enum.GetValues<SpriteType>())
        {
            // Sprite has already chosen a type by the picture's border; the loop replaces it
            // afterwards, so the order matters.
            var sprite = Sprite("buttons/primary-normal", x, 110, 100, 100, card);
            (sprite.type, sprite.fillAmount, sprite.centerPart) = (type, 0.7f, SpritePart.Hidden);
            Caption(type.ToString(), x, 45, card);
            x += 115;
        }
        x = -230;
        foreach (var direction in Enum.GetValues<FillDirection>())
        {
            // A part of 65% makes the directions look different; a full picture would be the same
            // for all of them.
            var sprite = Sprite("icons/lantern", x, -30, 90, 90, card);
            (sprite.type, sprite.fillDirection, sprite.fillAmount) = (SpriteType.Filled, direction, 0.65f);
            Caption(direction.ToString(), x, -95, card);
            x += 115;
        }
        x = -230;
        foreach (var flip in Enum.GetValues<SpriteFlip>())
        {
            // The flip is set on the sprite after Sprite has chosen its type and picture.
            Sprite("icons/sword", x, -170, 80, 80, card).flip = flip;
            Caption($"Flip {flip}", x, -230, card);
            x += 115;
        }
    }

    private void Modes(SceneObject card)
    {
        // Each entry pairs the caption with the change it shows. The first one changes nothing and
        // serves as the comparison.
        ReadOnlySpan<(string, Action<Widget>)> modes =
        [
            ("normal", static _ => { }), ("graify", static widget => widget.graify = true),
            ("solidColor", static widget => (widget.solidColor, widget.color) = (true, Plum)),
            ("tintAsAdd", static widget => (widget.tintAsAdd, widget.color) = (true, new(0.4f, 0.1f, 0))),
            ("alpha", static widget => widget.alpha = 0.4f),
        ];
        var x = -230f;
        foreach (var (name, set) in modes)
        {
            set(Sprite("icons/bread", x, 60, 100, 100, card));
            Caption(name, x, -10, card);
            x += 115;
        }
        x = -230;
        // x grows inside the argument, before it is passed, so the digits stand at -160, -90, -20,
        // 50 and 120. With a width of 64 they leave gaps of 6.
        foreach (var digit in "12480")
            Sprite($"digits/{digit}", x += 70, -110, 64, 80, card);
    }

    private void Texts(SceneObject card)
    {
        // Top edge of the next sample. It moves down by the height that a label really took, which
        // depends on its overflow mode.
        var y = 190f;
        foreach (var overflow in Enum.GetValues<Overflow>())
        {
            // A freely resizing label finds its own width, so the number given for it is just a
            // start.
            var width = overflow == Overflow.ResizeFreely ? 100 : 380;
            var label = Write(overflow == Overflow.ResizeFreely ? "As wide as its text 灯塔" : Mixed, -110, y, 26, card, overflow, width, 60, _ink);
            (label.ellipsis, label.depth) = (true, 3);
            // Takes the size the label has after its text is set and shows it as a coloured area,
            // one depth behind the text. Created earlier, it would miss what the overflow mode
            // does to the label.
            var back = Add<TextureWidget>("Back", -110, y, label.width, label.height, card, Pivot.TopLeft, depth: 2);
            (back.mainTexture, back.color) = (Texture.White, Lamp);
            var caption = Write(overflow.ToString(), -280, y, 18, card, color: Hex("47808A"));
            caption.depth = 3;
            y -= label.height + 16;
        }
        var x = -280f;
        foreach (var effect in Enum.GetValues<LabelEffect>())
        {
            // The effect, gradient and font are set on a finished label, which has to be laid out
            // anew for them.
            var label = Write("灯 Aa", x, y, 46, card, color: Lamp);
            (label.effectStyle, label.effectColor, label.effectDistance, label.dynamicFont) = (effect, Teal, new(3), _title);
            (label.applyGradient, label.gradientTop, label.gradientBottom, label.depth) = (true, Hex("FFB868"), Ember, 3);
            x += 145;
        }
        // The markup tags must turn into styles and must not be printed. The line sits 66 below
        // the effect row, clear of its letters of size 46.
        Write("[b]bold[/b] [i]italic[/i] [u]under[/u] [s]struck[/s] [B65C24]colour[-] [83557D]plum", -280, y - 66, 26, card, color: _ink).depth = 3;
    }

    private void Clips(SceneObject card)
    {
        // The rows lie from 170 down to -250, while the area reaches 145 up and down, so rows are
        // cut at both ends and fade over 40 units.
        var outer = Clip(card, -140, 300, 290, new(0, 40));
        var rows = new SceneObject("Rows", outer.Owner);
        for (var i = 0; i < 8; i++)
            Sprite("controls/list-row", 0, 170 - i * 60, 280, 56, rows);
        // This area lies inside the first one and is turned by 20 degrees, so the picture in it is
        // cut by a straight and by a slanted frame.
        var inner = Clip(outer.Owner, 0, 120, 400, new(20, 0));
        (inner.Transform.LocalEuler, inner.depth) = (new(0, 0, 20), 2);
        Sprite("buttons/primary-normal", 0, 0, 400, 500, inner.Owner);

        var view = Clip(card, 150, 220, 290, new(0, 16));
        var list = view.Add<ScrollView>();
        var content = new SceneObject("Content", view.Owner);
        for (var i = 0; i < 100; i++)
        {
            // One row in the selected look, for comparison with its neighbours.
            var row = Sprite(i == 2 ? "controls/list-row-on" : "controls/list-row", 0, 0, 210, 56, content);
            row.Add<BoxCollider2D>();
            row.autoResizeCollider = true;
            row.Add<DragScrollView>();
            Write($"Letter 信 {i + 1}", -80, 13, 24, row.Owner, color: _ink).depth = 2;
        }
        (content.Add<Grid>().cellHeight, content.Get<Grid>()!.maxPerLine) = (62, 1);
        // The grid puts the rows in their places during a frame. Until then all 100 lie on one
        // spot, and ResetPosition would work with the wrong extent.
        Frames();
        list.ResetPosition();
        // Moves the content up by about half a row of 62, so that the upper edge shows a row cut
        // by the soft border.
        list.Move(new(0, 30, 0));
    }

    /// <summary>
    /// Returns the input field, since the test still has to type into it and read its value.
    /// </summary>
    private InputField Controls(SceneObject card)
    {
        var input = Sprite("controls/text-input-focus", 0, 330, 460, 76, card);
        input.Add<BoxCollider2D>();
        input.autoResizeCollider = true;
        // The label is a child of the box and starts with the hint in a pale colour. Typed text
        // gets the field's textColor instead, so ink-coloured pixels prove that typing has
        // replaced the hint.
        var text = Write("Your name", -205, 16, 32, input.Owner, Overflow.ClampContent, 410, 32, Hex("CFB48A"));
        (text.depth, text.maxLineCount) = (2, 1);
        var field = input.Add<InputField>();
        (field.textColor, field.caretColor) = (_ink, Ember);

        var track = Sprite("controls/slider-track", 0, 230, 460, 28, card);
        var slider = track.Add<Slider>();
        slider.foreground = Sprite("controls/slider-fill", 0, 0, 440, 16, track.Owner, depth: 2);
        slider.thumb = Sprite("controls/slider-thumb", 0, 0, 52, 52, track.Owner, depth: 3).Owner;
        // Set after the fill and the thumb, so that both exist when the slider shows its value.
        slider.value = 0.6f;

        var bar = Sprite("controls/progress-track", 0, 160, 460, 36, card);
        var progress = bar.Add<ProgressBar>();
        progress.foreground = Sprite("controls/progress-fill", 0, 0, 444, 20, bar.Owner, depth: 2);
        progress.value = 0.35f;

        for (var i = 0; i < 2; i++)
        {
            var toggle = Sprite("controls/check-off", -200, 80 - i * 70, 56, 56, card).Add<Toggle>();
            toggle.checkMark = Sprite("controls/check-on", 0, 0, 56, 56, toggle.Owner, depth: 2);
            // One toggle starts on and the other off, to show both looks.
            toggle.startsOn = i == 0;
            Write(i == 0 ? "Stay signed in" : "保持登录", -155, 96 - i * 70, 30, card, color: _ink).depth = 2;
        }

        var states = Enum.GetValues<ButtonState>();
        for (var i = 0; i < states.Length; i++)
        {
            // Two columns at x = -120 and 120, and a new row every 110 units. State 3, for
            // example, stands at (120, -240).
            var button = Sprite($"buttons/{(i % 2 == 0 ? "primary" : "secondary")}-normal", i % 2 * 240 - 120, -130 - i / 2 * 110, 220, 90, card).Add<ImageButton>();
            var style = i % 2 == 0 ? "buttons/primary-" : "buttons/secondary-";
            (button.hoverSprite, button.pressedSprite, button.disabledSprite) = (style + "hover", style + "pressed", style + "disabled");
            // The sprites of the states must be known by now, because the button takes on the look
            // of its state at once, without a transition.
            button.SetState(states[i], instant: true);
            var label = Write(states[i].ToString(), 0, 4, 32, button.Owner, color: _ink);
            (label.pivot, label.depth, label.dynamicFont) = (Pivot.Center, 2, _title);
        }

        var popup = Sprite("controls/text-input", 0, -330, 460, 70, card);
        popup.Add<BoxCollider2D>();
        popup.autoResizeCollider = true;
        var choice = popup.Add<PopupList>();
        choice.textLabel = Write("", -205, 16, 30, popup.Owner, color: _ink);
        choice.textLabel.depth = 2;
        choice.items = ["English", "中文"];
        choice.value = "English";
        (choice.atlas, choice.backgroundSprite, choice.highlightSprite) = (_atlas, "window/card", "controls/list-row-on");
        (choice.dynamicFont, choice.textColor) = (Font, _ink);
        // Comes last, because the list is built from the items, atlas, sprites and font set above.
        // It stays open for the screenshot.
        choice.Open();
        return field;
    }

    /// <summary>
    /// Returns the card's object as the parent for its content, whose coordinates therefore count
    /// from the middle of the card. The title's upper edge lies 24 below the card's.
    /// </summary>
    private SceneObject Card(string title, float x, float y, int width, int height)
    {
        var card = Sprite("window/card", x, y, width, height, Root.Owner, depth: 0);
        var label = Write(title, 0, height / 2f - 24, 34, card.Owner, color: Teal);
        (label.pivot, label.dynamicFont, label.depth) = (Pivot.Top, _title, 1);
        return card.Owner;
    }

    private static Panel Clip(SceneObject parent, float x, int width, int height, Vector2 softness)
    {
        // The panel gets depth 1 and so lies above the widgets of the root panel, whatever depths
        // those have.
        var panel = new SceneObject("Clip", parent).Add<Panel>();
        panel.Transform.LocalPosition = new(x, -20, 0);
        (panel.clips, panel.clipSize, panel.clipSoftness, panel.depth) = (true, new(width, height), softness, 1);
        return panel;
    }

    private void Caption(string text, float x, float y, SceneObject card)
    {
        // Depth 2 keeps captions above the sprites, which have depth 1 unless told otherwise.
        var label = Write(text, x, y, 17, card, color: Hex("47808A"));
        (label.pivot, label.depth) = (Pivot.Top, 2);
    }

    private SpriteWidget Sprite(string name, float x, float y, int width, int height, SceneObject parent, int depth = 1)
    {
        var sprite = Add<SpriteWidget>(name, x, y, width, height, parent, depth: depth);
        (sprite.atlas, sprite.spriteName) = (_atlas, name);
        // A picture with a border is stretched in slices, others as a whole. The name must exist
        // in the atlas, or this line throws.
        sprite.type = _atlas.GetSprite(name)!.hasBorder ? SpriteType.Sliced : SpriteType.Simple;
        return sprite;
    }
}
