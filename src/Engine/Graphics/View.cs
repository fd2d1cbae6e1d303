using System.Numerics;
using System.Runtime.Intrinsics;

namespace Zvk.Engine.Graphics;

/// <summary>
/// A camera as it stands while it draws. All places are taken relative to it before they meet the projection: far from
/// the origin, where some scenes are parked, floats would make the picture tremble otherwise.
/// </summary>
internal readonly struct View
{
    public readonly Vector3 Position;
    public readonly Quaternion Rotation;
    public readonly Matrix4x4 ViewProjection;

    private readonly Vector3 _forward;
    private readonly bool _alongAxis;
    private readonly float _near;
    private readonly float _far;

    // The four sides, one a lane.
    private readonly Vector128<float> _x;
    private readonly Vector128<float> _y;
    private readonly Vector128<float> _z;
    private readonly Vector128<float> _w;

    public View(Vector3 position, Quaternion rotation, in Matrix4x4 projection, float near, float far, bool alongAxis)
    {
        Position = position;
        Rotation = rotation;
        var view = Matrix4x4.CreateFromQuaternion(Quaternion.Conjugate(rotation));
        ViewProjection = view * projection;
        _forward = Vector3.Transform(Vector3.UnitZ, rotation);
        _near = near;
        _far = far;
        _alongAxis = alongAxis;

        var m = ViewProjection;
        var w = new Vector4(m.M14, m.M24, m.M34, m.M44);
        var x = new Vector4(m.M11, m.M21, m.M31, m.M41);
        var y = new Vector4(m.M12, m.M22, m.M32, m.M42);
        var (left, right, low, high) = (Side(w + x), Side(w - x), Side(w + y), Side(w - y));
        _x = Vector128.Create(left.X, right.X, low.X, high.X);
        _y = Vector128.Create(left.Y, right.Y, low.Y, high.Y);
        _z = Vector128.Create(left.Z, right.Z, low.Z, high.Z);
        _w = Vector128.Create(left.W, right.W, low.W, high.W);
    }

    /// <summary>What decides between far and near.</summary>
    public float Distance(Vector3 point) => _alongAxis ? Vector3.Dot(point - Position, _forward) : Vector3.Distance(point, Position);

    /// <summary>Whether a ball may be in the picture.</summary>
    public bool Sees(Vector3 centre, float radius)
    {
        var away = centre - Position;
        var depth = Vector3.Dot(away, _forward);
        if (depth < _near - radius || depth > _far + radius)
            return false;
        var distances = _x * away.X + _y * away.Y + _z * away.Z + _w;
        return !Vector128.LessThanAny(distances, Vector128.Create(-radius));
    }

    private static Vector4 Side(Vector4 plane) => plane / new Vector3(plane.X, plane.Y, plane.Z).Length();
}
