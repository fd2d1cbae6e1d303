using System.Text;

namespace Zvk.Client.Ui.RichText;

public sealed partial class UIHtmlLabel
{
    /// <summary>
    /// Reads a text with tags from beginning to end. Beyond the end it returns U+0000 and empty strings. Only characters up to
    /// U+0020 count as white space, not the wide spaces of Chinese, for example.
    /// </summary>
    public sealed class HtmlReader
    {
        public static readonly HtmlReader Instance = new();

        private readonly StringBuilder _read = new(100);
        private string _text = "";
        private int _begin;
        private int _end;
        private int _curr;

        /// <summary>Skips comments like "/* … */" before and after each reading.</summary>
        public bool AutoSkipMLComments { get; set; }

        /// <summary>Skips comments like "// …" up to the end of the line.</summary>
        public bool AutoSkipSLComments { get; set; }

        public bool AutoSkipWhitespace { get; set; }

        public bool IsEof => _curr >= _end;
        public int Length => _end - _begin;
        public int Position => _curr - _begin;
        public int Rest => _end - _curr;
        public char CurrChar => At(_curr);
        public char NextChar => At(_curr + 1);
        public char PrevChar => At(_curr - 1);

        /// <summary>The unread text, for error messages.</summary>
        public string CurrentText => IsEof ? "(eof)" : _text[_curr..];

        public static bool CompareChars(char c1, char c2, bool ignoreCase) =>
            c1 == c2 || ignoreCase && char.ToUpperInvariant(c1) == char.ToUpperInvariant(c2);

        /// <summary>Starts reading a text. The AutoSkip settings stay as they are.</summary>
        public void SetSource(string text) => (_text, _begin, _end, _curr) = (text, 0, text.Length, 0);

        public bool IsOnWhitespace() => !IsEof && CurrChar <= ' ';
        public bool IsOnQuote() => CurrChar is '\'' or '"';
        public bool IsOnDigit() => char.IsDigit(CurrChar);
        public bool IsOnLetter() => char.IsLetter(CurrChar);
        public bool IsOnLetterOrDigit() => char.IsLetterOrDigit(CurrChar);
        public bool IsOnSLComments() => CurrChar == '/' && NextChar == '/';
        public bool IsOnMLComments() => CurrChar == '/' && NextChar == '*';
        public bool IsOnChar(char c, bool ignoreCase = false) => !IsEof && CompareChars(CurrChar, c, ignoreCase);

        public bool IsOnChar(ReadOnlySpan<char> chars, bool ignoreCase = false)
        {
            foreach (var c in chars)
            {
                if (IsOnChar(c, ignoreCase))
                    return true;
            }
            return false;
        }

        public bool IsOnText(string text, bool ignoreCase = false) => text.Length <= Rest
            && string.Compare(_text, _curr, text, 0, text.Length, ignoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal) == 0;

        public void Skip(int count)
        {
            _curr += count;
            DoAutoSkip();
        }

        /// <summary>Returns false if there was none.</summary>
        public bool SkipWhitespace()
        {
            var from = _curr;
            while (IsOnWhitespace())
                _curr++;
            return _curr > from;
        }

        /// <summary>Returns false if the end of the text was reached.</summary>
        public bool SkipToChar(char c, bool thenSkipThisChar)
        {
            DoAutoSkip();
            while (!IsEof && CurrChar != c)
                _curr++;
            if (!IsEof && thenSkipThisChar)
                _curr++;
            DoAutoSkip();
            return !IsEof;
        }

        // These methods stop before the character or text that ends the reading.

        public string ReadToStopChar(char stopChar, bool ignoreCase = false) => ReadToStopChar([stopChar], ignoreCase);

        public string ReadToStopChar(ReadOnlySpan<char> chars, bool ignoreCase = false)
        {
            Begin();
            while (!IsEof && !IsOnChar(chars, ignoreCase))
                Take();
            DoAutoSkip();
            return _read.ToString();
        }

        public string ReadToStopText(string stopText, bool ignoreCase = false)
        {
            Begin();
            while (!IsEof && !IsOnText(stopText, ignoreCase))
                Take();
            DoAutoSkip();
            return _read.ToString();
        }

        public string ReadToWhitespace()
        {
            Begin();
            while (!IsEof && !IsOnWhitespace())
                Take();
            return _read.ToString();
        }

        public string ReadToWhitespaceOrChar(char c)
        {
            Begin();
            while (!IsEof && !IsOnWhitespace() && CurrChar != c)
                Take();
            return _read.ToString();
        }

        /// <summary>
        /// Reads the text between the quote at the present position and the next one like it. A backslash before such
        /// a quote makes it part of the text.
        /// </summary>
        public string ReadQuotedString()
        {
            Begin();
            if (IsEof)
                return "";
            var quote = _text[_curr++];
            while (!IsEof && CurrChar != quote)
            {
                if (CurrChar == '\\' && NextChar == quote)
                    _curr++;
                Take();
            }
            if (!IsEof)
                _curr++;
            return _read.ToString();
        }

        private char At(int index) => index >= _begin && index < _end ? _text[index] : '\0';

        private void Begin()
        {
            DoAutoSkip();
            _read.Clear();
        }

        private void Take() => _read.Append(_text[_curr++]);

        private void DoAutoSkip()
        {
            int from;
            do
            {
                from = _curr;
                if (AutoSkipWhitespace)
                    SkipWhitespace();
                if (AutoSkipSLComments && IsOnSLComments())
                    SkipPast('\n');
                if (AutoSkipMLComments && IsOnMLComments())
                    SkipBlockComment();
            }
            while (_curr > from);
        }

        /// <summary>Skips a comment. The star that opens it may also be the one that closes it, as in "/*/".</summary>
        private void SkipBlockComment()
        {
            do
                SkipPast('*');
            while (!IsEof && CurrChar != '/');
            if (!IsEof)
                _curr++;
        }

        private void SkipPast(char c)
        {
            while (!IsEof && _text[_curr++] != c) { }
        }
    }
}
