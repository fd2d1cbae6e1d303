using System.Numerics;
using System.Xml.Linq;
using Zvk.Client.Content;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>Reads and writes scene files, for the game and the packer alike. Each value is read when it is asked for.</summary>
public sealed class SceneFile(XDocument document, PlaceCheck? check = null)
{
    public const string Folder = "Data/SceneFile/";
    public const string SkyFolder = "Scene/Skybox/";
    public const string LightMapFolder = "Scene/LightMap/";

    /// <summary>The name in files of a sky that isn't one of the game's.</summary>
    private const string DefaultSky = "Default-Skybox";

    /// <summary>A piece of the scene, with its light-map data: one element for each of its meshes.</summary>
    public readonly record struct Piece(PlaceElement Source)
    {
        public string Name => Source.Text("Name");
        public string Asset => Source.Text("Asset");

        public string Template => StoredPath.TemplateOf(Asset) ?? throw Source.Wrong($"Asset is \"{Asset}\"");
        public Vector3 Position => Source.Child("Transform").Child("Position").Vector();
        public Quaternion Rotation => Angles.FromEuler(Source.Child("Transform").Child("Rotation").Vector());
        public PlaceElement[] Renders => [.. Source.Children("Render")];
    }

    public PlaceElement Source { get; } = PlaceElement.Open(document, "Scene", check);

    public string Name => Source.Text("Name");

    /// <summary>The turn of the whole scene about the vertical axis.</summary>
    public float Rotate => Source.Value<float>("Rotate");

    /// <summary>The path of the sky's material. Null leaves the sky as it is.</summary>
    public string? Sky => Source.Child("SkyBox").Text("Name") is not ("" or DefaultSky) and var name ? SkyFolder + name : null;

    /// <summary>The template of way points that the file names. All scenes use the same one, so this only serves messages.</summary>
    public string PathWay => Source.Child("PathWay").Text("Asset");
    public IEnumerable<Piece> Pieces => Source.Children("ScenePart").Select(static part => new Piece(part));
    public IEnumerable<PlaceElement> LightMaps => Source.Child("LightMap").Children("Map");

    public static string LightMapOf(PlaceElement map) => LightMapFolder + map.Text("Name");

    public static (int Index, Vector4 Area) LightOf(PlaceElement render) =>
        (render.Value<int>("Index"), new(render.Vector(), render.Value<float>("W")));

    /// <summary>Copies ambient light and fog to the surroundings of the scene.</summary>
    public void CopyTo(Surroundings surroundings)
    {
        var ambient = Source.Child("AmbientLight");
        surroundings.AmbientLight = ambient.Color("R", "G", "B");
        surroundings.AmbientIntensity = ambient.Value<float>("Intensity");
        var fog = Source.Child("Fog");
        surroundings.Fog = fog.Value<bool>("FogEnable");
        surroundings.FogMode = fog.Value<FogMode>("FogMode");
        surroundings.FogDensity = fog.Value<float>("FogDensity");
        surroundings.FogStart = fog.Value<float>("FogStart");
        surroundings.FogEnd = fog.Value<float>("FogEnd");
        surroundings.FogColor = fog.Color("FogR", "FogG", "FogB");
    }

    /// <summary>Sets colour and intensity of a light, and returns its rotation.</summary>
    public Quaternion CopyTo(Light light)
    {
        var source = Source.Child("DirectionalLight");
        light.Color = source.Color("R", "G", "B");
        light.Intensity = source.Value<float>("Intensity");
        return Angles.FromEuler(source.Vector("RotX", "RotY", "RotZ"));
    }

    /// <summary>Makes a new file with these values. The caller adds way points and pieces.</summary>
    public static PlaceElement Write(string name, float turn, Surroundings surroundings, Light light)
    {
        var scene = PlaceElement.New("Scene").Put("Name", name).Put("Rotate", MathF.Round(turn, 3));
        scene.Add("AmbientLight").Put("", surroundings.AmbientLight).Put("Intensity", surroundings.AmbientIntensity);
        scene.Add("DirectionalLight").Put("Rot", Exact(light.Transform.LocalEuler)).Put("", light.Color).Put("Intensity", light.Intensity);
        scene.Add("SkyBox").Put("Name", surroundings.Sky?.Name ?? "");
        scene.Add("Fog").Put("FogEnable", surroundings.Fog).Put("FogMode", surroundings.FogMode)
            .Put("FogDensity", surroundings.FogDensity).Put("FogStart", surroundings.FogStart).Put("FogEnd", surroundings.FogEnd)
            .Put("Fog", surroundings.FogColor);
        var maps = scene.Add("LightMap");
        foreach (var map in surroundings.LightMaps)
            maps.Add("Map").Put("Name", NameOf(map?.Name ?? ""));
        return scene;

        // Light maps that the game has, from this scene or another, keep their names.
        string NameOf(string map) => ResourceManager.Instance?.GetResourceByType<Texture>(LightMapFolder + map, silent: true) is not null ? map : $"{name}_{map}";
    }

    /// <summary>Writes a piece with its place in the scene, and the light map of each of its meshes.</summary>
    public static void Write(PlaceElement part, SceneObject piece, string asset)
    {
        var transform = part.Put("Name", piece.Name).Put("Asset", asset).Add("Transform");
        transform.Add("Position").Put("", piece.Transform.LocalPosition);
        transform.Add("Rotation").Put("", Exact(piece.Transform.LocalEuler));
        foreach (var mesh in piece.GetAllBelow<MeshRenderer>())
            part.Add("Render").Put("Name", mesh.Name).Put("Index", mesh.LightMapIndex).Put("", mesh.LightMapArea);
    }

    /// <summary>Rounds angles as their author wrote them: a rotation gives back 99.99999 for 100.</summary>
    private static Vector3 Exact(Vector3 angles) => Vector3.Round(angles * 1000) / 1000;
}
