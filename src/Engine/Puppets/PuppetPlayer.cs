using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Puppets;

/// <summary>
/// Shows a puppet, which stands on the pivot of the whole figure, and plays its moves. One move glides into the next.
/// </summary>
public sealed class PuppetPlayer : Renderer
{
    /// <summary>Seconds from one move into the next.</summary>
    private const float GlideTime = 0.15f;

    private readonly QuadBatch _quads = new();
    private Puppet? _puppet;
    private FigureMove? _move;
    private float _frame;
    private float _glide = 1;
    private bool _hasSpoken;
    private bool _isPosed;
    private PartPose[] _pose = [];
    private int[] _shown = [];

    /// <summary>Where the parts stood last; beside it, where they stood when the move began.</summary>
    private Matrix3x2[] _places = [];
    private Matrix3x2[] _before = [];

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
            (_pose, _shown, _places, _before) = (new PartPose[parts], new int[sets], new Matrix3x2[parts], new Matrix3x2[parts]);
            (_glide, _isPosed) = (1, false);
        }
    }

    /// <summary>The names of all moves it can play.</summary>
    public IReadOnlyList<string> Moves => Puppet?.Moves ?? [];

    /// <summary>The move that plays, or has played last; set, it begins. Empty while the puppet stands as drawn.</summary>
    [Momentary]
    public string Move
    {
        get => _move?.Name ?? "";
        set
        {
            if (Puppet is not { } puppet)
                return;
            _move = Array.Find(puppet.Figure.Moves, move => move.Name == value);
            (_frame, _hasSpoken) = (0, false);
            _places.CopyTo(_before, 0);
            // What was never seen has nothing to glide from.
            _glide = _quads.QuadCount > 0 ? 0 : 1;
            _isPosed = false;
        }
    }

    /// <summary>False after the end of a move. A loop ends with the voice that spoke meanwhile, but goes on until another begins.</summary>
    public bool IsAnimating => _move is { } move && (move.Loop ? !_hasSpoken : _frame < move.Frames);

    /// <summary>Multiplied into the picture twice: half grey leaves it as it is.</summary>
    public Color Color
    {
        get;
        set
        {
            field = value;
            _isPosed = false;
        }
    } = new(0.5f, 0.5f, 0.5f);

    /// <summary>While it speaks, a move that can be held stands still.</summary>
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

    /// <summary>The mouth to show in place of the move's own, such as "a"; empty for none.</summary>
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

    /// <summary>Back to the drawing, if this is the move that plays.</summary>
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
        _glide += Clock.Delta / GlideTime;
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
            _places[i] = _glide < 1 ? Matrix3x2.Lerp(_before[i], _pose[i].Matrix, _glide) : _pose[i].Matrix;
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
            var place = _places[piece.Part];
            var corners = _quads.Add();
            corners[0] = new(Stand(left, bottom), low, color);
            corners[1] = new(Stand(left, top), new(low.X, high.Y), color);
            corners[2] = new(Stand(right, top), high, color);
            corners[3] = new(Stand(right, bottom), new(high.X, low.Y), color);

            Vector3 Stand(float x, float y)
            {
                var point = (Vector2.Transform(new(x, y), place) - origin) / Sprite.PixelsPerUnit;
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
