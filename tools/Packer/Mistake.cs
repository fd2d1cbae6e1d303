using System.Xml;
using Zvk.Engine.Templates;

namespace Zvk.Packer;

/// <summary>Something in the game's sources that its author has to put right.</summary>
public sealed class Mistake(string file, int line, string message) : Exception(message)
{
    public string File { get; } = file;
    public int Line { get; } = line;

    /// <summary>Calls a reader that knows nothing of mistakes, and turns its exceptions into mistakes with the line that they name.</summary>
    public static T In<T>(string file, Func<T> read)
    {
        try
        {
            return read();
        }
        catch (TemplateException error)
        {
            throw new Mistake(file, error.Line, error.Reason);
        }
        catch (XmlException error)
        {
            throw new Mistake(file, error.LineNumber, error.Message);
        }
    }

    /// <summary>In the form that build tools and editors turn into a link.</summary>
    public override string ToString() => ToString("error");

    /// <param name="kind">"error" or "warning".</param>
    public string ToString(string kind) => $"{File}({Line}): {kind} : {Message}";
}
