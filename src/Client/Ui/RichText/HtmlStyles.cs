/*
 * Holds the look that style tags give to the text after them. A font, effect or gradient is first
 * filled by Ghost from the tag around it or the label, then Parse overwrites what its own tag
 * names, and Apply writes the whole set to the context label. Ghost must come before Parse, or it
 * would undo it. Bold and italic hold no data: HtmlContext only checks whether any are open. A
 * decorator changes the text itself instead of the label.
 */
using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Engine.Text;
using Zvk.Widgets.Labels;

namespace Zvk.Client.Ui.RichText;

// Tags that change the look of the text after them. They set it on the context label.
public sealed partial class UIHtmlLabel
{
    /// <summary>
    /// A tag with several settings. Those that it leaves out are copied from the tag around it, or from the context label.
    /// </summary>
    public abstract class HtmlStyle<T> : PoolableObject where T : HtmlStyle<T>
    {
        /// <summary>
        /// Copies from the target into this style, not the other way round. The target stays as it
        /// is.
        /// </summary>
        public abstract void Ghost(T target);
        public abstract void Ghost(Label label);
        public abstract void Parse(HtmlChunkTag tag);
        public abstract void Apply(HtmlContext context);
        public override void OnRelease() { }
    }

    public sealed class HtmlFont : HtmlStyle<HtmlFont>
    {
        private LabelFont _font;
        private Color _color;
        private int _size;

        public override void OnAcquire() => (_color, _size) = (Color.White, 0);

        /// <summary>
        /// Lets go of the font while the object is in the pool. That is also why OnAcquire doesn't
        /// reset it.
        /// </summary>
        public override void OnRelease() => _font = default;

        public override void Ghost(HtmlFont target) => (_font, _color, _size) = (target._font, target._color, target._size);

        public override void Ghost(Label label) => (_font, _color, _size) = (LabelFont.Of(label), label.color, label.fontSize);

        public override void Parse(HtmlChunkTag tag)
        {
            // Without a resource manager the face is ignored, and the font copied by Ghost stays.
            if (TryGet(tag, "face", out var face) && ResourceManager.Instance is { } resources)
            {
                var found = LabelFont.Find(resources, face);
                // The font changes only if the assertion returns true, so a face that isn't found
                // leaves the copied one.
                if (GameDebug.Assert(found.Exists, "UI", $"Font with name <{face}> was not found."))
                    _font = found;
            }
            ReadColor(tag, "color", ref _color);
            // Within a size of 24, "30" gives 30, while a text that is no whole number leaves 24.
            if (TryGet(tag, "size", out var text) && TryReadWhole(text, out var size))
                _size = size;
        }

        public override void Apply(HtmlContext context)
        {
            _font.ApplyTo(context.ContextLabel);
            (context.ContextLabel.color, context.ContextLabel.fontSize) = (_color, _size);
        }
    }

    public sealed class HtmlEffect : HtmlStyle<HtmlEffect>
    {
        private LabelEffect _style;
        private Color _color;
        private Vector2 _offset;

        public override void OnAcquire() => (_style, _color, _offset) = (LabelEffect.None, Color.White, Vector2.Zero);

        public override void Ghost(HtmlEffect target) => (_style, _color, _offset) = (target._style, target._color, target._offset);

        public override void Ghost(Label label) => (_style, _color, _offset) = (label.effectStyle, label.effectColor, label.effectDistance);

        public override void Parse(HtmlChunkTag tag)
        {
            // A missing style keeps the copied one, but an unknown value turns the effect off. So
            // "none" ends an effect within another effect tag.
            if (TryGet(tag, "style", out var style))
            {
                _style = style switch
                {
                    "shadow" => LabelEffect.Shadow,
                    "outline" => LabelEffect.Outline,
                    "outline8" => LabelEffect.Outline8,
                    _ => LabelEffect.None,
                };
            }
            ReadColor(tag, "color", ref _color);
            // An offset that can't be parsed leaves the copied one.
            if (TryGet(tag, "offset", out var text) && Vector2Parser.TryParse(text, out var offset))
                _offset = offset;
        }

        public override void Apply(HtmlContext context)
        {
            var label = context.ContextLabel;
            (label.effectStyle, label.effectColor, label.effectDistance) = (_style, _color, _offset);
        }
    }

    public sealed class HtmlGradient : HtmlStyle<HtmlGradient>
    {
        private Color _topColor;
        private Color _bottomColor;

        public override void OnAcquire() => _topColor = _bottomColor = Color.White;

        public override void Ghost(HtmlGradient target) => (_topColor, _bottomColor) = (target._topColor, target._bottomColor);

        public override void Ghost(Label label) => (_topColor, _bottomColor) = (label.gradientTop, label.gradientBottom);

        /// <summary>
        /// With only a top color in the tag, the bottom one stays that of the gradient around it,
        /// or of the label.
        /// </summary>
        public override void Parse(HtmlChunkTag tag)
        {
            ReadColor(tag, "top-color", ref _topColor);
            ReadColor(tag, "bottom-color", ref _bottomColor);
        }

        public override void Apply(HtmlContext context)
        {
            // Ghost copies only the colors. The gradient is switched on here, even if the label
            // that they came from had it off.
            var label = context.ContextLabel;
            (label.applyGradient, label.gradientTop, label.gradientBottom) = (true, _topColor, _bottomColor);
        }
    }

    /// <summary>Bold tags inside of a bold one change nothing. The same goes for italic ones.</summary>
    public sealed class HtmlBold : PoolableObject
    {
        public override void OnAcquire() { }
        public override void OnRelease() { }
    }

    public sealed class HtmlItalic : PoolableObject
    {
        public override void OnAcquire() { }
        public override void OnRelease() { }
    }

    public enum TextDecoration
    {
        None,
        Strike,
        Underline,
    }

    /// <summary>A line through or below the text. Of several nested ones only the innermost is drawn.</summary>
    public sealed class HtmlDecorator : PoolableObject
    {
        public TextDecoration Type { get; private set; }

        public override void OnAcquire() => Type = TextDecoration.None;

        public override void OnRelease() { }

        public void Parse(HtmlChunkTag tag) => Type = DecorationOf(tag);

        /// <summary>Adds the codes with which plain labels draw such a line.</summary>
        public void Apply(ref string text)
        {
            // An underlined "abc" becomes "[u]abc[/u]" in the caller's own variable. Type None
            // leaves the text unchanged.
            text = Type switch
            {
                TextDecoration.Strike => $"[s]{text}[/s]",
                TextDecoration.Underline => $"[u]{text}[/u]",
                _ => text,
            };
        }

        internal static TextDecoration DecorationOf(HtmlChunkTag tag) => tag.Name switch
        {
            "s" => TextDecoration.Strike,
            "u" => TextDecoration.Underline,
            _ => TextDecoration.None,
        };
    }

    /// <summary>The font of a label: a bitmap font, or else a dynamic one.</summary>
    private readonly record struct LabelFont(WidgetFont? Bitmap, Font? Dynamic)
    {
        /// <summary>
        /// False if Find had no success in either place, or for the default value in a released
        /// HtmlFont.
        /// </summary>
        public bool Exists => Bitmap is not null || Dynamic is not null;

        /// <summary>
        /// The bitmap font goes first, and the dynamic one is taken only without a living bitmap
        /// font. At most one of the two is ever set.
        /// </summary>
        public static LabelFont Of(Label label) => label.bitmapFont.Alive() is { } bitmap ? new(bitmap, null) : new(null, label.dynamicFont);

        /// <summary>
        /// Looks for a dynamic font first, then for a UI font. Both searches are silent, because a
        /// miss in the first is normal for a bitmap font. HtmlFont.Parse reports a face that
        /// neither finds.
        /// </summary>
        public static LabelFont Find(ResourceManager resources, string face) =>
            resources.GetResourceByType<Font>($"Dependencies/Font/{face}", silent: true) is { } font ? new(null, font) : new(resources.GetUIFont(face, silent: true), null);

        /// <summary>
        /// Sets both, including the one that is null. Otherwise a bitmap font left on the label
        /// would still win over a new dynamic one in Of.
        /// </summary>
        public void ApplyTo(Label label) => (label.bitmapFont, label.dynamicFont) = (Bitmap, Dynamic);
    }
}
