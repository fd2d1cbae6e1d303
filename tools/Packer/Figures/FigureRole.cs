using System.Globalization;
using System.Numerics;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Puppets;
using Zvk.Engine.Templates;

namespace Zvk.Packer.Figures;

/// <summary>
/// A figure as fights show it: "mira.moves.json" becomes the template "mira" with an object "mira_stand" … for each move, and the
/// sheet "miraFrames" of its frames. Figures that stand around in windows have another template and sheet in the folder "Preview", with this
/// move alone, so that no window has to load the moves of a fight.
/// </summary>
internal sealed class FigureRole
{
    public const string Ending = ".moves.json";

    private const string Roles = "Animation/Role/";
    private const string Previews = "Animation/Preview/";
    private const string Standing = "stand";
    private const string Material = "Dependencies/Material/SpritePalette";

    /// <summary>Units of the world to a unit of the drawing.</summary>
    private const float DrawnUnit = FigureSheet.Scale / Sprite.PixelsPerUnit;

    /// <summary>Moves whose last frame is held afterwards: it gets an animation of its own, "mira_lose_loop".</summary>
    private static readonly string[] _poses = ["winpose", "lose"];

    /// <summary>The part that an actor holds in its hand: the first of these that the figure has.</summary>
    private static readonly string[] _props = ["prop", "prop-near"];

    private readonly string _path;
    private readonly string _file;
    private readonly string _logic;
    private readonly string[] _looks;
    private readonly Lazy<FigureSource> _source;

    /// <param name="path">The path by which the game loads the figure.</param>
    /// <param name="logic">The folder of action-logic files. A figure without one of the same name is no actor.</param>
    public FigureRole(string path, string file, string logic)
    {
        (_path, _file, _logic) = (path, file, Path.Combine(logic, Path.GetFileName(path) + ".json"));
        _looks = LookFile.Of(file);
        _source = new(() => FigureSource.Read(file));
    }

    /// <summary>The path of its sheet.</summary>
    public string Frames => _path + nameof(Frames);

    public IEnumerable<Item> Items
    {
        get
        {
            var figure = FigureSource.FilesOf(_file);
            yield return new(Frames, AssetKind.Sheet, [.. figure, .. _looks], () => Draw(_source.Value.Figure.Moves)) { MadeBy = Recipe.Figures };
            yield return new(_path, AssetKind.Template, File.Exists(_logic) ? [.. figure, _logic] : figure, () => Check(Describe(_path, _source.Value.Figure.Moves)).Pack()) { References = [Frames, Material] };
            // Bullets and the like never stand, and no window shows them.
            if (!_path.StartsWith(Roles, StringComparison.Ordinal) || !File.ReadAllText(_file).Contains($"\"{Standing}\"", StringComparison.Ordinal))
                yield break;
            var preview = Previews + _path[Roles.Length..];
            yield return new(preview + nameof(Frames), AssetKind.Sheet, [.. figure, .. _looks], () => Draw([Stand])) { MadeBy = Recipe.Figures };
            yield return new(preview, AssetKind.Template, figure, () => Describe(preview, [Stand]).Pack()) { References = [preview + nameof(Frames), Material] };
        }
    }

    public bool HasFrame(string path) =>
        path.StartsWith(Frames + "/", StringComparison.Ordinal)
        && Array.Exists(_source.Value.Figure.Moves, move => Enumerable.Range(0, move.Frames).Any(frame => path == NameOf(Frames, move, frame)));

    private FigureMove Stand => Array.Find(_source.Value.Figure.Moves, static move => move.Name == Standing) ?? throw new Mistake(_file, 1, $"the figure has no move \"{Standing}\"");

    private byte[] Draw(FigureMove[] moves)
    {
        var source = _source.Value;
        return new FigureSheet(_file, [source, .. _looks.Select(look => LookFile.Dress(source, look))], moves).Pack();
    }

    /// <summary>Checks that the figure has the move of each action in its action-logic file.</summary>
    private TemplateNode Check(TemplateNode role)
    {
        foreach (var action in Actions)
        {
            var move = action.Member("animate") ?? action.Member("name");
            if (move?.Text is { } name && !role.Children.Exists(child => child.Name == $"{role.Name}_{name}"))
                throw move.Wrong($"there is no move \"{name}\" in {Path.GetFileName(_file)}");
        }
        return role;
    }

    private TemplateNode Describe(string path, FigureMove[] moves)
    {
        var name = Path.GetFileName(path);
        var role = new TemplateNode(name, 1);
        foreach (var move in moves)
        {
            Add($"{name}_{move.Name}", Describe(path, move, 0, move.Loop));
            if (_poses.Contains(move.Name))
                Add($"{name}_{move.Name}_loop", Describe(path, move, move.Frames - 1, loop: true));
        }
        return role;

        void Add(string name, TemplateComponent state)
        {
            var frames = new TemplateNode(name, 1);
            frames.Components.Add(new(nameof(SpriteRenderer), 1) { Members = { new(nameof(SpriteRenderer.SharedMaterial), Text(Material)) } });
            frames.Components.Add(state);
            role.Children.Add(frames);
        }
    }

    private TemplateComponent Describe(string path, FigureMove move, int first, bool loop)
    {
        var frames = path + nameof(Frames);
        var figure = _source.Value.Figure;
        var numbers = Enumerable.Range(first, move.Frames - first);
        var state = new TemplateComponent(nameof(AnimationState2D), 1)
        {
            Members =
            {
                new(nameof(AnimationState2D.mSpriteList), List(numbers.Select(frame => Text(NameOf(frames, move, frame))))),
                new(nameof(AnimationState2D.mDelay), Text(DelayOf(move))),
                new(nameof(AnimationState2D.mMode), Text(loop ? WrapMode2D.Loop : WrapMode2D.Once)),
                new(nameof(AnimationState2D.mAlphaList), List([Text(frames)])),
            },
        };
        if (_props.Select(prop => Array.FindIndex(figure.Parts, part => part.Name == prop)).FirstOrDefault(static part => part >= 0, -1) is >= 0 and var held)
            state.Members.Add(new(nameof(AnimationState2D.mHookPointList1), List(numbers.Select(frame => Hold(move, frame, held)))));
        return state;
    }

    private static string NameOf(string frames, FigureMove move, int frame) => $"{frames}/{FigureSheet.NameOf(move, frame)}";

    private TemplateValue Hold(FigureMove move, int frame, int part)
    {
        var figure = _source.Value.Figure;
        var (pose, shown) = (new PartPose[figure.Parts.Length], new int[figure.Sets.Length]);
        figure.Pose(move, frame, pose, shown);
        var position = (pose[part].Pivot - new Vector2(FigureSheet.PivotX, FigureSheet.PivotY)) * DrawnUnit;
        return new()
        {
            Members =
            [
                new(nameof(HookPoint.name), Text(FigureSheet.NameOf(move, frame))),
                // A little in front, so that it lies over the hand.
                new(nameof(HookPoint.pos), Text(FormattableString.Invariant($"{position.X:0.###} {-position.Y:0.###} -1"))),
                new(nameof(HookPoint.rot), Text(FormattableString.Invariant($"0 0 {-pose[part].Angle:0.##}"))),
            ],
        };
    }

    /// <summary>
    /// Seconds that each frame of a move is shown. Walking follows the speed of the action, so that feet stand still on the ground.
    /// </summary>
    private float DelayOf(FigureMove move) =>
        move.Stride > 0 && SpeedOf(move.Name) is > 0 and var speed ? move.Stride * DrawnUnit / move.Frames / speed : 1 / _source.Value.Figure.Rate;

    /// <summary>The speed of an action in units a second; 0 when nothing says it.</summary>
    private float SpeedOf(string action) =>
        (Actions.Find(known => known.Member("name")?.Text == action)?.Member("speed")?.Member("x")?.Number ?? 0) / 100;

    private List<JsonSource> Actions => File.Exists(_logic) ? JsonSource.Read(_logic, File.ReadAllBytes(_logic)).Member("action")?.Items ?? [] : [];

    private static TemplateValue Text(object value) => new() { Text = Convert.ToString(value, CultureInfo.InvariantCulture) };

    private static TemplateValue List(IEnumerable<TemplateValue> items) => new() { Items = [.. items] };
}
