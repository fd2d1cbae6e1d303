using System.Numerics;

namespace Zvk.Engine.Puppets;

/// <summary>How the movement from one key to the next starts and ends.</summary>
public enum MoveEase
{
    None,

    /// <summary>Starts slowly.</summary>
    In,

    /// <summary>Ends slowly.</summary>
    Out,

    Both,
}

/// <summary>The pose of a part at a frame, relative to its parent.</summary>
/// <param name="Ease">For the movement from this key to the next.</param>
/// <param name="Angle">In degrees, clockwise; 720 are two whole turns.</param>
public readonly record struct MoveKey(int Frame, MoveEase Ease, float Angle, Vector2 Offset, Vector2 Scale)
{
    /// <summary>The pose at any frame, interpolated between two keys. It is constant before the first key and after the last.</summary>
    internal static MoveKey At(ReadOnlySpan<MoveKey> keys, float frame)
    {
        if (keys.IsEmpty)
            return new(0, MoveEase.None, 0, Vector2.Zero, Vector2.One);
        var next = 0;
        while (next < keys.Length && keys[next].Frame <= frame)
            next++;
        if (next == 0 || next == keys.Length)
            return keys[Math.Max(next - 1, 0)];
        var (last, following) = (keys[next - 1], keys[next]);
        var progress = ApplyEase(last.Ease, (frame - last.Frame) / (following.Frame - last.Frame));
        return last with
        {
            Angle = float.Lerp(last.Angle, following.Angle, progress),
            Offset = Vector2.Lerp(last.Offset, following.Offset, progress),
            Scale = Vector2.Lerp(last.Scale, following.Scale, progress),
        };
    }

    private static float ApplyEase(MoveEase ease, float progress) => ease switch
    {
        MoveEase.In => progress * progress,
        MoveEase.Out => progress * (2 - progress),
        MoveEase.Both => progress * progress * (3 - 2 * progress),
        _ => progress,
    };
}
