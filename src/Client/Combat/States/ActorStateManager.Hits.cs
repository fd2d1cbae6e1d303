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

// What an action hits, and what it is like to hit something.
public sealed partial class ActorStateManager
{
    private const int HitSoundPriority = 64;

    /// <summary>The square of a speed.</summary>
    private const float HardLanding = 40;

    private readonly List<AttackBox> _boxes = [];
    private readonly Dictionary<int, List<int>> _marks = [];
    private readonly List<EffectObjectData> _choice = [];
    private int _hitHeardIn = -1;

    /// <summary>The actor landed so fast that there is a sound, and dust rises.</summary>
    internal bool HasLandedHard => mGroundSpeed.LengthSquared() > HardLanding;

    /// <summary>The bullet that this belongs to, if it isn't an actor's.</summary>
    private BulletBase? Bullet => _place.Owner.Get<BulletBase>();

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

    /// <summary>Something was hit, for all to see.</summary>
    /// <param name="hitPoint">In the space of <paramref name="injuredActorTrans"/>.</param>
    /// <param name="buffEffect">What the script adds; later ones come by way of the fight.</param>
    public void PlayHitSoundAndEffect(
        ActionLogicData logicData, Transform injuredActorTrans, Vector3 hitPoint, int injuredActorID, List<EffectObjectData> buffEffect)
    {
        mAttackHit = true;
        AddMarkObject(logicData.addAttackMark, injuredActorID);
        // One blow is one sound, however many it hits: its variants together would be twice as loud.
        if (_hitHeardIn != Clock.FrameCount)
            PlaySound(GetAudioName(logicData.hitAudio), logicData.hitAudio.Volume is 0 ? 1 : logicData.hitAudio.Volume, HitSoundPriority);
        _hitHeardIn = Clock.FrameCount;

        for (var i = 0; i < logicData.hitEffects.Count; i++)
        {
            var effect = logicData.hitEffects[i];
            if (effect.RandomPlay)
                CreateShowEffect(effect, hitPoint, injuredActorTrans, hitEffect: true);
            else
                _choice.Add(effect);
        }
        if (_choice.Count > 0)
            CreateShowEffect(_choice[Chance.Below(_choice.Count)], hitPoint, injuredActorTrans, hitEffect: true);
        _choice.Clear();

        foreach (var effect in buffEffect)
        {
            if (effect.Start <= 0)
                CreateShowEffect(effect, hitPoint, injuredActorTrans, hitEffect: true);
            else
                ShowEvents.DelayedEffect.Broadcast(mUniqueID * 100 + effect.Start, effect, hitPoint, injuredActorTrans);
        }
        if (logicData.hitCameraShakeRangeX != 0 || logicData.hitCameraShakeRangeY != 0)
        {
            ShowEvents.CameraShake.Broadcast(
                new(logicData.hitCameraShakeRangeX, logicData.hitCameraShakeRangeY), new(logicData.hitCameraShakeKX, logicData.hitCameraShakeKY));
        }
    }

    /// <summary>The attacker feels its blow, and may follow it up.</summary>
    public void NotifyHitInjured(ActionLogicData logicData, FreezeData freeze, Transform hitTrans, bool enablebinding)
    {
        if (ActionLogicHelper.IsAttackAction(logicData))
            mActorFreeze.NotifyFreeze(0, freeze.Duration, freeze.FreezeMotion);
        SendActionCommand(logicData.hitAction);
    }

    /// <summary>Remembers whom an action has hit. 0 is no mark and nobody.</summary>
    public void AddMarkObject(int maskID, int objectID)
    {
        if (maskID == 0 || objectID == 0)
            return;
        if (!_marks.TryGetValue(maskID, out var marked))
            _marks[maskID] = marked = [];
        if (!marked.Contains(objectID))
            marked.Add(objectID);
    }

    /// <summary>Whether the action may hit somebody: some only hit those whom an earlier one has marked.</summary>
    public bool IsMarkObject(int objectID)
    {
        if (objectID == 0)
            return true;
        if (mLogicData is { } action)
            return action.removeAttackMark == 0 || (_marks.TryGetValue(action.removeAttackMark, out var marked) && marked.Contains(objectID));
        GameDebug.LogWarning(Tag, "mark object");
        return false;
    }

    /// <summary>Forgets all marks, if this one was ever made.</summary>
    public void ClearMarkObject(int maskID)
    {
        if (maskID != 0 && _marks.ContainsKey(maskID))
            _marks.Clear();
    }

    /// <summary>One of the action's sounds, by chance; empty when there is none.</summary>
    public string GetAudioName(AudioData audio) => audio.Path.Count == 0 ? "" : audio.Path[Chance.Below(audio.Path.Count)];

    /// <summary>Who is hurt again and again doesn't cry out each time.</summary>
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
        var place = boxes.GetAttackBox(TransformSelfPoint(new((a + b) / 2 / ActionVectors.PerUnit, 0)), _place.Rotation);
        GameLogic.SetAttactLayer(place, GameLogic.GetAttackType(logicData, actor.GetActorType()));
        var box = place.Get<AttackBox>()!;
        if (bullet is not null)
        {
            box.InitAttackBox(
                bullet.GetUniqueID(), _place, actor, bullet, logicData, bullet.GetFireAction(), bullet.GetFireSkillID(), bullet.GetFireRoleCount(), hitData,
                _place.LocalScale.X);
        }
        else
        {
            var skill = actor.m_gameInfo.IsWeapon ? actor.m_gameInfo.m_weaponSkillId : actor.GetCurrentSkillID();
            box.InitAttackBox(mUniqueID, _place, actor, null, logicData, logicData.realname, skill, 1, hitData, _place.LocalScale.X);
        }
        _boxes.Add(box);
    }
}
