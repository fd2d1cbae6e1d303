namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>
/// Freezes the actor for a moment when it hits or is hit, and holds poses. Both pause the animation, and with it the whole action, whose
/// times are those of the animation.
/// </summary>
public sealed class ActorFreeze : ActorLogicImpl
{
    private float _freezeDelay;
    private float _freezeLeft;
    private bool _stopsMotion;
    private bool _frozen;
    private bool _freezePending;
    private float _poseDelay;
    private bool _holdsPose;

    public bool IsFreezed() => _frozen;

    /// <summary>The actor is frozen, and doesn't move either.</summary>
    public bool IsFreezedMotion() => _frozen && _stopsMotion;

    /// <summary>Freezes the actor in <paramref name="start"/> seconds, for <paramref name="duration"/> seconds.</summary>
    public void NotifyFreeze(float start, float duration, bool freezeMotion)
    {
        if (duration != 0)
            (_freezeDelay, _freezeLeft, _stopsMotion, _freezePending) = (start, duration, freezeMotion, true);
    }

    /// <summary>
    /// Holds the pose in <paramref name="start"/> seconds. If a freeze begins before that, the time counts from its beginning.
    /// </summary>
    public void NotifyRetain(float start)
    {
        if (start <= 0)
            return;
        _poseDelay = start >= _freezeDelay ? _freezeDelay + start : start;
        _holdsPose = true;
    }

    /// <summary>Keeps the delay of a pose that is still to be held: when it is over, the animation resumes instead.</summary>
    protected override void Init()
    {
        _freezeDelay = _freezeLeft = 0;
        _stopsMotion = _frozen = _holdsPose = false;
    }

    protected override void Tick(float time, float delta)
    {
        _freezeDelay = Math.Max(0, _freezeDelay - delta);
        if (_poseDelay != 0 && (_poseDelay = Math.Max(0, _poseDelay - delta)) == 0)
            mManager.SetAnimPlayState(_holdsPose);
        if (!_freezePending || _freezeLeft == 0 || _freezeDelay != 0)
            return;
        if (!_frozen)
        {
            _frozen = true;
            mManager.SetAnimPlayState(pause: true);
            return;
        }
        _freezeLeft = Math.Max(0, _freezeLeft - delta);
        if (_freezeLeft > 0)
            return;
        _frozen = _freezePending = false;
        mManager.SetAnimPlayState(pause: false);
    }
}
