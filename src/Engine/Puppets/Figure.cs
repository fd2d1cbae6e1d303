using System.Numerics;

namespace Zvk.Engine.Puppets;

/// <summary>A part of a figure. It turns about its pivot and follows its parent; only the figure as a whole has none (−1).</summary>
public sealed record FigurePart(string Name, int Parent, Vector2 Pivot);

/// <summary>
/// A picture of a part: one that is always visible (set −1), or one of the choices of a set. A part may have several, some below and some
/// above its face.
/// </summary>
public readonly record struct FigurePiece(int Part, int Set = -1, int Choice = -1);

/// <summary>Alternative pictures, such as faces, lights, or arcs of a blow. One of them is visible at a time, or none (−1).</summary>
/// <param name="Drawn">The choice that is visible until a move picks another.</param>
public sealed record FigureSet(string Name, string[] Choices, int Drawn);

/// <summary>An area of the drawing.</summary>
public readonly record struct FigureBox(float Left, float Top, float Right, float Bottom)
{
    public float Width => Right - Left;
    public float Height => Bottom - Top;
}

/// <summary>A part in a pose: the matrix for its pieces, the position of its pivot, and its rotation in degrees.</summary>
public readonly record struct PartPose(Matrix3x2 Matrix, Vector2 Pivot, float Angle);

/// <summary>
/// A drawing that is cut into parts, and its moves. Lengths are units of the drawing, where y points down and angles go clockwise.
/// </summary>
public sealed class Figure
{
    /// <summary>The figure as a whole comes first, and parents before their children.</summary>
    public required FigurePart[] Parts { get; init; }

    /// <summary>In drawing order.</summary>
    public required FigurePiece[] Pieces { get; init; }

    public required FigureSet[] Sets { get; init; }
    public required FigureMove[] Moves { get; init; }

    /// <summary>The moves' frames per second.</summary>
    public required float Rate { get; init; }

    /// <summary>The area that contains every pose of every move.</summary>
    public required FigureBox Box { get; init; }

    /// <summary>
    /// Calculates the pose at a frame of a move, or anywhere between two frames; loops start over. The caller provides both lists: one place for
    /// each part, and one for each set, which gets the number of the visible choice.
    /// </summary>
    public void Pose(FigureMove move, float frame, Span<PartPose> parts, Span<int> shown)
    {
        if (move.Loop)
            frame %= move.Frames;
        for (var i = 0; i < Parts.Length; i++)
        {
            var (_, parent, pivot) = Parts[i];
            var parentPose = parent < 0 ? new(Matrix3x2.Identity, default, 0) : parts[parent];
            var key = MoveKey.At(move.Keys[i], frame);
            var angle = parentPose.Angle + key.Angle;
            var position = Vector2.Transform(pivot, parentPose.Matrix) + Vector2.Transform(key.Offset, Turn(parentPose.Angle));
            // A part's scale doesn't apply to its children: they follow it, but keep their size.
            parts[i] = new(Matrix3x2.CreateTranslation(-pivot) * Matrix3x2.CreateScale(key.Scale) * Turn(angle) * Matrix3x2.CreateTranslation(position), position, angle);
        }
        for (var i = 0; i < Sets.Length; i++)
            shown[i] = Sets[i].Drawn;
        foreach (var change in move.Shows)
        {
            if (change.Frame <= frame)
                shown[change.Set] = change.Choice;
        }
    }

    /// <summary>Whether a piece is visible with these choices of the sets.</summary>
    public static bool Shows(FigurePiece piece, ReadOnlySpan<int> shown) => piece.Set < 0 || shown[piece.Set] == piece.Choice;

    private static Matrix3x2 Turn(float degrees) => Matrix3x2.CreateRotation(degrees * (MathF.PI / 180));
}
