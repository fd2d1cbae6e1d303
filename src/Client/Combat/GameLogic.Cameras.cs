using System.Numerics;
using Zvk.Client.Content;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat;

// The cameras of a fight: an orthographic one for everything flat, and below it perspective ("deep") ones for the scenery.
public static partial class GameLogic
{
    private const float Degree = MathF.PI / 180;

    /// <summary>Clipping distance of the flat camera, in front of it and behind it.</summary>
    private const float FlatReach = 200;

    private static readonly float _tiltTangent = MathF.Tan(GameDefine.CAMERA_ROTATE * Degree);
    private static readonly float _tiltCosine = MathF.Cos(GameDefine.CAMERA_ROTATE * Degree);

    public static SceneObject? CreateGameCamera() =>
        ResourceManager.Instance?.InstantiateTemplateAndResetShader("Logic/Scene/CameraPlayer", new(0, 0, -1), Quaternion.Identity);

    /// <summary>
    /// Places the cameras as a stage wants them. At depth 0 the flat camera then shows objects as large and as high as the deep ones do.
    /// </summary>
    /// <param name="cameraOff">The tilt in degrees, then height and depth.</param>
    public static void ConfigGameCame(Camera camera, Vector3 cameraOff, float fov)
    {
        var deep = DeepCameras(camera);
        deep.ForEach(Place);
        var ground = deep.Count > 0 ? deep[0].WorldToViewport(Vector3.Zero).Y : 0;
        var half = MathF.Tan(fov / 2 * Degree) * MathF.Abs(cameraOff.Z);
        var lift = half * (1 - 2 * Math.Clamp(ground, 0, 1));
        camera.OrthographicSize = half / MathF.Cos(MathF.Abs(cameraOff.X) * Degree);
        camera.Transform.Position = new(0, MathF.Abs(cameraOff.Z) * _tiltTangent + lift / _tiltCosine, cameraOff.Z);
        camera.Transform.Rotation = Angles.FromEuler(GameDefine.CAMERA_ROTATE, 0, 0);
        camera.TransparencySort = TransparencySort.AlongAxis;
        (camera.FieldOfView, camera.Near, camera.Far) = (fov, -FlatReach, FlatReach);

        // They have moved with the flat camera, their parent.
        deep.ForEach(Place);
        _fightLeft = Angles.FromEuler(-GameDefine.CAMERA_ROTATE, 0, 0);
        _fightRight = Angles.FromEuler(GameDefine.CAMERA_ROTATE, 0, 0);

        void Place(Camera deepCamera)
        {
            deepCamera.Transform.Position = new(0, cameraOff.Y, cameraOff.Z);
            deepCamera.Transform.Rotation = Angles.FromEuler(cameraOff.X, 0, 0);
            deepCamera.FieldOfView = fov;
        }
    }

    /// <summary>The perspective cameras directly below the camera of a fight.</summary>
    internal static List<Camera> DeepCameras(Camera camera) => [.. camera.Owner.Children.Select(static child => child.Get<Camera>()).OfType<Camera>()];

    /// <summary>A box that marks a place in the editors.</summary>
    public static Transform? CreateHelpBox() => ResourceManager.CreateFromResource("Develop/HelpBox", Vector3.Zero, Quaternion.Identity)?.Transform;
}
