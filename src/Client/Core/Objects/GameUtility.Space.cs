using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Places;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Engine.Platform;

namespace Zvk.Client.Core.Objects;

// Directions, objects under the pointer, and positions on the screen.
public static partial class GameUtility
{
    private const float Degree = MathF.PI / 180;

    /// <summary>
    /// Direction from <paramref name="selfPos"/> to <paramref name="targetPos"/>, in whole degrees clockwise from up; −1 when they are
    /// the same.
    /// </summary>
    public static int GetAngle(Vector2 targetPos, Vector2 selfPos)
    {
        var offset = targetPos - selfPos;
        if (offset.LengthSquared() < 1e-10f)
            return -1;
        var angle = MathF.Acos(Math.Clamp(offset.Y / offset.Length(), -1, 1)) / Degree;
        return (int)(offset.X >= 0 ? angle : 360 - angle);
    }

    /// <summary>Whether a movement turns back, or starts against the direction that the actor faces.</summary>
    public static bool IsDirectionChangeX(Vector2 source, Vector2 target, Quaternion quat) =>
        source.X * target.X < 0 || (source.X == 0 && target.X * Facing(quat) < 0);

    /// <summary>
    /// Whether a movement changes without the actor turning round: it starts or stops going towards the camera or away from it, starts
    /// sideways in the direction that the actor faces, or stops going sideways.
    /// </summary>
    public static bool IsDirectionChangeZ(Vector2 source, Vector2 target, Quaternion quat) =>
        (source.Y == 0 && target.Y != 0) || (source.Y > 0 && target.Y <= 0) || (source.Y < 0 && target.Y >= 0)
        || (source.X == 0 && target.X * Facing(quat) > 0) || (source.X != 0 && target.X == 0);

    /// <summary>The sign of each component.</summary>
    public static Vector2 GetNormalize2D(Vector2 source) => new(MathF.Sign(source.X), MathF.Sign(source.Y));

    /// <summary>Clamps an angle in degrees, from which at most one full turn is taken off first.</summary>
    public static float ClampAngle(float angle, float min, float max)
    {
        if (angle < -360)
            angle += 360;
        if (angle > 360)
            angle -= 360;
        return Math.Clamp(angle, min, max);
    }

    /// <summary>Signed angle in degrees from one direction to the other around the axis.</summary>
    public static float AngleAroundAxis(Vector3 dirA, Vector3 dirB, Vector3 axis)
    {
        axis = Vector3.Normalize(axis);
        var a = dirA - axis * Vector3.Dot(dirA, axis);
        var b = dirB - axis * Vector3.Dot(dirB, axis);
        var lengths = a.Length() * b.Length();
        if (lengths == 0)
            return 0;
        var angle = MathF.Acos(Math.Clamp(Vector3.Dot(a, b) / lengths, -1, 1)) / Degree;
        return Vector3.Dot(axis, Vector3.Cross(a, b)) < 0 ? -angle : angle;
    }

    /// <summary>With <paramref name="fix"/> the point on the ground there, if there is ground; else the point itself.</summary>
    public static Vector3 GetFixBornPoint(Vector3 point, bool fix = false)
    {
        if (!fix)
            return point;
        var ground = 1 << LoaderScene.g_SceneObjMask | 1 << LoaderScene.g_SceneBaseMask;
        if (Space.Ray(point + new Vector3(0, 10, 0), -Vector3.UnitY, 20, ground, out var hit))
            return point with { Y = hit.Point.Y };
        GameDebug.LogWarning(Tag, point);
        return point;
    }

    /// <summary>
    /// The object under the mouse pointer. <paramref name="layerMask"/> is the number of the one layer to search, not a mask.
    /// </summary>
    public static SceneObject? PickObject(int layerMask) => Camera.Main is { } camera ? PickObjectByCamera(camera, layerMask, new(Mouse.Position, 0)) : null;

    public static SceneObject? PickObjectByCamera(Camera camera, int layerMask, Vector3 screenPos)
    {
        var ray = camera.ScreenToRay(new(screenPos.X, screenPos.Y));
        return Space.Ray(ray.Origin, ray.Direction, float.MaxValue, 1 << layerMask, out var hit) ? hit.Object : null;
    }

    /// <summary>Pressure of a touch; 1 when there is no such touch, or the screen doesn't measure it.</summary>
    public static float GetPressPressure(int touchId) => Touches.TryGet(touchId, out var touch) && touch.Pressure > 0 ? touch.Pressure : 1;

    /// <summary>Does nothing: this platform can't vibrate.</summary>
    public static void Vibrate() { }

    /// <summary>
    /// Converts a position on the screen to one in the game's picture, which has its own resolution and may have bars around it.
    /// </summary>
    public static Vector3 DeviceToUIPoint(Vector3 pos)
    {
        if (!GameDefine.g_EnableRenderTexture)
            return pos;
        float width = UIBaseProcess.AdaptedWidth, height = UIBaseProcess.AdaptedHeight;
        var relativeAspect = (float)Screen.Width / Screen.Height / UIBaseProcess.AdaptedAspect;
        var x = pos.X * width / Screen.Width;
        var y = pos.Y * height / Screen.Height;
        if (relativeAspect > 1)
            x = width / 2 + (x - width / 2) * relativeAspect;
        else
            y = height / 2 + (y - height / 2) / relativeAspect;
        return new(x, y, pos.Z);
    }

    /// <summary>1 for right, −1 for left, 0 for any other turn.</summary>
    private static int Facing(Quaternion turn) => turn.Near(GameDefine.RIGHT) ? 1 : turn.Near(GameDefine.LEFT) ? -1 : 0;
}
