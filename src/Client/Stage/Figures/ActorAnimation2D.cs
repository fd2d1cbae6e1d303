using Zvk.Client.Combat.Actions;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>Animations of pictures.</summary>
public sealed class ActorAnimation2D : ActorAnimation
{
    private readonly List<AnimationState2D> _states = [];

    public void AddAnimation(SceneObject animObj, ActionLogicData logicData, float delay, int mode)
    {
        var copy = new SceneObject(animObj.Name, Owner);
        var state = copy.Add<AnimationState2D>();
        var source = animObj.Get<AnimationState2D>()!;
        (state.animName, state.mSpriteList, state.mDelay) = (logicData.name, source.mSpriteList, delay == 0 ? source.mDelay : delay);
        state.mMode = mode == 0 ? WrapMode2D.Loop : WrapMode2D.Once;
        _states.Add(state);
        mLogicDataList.Add(logicData);
        copy.Active = false;
    }

    public void InitAnimation2D(string actor)
    {
        mActor = actor;
        for (var i = 0; i < _states.Count; i++)
        {
            _states[i].ManualStart();
            FixLogicData(mLogicDataList[i], _states[i].length);
        }
    }

    public override void UpdateAnimation(float delta)
    {
        mAnimState.state2D?.ManualUpdate(delta);
        base.UpdateAnimation(delta);
    }

    public override AnimState SyncAnimation(string sAnimName, float speedRate)
    {
        mAnimState.state2D = null;
        foreach (var state in _states)
        {
            if (state.animName == sAnimName)
                mAnimState.state2D = state;
        }
        if (mAnimState.state2D is { } found)
        {
            found.speed = speedRate;
            found.Play();
        }
        else
        {
            GameDebug.LogWarning("Actor", sAnimName);
        }
        return base.SyncAnimation(sAnimName, speedRate);
    }
}
