using System.Numerics;
using Zvk.Schema;

namespace Zvk.Client.Combat.States;

// What the actions of an actor do around it.
public sealed partial class ActorStateManager
{
    public void CreateAttackBox() { }

    public void CloseAttackBox() { }

    /// <summary>Forgets whom actions have marked, if this mark is among them.</summary>
    public void ClearMarkObject(int maskID) { }

    public void ClearDurationEffect() { }

    public void ClearBuffEffect() { }
    public Zvk.Engine.Objects.SceneObject? CreateShowEffect(Zvk.Schema.EffectObjectData effect, System.Numerics.Vector3 hitPoint, Zvk.Engine.Objects.Transform? hitTrans, bool hitEffect) => null;

    /// <summary>Orders to the roles that the actor has added.</summary>
    public void ControlBullet(ControlRoleData data) { }

    /// <summary>Turns the picture, in degrees: by so much, or to it.</summary>
    public void RotateAnimRender(float val, bool init, Vector3 center) => mActorVisual.RotateRender(val, init, center);

    /// <summary>With its animation the action stands still, too.</summary>
    public void SetAnimPlayState(bool pause)
    {
        if (pause)
            _playing?.SetPause();
        else
            _playing?.SetResume();
    }
}
