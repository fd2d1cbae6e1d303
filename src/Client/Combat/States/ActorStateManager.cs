using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actions.Tracks;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.States.Machine;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Combat.States;

/// <summary>
/// Lets an actor act: one action after the other, each with its animation, whose time is the clock of all that happens in it. Bullets
/// have one as well, but without animations and states: they let the time pass themselves.
/// </summary>
public sealed partial class ActorStateManager : FSM
{
    private const string Tag = "Actor";

    /// <summary>How fast hurt sounds become likely again, in a second.</summary>
    private const float SoundOddsGrow = 0.5f;

    private readonly Dictionary<string, ActionLogicData> _ownActions = [];
    private readonly ActorStateEvent _stateEvent = new();

    /// <summary>What plays the sides of an action, in the order of a step.</summary>
    private readonly List<ActorLogicImpl> _tracks = [];
    private readonly ActorPosition _position = new();
    private readonly ActorRotation _rotation = new();
    private readonly ActorAlpha _alpha = new();
    private readonly ActorBullet _bullet = new();
    private readonly ActorControl _control = new();
    private readonly ActorCameraShake _cameraShake = new();
    private readonly ActorCameraFov _cameraFov = new();
    private readonly ActorSceneFade _sceneFade = new();

    private Transform _place = null!;
    private CapsuleMover _mover = null!;
    private ActorAnimation? _animations;

    /// <summary>The animation that plays; null before the first action, and for one that has none.</summary>
    private AnimState? _playing;

    /// <summary>Attacks that an input can begin.</summary>
    internal List<ActionLogicData> InputActions { get; } = [];

    public ActorColorMask mActorColorMask { get; } = new();
    public ActorAudio mActorAudio { get; } = new();
    public ActorEffect mActorEffect { get; } = new();
    public ActorBinding mActorBinding { get; } = new();
    public ActorFreeze mActorFreeze { get; } = new();
    public ActorInputCmd mActorInputCmd { get; } = new();

    /// <summary>Who acts; for a bullet whoever fired it.</summary>
    public ActorProcess mActorProcess { get; private set; } = null!;
    public ActorVisual mActorVisual { get; private set; } = null!;
    public int mUniqueID { get; private set; }

    /// <summary>The action that runs; null before the first.</summary>
    public ActionLogicData? mLogicData { get; private set; }

    /// <summary>The number of the action. The roles that it adds are numbered from here on.</summary>
    public int mActionUniqueID;

    /// <summary>How often its animation has been played.</summary>
    public float mNormalizedTime { get; internal set; }

    /// <summary>The action has hit something.</summary>
    public bool mAttackHit;

    /// <summary>What the attacker did, and whether that was something new.</summary>
    public string mOtherAttackAction { get; private set; } = "";
    public bool mPassiveChange { get; private set; } = true;

    /// <summary>Tells of each new state.</summary>
    public EventDispatcher mDispatcher { get; } = new();

    /// <summary>The position jumped since the picture last heard of it: in this step, or between two.</summary>
    public bool mPositionFlash { get; private set; }

    public bool mEnableHurt = true;

    /// <summary>How long it lies still after being pushed down, for blows that don't say it.</summary>
    public float mPushFreeze;

    /// <summary>False sits down without a sound.</summary>
    public bool mLoseSound = true;

    /// <summary>How likely the next hurt sound is.</summary>
    public float mSoundOdds = 1;

    /// <summary>Once, before anything else.</summary>
    /// <param name="anim">A bullet has none.</param>
    public void Init(Transform trans, ActorVisual visual, ActorAnimation? anim)
    {
        _place = trans;
        _mover = trans.Owner.Get<CapsuleMover>()!;
        mActorVisual = visual;
        _tracks.AddRange([
            _position, _rotation, _alpha, mActorColorMask, mActorAudio, mActorEffect, _bullet, mActorBinding, _cameraShake, _cameraFov, _sceneFade]);
        if (anim is null)
            return;
        _tracks.AddRange([mActorInputCmd, _control, mActorFreeze]);
        InitActions(anim);
        CurStateChangedEvent += OnEventStateChanged;
        foreach (var state in (ActorStateImpl[])[
            new ActorStateNone(), new ActorStateStandby(), new ActorStateWalk(), new ActorStateRun(), new ActorStateDrop(), new ActorStateDead(),
            new ActorStateAttack(), new ActorStatePassive(), new ActorStatePose()])
        {
            AddState(state);
        }
    }

    public void SetActorProcess(ActorProcess pro) => (mActorProcess, mUniqueID) = (pro, pro.GetUniqueID());

    public Transform GetActorTrans() => _place;

    /// <summary>None for a bullet: it shows those of its owner.</summary>
    internal ActorAnimation? Animations => _animations;

    /// <summary>The bullet that this belongs to has come to its end.</summary>
    internal void ForgetAction() => mLogicData = null;

    /// <summary>Called in each fixed step. The state decides last, by how far the animation is.</summary>
    public void Tick(float delta)
    {
        mSoundOdds = Math.Min(1, mSoundOdds + SoundOddsGrow * delta);
        UpdateAutoMove(delta);
        UpdateInputCommand();
        _animations!.UpdateAnimation(delta);
        if (_playing is not null)
        {
            mNormalizedTime = _playing.GetNormalizedTime();
            TickAllLogic(_playing.GetTime(), delta);
        }
        if (mLogicData is not null)
            UpdateState(delta);
        if (_place.Position.Y > GameDefine.MAX_Y)
            _place.Position = _place.Position with { Y = GameDefine.MAX_Y };
    }

    /// <summary>Called in each fixed step, after all actors and bullets have moved.</summary>
    public void LateTick(float delta)
    {
        if (_playing is not null)
            LateTickAllLogic(_playing.GetTime(), delta);
    }

    public void TickAllLogic(float time, float delta)
    {
        foreach (var track in _tracks)
            track.TickLogic(time, delta);
    }

    public void LateTickAllLogic(float time, float delta)
    {
        foreach (var track in _tracks)
            track.LateTickLogic(time, delta);
    }

    /// <summary>In exactly this state. While a state is being left, it still is that one.</summary>
    public bool IsInState<T>() where T : ActorStateImpl => CurState?.GetType() == typeof(T);

    public bool IsInLastState<T>() where T : ActorStateImpl => LastState?.GetType() == typeof(T);

    public bool CurStateCheck(string stateName) => CurState?.Name == stateName;

    /// <summary>Back to how an actor begins, but for its action and state.</summary>
    public void ClearAllState()
    {
        ClearDurationEffect();
        ClearLogicState();
        ClearSpeed();
        mActorBinding.ClearBinding();
        _landed = false;
        _collision = CollisionFlags.Below;
    }

    public void ClearLogicState() => mActorEffect.ClearDurationBindingEffect();

    public void ClearSpeed() => mCurSpeed = mCurAcceleration = Vector3.Zero;

    /// <summary>The old state has been left, the new one is not yet entered.</summary>
    private void OnEventStateChanged(FSM sender)
    {
        mDispatcher.DispatchEvent(_stateEvent.Reset(ActorStateEvent.NEW_STATE, mLogicData));
        mEnableHurt = true;
        mActorProcess.NotifyColliderEnabled();
        CloseAttackBox();
        // Effects at the very beginning of an action are there at once, and not only with the next step.
        mActorEffect.ClearShowEffect(stop: IsInLastState<ActorStateAttack>() && (IsInState<ActorStatePassive>() || IsInState<ActorStateDead>()));
        mActorEffect.TickLogic(0, 0);
        mActorColorMask.ClearMaskColor();
        mActorColorMask.TickLogic(0, 0);
    }

    private void OnAnimationFinish(string action)
    {
        ClearLogicState();
        mActorProcess.CheckDeadAnimEnd(action);
    }
}
