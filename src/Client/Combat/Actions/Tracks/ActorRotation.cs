/*
 * Passes the starting angle to the manager once per action, then in each step a turn of the
 * negated speed times the step: speed 90 over 0.1 seconds gives -9.
 */
using System.Numerics;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Turns the actor's picture about a point during an action.</summary>
public sealed class ActorRotation : ActorLogicImpl
{
    private Vector3 Centre => new(mLogicData.rotateCenterX, mLogicData.rotateCenterY, 0);

    protected override void Init() => mManager.RotateAnimRender(mLogicData.rotateAbsVal, init: true, Centre);

    protected override void Tick(float time, float delta)
    {
        if (mLogicData.rotateSpeed != 0)
            mManager.RotateAnimRender(-mLogicData.rotateSpeed * delta, init: false, Centre);
    }
}
