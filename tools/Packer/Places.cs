/*
 * Finds mistakes in stage and scene files by reading them as the game does and looking up what
 * they name. Check parses a file and chooses CheckStage or CheckScene by the folder in its path.
 * Both read values for the sake of the PlaceCheck behind the document, which gathers bad values
 * and knows what was never read, while missing names and mismatches go into the list they share.
 * Find looks up templates for both.
 */
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;

namespace Zvk.Packer;

/// <summary>
/// Checks stage and scene files with the game's own readers: every number, and every name of a scene, a template, a sky or a light
/// map. What these files name doesn't count as a reference of their bundles: only the game knows which pieces it is going to load.
/// </summary>
public sealed class Places(Names names, Templates templates)
{
    /// <summary>
    /// A file that can't be parsed is reported whatever its folder; one that parses but lies in
    /// neither folder gives no mistakes.
    /// </summary>
    public IEnumerable<Mistake> Check(string file, string path)
    {
        var check = new PlaceCheck();
        var found = new List<PlaceFileException>();
        try
        {
            var document = PlaceElement.Parse(File.ReadAllBytes(file));
            if (path.StartsWith(StageFile.Folder, StringComparison.Ordinal))
                CheckStage(new(document, check), found);
            else if (path.StartsWith(SceneFile.Folder, StringComparison.Ordinal))
                CheckScene(new(document, check), found);
            else
                return [];
            // Without its template the settings of a piece would be reported as well: nothing has read them.
            if (found.Count == 0)
                found.AddRange(check.Unread(document.Root!));
        }
        catch (PlaceFileException mistake)
        {
            // The exception ends the reading, but bad values noted before it are still returned
            // below.
            found.Add(mistake);
        }
        return found.Concat(check.BadValues).Select(mistake => new Mistake(file, mistake.Line, mistake.Reason));
    }

    private void CheckStage(StageFile stage, List<PlaceFileException> found)
    {
        // The results are thrown away: reading them is what checks them and marks them as read.
        _ = (stage.Name, stage.Id, stage.Rect);
        if (!names.Has(SceneFile.Folder + stage.Scene + StageFile.Suffix))
            found.Add(stage.Source.Wrong($"names a Scene \"{stage.Scene}\" that isn't there"));
        stage.CopyTo(new());
        foreach (var part in Enum.GetValues<STAGE_PART>().SelectMany(stage.PartsOf))
        {
            _ = (part.Text("Name"), LoaderStage.PoseOf(part));
            var settings = LoaderStage.SettingsOf(part);
            // Find has already reported a missing template. One without a component derived from
            // StagePartBase is passed over here.
            if (Find(part, part.Text("Asset"), found)?.Components.Select(static component => ComponentTypes.Find(component.Type)).FirstOrDefault(IsPart) is not { } type)
                continue;
            // The part reads its own settings, so each type decides which are known. Only after
            // that does a StageStatic hold the path of its second template.
            var made = (StagePartBase)Activator.CreateInstance(type)!;
            made.ReadNumbers(settings);
            made.Read(settings);
            if (made is StageStatic { assetResPath: not "" } model)
                Find(settings, model.assetResPath, found);
        }

        static bool IsPart(Type? type) => type is not null && type.IsSubclassOf(typeof(StagePartBase));
    }

    private void CheckScene(SceneFile scene, List<PlaceFileException> found)
    {
        _ = (scene.Name, scene.Rotate, scene.PathWay);
        scene.CopyTo(new Surroundings());
        scene.CopyTo(new Light());
        if (scene.Sky is { } sky && !names.Has(sky))
            found.Add(scene.Source.Wrong($"names a sky \"{sky}\" that isn't there"));
        // The number of maps is also the limit for each Render's Index: with two maps, 1 passes
        // and 2 is reported.
        var maps = scene.LightMaps.ToArray();
        found.AddRange(maps.Where(map => !names.Has(SceneFile.LightMapOf(map))).Select(map => map.Wrong($"is \"{map.Text("Name")}\", which isn't there")));
        foreach (var piece in scene.Pieces)
        {
            _ = (piece.Name, piece.Position, piece.Rotation);
            if (Find(piece.Source, piece.Asset, found) is not { } template)
                continue;
            // MeshesOf lists meshes by the names of their objects, and the root goes by the
            // piece's name in the scene file, so this must come first.
            template.Name = piece.Name;
            CheckRenders(piece, [.. MeshesOf(template)], maps.Length, found);
        }
    }

    /// <summary>Checks that a scene file lists the same meshes for a piece as the piece's template has, in the same order.</summary>
    private static void CheckRenders(SceneFile.Piece piece, string[] meshes, int maps, List<PlaceFileException> found)
    {
        if (piece.Renders.Length != meshes.Length)
            found.Add(piece.Source.Wrong($"has {piece.Renders.Length} Render, but its template shows {meshes.Length} meshes: {string.Join(", ", meshes)}"));
        // Zip stops at the shorter list. With three Renders and two meshes, the count is reported
        // above and the first two pairs are still compared.
        foreach (var (render, mesh) in piece.Renders.Zip(meshes))
        {
            if (render.Text("Name") != mesh)
                found.Add(render.Wrong($"is \"{render.Text("Name")}\" where the template has {mesh}"));
            if (SceneFile.LightOf(render).Index >= maps)
                found.Add(render.Wrong("has an Index beyond the last light map"));
        }
    }

    /// <summary>
    /// Lists an object's name once for each renderer on it, then goes through its children in
    /// order. An inactive object drops out with all below it.
    /// </summary>
    private static IEnumerable<string> MeshesOf(TemplateNode node)
    {
        if (node.Settings.Exists(static setting => setting is { Name: "active", Value.Text: "no" or "false" }))
            return [];
        return node.Components.Where(static component => component.Type is nameof(MeshRenderer) or nameof(SkinnedMeshRenderer)).Select(_ => node.Name).Concat(node.Children.SelectMany(MeshesOf));
    }

    /// <summary>
    /// Returns null after adding the mistake, so callers just skip what depends on the template. A
    /// stored path that yields no template path counts as missing too.
    /// </summary>
    private TemplateNode? Find(PlaceElement source, string stored, List<PlaceFileException> found)
    {
        var template = StoredPath.TemplateOf(stored) is { } path ? templates.Find(path) : null;
        if (template is null)
            found.Add(source.Wrong($"names a template \"{stored}\" that isn't there"));
        return template;
    }
}
