using System.Numerics;
using System.Text;
using Zvk.Engine.Assets;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Reads materials from their text form, with one value per line:
/// <code>
/// shader: Shader/Palette      a shader of the game, or one of the engine's own: Sprite, Solid
/// queue: 3100
/// keyword: SMOOTH_ON
/// _Color: #F6E7CB
/// _MainTex: Effect/Pictures/Glow
/// _Direction: 0.5 -1 0
/// </code>
/// </summary>
public static class MaterialFile
{
    /// <summary>The paths of the game's assets that a material names: its shader and its textures.</summary>
    /// <exception cref="TemplateException">A line has none of these forms.</exception>
    public static string[] ReferencesOf(string file, string text)
    {
        foreach (var (index, line) in text.Split('\n', StringSplitOptions.TrimEntries).Index())
        {
            if (line is not ("" or ['#', ..]) && !Lines(line).Any(IsKnown))
                throw new TemplateException(file, index + 1, $"\"{line}\" isn't a valid line of a material");
        }
        return [.. Lines(text).Where(static line => line.Name == "shader" ? Shader.Find(line.Value) is null : line.Name[0] == '_' && Number(line.Value) is null).Select(static line => line.Value).Distinct()];
    }

    internal static Finish? Read(BundleFile file)
    {
        var lines = Lines(Encoding.UTF8.GetString(file.Payload.Span)).ToArray();
        return () => Make(lines, file);
    }

    private static Material Make((string Name, string Value)[] lines, BundleFile file)
    {
        var name = Array.Find(lines, static line => line.Name == "shader").Value ?? "Sprite";
        var material = new Material(Shader.Find(name) ?? file.Refer(name) as Shader ?? throw new InvalidDataException($"there is no shader {name}")) { Name = file.AssetName };
        foreach (var (key, value) in lines)
        {
            if (key == "queue")
                material.RenderQueue = int.Parse(value, System.Globalization.CultureInfo.InvariantCulture);
            else if (key == "keyword")
                material.EnableKeyword(value);
            else if (key[0] != '_')
                continue;
            else if (Number(value) is { } number)
                material.SetVector(key, number);
            else
                material.SetTexture(key, file.Refer(value) switch { Sheet figure => figure.Palette, var picture => picture as Texture });
        }
        return material;
    }

    private static IEnumerable<(string Name, string Value)> Lines(string text) =>
        from line in text.Split('\n', StringSplitOptions.TrimEntries)
        let colon = line.IndexOf(':')
        where colon > 0 && line[0] != '#'
        select (line[..colon].Trim(), line[(colon + 1)..].Trim());

    private static bool IsKnown((string Name, string Value) line) =>
        line.Name is "shader" or "keyword" || line.Name[0] == '_' || (line.Name == "queue" && int.TryParse(line.Value, out _));

    /// <summary>Parses one to four numbers or a colour; null for anything else, which is a path.</summary>
    private static Vector4? Number(string value)
    {
        if (value.StartsWith('#') && Color.TryParse(value, out var color))
            return new(color.R, color.G, color.B, color.A);
        if (ValueText.Numbers(value) is not { Length: >= 1 and <= 4 } numbers)
            return null;
        Array.Resize(ref numbers, 4);
        return new(numbers);
    }
}
