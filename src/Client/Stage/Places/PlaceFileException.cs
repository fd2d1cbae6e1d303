namespace Zvk.Client.Stage.Places;

/// <summary>Something in a stage or scene file that can't be read.</summary>
public sealed class PlaceFileException(int line, string reason) : FormatException($"line {line}: {reason}")
{
    public int Line { get; } = line;
    public string Reason { get; } = reason;
}
