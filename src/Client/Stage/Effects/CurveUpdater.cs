using Zvk.Client.Core.Time;
using Zvk.Engine.Animation;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>
/// Raises an event with the value of a curve in each frame, and disables itself at the end. To start again, call
/// <see cref="ResetToBeginning"/> and enable it.
/// </summary>
public sealed class CurveUpdater : Component
{
    public delegate void CurveEvent(float value);

    /// <summary>The curve's times run from 0 to 1, however long <see cref="m_duration"/> is.</summary>
    public AnimationCurve m_curve = new();
    public float m_duration = 1;
    public float m_maxValue = 1;
    public bool m_ignoreTimescale = true;

    private float _elapsed;

    public event CurveEvent? OnEvaludate;

    public float Duration => m_duration;

    /// <summary>The value of the curve at a time in seconds.</summary>
    public float Evaludate(float time) => m_duration == 0 ? 0 : m_curve.Evaluate(time / m_duration) * m_maxValue;

    public void ResetToBeginning() => _elapsed = 0;

    protected override void OnFrame()
    {
        _elapsed += m_ignoreTimescale ? GameTime.unscaledDeltaTime : GameTime.deltaTime;
        if (_elapsed > m_duration)
            Enabled = false;
        else
            OnEvaludate?.Invoke(Evaludate(_elapsed));
    }
}
