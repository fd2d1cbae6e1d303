using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Puppets;

/// <summary>
/// Shows a puppet and plays its moves, each of which blends into the next. The object's position is that of the whole figure's pivot.
/// </summary>
public sealed class PuppetPlayer : Renderer
{
    /// <summary>How long one move blends into the next, in seconds.</summary>
    private const float BlendTime = 0.15f;

    private readonly QuadBatch _quads = new();
    private Puppet? _puppet;
    private FigureMove? _move;
    private string _reported = "";
    private float _frame;
    private float _blend = 1;
    private bool _hasSpoken;
    private bool _isPosed;
    private PartPose[] _pose = [];
    private int[] _shown = [];

    /// <summary>The matrices with which the parts were last drawn, and below, those at the start of the move.</summary>
    private Matrix3x2[] _matrices = [];
    private Matrix3x2[] _matricesAtStart = [];

    public Puppet? Puppet
    {
        get => _puppet.Alive();
        set
        {
            _puppet = value;
            _move = null;
            _quads.Clear();
            _quads.Texture = value?.Page;
            var (parts, sets) = (value?.Figure.Parts.Length ?? 0, value?.Figure.Sets.Length ?? 0);
            (_pose, _shown, _matrices, _matricesAtStart) = (new PartPose[parts], new int[sets], new Matrix3x2[parts], new Matrix3x2[parts]);
            (_blend, _isPosed) = (1, false);
        }
    }

    /// <summary>The names of all moves that the puppet has.</summary>
    public IReadOnlyList<string> Moves => Puppet?.Moves ?? [];

    /// <summary>
    /// The name of the current move, or of the last one. Setting it starts a move. Empty while the puppet stands as it was drawn.
    /// </summary>
    [Momentary]
    public string Move
    {
        get => _move?.Name ?? "";
        set
        {
            if (Puppet is not { } puppet)
                return;
            _move = Array.Find(puppet.Figure.Moves, move => move.Name == value);
            // Some callers try again in each frame.
            if (_move is null && value != "" && value != _reported)
                Log.Warning($"The puppet has no move {_reported = value}: there are {string.Join(", ", puppet.Moves)}", this);
            (_frame, _hasSpoken) = (0, false);
            _matrices.CopyTo(_matricesAtStart, 0);
            // If the puppet was never drawn, there is nothing to blend from.
            _blend = _quads.QuadCount > 0 ? 0 : 1;
            _isPosed = false;
        }
    }

    /// <summary>
    /// False when the move has ended. A loop counts as ended when the puppet has finished speaking, but goes on until another move starts.
    /// </summary>
    public bool IsAnimating => _move is { } move && (move.Loop ? !_hasSpoken : _frame < move.Frames);

    /// <summary>The picture is multiplied by twice this colour, so that half grey leaves it as it is.</summary>
    public Color Color
    {
        get;
        set
        {
            field = value;
            _isPosed = false;
        }
    } = new(0.5f, 0.5f, 0.5f);

    /// <summary>While the puppet speaks, its move waits at the <see cref="FigureMove.Hold"/> frame, if it has one.</summary>
    [Momentary]
    public bool IsSpeaking
    {
        get;
        set
        {
            _hasSpoken |= field && !value;
            field = value;
        }
    }

    /// <summary>The mouth to show, such as "a"; empty for the one that the move shows.</summary>
    [Momentary]
    public string Mouth
    {
        get;
        set
        {
            _isPosed &= field == value;
            field = value;
        }
    } = "";

    /// <summary>Ends a move, if it is the current one: the puppet then stands as it was drawn.</summary>
    public void Stop(string move)
    {
        if (Move == move)
            Move = "";
    }

    protected override void OnFrame()
    {
        if (Clock.Delta == 0 || Puppet is not { } puppet)
            return;
        _isPosed = false;
        _blend += Clock.Delta / BlendTime;
        if (_move is not { } move)
            return;
        var last = _frame;
        _frame += Clock.Delta * puppet.Figure.Rate;
        if (IsSpeaking && move.Hold >= last)
            _frame = Math.Min(_frame, move.Hold);
        _frame = move.Loop ? _frame % move.Frames : Math.Min(_frame, move.Frames);
    }

    protected internal override void Draw(DrawList list)
    {
        if (Puppet is not { } puppet)
            return;
        if (!_isPosed)
            Pose(puppet);
        list.Add(this, _quads);
    }

    private void Pose(Puppet puppet)
    {
        _isPosed = true;
        var figure = puppet.Figure;
        figure.Pose(_move ?? puppet.Rest, _frame, _pose, _shown);
        ShowMouth(figure);
        for (var i = 0; i < _pose.Length; i++)
            _matrices[i] = _blend < 1 ? Matrix3x2.Lerp(_matricesAtStart[i], _pose[i].Matrix, _blend) : _pose[i].Matrix;
        _quads.Clear();
        var origin = figure.Parts[0].Pivot;
        Color32 color = new Color(Math.Min(Color.R * 2, 1), Math.Min(Color.G * 2, 1), Math.Min(Color.B * 2, 1), Color.A);
        for (var i = 0; i < figure.Pieces.Length; i++)
        {
            var piece = figure.Pieces[i];
            if (!Figure.Shows(piece, _shown))
                continue;
            var (left, top, right, bottom) = puppet.Pieces[i].Drawn;
            var (low, high) = puppet.Corners[i];
            var matrix = _matrices[piece.Part];
            var corners = _quads.Add();
            corners[0] = new(CornerAt(left, bottom), low, color);
            corners[1] = new(CornerAt(left, top), new(low.X, high.Y), color);
            corners[2] = new(CornerAt(right, top), high, color);
            corners[3] = new(CornerAt(right, bottom), new(high.X, low.Y), color);

            Vector3 CornerAt(float x, float y)
            {
                var point = (Vector2.Transform(new(x, y), matrix) - origin) / Sprite.PixelsPerUnit;
                return new(point.X, -point.Y, 0);
            }
        }
    }

    private void ShowMouth(Figure figure)
    {
        if (Mouth == "")
            return;
        for (var i = 0; i < figure.Sets.Length; i++)
        {
            if (figure.Sets[i].Name == "mouth" && Array.IndexOf(figure.Sets[i].Choices, Mouth) is >= 0 and var choice)
                _shown[i] = choice;
        }
    }
}
