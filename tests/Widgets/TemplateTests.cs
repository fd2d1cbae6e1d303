/*
 * Builds a small card from template text, clones the instance, and runs the same checks on both,
 * so a value or link lost by instantiating or by cloning fails the test. No frame is run in
 * between, so sizes and anchors must already be settled when they are read.
 */
using Zvk.Engine.Assets;
using Zvk.Engine.Templates;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Motion;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Widgets;

public class TemplateTests : WidgetTest
{
    /// <summary>
    /// The closing quotes set the margin that is stripped, so Card lands in column zero. The
    /// remaining indentation is the nesting.
    /// </summary>
    private const string Card = """
        Card
          at: 100 0 0
          [SpriteWidget]
            width: 300
            height: 200
            spriteName: window/card
            type: Sliced
            pivot: TopLeft
          [TweenAlpha]
            Enabled: no
            from: 0
            group: 100
            curve: 0 0, 1 1
          Title
            [Label]
              dynamicFont: Dependencies/Font/DefaultFont
              text: 灯塔
              fontSize: 40
              overflow: ResizeFreely
              color: #12343B
              leftAnchor:
                target: Card
                absolute: 20
          Bar
            [Slider]
              foreground: Fill
              value: 0.25
              onChange:
                entries:
                  - target: Card
                    method: PlayForward
            Fill
              [SpriteWidget]
                width: 200
                height: 20
        """;

    [Fact]
    public void What_a_template_sets_is_kept_in_its_instances_and_in_copies_of_them()
    {
        _ = GameFiles.LoadAtlas("Interface");
        var template = new Template(TemplateText.Parse("Card", Card, _ => null), "Card", static (path, _) => GameFiles.Load<Asset>(path));
        var first = template.Instantiate(Root.Owner);
        // Cloned before the loop moves the first slider, so the copy also starts at 0.25 with its
        // tween off.
        var copy = first.Clone();
        foreach (var card in new[] { first, copy })
        {
            var title = card.Child("Title")!.Get<Label>()!;
            Assert.Equal((80, 40), (title.width, title.height));
            // The card's pivot is its top left corner, so its left edge is at 0. The anchor puts
            // the title's edge at 20, and half its width of 80 reaches the middle at 60.
            Assert.Equal(20 + 40, title.Transform.LocalPosition.X);
            // 0.25 of the fill's 200 units.
            Assert.Equal(50, card.Child("Bar/Fill")!.Get<Widget>()!.width);
            Assert.Equal(SpriteType.Sliced, card.Get<SpriteWidget>()!.type);

            // Raising the value fires onChange, whose PlayForward must reach the tween of this
            // same card.
            card.Child("Bar")!.Get<Slider>()!.value = 1;
            Assert.True(card.Get<TweenAlpha>()!.Enabled);
            Assert.Equal(200, card.Child("Bar/Fill")!.Get<Widget>()!.width);
        }
        Assert.Empty(Logged);
    }
}
