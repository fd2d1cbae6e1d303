using Zvk.Engine.Templates;

namespace Zvk.Packer;

/// <summary>Something in the sources that its author has to put right.</summary>
public sealed class Mistake(string file, int line, string message) : Exception(message)
{
    public string File { get; } = file;
    public int Line { get; } = line;

    /// <summary>Reads with one of the engine's own readers, whose complaints are mistakes in that file.</summary>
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
    }

    /// <summary>In the form that build tools and editors turn into a link.</summary>
    public override string ToString() => $"{File}({Line}): error : {Message}";
}
