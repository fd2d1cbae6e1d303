using System.Buffers;
using System.Text.RegularExpressions;
using System.Text.Unicode;
using Zvk.Engine.Animation;
using Zvk.Engine.Assets;
using Zvk.Engine.Audio;
using Zvk.Engine.Graphics;
using Zvk.Packer.Figures;
using Zvk.Schema;

namespace Zvk.Packer;

/// <summary>
/// The folder with the sources of a game. The path of a file in it is also its path in the game; the file's extension, and for JSON its
/// folder, decide what the file is packed as.
/// </summary>
public sealed partial class Game(string folder)
{
    private const string Tables = "Data/Xlsx/";
    private const string Settings = "Data/ConfigProto/";
    private const string Actions = "Data/LogicProto/";
    private const string Localization = "Data/Localization/";

    /// <summary>What the loopback servers answer: these files are checked, but not packed.</summary>
    private const string Servers = "Server/";

    private readonly List<Mistake> _mistakes = [];

    /// <summary>Mistakes that the game can live with, such as missing translations.</summary>
    public List<Mistake> Warnings { get; } = [];

    /// <summary>
    /// Finds a link among the sources, or null. In a folder from somebody else, a link could bring any file of the author's disk into the game.
    /// The links that Emacs puts beside open files don't count, since nothing copies them.
    /// </summary>
    public Mistake? FindLink() => new DirectoryInfo(folder).EnumerateFileSystemInfos("*", SearchOption.AllDirectories)
        .FirstOrDefault(static entry => entry.LinkTarget is not null && (Directory.Exists(entry.FullName) || !entry.Name.StartsWith(".#", StringComparison.Ordinal))) is { } link
            ? new(link.FullName, 1, $"this is a link to {link.LinkTarget}: copy what the game should contain")
            : null;

    /// <summary>Writes the bundles and returns all mistakes in the sources. The manifest is written only when there are none.</summary>
    public IReadOnlyList<Mistake> Pack(string output) => Pack(new Bundles(output));

    public IReadOnlyList<Mistake> Pack(Bundles output)
    {
        _mistakes.Clear();
        Warnings.Clear();
        return output.Write(Plan(), _mistakes);
    }

    private List<Item> Plan()
    {
        var volumes = new Volumes(folder, _mistakes);
        var items = new List<Item>();
        var textFiles = new List<string>();
        var atlases = new List<string>();
        var templates = new List<string>();
        var scripts = new List<string>();
        var places = new List<(string File, string Path)>();
        var records = new List<(string File, string Path)>();
        var figures = new List<FigureRole>();
        var models = new Dictionary<string, Lazy<ModelFigure>>();
        foreach (var file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            var path = Path.GetRelativePath(folder, file).Replace('\\', '/');
            if (IsLeftOver(Path.GetFileName(path)) || Path.GetExtension(path) == ".md" || path.StartsWith($"{Servers}Patches/", StringComparison.Ordinal) || path == Volumes.Place)
                continue;
            if (path.StartsWith(Servers, StringComparison.Ordinal))
                Try(() => CheckAnswer(file));
            else if (path.StartsWith(Localization, StringComparison.Ordinal))
                textFiles.Add(file);
            else if (path.StartsWith(Names.Atlases, StringComparison.Ordinal))
                atlases.Add(path);
            else if (Path.GetExtension(path) == Templates.Ending)
                templates.Add(Path.ChangeExtension(path, null));
            else if (path.StartsWith(PuppetSource.Folder, StringComparison.Ordinal) && path.EndsWith(FigureRole.Ending, StringComparison.Ordinal))
                items.AddRange(PuppetSource.Plan(path[..^FigureRole.Ending.Length], file));
            else if (path.EndsWith(FigureRole.Ending, StringComparison.Ordinal))
                figures.Add(new(path[..^FigureRole.Ending.Length], file, Path.Combine(folder, Actions)));
            else if (IsOfFigure(file) || Films.HasSound(file))
                continue;
            else if (ModelFigure.Is(file))
                items.AddRange(Plan(file, Path.ChangeExtension(path, null), models));
            else
                items.Add(Plan(file, Path.ChangeExtension(path, null), Path.GetExtension(path), volumes));
            if (Path.GetExtension(path) == ".xml")
                places.Add((file, path));
            if (Path.GetExtension(path) == ".lua")
                scripts.Add(file);
            if (Path.GetExtension(path) == ".json" && (path.StartsWith(Tables, StringComparison.Ordinal) || path.StartsWith(Actions, StringComparison.Ordinal)))
                records.Add((file, path));
        }
        var texts = new Texts();
        textFiles.ForEach(file => texts.Add(file, _mistakes));
        Warnings.AddRange(texts.Gaps);
        _mistakes.AddRange(texts.WrongPlaceholders);
        items.AddRange(PlanTexts(texts, textFiles));
        var pictures = PlanAtlases(atlases).ToArray();
        items.AddRange(pictures);
        items.AddRange(figures.SelectMany(static figure => figure.Items));
        var names = new Names(items.Select(static item => item.BundleName).Concat(templates.Select(Item.NameOf)).ToHashSet(),
            pictures.Where(static item => item.Kind == AssetKind.Template).ToDictionary(static atlas => atlas.Path, static atlas => atlas.Names.ToHashSet()));
        var reader = new Templates(folder, names, texts) { SheetOf = path => figures.Find(figure => figure.HasFrame(path))?.Frames, ModelOf = path => models.GetValueOrDefault(path)?.Value };
        items.AddRange(templates.ConvertAll(reader.Plan));
        var checker = new Places(names, reader);
        _mistakes.AddRange(places.SelectMany(place => checker.Check(place.File, place.Path)));
        _mistakes.AddRange(scripts.SelectMany(file => Script.FindMissing(file, names, texts)));
        CheckRecords(records, names, texts, templates);
        return items;
    }

    private void CheckRecords(List<(string File, string Path)> files, Names names, Texts texts, List<string> templates)
    {
        var tables = new Dictionary<string, JsonSource>();
        var actions = new Dictionary<string, JsonSource>();
        foreach (var (file, path) in files)
        {
            if (path.StartsWith(Tables, StringComparison.Ordinal))
                Try(() => tables[Path.ChangeExtension(path[Tables.Length..], null)] = Read(file));
            else
                Try(() => actions[Path.ChangeExtension(path[Actions.Length..], null)] = Read(file));
        }
        var references = new References(names, texts, tables);
        _mistakes.AddRange(references.CheckTables());
        _mistakes.AddRange(references.CheckRows());
        _mistakes.AddRange(actions.Values.SelectMany(actor => references.Check(actor, ActorLogicDataProto.Descriptor)));
        _mistakes.AddRange(references.CheckBlows(actions));
        _mistakes.AddRange(templates.Where(path => IsWindow(path) && references.KeysOf("UIWindowConfig.name")?.Contains(Path.GetFileName(path)) == false)
            .Select(path => new Mistake(Path.Combine(folder, path + Templates.Ending), 1, $"UIWindowConfig has no row for the window {Path.GetFileName(path)}")));

        static bool IsWindow(string path) => path.Split('/') is ["Window", var home, var name] && home == name;
    }

    /// <summary>Checks a file that the game's servers answer from.</summary>
    private void CheckAnswer(string file)
    {
        if (Path.GetExtension(file) == ".json")
            _mistakes.AddRange(FindSame(Read(file)));
        else if (Path.GetExtension(file) is ".html" or ".txt")
            ReadText(file);
    }

    /// <summary>Finds letters, goods and other records of an answer that can't be told apart: players could only use the first.</summary>
    private static IEnumerable<Mistake> FindSame(JsonSource answer) =>
        from key in answer.Member("get") is null ? [answer.Member("key")?.Text ?? "id"] : (string[])["position", "shopGoodId"]
        from same in (answer.Member("get") ?? answer.Member("list") ?? answer).Items.Select(record => record.Member(key)).OfType<JsonSource>().GroupBy(static value => value.Json)
        where same.Count() > 1
        select same.Last().Wrong($"there is another with the {key} {same.Key}");

    /// <summary>Reads something, and collects the mistake that ends it: the following files are read all the same.</summary>
    private void Try(Action read)
    {
        try
        {
            read();
        }
        catch (Mistake mistake)
        {
            _mistakes.Add(mistake);
        }
    }

    /// <summary>Whether an editor, a file manager or a merge has left this file beside the others, such as "City.template~".</summary>
    internal static bool IsLeftOver(string name) =>
        name[0] is '.' or '#' || name[^1] == '~' || Path.GetExtension(name) == ".orig" || name.ToLowerInvariant() is "thumbs.db" or "desktop.ini";

    /// <summary>Whether a file is the drawing or a look of a figure: these are packed with the figure's moves.</summary>
    private static bool IsOfFigure(string file) =>
        Path.GetExtension(file) is ".svg" or ".look" && File.Exists(Path.Combine(Path.GetDirectoryName(file)!, Path.GetFileName(file).Split('.')[0] + FigureRole.Ending));

    /// <summary>Plans a model with bones. A damaged one is remembered as well: templates that begin as it report the same mistake.</summary>
    private static IEnumerable<Item> Plan(string file, string path, Dictionary<string, Lazy<ModelFigure>> models)
    {
        var model = models[path] = new(() => new(path, file));
        try
        {
            return model.Value.Items;
        }
        catch (Mistake mistake)
        {
            return [Item.Wrong(path, [file], mistake)];
        }
    }

    private static Item Plan(string file, string path, string ending, Volumes volumes)
    {
        try
        {
            return Choose(file, path, ending, volumes);
        }
        catch (Mistake mistake)
        {
            return Item.Wrong(path, [file], mistake);
        }
    }

    private static Item Choose(string file, string path, string ending, Volumes volumes) => ending switch
    {
        ".json" when path.StartsWith(Tables, StringComparison.Ordinal) =>
            new(path, AssetKind.Text, [file], () => Records.PackTable(Read(file), path[Tables.Length..])),
        ".json" when path.StartsWith(Settings, StringComparison.Ordinal) =>
            new(path, AssetKind.Text, [file], () => Records.PackOne(Read(file), Path.GetFileName(path))),
        ".json" when path.StartsWith(Actions, StringComparison.Ordinal) => new(path, AssetKind.Text, [file], () => Records.PackActions(Read(file))),
        ".svg" or ".png" => new(path, AssetKind.Texture, [file], () => Pictures.Pack(file)),
        ".glb" => new(path, AssetKind.Mesh, [file], () => MeshFile.Write(new Model(file).Mesh)),
        ".ogg" or ".wav" => new(path, AssetKind.Audio, [file, .. volumes.Sources], () => AudioClip.Write(ReadSound(file), volumes.Of(path))),
        Films.Ending => Films.Plan(file, path),
        ".ttf" or ".otf" or ".ttc" => new(path, AssetKind.Font, [file], () => ReadFont(file)),
        ".font" => new(path, AssetKind.Font, [file], () => ReadText(file)) { References = Chain(file, path) },
        ".glsl" => new(path, AssetKind.Shader, [file], () => ReadShader(file)),
        ".material" => new(path, AssetKind.Material, [file], () => ReadText(file)) { References = Mistake.In(file, () => MaterialFile.ReferencesOf(file, File.ReadAllText(file))) },
        ".clip" => new(path, AssetKind.Clip, [file], () => ReadText(file)) { References = Mistake.In(file, () => ClipText.Parse(file, File.ReadAllText(file))).References },
        ".lua" => new(path, AssetKind.Text, [file], () => Script.Read(file)),
        ".txt" or ".json" or ".xml" => new(path, AssetKind.Text, [file], () => ReadText(file)),
        _ => throw new Mistake(file, 1, $"the packer can't use {(ending == "" ? "files without an extension" : $"*{ending} files")}: save tables as .json, pictures as .svg or .png, sounds as .ogg or .wav, models as .glb, films as .webp, fonts as .ttf or .otf, and keep other files elsewhere"),
    };

    /// <summary>
    /// The fonts that a .font file lists, one a line: the first that has a character draws it, heavier if the line says "bold".
    /// </summary>
    private static string[] Chain(string file, string path)
    {
        var folder = path[..(path.LastIndexOf('/') + 1)];
        var names = File.ReadAllLines(file).Where(static line => line.Trim() != "").ToArray();
        return names.Length > 0 ? Array.ConvertAll(names, name => folder + name.Split(' ')[0]) : throw new Mistake(file, 1, "the file lists no font");
    }

    /// <summary>Plans a file for each language, with the texts of all sources.</summary>
    private static IEnumerable<Item> PlanTexts(Texts texts, List<string> files) => texts.Languages.Select(language =>
        new Item($"{Localization}localization_{language}", AssetKind.Text, [.. files], () => texts.Pack(language)));

    /// <summary>
    /// Plans an atlas for each folder below that of the atlases. One for a single language takes the pictures that it lacks from the one that
    /// it stands in for.
    /// </summary>
    private IEnumerable<Item> PlanAtlases(List<string> paths)
    {
        var atlases = paths.ToLookup(static path => AtlasOf().Match(path).Value);
        _mistakes.AddRange(atlases[""].Select(loose => new Mistake(Path.Combine(folder, loose), 1, "each atlas is a folder of pictures")));
        _mistakes.AddRange(paths.GroupBy(static path => Path.ChangeExtension(path, null)).Where(static same => same.Count() > 1)
            .Select(same => new Mistake(Path.Combine(folder, same.Last()), 1, $"{Path.Combine(folder, same.First())} has this name in the game already")));
        return atlases.Where(static group => group.Key != "").SelectMany(group =>
        {
            string[] paths = [.. group, .. atlases[Names.Atlases + Path.GetFileName(group.Key)].ExceptBy(group.Select(NameOf), NameOf)];
            return new Atlas(group.Key, Path.Combine(folder, group.Key), Array.ConvertAll(paths, path => Path.Combine(folder, path)), Array.ConvertAll(paths, NameOf)).Items;
        });

        static string NameOf(string path) => Path.ChangeExtension(path[(AtlasOf().Match(path).Length + 1)..], null);
    }

    /// <summary>The atlas of a picture. Atlases for one language lie deeper: "i18n/zh/Cartoon" stands in for "Cartoon".</summary>
    [GeneratedRegex($"^{Names.Atlases}(i18n/[^/]+/)?(?!i18n/)[^/]+(?=/)")]
    private static partial Regex AtlasOf();

    private static byte[] ReadFont(string file)
    {
        var font = File.ReadAllBytes(file);
        // A font file begins with the names of its tables. The colours of its letters would be in one of these.
        var tables = font.AsSpan(0, Math.Min(font.Length, 1000));
        return tables.IndexOf("COLR"u8) < 0 && tables.IndexOf("CBDT"u8) < 0 ? font
            : throw new Mistake(file, 1, "the letters of this font have several colours, but texts are drawn in one: take a font like Noto Emoji instead");
    }

    internal static byte[] ReadSound(string file)
    {
        var sound = File.ReadAllBytes(file);
        return AudioClip.IsWhole(sound) ? sound : throw new Mistake(file, 1, "this is no sound, or a damaged one: Ogg Vorbis with one or two channels is wanted, or WAV");
    }

    internal static byte[] ReadText(string file) => CheckText(file, File.ReadAllBytes(file));

    /// <summary>Returns a text without the mark (BOM) that some editors on Windows put at its beginning. Only UTF-8 is no mistake.</summary>
    internal static byte[] CheckText(string file, byte[] bytes)
    {
        if (bytes is [0xEF, 0xBB, 0xBF, .. var text])
            bytes = text;
        return Utf8.ToUtf16(bytes, new char[bytes.Length], out var read, out _, replaceInvalidSequences: false) == OperationStatus.Done
            ? bytes
            : throw new Mistake(file, bytes.AsSpan(0, read).Count((byte)'\n') + 1, "this text isn't in UTF-8: save the file again with that encoding");
    }

    private static byte[] ReadShader(string file) => Mistake.In(file, () =>
    {
        ShaderFile.Check(file, File.ReadAllText(file));
        return ReadText(file);
    });

    private static JsonSource Read(string file) => JsonSource.Read(file, File.ReadAllBytes(file));
}
