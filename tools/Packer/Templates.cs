using Zvk.Client.Core;
using Zvk.Engine.Assets;
using Zvk.Engine.Templates;

namespace Zvk.Packer;

/// <summary>
/// Reads templates, each with those that it begins as, and checks every name in them against the program's classes and
/// the game's other files.
/// </summary>
public sealed class Templates
{
    public const string Ending = ".template";

    private readonly string _folder;
    private readonly HashSet<string> _assets;

    static Templates() => Vocabulary.Declare();

    /// <param name="assets">The names of all bundles in the game.</param>
    public Templates(string folder, IEnumerable<string> assets) => (_folder, _assets) = (folder, [.. assets]);

    /// <param name="path">Below the game's folder, without its ending.</param>
    public Item Plan(string path)
    {
        var sources = new List<string>();
        var root = Read(path, sources, []);
        var references = new SortedSet<string>(StringComparer.Ordinal);
        Mistake.In(sources[0], () => new Template(root, sources[0], (asset, type) =>
        {
            if (NamedAssets.Find(asset, type) is { } builtIn)
                return builtIn;
            references.Add(_assets.Contains(Item.NameOf(asset)) ? asset : throw new Mistake(sources[0], LineOf(root, asset), $"there is no \"{asset}\" in the game"));
            return null;
        }));
        return new(path, AssetKind.Template, [.. sources], root.Pack) { References = [.. references] };
    }

    private TemplateNode Read(string path, List<string> sources, string[] above)
    {
        var file = Path.Combine(_folder, path + Ending);
        if (above.Contains(file))
            throw new Mistake(file, 1, "the template begins as itself");
        if (!sources.Contains(file))
            sources.Add(file);
        return Mistake.In(file, () => TemplateText.Parse(file, File.ReadAllText(file), basis =>
            File.Exists(Path.Combine(_folder, basis + Ending)) ? Read(basis, sources, [.. above, file]) : null));
    }

    private static int LineOf(TemplateNode node, string text)
    {
        var own = node.Components.SelectMany(static component => component.Members).Select(member => LineOf(member.Value, text)).FirstOrDefault(static line => line > 0);
        return own > 0 ? own : node.Children.Select(child => LineOf(child, text)).FirstOrDefault(static line => line > 0);
    }

    private static int LineOf(TemplateValue value, string text) => value.Text == text
        ? value.Line
        : (value.Items ?? []).Concat((value.Members ?? []).Select(static member => member.Value)).Select(inner => LineOf(inner, text)).FirstOrDefault(static line => line > 0);
}
