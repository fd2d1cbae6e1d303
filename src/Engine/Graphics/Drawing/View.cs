using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>
/// The state of a camera while it draws. Positions are made relative to it before they are projected: otherwise rounding errors would make the
/// picture tremble far from the origin, where some scenes are.
/// </summary>
internal readonly struct View
{
    public readonly Vector3 Position;
    public readonly Matrix4x4 ViewProjection;

    private readonly Vector3 _forward;
    private readonly bool _orthographic;
    private readonly Vector128<float> _positionVector;
    private readonly bool _alongAxis;

    // Planes from which distances are calculated at once, one in each lane: the four sides, the near and the far plane, and one along the axis.
    private readonly Vector256<float> _x;
    private readonly Vector256<float> _y;
    private readonly Vector256<float> _z;
    private readonly Vector256<float> _w;

    public View(Vector3 position, Quaternion rotation, in Matrix4x4 projection, float near, float far, bool alongAxis)
    {
        Position = position;
        ViewProjection = Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(rotation)) * projection;
        _positionVector = position.AsVector128Unsafe().WithElement(3, 0);
        _alongAxis = alongAxis;

        var m = ViewProjection;
        var w = new Vector4(m.M14, m.M24, m.M34, m.M44);
        var x = new Vector4(m.M11, m.M21, m.M31, m.M41);
        var y = new Vector4(m.M12, m.M22, m.M32, m.M42);
        _forward = Vector3.Transform(Vector3.UnitZ, rotation);
        _orthographic = projection.M34 == 0;
        var forward = new Vector4(_forward, 0);
        ReadOnlySpan<Vector4> planes =
        [
            Side(w + x), Side(w - x), Side(w + y), Side(w - y), forward with { W = -near }, -forward with { W = far }, forward, default,
        ];
        for (var i = 0; i < planes.Length; i++)
        {
            _x = _x.WithElement(i, planes[i].X);
            _y = _y.WithElement(i, planes[i].Y);
            _z = _z.WithElement(i, planes[i].Z);
            _w = _w.WithElement(i, planes[i].W);
        }
    }

    /// <summary>Whether a sphere may be visible, and the distance of its middle, by which things are sorted.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Sees(Vector128<float> middleAndRadius, out float distance)
    {
        var relative = middleAndRadius - _positionVector;
        var distances = _x * relative.GetElement(0) + _y * relative.GetElement(1) + _z * relative.GetElement(2) + _w;
        distance = _alongAxis ? distances.GetElement(6) : new Vector3(relative.GetElement(0), relative.GetElement(1), relative.GetElement(2)).Length();
        return (Vector256.LessThan(distances, Vector256.Create(-relative.GetElement(3))).ExtractMostSignificantBits() & 0x3F) == 0;
    }

    public bool Sees(in Bounds bounds) =>
        Sees(new Vector4(bounds.Centre, bounds.Extents.Length()).AsVector128(), out _);

    public float Distance(Vector3 point)
    {
        Sees(new Vector4(point, 0).AsVector128(), out var distance);
        return distance;
    }

    /// <summary>The direction in which the camera looks at a point.</summary>
    public Vector3 Towards(Vector3 point) => _orthographic ? _forward : Vector3.Normalize(point - Position);

    private static Vector4 Side(Vector4 plane) => plane / new Vector3(plane.X, plane.Y, plane.Z).Length();
}
