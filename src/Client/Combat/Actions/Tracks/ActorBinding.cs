using System.Numerics;
using Zvk.Client.Combat.Actors;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Carries victims along with the actor, until an action starts that doesn't carry any.</summary>
public sealed class ActorBinding : ActorLogicImpl
{
    private readonly List<ActorProcess> _victims = [];
    private readonly ChangePosData _victimPosition = new() { PosOption = (int)ChangePosOptionEnum.ChangePosOptionReal, Position = new() };
    private Vector2 _offset;

    /// <summary>Starts to carry a victim, and moves it to its place at once.</summary>
    public void NotifyBinding(int bind, Vector2 off, ActorProcess? hit)
    {
        if (bind <= 0 || hit is null)
            return;
        if (!_victims.Contains(hit))
            _victims.Add(hit);
        _offset = off / ActionVectors.PerUnit;
        LateTickLogic(0, 0);
    }

    public void ClearBinding()
    {
        _victims.Clear();
        _offset = Vector2.Zero;
    }

    protected override void Init()
    {
        if (mLogicData.victimBinding == 0)
            ClearBinding();
    }

    protected override void LateTick(float time, float delta)
    {
        foreach (var victim in _victims)
        {
            _victimPosition.Position.FromVector3(mManager.TransformSelfPoint(new(_offset, 0)));
            victim.m_stateManager.ChangeControllerForBind(_victimPosition);
            victim.CollectFrameInfo();
        }
    }
}
