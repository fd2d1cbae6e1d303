using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Cameras;

/// <summary>
/// The camera of round fights. It opens with a narrow view that widens; after that it frames the acting actors and their targets.
/// </summary>
public sealed class CameraFightRound : CameraBase
{
    private const float NarrowestFov = 10;
    private const float WidestFov = 70;

    /// <summary>A field of view counts as reached when it is this near, in degrees.</summary>
    private const float FovReached = 1;
    private const float OpeningRate = 12;
    private const float FovRate = 4.5f;
    private const float HeightRate = 8.5f;
    private const float FollowSeconds = 0.3f;
    private const float ShortestZoom = 0.1f;

    /// <summary>How far the camera would sink, in units, if the field of view narrowed to 0.</summary>
    private const float Sinking = 3.6f;

    private enum View
    {
        Waiting,
        Opening,
        Framing,
    }

    private readonly record struct Zoom(float From, float To, float Length, float Time);

    private View _view;
    private float _targetFov;
    private Zoom _zoom;
    private bool _isFramed;

    private List<Transform> _attackers = [];
    private List<Transform> _targets = [];
    private Vector2 _targetShare;
    private Vector2 _offset;
    private float _speed = 1;

    /// <summary>How many effects control the camera at the moment.</summary>
    public int UseCount { get; set; }

    public override void InitCamera()
    {
        _view = View.Opening;
        MoveTo(new(0, Height, Distance));
        SetTargetFov(NarrowestFov, 0);
    }

    public override bool CameraEnabled() => _view == View.Framing;

    /// <summary>Sets the field of view that the camera changes to. With a time of 0 it has it at once, even beyond the limits.</summary>
    public void SetTargetFov(float fov, float time)
    {
        _targetFov = GetLimitFov(fov);
        if (time != 0)
            return;
        Fov = fov;
        foreach (var camera in Deep)
            camera.FieldOfView = Fov;
    }

    public static float GetLimitFov(float fov) => Math.Clamp(fov, NarrowestFov, WidestFov);

    /// <summary>Zooms to a share of the usual field of view, and stays there until it is called with 0.</summary>
    public override void SetCameraFov(float fov, float time) =>
        _zoom = fov == 0 ? default : new(Fov, GetLimitFov(OriginalFov * fov), Math.Max(time, ShortestZoom), 0);

    /// <summary>
    /// Frames a point between attackers (0) and targets (1), with an offset that is mirrored for the team on the right. The lists aren't
    /// copied; members that are destroyed no longer count.
    /// </summary>
    public void SetParamList(List<Transform> list1, List<Transform> list2, float fovRate, float x_per, float x_val, float y_per, float y_val, bool left, float speed)
    {
        _isFramed = true;
        (_attackers, _targets) = (list1, list2);
        SetTargetFov(OriginalFov * fovRate, ShortestZoom);
        _speed = speed;
        _targetShare = new(Math.Clamp(x_per, 0, 1), Math.Clamp(y_per, 0, 1));
        _offset = new(left ? x_val : -x_val, y_val);
        StopFollowing();
    }

    /// <summary>Adapts the deep cameras to the flat one, after somebody else has set its size.</summary>
    public void RefreshPerspectiveCameras()
    {
        if (Flat is not null)
            SetTargetFov(2 * MathF.Atan2(Flat.OrthographicSize, MathF.Abs(Transform.Position.Z)) / Degree, 0);
    }

    protected override void LateUpdateCamera(float delta)
    {
        if (_view == View.Framing)
        {
            UpdateFov(delta);
            UpdatePosition(delta);
        }
        else if (_view == View.Opening)
        {
            UpdateOpening(delta);
        }
        MeasureAgain();
    }

    private void UpdateOpening(float delta)
    {
        Fov = Lerp(Fov, OriginalFov, delta * OpeningRate);
        if (MathF.Abs(Fov - OriginalFov) > FovReached)
            return;
        _view = View.Framing;
        if (!_isFramed)
            SetTargetFov(OriginalFov, ShortestZoom);
    }

    private void UpdateFov(float delta)
    {
        if (_zoom.Length > 0)
        {
            _zoom = _zoom with { Time = Math.Min(_zoom.Time + delta, _zoom.Length) };
            Fov = Lerp(_zoom.From, _zoom.To, _zoom.Time / _zoom.Length);
            return;
        }
        if (MathF.Abs(Fov - _targetFov) <= FovReached)
            Fov = _targetFov;
        Fov = Lerp(Fov, _targetFov, delta * FovRate * _speed);
    }

    private void UpdatePosition(float delta)
    {
        var (attackers, targets) = (MiddleOf(_attackers), MiddleOf(_targets));
        var height = _targetShare.Y == 0 ? 0 : Lerp(attackers.Y, targets.Y, _targetShare.Y);
        var goal = new Vector3(
            Lerp(attackers.X, targets.X, _targetShare.X) + _offset.X,
            Height + height + _offset.Y - (1 - ShareOfOriginal(_targetFov)) * Sinking,
            Distance);
        var position = Follow(goal, FollowSeconds / _speed);
        MoveTo(position with { Y = Lerp(Transform.Position.Y, goal.Y, delta * HeightRate) });
    }

    /// <summary>The middle of all members that aren't destroyed; the origin when there are none.</summary>
    private static Vector3 MiddleOf(List<Transform> list)
    {
        var (sum, count) = (Vector3.Zero, 0);
        foreach (var member in list)
        {
            if (!member.IsAlive())
                continue;
            sum += member.Position;
            count++;
        }
        return sum / Math.Max(count, 1);
    }
}
