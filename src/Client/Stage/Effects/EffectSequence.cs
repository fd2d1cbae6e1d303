using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Cameras;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;
using Zvk.Engine.Templates;
using Zvk.Schema;

namespace Zvk.Client.Stage.Effects;

/// <summary>One step of an effect sequence. Each of its templates may be missing.</summary>
[OwnedData]
public sealed class EffectBundle
{
    /// <summary>A camera with an <see cref="EffectCurveAnimation"/>, which the camera of the fight follows.</summary>
    public Template? m_camTemplate;

    /// <summary>The effect in front of the actors, and the one behind them.</summary>
    public Template? m_Front;
    public Template? m_Back;

    /// <summary>Seconds.</summary>
    public float m_duration;
}

/// <summary>
/// An effect of several steps, one after the other. When each of them moves the camera, the sequence takes over the camera of the fight,
/// and gives it back however it ends.
/// </summary>
public sealed class EffectSequence : Component
{
    private const string Tag = "Effect";
    private const int None = -1;

    public EffectBundle[] m_EffectBundleArray = [];

    /// <summary>When each step ends, in seconds since the start.</summary>
    private float[]? _ends;
    private bool _movesCamera;
    private int _step = None;
    private bool _playing;
    private float _time;
    private SceneObject? _shown;
    private CameraFightRound? _camera;
    private Quaternion _cameraRotation = Quaternion.Identity;
    private Transform? _actor;
    private Transform? _target;

    /// <summary>Seconds that all steps take.</summary>
    public float duration => CalculateEnds() is [.., var last] ? last : 0;

    /// <param name="trans">The actor whose effect it is.</param>
    public void Play(Transform? trans)
    {
        Stop();
        CalculateEnds();
        (_step, _time, _playing) = (None, 0, true);
        if (!_movesCamera || SceneFight.Instance is not { } fight)
            return;
        if (fight.mFightCamera is CameraFightRound camera)
        {
            _camera = camera;
            camera.Enabled = false;
            camera.UseCount++;
            _cameraRotation = camera.Transform.LocalRotation;
        }
        _actor = FightRoundBase.Instance?.GetCameraTransform(1, trans);
        _target = FightRoundBase.Instance?.GetCameraTransform(2, trans);
    }

    /// <summary>Ends the sequence. When no other sequence controls the camera, it returns to the fight.</summary>
    public void Stop()
    {
        _playing = false;
        _shown?.DestroyNow();
        _shown = null;
        if (_camera.Alive() is { } camera && --camera.UseCount == 0)
        {
            camera.Transform.LocalRotation = _cameraRotation;
            camera.Enabled = true;
            camera.SetParamList([], [], 1, 0, 0, 0, 0, left: true, 1);
            camera.ClearShake(0);
        }
        (_camera, _actor, _target) = (null, null, null);
    }

    protected override void OnLateFrame()
    {
        if (!_playing || _ends is not { Length: > 0 } ends)
            return;
        _time += GameTime.deltaTime;
        if (_step == None)
            Show(0);
        _camera?.RefreshPerspectiveCameras();
        if (_time < ends[_step])
            return;
        _shown?.DestroyNow();
        _shown = null;
        if (_step == ends.Length - 1)
            Stop();
        else
            Show(_step + 1);
    }

    protected override void OnDisabled() => Stop();

    /// <summary>Calculates when each step ends, once. The camera only moves if all steps have a template for it.</summary>
    private float[] CalculateEnds()
    {
        if (_ends is not null)
            return _ends;
        _ends = new float[m_EffectBundleArray.Length];
        var sum = 0f;
        for (var i = 0; i < _ends.Length; i++)
        {
            var moves = m_EffectBundleArray[i].m_camTemplate is not null;
            _ends[i] = sum += m_EffectBundleArray[i].m_duration;
            if (i == 0)
                _movesCamera = moves;
            else if (moves != _movesCamera)
                Complain();
        }
        return _ends;

        void Complain()
        {
            GameDebug.LogError(Tag, Name + " 镜头动画配置不一致");
            _movesCamera = false;
        }
    }

    private void Show(int step)
    {
        _step = step;
        _shown = new("Step", Owner);
        var facing = _actor?.Rotation ?? GameDefine.RIGHT;
        var right = facing.Near(GameDefine.RIGHT);
        if (!right && !facing.Near(GameDefine.LEFT))
            GameDebug.LogWarning("Actor", facing);
        var mirror = right ? 1 : -1;
        var position = _actor?.Position ?? Vector3.Zero;
        var bundle = m_EffectBundleArray[step];
        if (_movesCamera)
            MoveCamera(bundle.m_camTemplate!.Instantiate(_shown), mirror, ref position);
        else
            GameDebug.LogWarning(Tag, Name);
        CreateEffectObject(bundle.m_Front, AddEffectBehindRoleOptionEnum.AddEffectNotBehind, position, new(mirror, 1, 1));
        CreateEffectObject(bundle.m_Back, AddEffectBehindRoleOptionEnum.AddEffectBehindRole, position, new(mirror, 1, 1));
    }

    /// <summary>
    /// Moves the fight's camera to where the movement of this step begins. The camera keeps its own depth, and looks at the same point from
    /// there.
    /// </summary>
    private void MoveCamera(SceneObject template, int mirror, ref Vector3 position)
    {
        if (template.GetBelow<EffectCurveAnimation>(includeInactive: true) is not { } movement)
            return;
        if (movement.m_CameraWorld)
            position.X = 0;
        if (movement.m_CameraTarget)
            position = _target?.Position ?? Vector3.Zero;
        movement.ScaleX = mirror;
        if (_camera is null)
            return;
        var (from, to) = (movement.Transform, _camera.Transform);
        var (off, depth) = (from.LocalPosition, to.LocalPosition.Z);
        var tilt = MathF.Tan(from.LocalEuler.X * (MathF.PI / 180));
        to.LocalPosition = new(mirror * off.X + position.X, off.Y + position.Y + (position.Z + off.Z - depth) * tilt, depth);
        to.LocalRotation = from.LocalRotation;
        if (movement.Get<Camera>() is { } wanted)
            _camera.Get<Camera>()!.OrthographicSize = wanted.OrthographicSize;
    }

    private SceneObject? CreateEffectObject(Template? template, AddEffectBehindRoleOptionEnum option, Vector3 pos, Vector3 scale)
    {
        if (template?.Instantiate(_shown) is not { } effect)
            return null;
        GameUtility.SetRenderSorting(effect, GameLogic.GetEffectSortingLayer(option), 0);
        (effect.Transform.Position, effect.Transform.LocalScale) = (pos, scale);
        return effect;
    }
}
