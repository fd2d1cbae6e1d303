using System.Numerics;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>
/// Shows the effects of an action. Most end by themselves, some last as long as the action, and some until a later action removes them.
/// </summary>
public sealed class ActorEffect : ActorLogicImpl
{
    private readonly List<bool> _played = [];
    private readonly List<bool> _removed = [];
    private readonly List<EffectObjectData> _randomEffects = [];

    /// <summary>Effects that end by themselves.</summary>
    private readonly List<SceneObject> _free = [];

    /// <summary>Effects that last as long as the action.</summary>
    private readonly List<SceneObject?> _bound = [];

    /// <summary>Forgets the effects that end by themselves.</summary>
    /// <param name="stop">Stop them at once.</param>
    public void ClearShowEffect(bool stop)
    {
        foreach (var effect in _free)
        {
            if (stop && effect.IsAlive())
                mManager.StopEffect(effect);
        }
        _free.Clear();
    }

    /// <summary>Ends the effects that last as long as their action.</summary>
    public void ClearDurationBindingEffect()
    {
        if (_bound.Count > 0)
            mManager.ReturnEffectList(_bound);
    }

    public void PlayEffectImpl(EffectObjectData effectObj)
    {
        if (ActionLogicHelper.IsDropEndAction(mLogicData) && !mManager.HasLandedHard)
            return;
        var effect = mManager.CreateShowEffect(effectObj, Vector3.Zero, null, hitEffect: false);
        if (effect is null)
            return;
        if (!effectObj.DurationBinding && effectObj.CustomDurationId == 0)
            _free.Add(effect);
        else if (!mManager.AddDurationEffect(effectObj.CustomDurationId, effect))
            _bound.Add(effect);
    }

    protected override void Init()
    {
        Reset(_played, mLogicData.addEffects.Count);
        Reset(_removed, mLogicData.removeEffects.Count);
        ClearDurationBindingEffect();
    }

    protected override void Tick(float time, float delta)
    {
        // Inactive ones are back in the pool, where another actor may take them.
        _free.RemoveAll(static effect => effect.IsDestroyed || !effect.Active);
        for (var i = 0; i < _played.Count; i++)
        {
            var effect = mLogicData.addEffects[i];
            if (_played[i] || time < effect.Start)
                continue;
            _played[i] = true;
            if (effect.RandomPlay)
                _randomEffects.Add(effect);
            else
                PlayEffectImpl(effect);
        }
        if (_randomEffects.Count > 0)
            PlayEffectImpl(_randomEffects[Chance.Below(_randomEffects.Count)]);
        _randomEffects.Clear();
        for (var i = 0; i < _removed.Count; i++)
        {
            if (_removed[i] || time < mLogicData.removeEffects[i].Tick)
                continue;
            _removed[i] = true;
            mManager.RemoveDurationEffect(mLogicData.removeEffects[i].Id);
        }
    }
}
