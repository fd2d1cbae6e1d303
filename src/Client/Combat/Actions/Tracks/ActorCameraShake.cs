/*
 * Broadcasts a camera shake once the action's start time is reached and repeats it at an interval,
 * with the count starting afresh for each action.
 */
namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Shakes the camera at certain moments of an action, at most once in a step.</summary>
public sealed class ActorCameraShake : ActorLogicImpl
{
    private const float ShortestInterval = 0.15f;

    private int _shakeCount;

    protected override void Init() => _shakeCount = 0;

    protected override void Tick(float time, float delta)
    {
        var start = mLogicData.onTimeCameraShakeStartTime;
        var interval = Math.Max(ShortestInterval, mLogicData.onTimeCameraShakeInterval);
        // A start of 0 means no shake. The count is of repeats: start 0.2, interval 0.05 (raised
        // to 0.15) and count 2 shake at 0.2, 0.35 and 0.5.
        if (start <= 0 || _shakeCount > mLogicData.onTimeCameraShakeCount || time < start + _shakeCount * interval)
            return;
        _shakeCount++;
        ShowEvents.CameraShake.Broadcast(
            new(mLogicData.onTimeCameraShakeRangeX, mLogicData.onTimeCameraShakeRangeY), new(mLogicData.onTimeCameraShakeKX, mLogicData.onTimeCameraShakeKY));
    }
}
