using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Templates;

namespace Zvk.Widgets.Motion;

public enum TweenStyle
{
    Once,
    Loop,

    /// <summary>There and back, for ever.</summary>
    PingPong,
}

/// <summary>
/// Takes a value from one end to the other while it is enabled, then switches itself off and calls its finish list.
/// </summary>
public abstract class Tween : Component, IPlay
{
    private const int ControlGroup = -1;

    public TweenStyle style;

    /// <summary>From 0 to 1 over the duration; straight when there is none.</summary>
    public AnimationCurve? curve;

    /// <summary>Seconds to wait first, each time it begins.</summary>
    public float delay;

    public float duration = 1;

    /// <summary>Tells the tweens of an object apart: windows play those of group 100 when they open.</summary>
    public int group;

    /// <summary>Goes on while the game stands still.</summary>
    public bool ignoreTimeScale = true;

    public CallbackList onFinished = new();

    private float _waited;
    private bool _begun;

    public CallbackList OnEnd => onFinished;

    /// <summary>How far it is, from 0 to 1.</summary>
    [Momentary]
    public float factor { get; set; }

    /// <summary>Below 0 while it plays backward.</summary>
    [Momentary]
    public float direction { get; private set; } = 1;

    /// <summary>Share of the way in a second, below 0 while it plays backward.</summary>
    public float speed => direction / MathF.Max(duration, 0.0001f);

    /// <summary>Starts anew, in the direction it last had.</summary>
    public void Begin()
    {
        ResetToBeginning();
        if (direction != 0)
            Play(direction > 0);
    }

    public void PlayForward() => Play(true);
    public void PlayBackward() => Play(false);

    /// <summary>Goes on from where it stands.</summary>
    public void Play(bool forward)
    {
        direction = forward ? 1 : -1;
        Enabled = true;
        Apply();
    }

    /// <summary>Turns back, or plays from the end it stands at.</summary>
    public void Toggle() => Play(factor > 0 ? direction < 0 : true);

    public void ResetToBeginning()
    {
        _begun = false;
        _waited = 0;
        factor = direction < 0 ? 1 : 0;
        Apply();
    }

    /// <summary>The tween that a control uses for itself on some object, apart from those of the window.</summary>
    internal static T Own<T>(SceneObject place) where T : Tween, new()
    {
        foreach (var component in place.Components)
        {
            if (component is T { group: ControlGroup } tween)
                return tween;
        }
        return place.Add<T>(tween => (tween.group, tween.Enabled) = (ControlGroup, false));
    }

    /// <summary>Sets the value for a place on the way; curves may lead beyond 0 and 1.</summary>
    protected abstract void Sample(float part);

    protected override void BaseFrame()
    {
        var passed = ignoreTimeScale ? RealTime.deltaTime : Clock.Delta;
        if (!_begun)
        {
            _waited += passed;
            if (_waited < delay)
                return;
            _begun = true;
            passed = _waited - delay;
        }
        factor += speed * passed;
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
        _begun = false;
        _waited = 0;
    }

    private void Finish()
    {
        factor = direction > 0 ? 1 : 0;
        Apply();
        // Off before anyone hears of it: a callback that plays it again must not be undone.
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

    /// <summary>What it changes, as it stands now.</summary>
    [Momentary]
    public abstract T value { get; set; }

    /// <summary>Goes from where it stands to another value; at once when there is no time for it.</summary>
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
