using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Cameras;

/// <summary>
/// Moves the cameras of a fight, late in each frame: the orthographic one on this object ("flat") and the perspective ones below it
/// ("deep"). Both show the ground at depth 0 in the same size. Angles are in degrees.
/// </summary>
public abstract class CameraBase : Component
{
    protected const float Degree = MathF.PI / 180;

    /// <summary>How fast the deep cameras change to a new field of view.</summary>
    private const float AngleRate = 20;

    /// <summary>A shake also narrows the field of view, by up to this many degrees.</summary>
    private const float ShakeNarrowing = 0.3f;
    private const float ShakeShare = 1 / 1.8f;

    private readonly record struct Shake(int Left, Vector2 Range, Vector2 Rate, float Speed, float Time);

    private Shake _shake;
    private Vector3 _shakeOffset;
    private Vector3 _velocity;
    private float _measuredAspect;
    private float _measuredDepth;
    private float _halfWidth;
    private float _left;
    private float _right;

    protected Camera? Flat { get; private set; }
    protected List<Camera> Deep { get; private set; } = [];
    protected Transform? Target { get; private set; }

    protected float Height { get; private set; } = GameDefine.g_CameraOff.Y;

    /// <summary>The depth of the camera: below 0 in front of the stage.</summary>
    protected float Distance { get; private set; } = GameDefine.g_CameraOff.Z;

    /// <summary>The field of view in degrees. Values that aren't finite are ignored, since no later change would get rid of them.</summary>
    protected float Fov { get; set => field = float.IsFinite(value) ? value : field; } = GameDefine.g_CameraFov;

    /// <summary>The field of view that the camera returns to.</summary>
    protected float OriginalFov { get; private set; }

    public virtual void SetHeight(float height) => Height = height;
    public virtual void SetDistance(float distance) => Distance = distance;

    public virtual void SetFov(float fov)
    {
        if (float.IsFinite(fov))
            Fov = OriginalFov = fov;
    }

    public virtual void SetMotionBlur(bool enable) { }

    /// <summary>Finds the deep cameras, and takes the current field of view as the one to return to.</summary>
    public virtual void CreateCamera()
    {
        if (Flat is not null)
            Deep = GameLogic.DeepCameras(Flat);
        OriginalFov = Fov;
    }

    /// <summary>Zooms to a share of the usual field of view; 0 returns to it.</summary>
    public virtual void SetCameraFov(float fov, float time) { }

    protected virtual void UpdateCamera(float delta) { }

    protected abstract void LateUpdateCamera(float delta);

    protected virtual void SetupCamera(params object[] args) { }

    /// <summary>Whether the opening movement of the camera is over.</summary>
    public virtual bool CameraEnabled() => true;

    public virtual void InitCamera() { }

    /// <summary>Sets the left and the right edge of what may be seen.</summary>
    public void SetLimitX(float left, float right)
    {
        (_left, _right) = (left, right);
        _measuredAspect = 0;
    }

    public void SetTarget(Transform? trans, params object[] args)
    {
        if (trans == Target)
            return;
        Target = trans;
        SetupCamera(args);
    }

    public float GetFovPercent() => Math.Clamp(ShareOfOriginal(Fov), 0, 1);

    /// <summary>
    /// Swings the camera round <paramref name="number"/> times. After each round the rates multiply its range. A new shake replaces the
    /// last one.
    /// </summary>
    public void ShakeCamera(int number, float disX, float disY, float rateX, float rateY, float speed) =>
        _shake = new(number, new(disX, disY), new(rateX, rateY), speed, 0);

    public void ClearShake(float delta)
    {
        _shake = default;
        _shakeOffset = Vector3.Zero;
        SetCameraFovOff(delta, 0, update: true);
    }

    /// <summary>
    /// Moves the field of view of the deep cameras towards the current one less an offset. With <paramref name="update"/> the flat camera
    /// follows.
    /// </summary>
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

    /// <summary>Sizes the flat camera so that it shows as much of depth 0 as a deep one with that field of view.</summary>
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

    /// <summary>A value between two others: a share of 0 gives the first, 1 the second. If the second isn't finite, the first stays.</summary>
    protected static float Lerp(float from, float to, float share) => float.IsFinite(to) ? from + (to - from) * Math.Clamp(share, 0, 1) : from;

    /// <summary>A field of view as a share of the usual one; 1 when there is no usual one.</summary>
    protected float ShareOfOriginal(float fov) => OriginalFov == 0 ? 1 : fov / OriginalFov;

    /// <summary>The next position on a smooth movement to a goal, which takes about <paramref name="seconds"/> seconds.</summary>
    protected Vector3 Follow(Vector3 goal, float seconds) =>
        Engine.Objects.Follow.Toward(Transform.Position, goal, ref _velocity, seconds, GameTime.deltaTime);

    protected void StopFollowing() => _velocity = Vector3.Zero;

    /// <summary>Moves the camera. Positions that aren't finite are ignored: the camera would never recover from one.</summary>
    protected void MoveTo(Vector3 position)
    {
        if (float.IsFinite(position.X + position.Y + position.Z))
            Transform.Position = position;
        else
            StopFollowing();
    }

    /// <summary>Lets the size of the view be measured again.</summary>
    protected void MeasureAgain() => _measuredAspect = 0;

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
        if (Flat is null || (_measuredAspect != 0 && _measuredAspect == Flat.Aspect && _measuredDepth == depth))
            return;
        (_measuredAspect, _measuredDepth) = (Flat.Aspect, depth);
        _halfWidth = _measuredAspect * (Flat.Orthographic ? Flat.OrthographicSize : MathF.Abs(depth) * MathF.Tan(Flat.FieldOfView / 2 * Degree));
    }

    /// <summary>Keeps the view between the edges, unless it is wider than the space between them, and applies the shake.</summary>
    private void UpdatePosX()
    {
        var position = Transform.Position;
        var (left, right) = (_left + _halfWidth, _right - _halfWidth);
        if (left < right)
            position.X = Math.Clamp(position.X, left, right);
        MoveTo(position + _shakeOffset * ShakeShare);
    }
}
