namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>
/// The blink for which both stand still when a blow lands, and the pose that somebody holds. As the animation is the clock of the
/// action, all of it waits.
/// </summary>
public sealed class ActorFreeze : ActorLogicImpl
{
    private float _start;
    private float _left;
    private bool _motion;
    private bool _frozen;
    private bool _pending;
    private float _poseStart;
    private bool _pose;

    public bool IsFreezed() => _frozen;

    /// <summary>The actor is frozen, and doesn't move either.</summary>
    public bool IsFreezedMotion() => _frozen && _motion;

    /// <summary>In <paramref name="start"/> seconds, for <paramref name="duration"/>.</summary>
    public void NotifyFreeze(float start, float duration, bool freezeMotion)
    {
        if (duration != 0)
            (_start, _left, _motion, _pending) = (start, duration, freezeMotion, true);
    }

    /// <summary>Holds the pose from then on. A freeze that begins earlier goes first.</summary>
    public void NotifyRetain(float start)
    {
        if (start <= 0)
            return;
        _poseStart = start >= _start ? _start + start : start;
        _pose = true;
    }

    /// <summary>A pose that is still to come lets the animation go on instead.</summary>
    protected override void Init()
    {
        _start = _left = 0;
        _motion = _frozen = _pose = false;
    }

    protected override void Tick(float time, float delta)
    {
        _start = Math.Max(0, _start - delta);
        if (_poseStart != 0 && (_poseStart = Math.Max(0, _poseStart - delta)) == 0)
            mManager.SetAnimPlayState(_pose);
        if (!_pending || _left == 0 || _start != 0)
            return;
        if (!_frozen)
        {
            _frozen = true;
            mManager.SetAnimPlayState(pause: true);
            return;
        }
        _left = Math.Max(0, _left - delta);
        if (_left > 0)
            return;
        _frozen = _pending = false;
        mManager.SetAnimPlayState(pause: false);
    }
}
