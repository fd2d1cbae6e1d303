using System.Numerics;

namespace Zvk.Engine.Objects;

/// <summary>
/// Converts rotations to and from Euler angles in degrees, applied about z, then x, then y, and compares poses with a tolerance.
/// </summary>
public static class Angles
{
    private const float Degree = MathF.PI / 180;

    public static Quaternion FromEuler(Vector3 degrees) =>
        Quaternion.CreateFromYawPitchRoll(degrees.Y * Degree, degrees.X * Degree, degrees.Z * Degree);

    public static Quaternion FromEuler(float x, float y, float z) => FromEuler(new(x, y, z));

    public static Vector3 ToEuler(Quaternion turn)
    {
        var (x, y, z, w) = (turn.X, turn.Y, turn.Z, turn.W);
        var sine = Math.Clamp(2 * (w * x - y * z), -1, 1);
        if (MathF.Abs(sine) > 0.99999f)
        {
            // Looking straight up or down, yaw and roll turn about the same axis (gimbal lock): the whole turn is reported as yaw.
            return new(Wrap(MathF.CopySign(90, sine)), Wrap(MathF.Atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z)) / Degree), 0);
        }
        return new(
            Wrap(MathF.Asin(sine) / Degree),
            Wrap(MathF.Atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y)) / Degree),
            Wrap(MathF.Atan2(2 * (x * y + w * z), 1 - 2 * (x * x + z * z)) / Degree));
    }

    /// <summary>Whether two positions are equal but for rounding errors: less than 0.00001 units apart.</summary>
    public static bool Near(this Vector3 a, Vector3 b) => Vector3.DistanceSquared(a, b) < 1e-10f;

    /// <summary>Whether two rotations are less than about 0.2 degrees apart. q and −q are the same rotation.</summary>
    public static bool Near(this Quaternion a, Quaternion b) => MathF.Abs(Quaternion.Dot(a, b)) > 0.999999f;

    private static float Wrap(float degrees)
    {
        degrees %= 360;
        if (degrees < 0)
            degrees += 360;
        return degrees >= 360 ? 0 : degrees;
    }
}
