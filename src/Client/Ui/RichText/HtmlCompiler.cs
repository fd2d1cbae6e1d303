namespace Zvk.Client.Ui.RichText;

public sealed partial class UIHtmlLabel
{
    /// <summary>
    /// Splits a text into its tags and what stands between them. It reports no errors: an unknown tag is left out, and so is one
    /// without an end, with all that follows it.
    /// </summary>
    public sealed class HtmlCompiler : PoolableList<HtmlChunk>
    {
        private readonly HtmlReader _reader = new();

        public void Compile(string htmlText)
        {
            Clear(releaseItems: true);
            _reader.SetSource(htmlText);
            while (true)
            {
                _reader.SkipWhitespace();
                if (_reader.IsEof)
                    return;
                if (_reader.IsOnChar('<'))
                {
                    var tag = ObjectPool<HtmlChunkTag>.Acquire();
                    Keep(tag, tag.ReadTag(_reader));
                }
                else
                {
                    var words = ObjectPool<HtmlChunkText>.Acquire();
                    Keep(words, words.ReadText(_reader));
                }
            }
        }

        public void Clear(bool releaseItems)
        {
            if (releaseItems)
            {
                foreach (var chunk in Items)
                    chunk.Dispose();
            }
            Items.Clear();
        }

        public override void OnRelease() => Clear(releaseItems: true);

        private void Keep(HtmlChunk chunk, bool isValid)
        {
            if (isValid)
                Add(chunk);
            else
                chunk.Dispose();
        }
    }
}
