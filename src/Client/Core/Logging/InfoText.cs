using System.Globalization;
using System.Runtime.CompilerServices;

namespace Zvk.Client.Core.Logging;

/// <summary>The text of an Info line, which is only built if lines with that tag are written.</summary>
[InterpolatedStringHandler]
public ref struct InfoText
{
    private DefaultInterpolatedStringHandler _text;

    public InfoText(int literalLength, int formattedCount, string tag, out bool wanted)
    {
        wanted = GameDebug.IsValid(GameDebug.LogLevel.Info, tag);
        _text = wanted ? new(literalLength, formattedCount, CultureInfo.InvariantCulture) : default;
    }

    public void AppendLiteral(string text) => _text.AppendLiteral(text);

    public void AppendFormatted<T>(T value) => _text.AppendFormatted(value);

    public void AppendFormatted<T>(T value, string? format) => _text.AppendFormatted(value, format);

    /// <summary>Returns the text. Call it only once.</summary>
    internal string Finish() => _text.ToStringAndClear();
}
