using System.Numerics;
using Google.Protobuf.Collections;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

/// <summary>
/// One action of an actor, as its action-logic file describes it. Times are seconds since its animation began.
/// <see cref="ActionLogicDataManager"/> has filled in what the file leaves out.
/// </summary>
public sealed class ActionLogicData(float pTotalDuration, string pAniXml, string pName, ActionLogicDataProto pMData)
{
    /// <summary>The length of its animation in seconds; 0 until the animations of the first actor that uses it are loaded.</summary>
    public float totalDuration = pTotalDuration;

    /// <summary>The animation set of the actor that it belongs to.</summary>
    public string aniXml = pAniXml;

    /// <summary>Its key in <see cref="ActionLogicDataManager"/>: file or character, "_" and its own name.</summary>
    public string name = pName;

    public ActionLogicDataProto mData = pMData;

    public string realname => mData.Name;
    public string animate => mData.Animate;
    public ActionTypeEnum actionType => mData.ActionType;
    public int actorIdForResource => mData.ActorIdForResource;

    // What starts it, and what can follow it.
    public RepeatedField<int> inputKey => mData.InputKey;
    public RepeatedField<int> inputKeyEx => mData.InputKeyEx;
    public RepeatedField<ComboData> combo => mData.Combo;
    public RepeatedField<ComboData> comboEx => mData.ComboEx;
    public RepeatedField<string> interrupts => mData.Interrupt;
    public string nextAction => mData.NextAction;
    public string nextActionEx => mData.NextActionEx;
    public string dropAction => mData.DropAction;
    public string dropEndAction => mData.DropEndAction;
    public string hitAction => mData.HitAction;
    public string deadAction => mData.DeadAction;
    public float deadTime => mData.DeadTime;
    public int cost => mData.Cost;
    public int coldDown => mData.ColdDown;

    /// <summary>How far from its target, in units, an actor stops to start it.</summary>
    public float distance => mData.Distance;

    /// <summary>From this moment until <see cref="comboEnd"/> a combo may follow.</summary>
    public float protectTime
    {
        get => mData.ProtectTime;
        set => mData.ProtectTime = value;
    }

    public float comboEnd
    {
        get => mData.ComboRange.End;
        set => mData.ComboRange.End = value;
    }

    // Movement: speed in units a second, acceleration in hundredths.
    public FlyinTypeEnum flyin => mData.Flyin;
    public CollisionTypeEnum colType => mData.CollisionType;
    public float speedStart => mData.SpeedStart;
    public Vector3 speed => mData.Speed.ToVector3();
    public Vector3 acceleration => mData.Acceleration.ToVector3();
    public bool inheritSpeedX => mData.InheritSpeed.X;
    public bool inheritSpeedY => mData.InheritSpeed.Y;
    public bool inheritSpeedZ => mData.InheritSpeed.Z;
    public ChangePosData startPos => mData.StartPos;
    public ChangePosData finishPos => mData.FinishPos;
    public float rotateSpeed => mData.RotateSpeed;
    public float rotateCenterX => mData.RotateCenterX;
    public float rotateCenterY => mData.RotateCenterY;
    public bool useRotateCenter => mData.UseRotateCenter;
    public float rotateAbsVal => mData.RotateAbsVal;

    // Hits.
    public LogicBoxProto hitBox => mData.HitBox;
    public LogicBoxProto behitBox => mData.BehitBox;
    public RepeatedField<ActionHitData> hitDataList => mData.HitDataList;
    public bool hitBoxIgnoreDamage => mData.HitBoxIgnoreDamage;
    public bool behitBoxIgnoreDamage => mData.BehitBoxIgnoreDamage;
    public AttackTypeEnum attackType => mData.AttackType;
    public int damage => mData.Damage;
    public int superArmor => mData.SuperArmor;
    public string selfVictimAction => mData.SelfVictimAction;
    public int selfVictimFace => mData.SelfVictimFace;
    public int victimBinding => mData.Victim.Binding;
    public bool antiBinding => mData.AntiBinding;
    public float pushFreezeTime => mData.PushFreezeTime;
    public int addAttackMark => mData.AddAttackMark;
    public int removeAttackMark => mData.RemoveAttackMark;
    public float overDriveDuration => mData.OverDriveDuration;

    // Roles that it adds, and orders to them.
    public RepeatedField<AddRoleData> addRoles => mData.AddRoles;
    public RepeatedField<ControlRoleData> controlRoles => mData.ControlRoles;

    // Effects, sounds, camera and colours.
    public int zvkRoleLayer => mData.ZvkRoleLayer;
    public int alphaOption => mData.AlphaOption;
    public RepeatedField<EffectObjectData> hitEffects => mData.HitEffects;
    public RepeatedField<EffectObjectData> addEffects => mData.AddEffects;
    public RepeatedField<RemoveCustomDurationEffectData> removeEffects => mData.RemoveEffect;
    public AudioData hitAudio => mData.HitAudio;
    public RepeatedField<AudioData> audioVec => mData.Audio;
    public bool muteBehitAudio => mData.MuteBehitAudio;
    public int hitCameraShakeRangeX => (int)mData.HitCameraShake.ShakeRange.ToVector2().X;
    public int hitCameraShakeRangeY => (int)mData.HitCameraShake.ShakeRange.ToVector2().Y;
    public float hitCameraShakeKX => mData.HitCameraShake.ShakeK.ToVector2().X;
    public float hitCameraShakeKY => mData.HitCameraShake.ShakeK.ToVector2().Y;
    public int onTimeCameraShakeRangeX => (int)mData.OnTimeCameraShake.ShakeRange.ToVector2().X;
    public int onTimeCameraShakeRangeY => (int)mData.OnTimeCameraShake.ShakeRange.ToVector2().Y;
    public float onTimeCameraShakeKX => mData.OnTimeCameraShake.ShakeK.ToVector2().X;
    public float onTimeCameraShakeKY => mData.OnTimeCameraShake.ShakeK.ToVector2().Y;
    public float onTimeCameraShakeStartTime => mData.OnTimeCameraShake.Start;
    public int onTimeCameraShakeCount => mData.OnTimeCameraShake.Count;
    public float onTimeCameraShakeInterval => mData.OnTimeCameraShake.Interval;
    public RepeatedField<CameraFovData> camFovVec => mData.CamFovData;
    public RepeatedField<TimeScaleData> timeScaleParam => mData.TimeScaleParam;
    public SceneFadeData sceneFadeStart => mData.SceneFadeStart;
    public SceneFadeData sceneFadeEnd => mData.SceneFadeEnd;
    public SceneFadeData actorFadeStart => mData.ActorFadeStart;
    public SceneFadeData actorFadeEnd => mData.ActorFadeEnd;
    public float colorMaskTimeBegin => mData.ColorMaskTimeBegin;
    public float colorMaskTimeEnd => mData.ColorMaskTimeEnd;
    public ColorProto colorMaskValueBegin => mData.ColorMaskValueBegin;
    public ColorProto colorMaskValueEnd => mData.ColorMaskValueEnd;
}
