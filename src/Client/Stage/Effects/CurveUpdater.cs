using Zvk.Client.Core.Time;
using Zvk.Engine.Animation;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>Tells the values of a curve over time, then switches itself off. To begin anew, reset it and switch it on.</summary>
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

    /// <summary>The value after so many seconds.</summary>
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
