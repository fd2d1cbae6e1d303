using Zvk.Client.Core.Time;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Changes the camera's field of view and the game's time scale at certain moments of an action.</summary>
public sealed class ActorCameraFov : ActorLogicImpl
{
    private readonly List<bool> _fovChanged = [];
    private readonly List<bool> _timeScaleChanged = [];

    /// <summary>The time scale when the action started. The action's factors multiply it.</summary>
    private float _startTimeScale;

    protected override void Init()
    {
        Reset(_fovChanged, mLogicData.camFovVec.Count);
        Reset(_timeScaleChanged, mLogicData.timeScaleParam.Count);
        _startTimeScale = GameTime.timeScale;
    }

    protected override void Tick(float time, float delta)
    {
        for (var i = 0; i < _fovChanged.Count; i++)
        {
            var zoom = mLogicData.camFovVec[i];
            if (_fovChanged[i] || time < zoom.Start || zoom.Duration == 0)
                continue;
            _fovChanged[i] = true;
            ShowEvents.CameraFov.Broadcast(zoom.Fov, zoom.Duration);
        }
        for (var i = 0; i < _timeScaleChanged.Count; i++)
        {
            var scale = mLogicData.timeScaleParam[i];
            if (_timeScaleChanged[i] || time < scale.Start || scale.Scale <= 0)
                continue;
            _timeScaleChanged[i] = true;
            if (_startTimeScale > 0)
                ShowEvents.TimeScale.Broadcast(_startTimeScale * scale.Scale);
        }
    }
}
