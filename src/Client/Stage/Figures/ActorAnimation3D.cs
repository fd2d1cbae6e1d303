using Zvk.Client.Combat.Actions;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Animation;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Figures;

/// <summary>A model, whose clips are the actor's animations.</summary>
public sealed class ActorAnimation3D : ActorAnimation
{
    /// <summary>Seconds in which one clip fades into the next.</summary>
    private const float Fade = 0.05f;

    private ClipAnimation? _model;
    private ClipState? _state;

    /// <param name="mode">0 for loops, 1 for clips that keep their last pose, 2 for clips that end; else each clip keeps its own mode.</param>
    public void InitAnimation3D(SceneObject animObj, string actor, int mode)
    {
        mActor = actor;
        var model = animObj.Clone(Owner);
        GameUtility.InitLocalPosition(model.Transform, Transform);
        model.Transform.LocalRotation = Angles.FromEuler(0, 90, 0);
        _model = model.Get<ClipAnimation>();
        // The original, of which all such actors have copies, never plays.
        animObj.Get<ClipAnimation>()?.Stop();
        foreach (var clip in _model?.States ?? [])
        {
            clip.Wrap = mode switch { 0 => WrapMode.Loop, 1 => WrapMode.Hold, 2 => WrapMode.Once, _ => clip.Wrap };
            if (ActionLogicDataManager.GetLogicData(clip.Name) is not { } logicData)
                continue;
            mLogicDataList.Add(logicData);
            FixLogicData(logicData, clip.Length);
        }
    }

    public override AnimState SyncAnimation(string sAnimName, float speedRate)
    {
        base.SyncAnimation(sAnimName, speedRate);
        _state = mAnimState.state3D = null;
        if (_model?.CrossFade(sAnimName, Fade) != true)
        {
            GameDebug.LogWarning(Tag, sAnimName);
            return mAnimState;
        }
        _state = mAnimState.state3D = _model[sAnimName]!;
        _state.Speed = mAnimState.speed = speedRate;
        return mAnimState;
    }

    public override AnimState GetNewAnimState(string name)
    {
        mNewState.state3D = _state;
        return mNewState;
    }
}
