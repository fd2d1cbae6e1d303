using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actions.Tracks;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Sound;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Combat.States;

// The attack boxes of an action, and what a hit does to the attacker.
public sealed partial class ActorStateManager
{
    private const int HitSoundPriority = 64;

    /// <summary>The square of the speed above which a landing is hard.</summary>
    private const float HardLanding = 40;

    private readonly List<AttackBox> _boxes = [];
    private readonly Dictionary<int, List<int>> _marks = [];
    private readonly List<EffectObjectData> _randomEffects = [];

    /// <summary>The actor landed so fast that there is a sound, and dust rises.</summary>
    internal bool HasLandedHard => mGroundSpeed.LengthSquared() > HardLanding;

    /// <summary>The bullet that this object is; null for an actor.</summary>
    private BulletBase? Bullet => _transform.Owner.Get<BulletBase>();

    /// <summary>Makes an attack box for each hit of the action that has a time window.</summary>
    public void CreateAttackBox()
    {
        if (_boxes.Count > 0)
            GameDebug.LogWarning(Tag, "run here?");
        var hits = mLogicData!.hitDataList;
        for (var i = 0; i < hits.Count; i++)
        {
            if (LogicBoxHelper.GetTickRangeCount(hits[i].HitBox) > 0)
                CreateByHitBox(mLogicData, hits[i]);
        }
    }

    public void CloseAttackBox()
    {
        foreach (var box in _boxes)
            box.DisableAttackBox();
        _boxes.Clear();
    }

    /// <summary>Plays the sound and shows the effects of a hit.</summary>
    /// <param name="hitPoint">In the space of <paramref name="injuredActorTrans"/>.</param>
    /// <param name="buffEffect">Effects that the script adds. The fight shows those later that have a start time.</param>
    public void PlayHitSoundAndEffect(
        ActionLogicData logicData, Transform injuredActorTrans, Vector3 hitPoint, int injuredActorID, List<EffectObjectData> buffEffect)
    {
        mAttackHit = true;
        AddMarkObject(logicData.addAttackMark, injuredActorID);
        PlaySound(GetAudioName(logicData.hitAudio), logicData.hitAudio.Volume is 0 ? 1 : logicData.hitAudio.Volume, HitSoundPriority);

        // In hit effects RandomPlay means the opposite of what it means in addEffects: one of those without it is chosen.
        for (var i = 0; i < logicData.hitEffects.Count; i++)
        {
            var effect = logicData.hitEffects[i];
            if (effect.RandomPlay)
                CreateShowEffect(effect, hitPoint, injuredActorTrans, hitEffect: true);
            else
                _randomEffects.Add(effect);
        }
        if (_randomEffects.Count > 0)
            CreateShowEffect(_randomEffects[Chance.Below(_randomEffects.Count)], hitPoint, injuredActorTrans, hitEffect: true);
        _randomEffects.Clear();

        foreach (var effect in buffEffect)
        {
            if (effect.Start <= 0)
                CreateShowEffect(effect, hitPoint, injuredActorTrans, hitEffect: true);
            else
                ShowEvents.DelayedEffect.Broadcast(mUniqueID * ShowEvents.LongestDelay + effect.Start, effect, hitPoint, injuredActorTrans);
        }
        if (logicData.hitCameraShakeRangeX != 0 || logicData.hitCameraShakeRangeY != 0)
        {
            ShowEvents.CameraShake.Broadcast(
                new(logicData.hitCameraShakeRangeX, logicData.hitCameraShakeRangeY), new(logicData.hitCameraShakeKX, logicData.hitCameraShakeKY));
        }
    }

    /// <summary>Freezes the attacker for a moment, and starts the action that follows a hit.</summary>
    public void NotifyHitInjured(ActionLogicData logicData, FreezeData freeze, Transform hitTrans, bool enablebinding)
    {
        if (ActionLogicHelper.IsAttackAction(logicData))
            mActorFreeze.NotifyFreeze(0, freeze.Duration, freeze.FreezeMotion);
        SendActionCommand(logicData.hitAction);
    }

    /// <summary>Marks an object that an action has hit. Does nothing when one of the numbers is 0.</summary>
    public void AddMarkObject(int maskID, int objectID)
    {
        if (maskID == 0 || objectID == 0)
            return;
        if (!_marks.TryGetValue(maskID, out var marked))
            _marks[maskID] = marked = [];
        if (!marked.Contains(objectID))
            marked.Add(objectID);
    }

    /// <summary>Whether the action may hit an object: some actions only hit what an earlier one has marked.</summary>
    public bool IsMarkObject(int objectID)
    {
        if (objectID == 0)
            return true;
        if (mLogicData is { } action)
            return action.removeAttackMark == 0 || (_marks.TryGetValue(action.removeAttackMark, out var marked) && marked.Contains(objectID));
        GameDebug.LogWarning(Tag, "mark object");
        return false;
    }

    /// <summary>Removes all marks, if there is one of this number.</summary>
    public void ClearMarkObject(int maskID)
    {
        if (maskID != 0 && _marks.ContainsKey(maskID))
            _marks.Clear();
    }

    /// <summary>One of the files of a sound, chosen at random; empty when it has none.</summary>
    public string GetAudioName(AudioData audio) => audio.Path.Count == 0 ? "" : audio.Path[Chance.Below(audio.Path.Count)];

    /// <summary>
    /// Plays a sound of the actor. Sounds of reactions are played by chance, so that an actor that is hit again and again doesn't always
    /// cry out.
    /// </summary>
    public void PlaySound(string audio, float volume, int priority)
    {
        if (IsInState<ActorStatePassive>())
        {
            if (ActionLogicHelper.IsDropEndAction(mLogicData) && HasLandedHard)
                mSoundOdds = 1;
            if (GameUtility.GetRandomVal() > mSoundOdds)
                return;
            mSoundOdds = 0;
        }
        else if (!mLoseSound && IsInState<ActorStatePose>() && mLogicData?.realname == ActionNameDef.Lose)
        {
            return;
        }
        SoundManager.Instance?.PlaySound(audio, volume, priority);
    }

    private void CreateByHitBox(ActionLogicData logicData, ActionHitData hitData)
    {
        if (AttackBoxManager.Instance is not { } boxes)
            return;
        var (bullet, actor) = (Bullet, mActorProcess);
        var (a, b) = (hitData.HitBox.A.ToVector2(), hitData.HitBox.B.ToVector2());
        var boxObject = boxes.GetAttackBox(TransformSelfPoint(new((a + b) / 2 / ActionVectors.PerUnit, 0)), _transform.Rotation);
        GameLogic.SetAttactLayer(boxObject, GameLogic.GetAttackType(logicData, actor.GetActorType()));
        var box = boxObject.Get<AttackBox>()!;
        if (bullet is not null)
        {
            box.InitAttackBox(
                bullet.GetUniqueID(), _transform, actor, bullet, logicData, bullet.GetFireAction(), bullet.GetFireSkillID(), bullet.GetFireRoleCount(), hitData,
                _transform.LocalScale.X);
        }
        else
        {
            var skill = actor.m_gameInfo.IsWeapon ? actor.m_gameInfo.m_weaponSkillId : actor.GetCurrentSkillID();
            box.InitAttackBox(mUniqueID, _transform, actor, null, logicData, logicData.realname, skill, 1, hitData, _transform.LocalScale.X);
        }
        _boxes.Add(box);
    }
}
