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
/// Runs the actions of an actor, one after the other. The time of an action's animation is the clock of everything in it. Bullets have a
/// state manager too, but without animations and states: they count the time themselves.
/// </summary>
public sealed partial class ActorStateManager : FSM
{
    private const string Tag = "Actor";

    /// <summary>How much <see cref="mSoundOdds"/> grows in a second.</summary>
    private const float SoundOddsGrow = 0.5f;

    private readonly Dictionary<string, ActionLogicData> _ownActions = [];
    private readonly ActorStateEvent _stateEvent = new();

    /// <summary>The tracks of an action, in the order in which they are updated.</summary>
    private readonly List<ActorLogicImpl> _tracks = [];
    private readonly ActorPosition _positionTrack = new();
    private readonly ActorRotation _rotationTrack = new();
    private readonly ActorAlpha _alphaTrack = new();
    private readonly ActorBullet _bulletTrack = new();
    private readonly ActorControl _controlTrack = new();
    private readonly ActorCameraShake _cameraShakeTrack = new();
    private readonly ActorCameraFov _cameraFovTrack = new();
    private readonly ActorSceneFade _sceneFadeTrack = new();

    private Transform _transform = null!;
    private CapsuleMover _mover = null!;
    private ActorAnimation? _animations;

    /// <summary>The animation that plays; null before the first action, and for one that has none.</summary>
    private AnimState? _playing;

    /// <summary>The attacks that an input can start.</summary>
    internal List<ActionLogicData> InputActions { get; } = [];

    public ActorColorMask mActorColorMask { get; } = new();
    public ActorAudio mActorAudio { get; } = new();
    public ActorEffect mActorEffect { get; } = new();
    public ActorBinding mActorBinding { get; } = new();
    public ActorFreeze mActorFreeze { get; } = new();
    public ActorInputCmd mActorInputCmd { get; } = new();

    /// <summary>The actor; for a bullet the one that fired it.</summary>
    public ActorProcess mActorProcess { get; private set; } = null!;
    public ActorVisual mActorVisual { get; private set; } = null!;
    public int mUniqueID { get; private set; }

    /// <summary>The current action; null before the first one.</summary>
    public ActionLogicData? mLogicData { get; private set; }

    /// <summary>The number of the current action. The roles that it adds are numbered from here on.</summary>
    public int mActionUniqueID;

    /// <summary>How much of the animation has been played; 1 at its end.</summary>
    public float mNormalizedTime { get; internal set; }

    /// <summary>The current action has hit something.</summary>
    public bool mAttackHit;

    /// <summary>The attacker's action that the actor reacts to; empty when it does something else.</summary>
    public string mOtherAttackAction { get; private set; } = "";

    /// <summary>False while the actor reacts to the same action of an attacker as just before.</summary>
    public bool mPassiveChange { get; private set; } = true;

    /// <summary>Sends an event for each new state.</summary>
    public EventDispatcher mDispatcher { get; } = new();

    /// <summary>The position has jumped since it was last recorded for the picture.</summary>
    public bool mPositionFlash { get; private set; }

    public bool mEnableHurt = true;

    /// <summary>Seconds for which the actor freezes after it was pushed down, for hits whose data don't say it.</summary>
    public float mPushFreeze;

    /// <summary>False mutes the sound of the action "lose".</summary>
    public bool mLoseSound = true;

    /// <summary>The probability that the next hurt sound is played.</summary>
    public float mSoundOdds = 1;

    /// <summary>Call it once, before anything else.</summary>
    /// <param name="anim">A bullet has none.</param>
    public void Init(Transform trans, ActorVisual visual, ActorAnimation? anim)
    {
        _transform = trans;
        _mover = trans.Owner.Get<CapsuleMover>()!;
        mActorVisual = visual;
        _tracks.AddRange([
            _positionTrack, _rotationTrack, _alphaTrack, mActorColorMask, mActorAudio, mActorEffect, _bulletTrack, mActorBinding,
            _cameraShakeTrack, _cameraFovTrack, _sceneFadeTrack]);
        if (anim is null)
            return;
        _tracks.AddRange([mActorInputCmd, _controlTrack, mActorFreeze]);
        InitActions(anim);
        CurStateChangedEvent += OnEventStateChanged;
        foreach (var state in (ActorStateImpl[])[
            new ActorStateNone(), new ActorStateStandby(), new ActorStateWalk(), new ActorStateRun(), new ActorStateDrop(), new ActorStateDead(),
            new ActorStateAttack(), new ActorStatePassive(), new ActorStatePose()])
        {
            AddState(state);
        }
    }

    public void SetActorProcess(ActorProcess process) => (mActorProcess, mUniqueID) = (process, process.GetUniqueID());

    public Transform GetActorTrans() => _transform;

    /// <summary>None for a bullet: it shows those of its owner.</summary>
    internal ActorAnimation? Animations => _animations;

    /// <summary>Called when the bullet that this belongs to is fired, and when it ends.</summary>
    internal void ForgetAction() => mLogicData = null;

    /// <summary>Called in each fixed step. The state is updated last, since it depends on how far the animation is.</summary>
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
        if (_transform.Position.Y > GameDefine.MAX_Y)
            _transform.Position = _transform.Position with { Y = GameDefine.MAX_Y };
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

    /// <summary>Whether the actor is in exactly this state. While a state is being left, it is still the current one.</summary>
    public bool IsInState<T>() where T : ActorStateImpl => CurState?.GetType() == typeof(T);

    public bool IsInLastState<T>() where T : ActorStateImpl => LastState?.GetType() == typeof(T);

    public bool CurStateCheck(string stateName) => CurState?.Name == stateName;

    /// <summary>Resets everything but the current action and state.</summary>
    public void ClearAllState()
    {
        ClearDurationEffect();
        ClearLogicState();
        ClearSpeed();
        mActorBinding.ClearBinding();
        _hasLanded = false;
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
        // Effects at the very beginning of an action are shown at once, not only in the next step.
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
