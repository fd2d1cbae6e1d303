namespace Zvk.Engine.Puppets;

/// <summary>From this frame on a set shows another choice, or none (-1).</summary>
public readonly record struct ShowKey(int Frame, int Set, int Choice);

/// <summary>One animation of a figure. Frames count from 0, and it is over at <see cref="Frames"/>.</summary>
public sealed class FigureMove
{
    public required string Name { get; init; }
    public required int Frames { get; init; }
    public bool Loop { get; init; }

    /// <summary>The frame of the blow or shot; -1 without one.</summary>
    public int Hit { get; init; } = -1;

    /// <summary>The frame at which it may stand still while a line is read; -1 without one.</summary>
    public int Hold { get; init; } = -1;

    /// <summary>The way that the feet make in one loop.</summary>
    public float Stride { get; init; }

    /// <summary>For each part of the figure, in the order of their frames. A part without keys stays as drawn.</summary>
    public required MoveKey[][] Keys { get; init; }

    /// <summary>In the order of their frames.</summary>
    public required ShowKey[] Shows { get; init; }
}
