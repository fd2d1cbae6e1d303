namespace Zvk.Engine.Puppets;

/// <summary>From this frame on a set shows another choice, or none (-1).</summary>
public readonly record struct ShowKey(int Frame, int Set, int Choice);

/// <summary>An animation of a figure. Frames count from 0, and the move ends at <see cref="Frames"/>.</summary>
public sealed class FigureMove
{
    public required string Name { get; init; }
    public required int Frames { get; init; }
    public bool Loop { get; init; }

    /// <summary>The frame of the blow or shot; -1 without one.</summary>
    public int Hit { get; init; } = -1;

    /// <summary>The frame at which the move waits while the figure speaks; -1 without one.</summary>
    public int Hold { get; init; } = -1;

    /// <summary>The distance that the figure walks in one loop.</summary>
    public float Stride { get; init; }

    /// <summary>The keys of each part, sorted by frame. A part without keys stays as it was drawn.</summary>
    public required MoveKey[][] Keys { get; init; }

    /// <summary>Sorted by frame.</summary>
    public required ShowKey[] Shows { get; init; }
}
