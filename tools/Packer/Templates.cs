using Zvk.Client.Core.Start;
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
    private readonly Texts _texts;
    private readonly HashSet<string> _sound = [];

    static Templates() => Vocabulary.Declare();

    /// <param name="assets">The names of all bundles in the game.</param>
    public Templates(string folder, IEnumerable<string> assets, Texts texts) => (_folder, _assets, _texts) = (folder, [.. assets], texts);

    /// <summary>Gives the sheet that has a frame of this path, or null.</summary>
    public Func<string, string?> SheetOf { get; init; } = static _ => null;

    /// <summary>What is wrong in the templates planned so far.</summary>
    public List<Mistake> Mistakes { get; } = [];

    /// <param name="path">Below the game's folder, without its ending.</param>
    public Item Plan(string path)
    {
        var sources = new List<string>();
        try
        {
            var root = Read(path, sources, []);
            return new(path, AssetKind.Template, [.. sources], root.Pack) { References = [.. ReferencesOf(root, sources)] };
        }
        catch (Mistake mistake)
        {
            Mistakes.Add(mistake);
            return new(path, AssetKind.Template, [.. sources], () => throw mistake);
        }
    }

    /// <summary>With all that it begins as; null when there is none, or it is a mistake itself.</summary>
    public TemplateNode? Find(string path)
    {
        try
        {
            return File.Exists(Path.Combine(_folder, path + Ending)) ? Read(path, [], []) : null;
        }
        catch (Mistake)
        {
            return null;
        }
    }

    private SortedSet<string> ReferencesOf(TemplateNode root, List<string> sources)
    {
        // What it begins as comes first: only there do the file and the line of a mistake belong together.
        foreach (var basis in sources.Skip(1).Where(basis => !_sound.Contains(basis)))
        {
            var own = new List<string>();
            ReferencesOf(Read(Path.ChangeExtension(Path.GetRelativePath(_folder, basis), null), own, []), own);
        }
        var file = sources[0];
        var references = new SortedSet<string>(StringComparer.Ordinal);
        Mistake.In(file, () => new Template(root, file, (asset, type) =>
        {
            if (NamedAssets.Find(asset, type) is { } builtIn)
                return builtIn;
            references.Add(_assets.Contains(Item.NameOf(asset)) ? asset : SheetOf(asset) ?? throw new Mistake(file, LineOf(root, asset), $"there is no \"{asset}\" in the game"));
            return null;
        }));
        CheckNames(root, file);
        _sound.Add(file);
        return references;
    }

    /// <summary>Names that stand in templates as mere text: of scripts, texts and sprites.</summary>
    private void CheckNames(TemplateNode node, string file)
    {
        foreach (var component in node.Components)
        {
            var names = component.Members.Where(static member => !string.IsNullOrEmpty(member.Value.Text)).ToDictionary(static member => member.Name, static member => member.Value);
            if (component.Type == "LuaInjector" && names.GetValueOrDefault("m_luaScriptPath") is { } script && !_assets.Contains(Item.NameOf("Data/Lua/" + script.Text)))
                throw new Mistake(file, script.Line, $"there is no script \"{script.Text}\"");
            if (component.Type == "Localize" && names.GetValueOrDefault("key") is { } key && !_texts.Has(key.Text!))
                throw new Mistake(file, key.Line, $"there is no text \"{key.Text}\"");
            if (component.Type == "Label" && names.GetValueOrDefault("bitmapFontPath") is { } font && !_assets.Contains(Item.NameOf("Dependencies/BMFont/" + font.Text)))
                throw new Mistake(file, font.Line, $"there is no picture font \"{font.Text}\"");
            if (component.Type == "SpriteWidget" && names.GetValueOrDefault("atlasPath") is { } atlas && names.GetValueOrDefault("spriteName") is { } sprite)
            {
                var folder = Path.Combine(_folder, "Dependencies/Atlas", atlas.Text!);
                if (!Directory.Exists(folder))
                    throw new Mistake(file, atlas.Line, $"there is no atlas \"{atlas.Text}\"");
                if (!File.Exists(Path.Combine(folder, sprite.Text + ".svg")) && !File.Exists(Path.Combine(folder, sprite.Text + ".png")))
                    throw new Mistake(file, sprite.Line, $"there is no picture \"{sprite.Text}\" in {atlas.Text}");
            }
        }
        foreach (var child in node.Children)
            CheckNames(child, file);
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
