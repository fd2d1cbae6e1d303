using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Cameras;

/// <summary>Follows one target, a little ahead of where it faces. Without one it stays in the middle of the stage.</summary>
public sealed class CameraFightSingle : CameraBase
{
    private const float LookAhead = 0.5f;
    private const float FollowSeconds = 0.2f;

    private bool _isFollowing;
    private Vector3 _ahead;

    public override void InitCamera()
    {
        _isFollowing = true;
        MoveTo(GetSelfPosition());
    }

    public override bool CameraEnabled() => _isFollowing;

    public Vector3 GetSelfPosition() =>
        new Vector3(Target.IsAlive() ? Target.Position.X : 0, Height, Distance) + _ahead;

    /// <summary>Takes height, distance and field of view.</summary>
    protected override void SetupCamera(params object[] args)
    {
        if (args is not [var height, var distance, var fov])
            return;
        SetHeight(Number(height));
        SetDistance(Number(distance));
        SetFov(Number(fov));

        // Scripts pass numbers of other types.
        static float Number(object value) => Convert.ToSingle(value, System.Globalization.CultureInfo.InvariantCulture);
    }

    protected override void LateUpdateCamera(float delta)
    {
        if (!_isFollowing)
            return;
        _ahead = Target.IsAlive() ? LookAhead * Target.Right : Vector3.Zero;
        MoveTo(Follow(GetSelfPosition(), FollowSeconds));
    }
}
