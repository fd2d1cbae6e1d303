using System.Globalization;
using System.Numerics;
using System.Text;
using System.Text.RegularExpressions;
using SharpGLTF.Schema2;
using SharpGLTF.Transforms;
using Zvk.Engine.Animation;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Animation = SharpGLTF.Schema2.Animation;

namespace Zvk.Packer;

/// <summary>
/// A model with bones: "dragon.glb" becomes the template "dragon", whose bones are objects below "Bones"; the mesh "dragonMesh"; and a
/// clip for each of its animations, "dragonClips/Idle". The first clip is a loop and starts by itself.
/// </summary>
internal sealed partial class ModelFigure
{
    public const string Ending = ".glb";

    /// <summary>The name of the object that all bones lie below.</summary>
    private const string Skeleton = "Bones";

    /// <summary>Keys a second that replace a smooth curve, or a turn between two keys that is too wide for a straight line.</summary>
    private const float Rate = 30;

    /// <summary>The most keys that are added between two of the file: in a damaged one these may lie years apart.</summary>
    private const int MostSteps = 3000;

    /// <summary>The cosine of half the largest angle that a straight line between two keys can follow.</summary>
    private const float SmallestCosine = 0.985f;

    /// <summary>Seconds from the old value to the new one where a curve jumps.</summary>
    private const float Jump = 0.001f;

    private readonly string _path;
    private readonly Model _model;
    private readonly string[] _material;

    /// <summary>The bones and all nodes above them, each with its path below the figure. Parents come before their children.</summary>
    private readonly Dictionary<Node, string> _paths = [];
    private readonly Dictionary<string, Animation> _clips = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>All that any animation moves. Those without a curve for it leave it at rest, so their clips have to bring it back there.</summary>
    private readonly HashSet<(Node, PropertyPath)> _moved;

    /// <param name="path">The path by which the game loads the figure.</param>
    public ModelFigure(string path, string file)
    {
        (_path, Source, _model) = (path, file, new(file));
        var (material, folder) = ($"Material/{_model.Material}", path[..(path.LastIndexOf('/') + 1)]);
        _material = File.Exists(Path.Combine(Path.GetDirectoryName(file)!, material + ".material")) ? [folder + material] : [];
        foreach (var animation in _model.Scene.LogicalParent.LogicalAnimations.Where(static animation => animation.Channels.Any(static channel => channel.TargetNodePath != PropertyPath.weights)))
            _clips.Add(NameOf(animation.Name, _clips.ContainsKey), animation);
        _moved = [.. _clips.Values.SelectMany(static animation => animation.Channels).Select(static channel => (channel.TargetNode, channel.TargetNodePath))];
        FindPaths(_model.Scene.VisualChildren, Skeleton);
        if (_model.Bones.FirstOrDefault(bone => !_paths.ContainsKey(bone)) is { } lost)
            throw new Mistake(file, 1, $"the bone {lost.Name} stands in another scene");
    }

    public string Source { get; }

    public IEnumerable<Item> Items
    {
        get
        {
            yield return new(Mesh, AssetKind.Mesh, [Source], () => MeshFile.Write(_model.Mesh));
            foreach (var (name, animation) in _clips)
                yield return new(PathOf(name), AssetKind.Clip, [Source], () => Read(animation));
            yield return new(_path, AssetKind.Template, [Source], () => Describe().Pack()) { References = [Mesh, .. _material, .. _clips.Keys.Select(PathOf)] };
        }
    }

    private string Mesh => _path + nameof(Mesh);

    /// <summary>Whether a file is a model with bones. Others become a mesh and nothing else.</summary>
    public static bool Is(string file) => Path.GetExtension(file) == Ending && File.ReadAllText(file).Contains("\"skins\"", StringComparison.Ordinal);

    /// <summary>Builds a new tree each time, since a template that begins as this figure changes its own.</summary>
    public TemplateNode Describe()
    {
        var figure = new TemplateNode(Path.GetFileName(_path), 1);
        if (_clips.Count > 0)
        {
            figure.Components.Add(new(nameof(ClipAnimation), 1)
            {
                Members = { new(nameof(ClipAnimation.Clip), Text(PathOf(_clips.Keys.First()))), new(nameof(ClipAnimation.Clips), List(_clips.Keys.Select(PathOf))) },
            });
        }
        figure.Components.Add(new(nameof(SkinnedMeshRenderer), 1)
        {
            Members =
            {
                new(nameof(SkinnedMeshRenderer.Mesh), Text(Mesh)),
                new(nameof(SkinnedMeshRenderer.Bones), List(_model.Bones.Select(bone => _paths[bone]))),
                new(nameof(SkinnedMeshRenderer.RootBone), Text(_paths[_paths.Keys.First(_model.Bones.Contains)])),
            },
        });
        foreach (var material in _material)
            figure.Components[^1].Members.Add(new(nameof(SkinnedMeshRenderer.SharedMaterial), Text(material)));
        var objects = new Dictionary<string, TemplateNode> { [Skeleton] = new(Skeleton, 1) };
        figure.Children.Add(objects[Skeleton]);
        foreach (var (node, path) in _paths)
        {
            var slash = path.LastIndexOf('/');
            objects[path[..slash]].Children.Add(objects[path] = Describe(node, path[(slash + 1)..]));
        }
        return figure;
    }

    private TemplateNode Describe(Node node, string name)
    {
        if (!node.LocalTransform.TryDecompose(out AffineTransform pose))
            throw new Mistake(Source, 1, $"{name} is skewed: a bone can only be moved, turned and scaled");
        return new(name, 1)
        {
            Settings =
            {
                new("at", Text(Model.Mirror(pose.Translation))),
                new("turn", Text(Angles.ToEuler(Model.Mirror(pose.Rotation)))),
                new("scale", Text(pose.Scale)),
            },
        };
    }

    private string PathOf(string clip) => $"{_path}Clips/{clip}";

    private void FindPaths(IEnumerable<Node> nodes, string above)
    {
        foreach (var node in nodes.Where(node => Node.Flatten(node).Any(_model.Bones.Contains)))
        {
            var path = $"{above}/{NameOf(node.Name, name => _paths.ContainsValue($"{above}/{name}"))}";
            _paths.Add(node, path);
            FindPaths(node.VisualChildren, path);
        }
    }

    /// <summary>
    /// The name that the file gives, without characters that mean something in paths and clips, and different from those taken.
    /// </summary>
    private static string NameOf(string? name, Func<string, bool> isTaken)
    {
        name = Special().Replace(name ?? "", "_").Trim(' ', '.');
        while (name == "" || isTaken(name))
            name += "_";
        return name;
    }

    private byte[] Read(Animation animation)
    {
        try
        {
            return Encoding.UTF8.GetBytes(Write(animation));
        }
        catch (Exception error)
        {
            // The library checks curves only when they are used, and throws many kinds of exceptions then.
            throw new Mistake(Source, 1, $"the animation {animation.Name} is damaged: {error.Message.Split('\n')[0]}");
        }
    }

    /// <summary>The clip as a text that <see cref="ClipText"/> reads.</summary>
    private string Write(Animation animation)
    {
        var text = new StringBuilder();
        if (animation == _clips.Values.First())
            text.Append("wrap: Loop\n");
        if (animation.Duration > 0)
            text.Append(CultureInfo.InvariantCulture, $"length: {animation.Duration}\n");
        foreach (var (node, path) in _paths)
        {
            var (curves, rest) = (node.GetCurveSamplers(animation), node.LocalTransform.GetDecomposed());
            Write(text, path + " at", curves.Translation, Rest(PropertyPath.translation, rest.Translation), static at => new(Model.Mirror(at), 0), 3);
            Write(text, path + " rotation", curves.Rotation, Rest(PropertyPath.rotation, rest.Rotation), static turn => Model.Mirror(turn).AsVector4(), 4);
            Write(text, path + " scale", curves.Scale, Rest(PropertyPath.scale, rest.Scale), static scale => new(scale, 0), 3);

            T? Rest<T>(PropertyPath part, T value) where T : struct => _moved.Contains((node, part)) ? value : null;
        }
        return text.ToString();
    }

    private static void Write<T>(StringBuilder text, string member, IAnimationSampler<T>? curve, T? rest, Func<T, Vector4> read, int parts)
        where T : struct
    {
        if (rest is null)
            return;
        var keys = curve is null ? [(0, read(rest.Value))] : KeysOf(curve, read).ToArray();
        for (var part = 0; part < parts; part++)
        {
            text.Append(CultureInfo.InvariantCulture, $"{member}.{"xyzw"[part]}:");
            for (var i = 0; i < keys.Length; i++)
                text.Append(CultureInfo.InvariantCulture, $"{(i > 0 ? "," : "")} {keys[i].Time} {keys[i].Value[part]:0.#####} {Slope(i - 1, part):0.####} {Slope(i, part):0.####}");
            text.Append('\n');
        }

        float Slope(int from, int part) =>
            from < 0 || from + 1 == keys.Length ? 0 : (keys[from + 1].Value[part] - keys[from].Value[part]) / (keys[from + 1].Time - keys[from].Time);
    }

    /// <summary>The keys of a curve, and others between them where a straight line from key to key would be too coarse.</summary>
    private static IEnumerable<(float Time, Vector4 Value)> KeysOf<T>(IAnimationSampler<T> curve, Func<T, Vector4> read)
    {
        var isSmooth = curve.InterpolationMode == AnimationInterpolationMode.CUBICSPLINE;
        var times = isSmooth ? curve.GetCubicKeys().Select(static key => key.Item1) : curve.GetLinearKeys().Select(static key => key.Item1);
        var values = curve.CreateCurveSampler(isolateMemory: true);
        var last = (Time: float.NaN, Value: Vector4.Zero);
        foreach (var time in times)
        {
            var gap = time - last.Time;
            if (curve.InterpolationMode == AnimationInterpolationMode.STEP && gap > Jump)
                yield return (time - Jump, last.Value);
            var isFar = typeof(T) == typeof(Quaternion) && MathF.Abs(Vector4.Dot(last.Value, At(time))) < SmallestCosine;
            var steps = isSmooth || isFar && curve.InterpolationMode == AnimationInterpolationMode.LINEAR ? (int)MathF.Min(MathF.Ceiling(gap * Rate), MostSteps) : 1;
            var start = last.Time;
            for (var i = 1; i < steps; i++)
                yield return last = (start + gap * i / steps, At(start + gap * i / steps));
            yield return last = (time, At(time));
        }

        // A quaternion and its negative are the same turn. A straight line between two goes the short way only if their signs fit.
        Vector4 At(float time)
        {
            var value = read(values.GetPoint(time));
            return typeof(T) == typeof(Quaternion) && Vector4.Dot(value, last.Value) < 0 ? -value : value;
        }
    }

    private static TemplateValue Text(string text) => new() { Text = text };

    private static TemplateValue Text(Vector3 value) => Text(FormattableString.Invariant($"{value.X} {value.Y} {value.Z}"));

    private static TemplateValue List(IEnumerable<string> items) => new() { Items = [.. items.Select(Text)] };

    [GeneratedRegex(@"[^\w .\-]")]
    private static partial Regex Special();
}
