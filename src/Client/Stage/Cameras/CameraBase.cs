using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Cameras;

/// <summary>
/// Moves the cameras of a fight, late in each frame. The flat one on the same object and the deep ones below it always show the
/// ground at depth 0 in the same size. Angles are in degrees.
/// </summary>
public abstract class CameraBase : Component
{
    protected const float Degree = MathF.PI / 180;

    /// <summary>How fast the deep cameras take over a new angle.</summary>
    private const float AngleRate = 20;

    /// <summary>A shake also narrows the view, up to so many degrees.</summary>
    private const float ShakeNarrowing = 0.3f;
    private const float ShakeShare = 1 / 1.8f;

    private readonly record struct Shake(int Left, Vector2 Range, Vector2 Rate, float Speed, float Time);

    private Shake _shake;
    private Vector3 _shakeOffset;
    private Vector3 _velocity;
    private float _seenAspect;
    private float _seenDepth;
    private float _halfWidth;
    private float _left;
    private float _right;

    protected Camera? Flat { get; private set; }
    protected List<Camera> Deep { get; private set; } = [];
    protected Transform? Target { get; private set; }

    protected float Height { get; private set; } = GameDefine.g_CameraOff.Y;

    /// <summary>The depth of the camera: below 0 in front of the stage.</summary>
    protected float Distance { get; private set; } = GameDefine.g_CameraOff.Z;
    protected float Fov { get; set; } = GameDefine.g_CameraFov;

    /// <summary>The angle that the view returns to.</summary>
    protected float OriginalFov { get; private set; }

    public virtual void SetHeight(float height) => Height = height;
    public virtual void SetDistance(float distance) => Distance = distance;
    public virtual void SetFov(float fov) => Fov = OriginalFov = fov;
    public virtual void SetMotionBlur(bool enable) { }

    /// <summary>Finds the cameras below, and takes the values of the moment as those to return to.</summary>
    public virtual void CreateCamera()
    {
        if (Flat is not null)
            Deep = GameLogic.DeepCameras(Flat);
        OriginalFov = Fov;
    }

    /// <summary>Zooms to a share of the usual angle; 0 goes back to it.</summary>
    public virtual void SetCameraFov(float fov, float time) { }

    protected virtual void UpdateCamera(float delta) { }

    protected abstract void LateUpdateCamera(float delta);

    protected virtual void SetupCamera(params object[] args) { }

    /// <summary>The opening is over.</summary>
    public virtual bool CameraEnabled() => true;

    public virtual void InitCamera() { }

    /// <summary>The edges of what may be seen.</summary>
    public void SetLimitX(float left, float right)
    {
        (_left, _right) = (left, right);
        _seenAspect = 0;
    }

    public void SetTarget(Transform? trans, params object[] args)
    {
        if (trans == Target)
            return;
        Target = trans;
        SetupCamera(args);
    }

    public float GetFovPercent() => Math.Clamp(ShareOfOriginal(Fov), 0, 1);

    /// <summary>Swings so many times round, with a range that each round multiplies by the rates. The last shake counts.</summary>
    public void ShakeCamera(int number, float disX, float disY, float rateX, float rateY, float speed) =>
        _shake = new(number, new(disX, disY), new(rateX, rateY), speed, 0);

    public void ClearShake(float delta)
    {
        _shake = default;
        _shakeOffset = Vector3.Zero;
        SetCameraFovOff(delta, 0, update: true);
    }

    /// <summary>Brings the deep cameras nearer to the angle less an offset, and the flat one along if asked to.</summary>
    public void SetCameraFovOff(float delta, float val, bool update)
    {
        var shown = Fov - val;
        foreach (var camera in Deep)
            camera.FieldOfView = Lerp(camera.FieldOfView, Fov - val, delta * AngleRate);
        if (Deep.Count > 0)
            shown = Deep[^1].FieldOfView;
        if (update)
            RefreshCameraSize(shown);
    }

    /// <summary>The flat camera shows as much of depth 0 as a deep one with that angle.</summary>
    public void RefreshCameraSize(float fov)
    {
        if (Flat is null)
            return;
        var tilt = MathF.Cos(MathF.Abs(LoaderStage.g_StageInfo.mCameraOffPos.X) * Degree);
        Flat.OrthographicSize = MathF.Abs(Transform.Position.Z) * MathF.Tan(fov / 2 * Degree) / tilt;
        Flat.FieldOfView = fov;
    }

    protected sealed override void BaseCreated()
    {
        Flat = Get<Camera>();
        CreateCamera();
    }

    protected sealed override void BaseFrame() => UpdateCamera(GameTime.deltaTime);

    protected sealed override void BaseLateFrame()
    {
        var delta = GameTime.deltaTime;
        LateUpdateCamera(delta);
        UpdateShake(delta);
        UpdateAspect();
        UpdatePosX();
    }

    protected static float Lerp(float from, float to, float share) => from + (to - from) * Math.Clamp(share, 0, 1);

    /// <summary>1 for a camera that has no usual angle.</summary>
    protected float ShareOfOriginal(float fov) => OriginalFov == 0 ? 1 : fov / OriginalFov;

    /// <summary>The way to a goal, as a spring would take it.</summary>
    protected Vector3 Follow(Vector3 goal, float seconds) =>
        Engine.Objects.Follow.Toward(Transform.Position, goal, ref _velocity, seconds, GameTime.deltaTime);

    protected void StopFollowing() => _velocity = Vector3.Zero;

    /// <summary>A place that is none would never heal: the camera stays where it is.</summary>
    protected void MoveTo(Vector3 place)
    {
        if (float.IsFinite(place.X + place.Y + place.Z))
            Transform.Position = place;
        else
            StopFollowing();
    }

    /// <summary>The view has to be measured anew.</summary>
    protected void ForgetView() => _seenAspect = 0;

    private void UpdateShake(float delta)
    {
        if (delta <= 0 || _shake.Left <= 0)
        {
            ClearShake(delta);
            return;
        }
        var time = _shake.Time + delta;
        var angle = time * _shake.Speed;
        _shakeOffset = Vector3.Transform(new(MathF.Sin(angle) * _shake.Range.X, MathF.Cos(angle) * _shake.Range.Y, 0), Transform.Rotation);
        SetCameraFovOff(delta, Math.Clamp(_shakeOffset.LengthSquared() * 500, 0, ShakeNarrowing), update: true);
        _shake = angle > MathF.Tau
            ? _shake with { Left = _shake.Left - 1, Range = _shake.Range * _shake.Rate, Time = 0 }
            : _shake with { Time = time };
    }

    private void UpdateAspect()
    {
        var depth = Transform.Position.Z;
        if (Flat is null || (_seenAspect != 0 && _seenAspect == Flat.Aspect && _seenDepth == depth))
            return;
        (_seenAspect, _seenDepth) = (Flat.Aspect, depth);
        _halfWidth = _seenAspect * (Flat.Orthographic ? Flat.OrthographicSize : MathF.Abs(depth) * MathF.Tan(Flat.FieldOfView / 2 * Degree));
    }

    /// <summary>Nobody sees beyond the edges, unless the view is wider than all there is.</summary>
    private void UpdatePosX()
    {
        var place = Transform.Position;
        var (left, right) = (_left + _halfWidth, _right - _halfWidth);
        if (left < right)
            place.X = Math.Clamp(place.X, left, right);
        MoveTo(place + _shakeOffset * ShakeShare);
    }
}
