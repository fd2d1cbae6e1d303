using System.Numerics;
using Zvk.Engine.Animation;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Particles;

/// <summary>
/// Moves, rotates, scales and fades its object along curves over time; empty curves change nothing. Movement and rotation are added to the
/// object's own pose, which others may change meanwhile.
/// If the object has a camera, that stays disabled, and its movement is applied to the game's camera.
/// </summary>
public sealed class EffectCurveAnimation : EffectBehaviour
{
    public bool m_CameraWorld;
    public bool m_CameraTarget;
    public bool m_CameraAnimInGame;
    public float m_ScaleX = 1;

    private Transform? _moved;
    private Vector3 _movement;
    private Vector3 _turn;
    private float _scale = 1;
    private float _opacity;
    private float _time;

    /// <summary>Finds the game's camera, which moves in place of a template's camera; null for none.</summary>
    public static Func<Transform?>? GameCamera { get; set; }

    public float Duration { get; set; } = 1;
    public bool Loop { get; set; }
    public AnimationCurve MoveX { get; set; } = new();
    public AnimationCurve MoveY { get; set; } = new();
    public AnimationCurve MoveZ { get; set; } = new();

    /// <summary>In degrees.</summary>
    public AnimationCurve TurnX { get; set; } = new();

    public AnimationCurve TurnY { get; set; } = new();
    public AnimationCurve TurnZ { get; set; } = new();

    /// <summary>Multiplies the object's size.</summary>
    public AnimationCurve Size { get; set; } = new();

    /// <summary>The opacity of the renderers on the object.</summary>
    public AnimationCurve Alpha { get; set; } = new();

    /// <summary>Half the height of an orthographic camera's picture.</summary>
    public AnimationCurve CameraSize { get; set; } = new();

    /// <summary>Multiplies the movement to the side: −1 mirrors it.</summary>
    public float ScaleX
    {
        get => m_ScaleX;
        set => m_ScaleX = value;
    }

    public override void Rewind()
    {
        if (_moved is { IsDestroyed: false } moved)
        {
            // The game's camera returns to its position by itself.
            if (moved == Transform)
                moved.LocalPosition -= _movement;
            moved.LocalRotation *= Quaternion.Conjugate(Angles.FromEuler(_turn));
            moved.LocalScale /= _scale;
            ShowAlpha(_opacity);
        }
        _moved = null;
        (_movement, _turn, _scale, _time) = (default, default, 1, 0);
    }

    protected override void OnCreated()
    {
        if (Get<Camera>() is not { } camera)
            return;
        camera.Enabled = false;
        m_CameraAnimInGame = true;
    }

    protected override void OnEnabled()
    {
        // An object follows its curves from its first picture on. The game's camera is placed after this, so it begins with the next one.
        if (!m_CameraAnimInGame)
            Step(0);
    }

    protected override void Step(float seconds)
    {
        _time += seconds;
        if (_time < Delay)
            return;
        if (_moved is null)
            _opacity = Get<Renderer>()?.Opacity ?? 1;
        _moved ??= (m_CameraAnimInGame ? GameCamera?.Invoke() : null) ?? Transform;
        if (_moved.IsDestroyed)
            return;
        var time = _time - Delay;
        Show(Duration <= 0 ? 1 : Loop ? time / Duration % 1 : Math.Min(time / Duration, 1));
    }

    private void Show(float time)
    {
        var movement = new Vector3(MoveX.Evaluate(time) * m_ScaleX, MoveY.Evaluate(time), MoveZ.Evaluate(time));
        var turn = new Vector3(TurnX.Evaluate(time), TurnY.Evaluate(time), TurnZ.Evaluate(time));
        // From a size of 0 the original one couldn't be restored.
        var scale = Size.Keys.Count == 0 ? 1 : Math.Max(Size.Evaluate(time), 1e-4f);
        _moved!.LocalPosition += movement - _movement;
        if (turn != _turn)
            _moved.LocalRotation = _moved.LocalRotation * Quaternion.Conjugate(Angles.FromEuler(_turn)) * Angles.FromEuler(turn);
        _moved.LocalScale *= scale / _scale;
        (_movement, _turn, _scale) = (movement, turn, scale);

        ShowAlpha(Alpha.Evaluate(time));
        if (CameraSize.Keys.Count > 0 && _moved.Owner.Get<Camera>() is { } camera)
            camera.OrthographicSize = CameraSize.Evaluate(time);
    }

    private void ShowAlpha(float alpha)
    {
        if (Alpha.Keys.Count > 0 && Get<Renderer>() is { } renderer)
            renderer.Opacity = alpha;
    }
}
