using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>How an actor looks.</summary>
public sealed class ActorVisual
{
    private readonly FrameObject _frames = new();

    public void InitVisual(Transform actor, ActorAnimation anim, int uiqueID) => _frames.m_visualObject = FrameManager.Instance?.CreateVisualObject(actor);

    public FrameObject GetVisualObject() => _frames;

    public void UpdateVisual(Transform logicTrans, float delta) => FrameManager.Instance?.UpdateVisualObject(_frames, logicTrans);

    public void ResetActorColor() { }

    public float NotifyActorDeadColor() => GameDefine.ACTOR_DEAD_TIME;

    public void SetAlpha(float alpha) { }

    public void SetFootEffectVisible(bool val) { }

    public void RotateRender(float val, bool init, Vector3 center) { }

    public void SetActorRenderOrder(int val) { }

    public void SetOrderEnable(bool val) { }

    public void TryRenderOrder(int val) { }
}
