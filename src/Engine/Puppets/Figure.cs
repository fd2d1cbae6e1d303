using System.Numerics;

namespace Zvk.Engine.Puppets;

/// <summary>A part turns about its pivot and follows its parent. The whole figure hangs on none (-1).</summary>
public sealed record FigurePart(string Name, int Parent, Vector2 Pivot);

/// <summary>
/// What is drawn of a part in one go: something that always shows (set -1), or one choice of a set. A part may have several,
/// some below and some above its face.
/// </summary>
public readonly record struct FigurePiece(int Part, int Set = -1, int Choice = -1);

/// <summary>Faces, lights, arcs of a blow: one of them shows at a time, or none (-1).</summary>
/// <param name="Drawn">What shows until a move picks another.</param>
public sealed record FigureSet(string Name, string[] Choices, int Drawn);

/// <summary>An area of the drawing.</summary>
public readonly record struct FigureBox(float Left, float Top, float Right, float Bottom)
{
    public float Width => Right - Left;
    public float Height => Bottom - Top;
}

/// <summary>A part in a pose: what places its pieces, where its pivot is, and how far it is turned, in degrees.</summary>
public readonly record struct PartPose(Matrix3x2 Matrix, Vector2 Pivot, float Angle);

/// <summary>
/// A cut-out drawing and how it moves. All lengths are units of the drawing, where down is positive and angles go clockwise.
/// </summary>
public sealed class Figure
{
    /// <summary>The whole figure first, and parents before those that hang on them.</summary>
    public required FigurePart[] Parts { get; init; }

    /// <summary>In drawing order.</summary>
    public required FigurePiece[] Pieces { get; init; }

    public required FigureSet[] Sets { get; init; }
    public required FigureMove[] Moves { get; init; }

    /// <summary>Frames a second.</summary>
    public required float Rate { get; init; }

    /// <summary>No pose of any move is drawn beyond it.</summary>
    public required FigureBox Box { get; init; }

    /// <summary>
    /// Works out a move at a frame or anywhere between two; a loop goes round. The caller keeps both lists: a place for each
    /// part, and one for each set, which gets its choice.
    /// </summary>
    public void Pose(FigureMove move, float frame, Span<PartPose> parts, Span<int> shown)
    {
        if (move.Loop)
            frame %= move.Frames;
        for (var i = 0; i < Parts.Length; i++)
        {
            var (_, parent, pivot) = Parts[i];
            var on = parent < 0 ? new(Matrix3x2.Identity, default, 0) : parts[parent];
            var own = MoveKey.At(move.Keys[i], frame);
            var angle = on.Angle + own.Angle;
            var place = Vector2.Transform(pivot, on.Matrix) + Vector2.Transform(own.Offset, Turn(on.Angle));
            // A scale is the part's own: what hangs on it moves along, but keeps its size.
            parts[i] = new(Matrix3x2.CreateTranslation(-pivot) * Matrix3x2.CreateScale(own.Scale) * Turn(angle) * Matrix3x2.CreateTranslation(place), place, angle);
        }
        for (var i = 0; i < Sets.Length; i++)
            shown[i] = Sets[i].Drawn;
        foreach (var change in move.Shows)
        {
            if (change.Frame <= frame)
                shown[change.Set] = change.Choice;
        }
    }

    /// <summary>Whether a piece is seen, when the sets show this.</summary>
    public static bool Shows(FigurePiece piece, ReadOnlySpan<int> shown) => piece.Set < 0 || shown[piece.Set] == piece.Choice;

    private static Matrix3x2 Turn(float degrees) => Matrix3x2.CreateRotation(degrees * (MathF.PI / 180));
}
