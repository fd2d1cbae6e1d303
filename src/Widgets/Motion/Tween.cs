using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Templates;

namespace Zvk.Widgets.Motion;

public enum TweenStyle
{
    Once,
    Loop,

    /// <summary>Forward and backward, without end.</summary>
    PingPong,
}

/// <summary>Changes a value over time while it is enabled, then disables itself and calls <see cref="onFinished"/>.</summary>
public abstract class Tween : Component, IPlay
{
    private const int ControlGroup = -1;

    public TweenStyle style;

    /// <summary>The progress from 0 to 1 over the duration; null for a straight line.</summary>
    public AnimationCurve? curve;

    /// <summary>Seconds to wait before each start.</summary>
    public float delay;

    public float duration = 1;

    /// <summary>Tweens of an object that belong together have the same number: windows play those of group 100 when they open.</summary>
    public int group;

    /// <summary>Keeps running while the game is paused.</summary>
    public bool ignoreTimeScale = true;

    public CallbackList onFinished = new();

    private float _waited;
    private bool _hasBegun;

    public CallbackList OnEnd => onFinished;

    /// <summary>The progress, from 0 to 1.</summary>
    [Momentary]
    public float factor { get; set; }

    /// <summary>Below 0 while it plays backward.</summary>
    [Momentary]
    public float direction { get; private set; } = 1;

    /// <summary>The change of <see cref="factor"/> in a second, below 0 while it plays backward.</summary>
    public float speed => direction / MathF.Max(duration, 0.0001f);

    /// <summary>Starts from the beginning, in the last direction.</summary>
    public void Begin()
    {
        ResetToBeginning();
        if (direction != 0)
            Play(direction > 0);
    }

    public void PlayForward() => Play(true);
    public void PlayBackward() => Play(false);

    /// <summary>Plays on from the current <see cref="factor"/>.</summary>
    public void Play(bool forward)
    {
        direction = forward ? 1 : -1;
        Enabled = true;
        Apply();
    }

    /// <summary>Reverses the direction, or plays from the end that it has reached.</summary>
    public void Toggle() => Play(factor > 0 ? direction < 0 : true);

    public void ResetToBeginning()
    {
        _hasBegun = false;
        _waited = 0;
        factor = direction < 0 ? 1 : 0;
        Apply();
    }

    /// <summary>
    /// The tween that controls use on an object. It has a group of its own, so that it doesn't mix with those of the window.
    /// </summary>
    internal static T Own<T>(SceneObject obj) where T : Tween, new()
    {
        foreach (var component in obj.Components)
        {
            if (component is T { group: ControlGroup } tween)
                return tween;
        }
        return obj.Add<T>(tween => (tween.group, tween.Enabled) = (ControlGroup, false));
    }

    /// <summary>Sets the value for a progress. Curves may go below 0 and above 1.</summary>
    protected abstract void Sample(float part);

    protected override void BaseFrame()
    {
        var seconds = ignoreTimeScale ? RealTime.deltaTime : Clock.Delta;
        if (!_hasBegun)
        {
            _waited += seconds;
            if (_waited < delay)
                return;
            _hasBegun = true;
            seconds = _waited - delay;
        }
        factor += speed * seconds;
        switch (style)
        {
            case TweenStyle.Loop when factor is > 1 or < 0:
                factor -= MathF.Floor(factor);
                break;
            case TweenStyle.PingPong when factor is > 1 or < 0:
                factor = factor > 1 ? MathF.Max(0, 2 - factor) : MathF.Min(1, -factor);
                direction = -direction;
                break;
        }
        if (style == TweenStyle.Once && (direction > 0 ? factor >= 1 : factor <= 0))
            Finish();
        else
            Apply();
    }

    protected override void BaseDisabled()
    {
        _hasBegun = false;
        _waited = 0;
    }

    private void Finish()
    {
        factor = direction > 0 ? 1 : 0;
        Apply();
        // Disabled before the callbacks run: one of them may play it again.
        Enabled = false;
        onFinished.Run();
    }

    private void Apply()
    {
        var part = Math.Clamp(factor, 0, 1);
        Sample(curve?.Evaluate(part) ?? part);
    }
}

/// <summary>A tween between two values.</summary>
public abstract class Tween<T> : Tween
{
    public T from = default!;
    public T to = default!;

    /// <summary>The current value of what the tween changes.</summary>
    [Momentary]
    public abstract T value { get; set; }

    /// <summary>Tweens from the current value to another one, or sets it at once if <paramref name="seconds"/> is 0.</summary>
    internal void Go(T target, float seconds)
    {
        if (seconds <= 0)
        {
            Enabled = false;
            value = target;
            return;
        }
        (from, to, duration) = (value, target, seconds);
        PlayForward();
        ResetToBeginning();
    }

    protected abstract T Mix(float part);

    protected sealed override void Sample(float part) => value = Mix(part);
}
