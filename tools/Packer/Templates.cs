using System.Text;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Sound;
using Zvk.Client.Start;
using Zvk.Client.Ui;
using Zvk.Client.Ui.Cartoons;
using Zvk.Client.Ui.Effects;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Assets;
using Zvk.Engine.Templates;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Packer;

/// <summary>
/// Reads templates, each with those that it begins as, and checks every name in them against the program's classes and
/// the game's other files.
/// </summary>
public sealed class Templates
{
    public const string Ending = ".template";

    /// <summary>Members whose plain text names a file of the game, and where that file lies: the text takes the place of "*".</summary>
    private static readonly Dictionary<string, string> _named = new()
    {
        [nameof(LuaInjector.m_luaScriptPath)] = "Data/Lua/*",
        [nameof(Label.bitmapFontPath)] = "Dependencies/BMFont/*",
        [nameof(UICustomSound.soundName)] = "Audio/Sound/*",
        [nameof(CartoonClip.m_BGM)] = "Audio/Music/*",
        [nameof(EffectGenerator.m_EffectName)] = "Effect/UI/*",
    };

    /// <summary>Texts that name no file. "No sound" is written in two ways.</summary>
    private static readonly string[] _nothing = ["", UIWindowHelp.c_SoundEmpty, SoundManager.Silence];

    private readonly string _folder;
    private readonly Names _names;
    private readonly Texts _texts;
    private readonly Dictionary<string, Item> _planned = [];

    static Templates() => Vocabulary.Declare();

    public Templates(string folder, Names names, Texts texts) => (_folder, _names, _texts) = (folder, names, texts);

    /// <summary>Finds the sheet that has the frame with this path, or null.</summary>
    public Func<string, string?> SheetOf { get; init; } = static _ => null;

    /// <summary>Finds the model with this path, or null. Templates can begin as it.</summary>
    internal Func<string, ModelFigure?> ModelOf { get; init; } = static _ => null;

    /// <param name="path">The template's path below the game's folder, without its extension.</param>
    public Item Plan(string path) => _planned.TryGetValue(path, out var known) ? known : _planned[path] = PlanNew(path);

    /// <summary>Reads a template together with those that it begins as. Null when there is none, or one of them has a mistake.</summary>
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

    private Item PlanNew(string path)
    {
        var sources = new List<string>();
        try
        {
            var root = Read(path, sources, []);
            var references = new SortedSet<string>(StringComparer.Ordinal);
            var mistakes = Check(root, sources[0], references);
            // Mistakes in a template that this one begins as are reported with that one.
            foreach (var basis in sources.Skip(1).Where(static file => Path.GetExtension(file) == Ending).Select(file => Plan(Path.ChangeExtension(Path.GetRelativePath(_folder, file), null).Replace('\\', '/'))))
                mistakes.RemoveAll(mistake => Array.Exists(basis.Mistakes, other => (other.Line, other.Message) == (mistake.Line, mistake.Message)));
            return new(path, AssetKind.Template, [.. sources], root.Pack) { References = [.. references], Mistakes = [.. mistakes] };
        }
        catch (Mistake mistake)
        {
            return Item.Wrong(path, [.. sources], mistake);
        }
    }

    /// <param name="references">The paths of what the template needs are added here.</param>
    private List<Mistake> Check(TemplateNode root, string file, SortedSet<string> references)
    {
        var mistakes = new List<Mistake>();
        try
        {
            Mistake.In(file, () => new Template(root, file, (asset, type) =>
            {
                if (NamedAssets.Find(asset, type) is { } builtIn)
                    return builtIn;
                if ((_names.Has(asset) ? asset : SheetOf(asset)) is { } needed)
                    references.Add(needed);
                else
                    mistakes.Add(new(file, LineOf(root, asset), $"there is no \"{asset}\" in the game"));
                return null;
            }));
        }
        catch (Mistake mistake)
        {
            mistakes.Add(mistake);
        }
        mistakes.AddRange(CheckTexts(root).Select(mistake => new Mistake(file, mistake.Line, mistake.Message)));
        return mistakes;
    }

    /// <summary>Checks members whose plain text names something: texts, pictures, scripts, sounds.</summary>
    private IEnumerable<(int Line, string Message)> CheckTexts(TemplateNode node)
    {
        foreach (var component in node.Components)
        {
            var names = component.Members.Where(static member => member.Value.Text is not null && !_nothing.Contains(member.Value.Text)).ToDictionary(static member => member.Name, static member => member.Value);
            foreach (var (name, value) in names)
            {
                if (_named.TryGetValue(name, out var pattern) && _names.Complain(pattern.Replace("*", value.Text, StringComparison.Ordinal)) is { } complaint)
                    yield return (value.Line, complaint);
            }
            if (component.Type == nameof(Localize) && names.GetValueOrDefault(nameof(Localize.key)) is { } key && !_texts.Has(key.Text!))
                yield return (key.Line, $"there is no text \"{key.Text}\"");
            if (component.Type == nameof(SpriteWidget) && names.GetValueOrDefault(nameof(SpriteWidget.atlasPath)) is { } atlas && names.GetValueOrDefault(nameof(SpriteWidget.spriteName)) is { } sprite
                && _names.Complain($"{Names.Atlases}{atlas.Text}.{sprite.Text}") is { } lack)
                yield return (_names.HasAtlas(atlas.Text!) ? sprite.Line : atlas.Line, lack);
        }
        foreach (var mistake in node.Children.SelectMany(CheckTexts))
            yield return mistake;
    }

    private TemplateNode Read(string path, List<string> sources, string[] above)
    {
        var file = Path.Combine(_folder, path + Ending);
        if (above.Contains(file))
            throw new Mistake(file, 1, "the template begins as itself");
        if (!sources.Contains(file))
            sources.Add(file);
        return Mistake.In(file, () => TemplateText.Parse(file, Encoding.UTF8.GetString(Game.ReadText(file)), basis =>
            File.Exists(Path.Combine(_folder, basis + Ending)) ? Read(basis, sources, [.. above, file]) : ReadModel(basis, sources)));
    }

    private TemplateNode? ReadModel(string path, List<string> sources)
    {
        if (ModelOf(path) is not { } model)
            return null;
        sources.Add(model.Source);
        return model.Describe();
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
