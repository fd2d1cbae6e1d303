namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Shakes the camera at certain moments of an action, at most once in a step.</summary>
public sealed class ActorCameraShake : ActorLogicImpl
{
    private const float ShortestInterval = 0.15f;

    private int _shaken;

    protected override void Init() => _shaken = 0;

    protected override void Tick(float time, float delta)
    {
        var start = mLogicData.onTimeCameraShakeStartTime;
        if (start <= 0 || _shaken > mLogicData.onTimeCameraShakeCount || time < start + _shaken * Math.Max(ShortestInterval, mLogicData.onTimeCameraShakeInterval))
            return;
        _shaken++;
        ShowEvents.CameraShake.Broadcast(
            new(mLogicData.onTimeCameraShakeRangeX, mLogicData.onTimeCameraShakeRangeY), new(mLogicData.onTimeCameraShakeKX, mLogicData.onTimeCameraShakeKY));
    }
}
