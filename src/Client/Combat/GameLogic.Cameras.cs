using System.Numerics;
using Zvk.Client.Content;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat;

// How a fight is looked at: one camera for all that is flat, and below it those that see the place in depth.
public static partial class GameLogic
{
    private const float Degree = MathF.PI / 180;

    /// <summary>The flat camera sees this far behind itself and ahead.</summary>
    private const float FlatReach = 200;

    private static readonly float _tiltSlope = MathF.Tan(GameDefine.CAMERA_ROTATE * Degree);
    private static readonly float _tiltShare = MathF.Cos(GameDefine.CAMERA_ROTATE * Degree);

    public static SceneObject? CreateGameCamera() =>
        ResourceManager.Instance?.InstantiateTemplateAndResetShader("Logic/Scene/CameraPlayer", new(0, 0, -1), Quaternion.Identity);

    /// <summary>
    /// Stands the cameras where a stage wants them, so that at depth 0 the flat one shows everything just as large and as high as
    /// the others.
    /// </summary>
    /// <param name="cameraOff">A tilt in degrees, then height and depth.</param>
    public static void ConfigGameCame(Camera camera, Vector3 cameraOff, float fov)
    {
        var deep = DeepCameras(camera);
        deep.ForEach(Stand);
        var ground = deep.Count > 0 ? deep[0].WorldToViewport(Vector3.Zero).Y : 0;
        var half = MathF.Tan(fov / 2 * Degree) * MathF.Abs(cameraOff.Z);
        var lift = half * (1 - 2 * Math.Clamp(ground, 0, 1));
        camera.OrthographicSize = half / MathF.Cos(MathF.Abs(cameraOff.X) * Degree);
        camera.Transform.Position = new(0, MathF.Abs(cameraOff.Z) * _tiltSlope + lift / _tiltShare, cameraOff.Z);
        camera.Transform.Rotation = Angles.FromEuler(GameDefine.CAMERA_ROTATE, 0, 0);
        camera.TransparencySort = TransparencySort.AlongAxis;
        (camera.FieldOfView, camera.Near, camera.Far) = (fov, -FlatReach, FlatReach);

        // They went along with it.
        deep.ForEach(Stand);
        _fightLeft = Angles.FromEuler(-GameDefine.CAMERA_ROTATE, 0, 0);
        _fightRight = Angles.FromEuler(GameDefine.CAMERA_ROTATE, 0, 0);

        void Stand(Camera one)
        {
            one.Transform.Position = new(0, cameraOff.Y, cameraOff.Z);
            one.Transform.Rotation = Angles.FromEuler(cameraOff.X, 0, 0);
            one.FieldOfView = fov;
        }
    }

    /// <summary>The cameras right below that of a fight, which see the place in depth.</summary>
    internal static List<Camera> DeepCameras(Camera camera) => [.. camera.Owner.Children.Select(static child => child.Get<Camera>()).OfType<Camera>()];

    /// <summary>A box that shows authors where something is.</summary>
    public static Transform? CreateHelpBox() => ResourceManager.CreateFromResource("Develop/HelpBox", Vector3.Zero, Quaternion.Identity)?.Transform;
}
