using System.Numerics;

namespace Zvk.Engine.Puppets;

/// <summary>How the way from one key to the next begins and ends.</summary>
public enum MoveEase
{
    None,

    /// <summary>Begins slowly.</summary>
    In,

    /// <summary>Ends slowly.</summary>
    Out,

    Both,
}

/// <summary>How a part stands at a frame, against the part that it hangs on.</summary>
/// <param name="Ease">Of the way from here on.</param>
/// <param name="Angle">In degrees, clockwise; 720 are two whole turns.</param>
public readonly record struct MoveKey(int Frame, MoveEase Ease, float Angle, Vector2 Offset, Vector2 Scale)
{
    /// <summary>Between two keys; before the first and after the last it stays as they say.</summary>
    internal static MoveKey At(ReadOnlySpan<MoveKey> keys, float frame)
    {
        if (keys.IsEmpty)
            return new(0, MoveEase.None, 0, Vector2.Zero, Vector2.One);
        var next = 0;
        while (next < keys.Length && keys[next].Frame <= frame)
            next++;
        if (next == 0 || next == keys.Length)
            return keys[Math.Max(next - 1, 0)];
        var (last, coming) = (keys[next - 1], keys[next]);
        var way = Bend(last.Ease, (frame - last.Frame) / (coming.Frame - last.Frame));
        return last with
        {
            Angle = float.Lerp(last.Angle, coming.Angle, way),
            Offset = Vector2.Lerp(last.Offset, coming.Offset, way),
            Scale = Vector2.Lerp(last.Scale, coming.Scale, way),
        };
    }

    private static float Bend(MoveEase ease, float way) => ease switch
    {
        MoveEase.In => way * way,
        MoveEase.Out => way * (2 - way),
        MoveEase.Both => way * way * (3 - 2 * way),
        _ => way,
    };
}
