using Zvk.Client.Core.Time;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Lets the camera come nearer in the course of an action, and time slow down.</summary>
public sealed class ActorCameraFov : ActorLogicImpl
{
    private readonly List<bool> _angles = [];
    private readonly List<bool> _paces = [];

    /// <summary>The pace at which the action began. It is what all factors count from.</summary>
    private float _pace;

    protected override void Init()
    {
        Reset(_angles, mLogicData.camFovVec.Count);
        Reset(_paces, mLogicData.timeScaleParam.Count);
        _pace = GameTime.timeScale;
    }

    protected override void Tick(float time, float delta)
    {
        for (var i = 0; i < _angles.Count; i++)
        {
            var angle = mLogicData.camFovVec[i];
            if (_angles[i] || time < angle.Start || angle.Duration == 0)
                continue;
            _angles[i] = true;
            ShowEvents.CameraFov.Broadcast(angle.Fov, angle.Duration);
        }
        for (var i = 0; i < _paces.Count; i++)
        {
            var pace = mLogicData.timeScaleParam[i];
            if (_paces[i] || time < pace.Start || pace.Scale <= 0)
                continue;
            _paces[i] = true;
            if (_pace > 0)
                ShowEvents.TimeScale.Broadcast(_pace * pace.Scale);
        }
    }
}
