/*
 * Reads one tag or one stretch of text from the compiler's reader into a pooled chunk. ReadText
 * and ReadTag return whether the chunk is worth keeping. They move the reader on even when they
 * return false, which keeps the loop in HtmlCompiler from standing still.
 */
namespace Zvk.Client.Ui.RichText;

public sealed partial class UIHtmlLabel
{
    /// <summary>A piece of a text with tags: a tag, or the text between two of them.</summary>
    public abstract class HtmlChunk : PoolableObject
    {
        public override void OnAcquire() { }
        public override void OnRelease() { }
    }

    public sealed class HtmlChunkText : HtmlChunk
    {
        public string Text { get; private set; } = "";

        /// <summary>Returns false if there is only white space, of any kind.</summary>
        public bool ReadText(HtmlReader reader)
        {
            reader.AutoSkipWhitespace = false;
            // Trimming comes before the entities are replaced, so a plain space next to a tag is
            // lost, while "&nbsp;" there is kept as a space.
            Text = reader.ReadToStopChar('<').Trim();
            if (Text == "")
                return false;
            // Replaced only after the text was cut at "<", so "&lt;b&gt;" is shown as "<b>" and
            // not read as a tag. Other entities stay as written.
            Text = Text.Replace("&nbsp;", " ").Replace("&gt;", ">").Replace("&lt;", "<");
            return true;
        }

        public override string ToString() => "Text:" + Text;
    }

    public sealed class HtmlChunkTag : HtmlChunk
    {
        private const string NameStops = " />";
        private const string AttributeNameStops = " =";
        /// <summary>
        /// A value that contains a space, a slash or "&gt;" needs quotes.
        /// </summary>
        private const string AttributeValueStops = " />";

        public Dictionary<string, string> Attrs { get; } = new(StringComparer.InvariantCultureIgnoreCase);

        public string Name { get; private set; } = "";

        public bool IsClosing { get; private set; }

        /// <summary>The tag has no closing one, as <c>&lt;img&gt;</c>.</summary>
        public bool IsSingle { get; private set; }

        /// <summary>Returns false if the tag has no end or an unknown name.</summary>
        public bool ReadTag(HtmlReader reader)
        {
            reader.AutoSkipWhitespace = true;
            reader.SkipWhitespace();
            if (!reader.IsOnChar('<'))
                return false;
            reader.Skip(1);
            IsClosing = reader.IsOnChar('/');
            if (IsClosing)
                reader.Skip(1);
            Name = reader.ReadToStopChar(NameStops);
            while (reader.IsOnLetter())
                ReadAttribute(reader);
            IsSingle = Name is "br" or "hr" or "img" or "meta" || reader.IsOnChar('/');
            // The ">" is left in place for the test below. Had it been skipped, SkipToChar would
            // also return false for a complete tag at the very end of the text.
            reader.SkipToChar('>', thenSkipThisChar: false);
            if (!reader.IsOnChar('>'))
                return false;
            reader.Skip(1);
            // By now the whole tag has been read, so an unknown one is dropped without its
            // attributes turning up as text.
            return IsTagSupported();
        }

        /// <summary>
        /// Names are compared with case, unlike those of attributes: "B" is unknown.
        /// </summary>
        public bool IsTagSupported() => Name is "b" or "i" or "u" or "s" or "font" or "effect" or "gradient"
            or "line" or "l" or "cell" or "c" or "indent" or "img" or "a" or "cmt" or "br" or "body";

        /// <summary>Null if the tag has no such attribute.</summary>
        public string? GetAttr(string attrName) => Attrs.GetValueOrDefault(attrName);

        public override void OnAcquire() => (IsClosing, IsSingle, Name) = (false, false, "");

        public override void OnRelease() => Attrs.Clear();

        public override string ToString() => $"<{(IsClosing ? "/" : "")}{Name}>";

        private void ReadAttribute(HtmlReader reader)
        {
            var name = reader.ReadToStopChar(AttributeNameStops);
            reader.SkipToChar('=', thenSkipThisChar: true);
            // If an attribute is repeated, the last value counts.
            Attrs[name] = reader.IsOnQuote() ? reader.ReadQuotedString() : reader.ReadToStopChar(AttributeValueStops);
            // ReadQuotedString stops right behind the closing quote. The loop in ReadTag goes on
            // only if the reader is on a letter, so the space before the next attribute must go.
            reader.SkipWhitespace();
        }
    }
}
