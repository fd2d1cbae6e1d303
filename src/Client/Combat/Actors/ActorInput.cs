using System.Numerics;
using Zvk.Client.Combat.States;
using Zvk.Client.Stage.Pad;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actors;

/// <summary>Which inputs an actor takes at the moment.</summary>
public enum ActorCmdState
{
    ACS_None = 0,

    /// <summary>Only the run to its target.</summary>
    ACS_AutoRun = 1,
    ACS_Stand = 2,
    ACS_Attack = 3,

    /// <summary>None: it has taken an input, and its next state decides what follows.</summary>
    ACS_Wait = 4,
}

/// <summary>
/// The inputs of one actor. The player's own actor reads the pad. All others get whole sequences, such as "run there, strike, strike", and
/// take one input after the other when their state allows it.
/// </summary>
public sealed class ActorInput
{
    private readonly Queue<List<InputCmdData>> _sequences = [];
    private readonly InputCmdData[] _current = new InputCmdData[1];
    private ActorProcess _actor = null!;
    private ActorCmdState _state;

    /// <summary>The run of the current sequence has begun.</summary>
    private bool _runStarted;
    private bool _aiControl;
    private float _runDelay;
    private bool _runHeld;

    /// <summary>How many of the next runs are replaced by a blink, a jump to the target.</summary>
    private int _blinks;
    private bool _blinking;

    private bool HasPad => _actor.GetActorType() == ACTOR_TYPE.AT_MainPlayer && !_aiControl;

    public void InitInput(ActorProcess process)
    {
        _actor = process;
        _actor.m_stateManager.mDispatcher.AddEventListener(ActorStateEvent.NEW_STATE, OnStateEvent);
        _state = GameDefine.AUTO_MOVE_CMD ? ActorCmdState.ACS_AutoRun : ActorCmdState.ACS_Stand;
    }

    /// <summary>Called in each fixed step, before everything else that the actor does.</summary>
    public void UpdateInput(float delta)
    {
        if (_sequences.Count > 0 && !_runHeld)
            _runDelay = Math.Max(0, _runDelay - delta);
    }

    /// <summary>Adds a sequence of inputs. They are removed from the list itself as the actor takes them.</summary>
    public void AddInputCommand(List<InputCmdData> commandList)
    {
        ArgumentNullException.ThrowIfNull(commandList);
        _sequences.Enqueue(commandList);
    }

    public bool IsInputCommandEmpty() => _sequences.Count == 0;

    /// <param name="clearbuffer">Also clear the inputs that the actor has collected for combos.</param>
    public void ClearInputCommand(bool clearbuffer)
    {
        if (clearbuffer)
            _actor.m_stateManager.mActorInputCmd.ClearInputCmd();
        _actor.m_stateManager.StopAutoMove();
        _current[0].ClearCmd();
        _sequences.Clear();
        _runStarted = _runHeld = _blinking = false;
        _runDelay = 0;
        _blinks = 1;
    }

    /// <summary>
    /// Returns the next inputs if the actor takes them in this state, else null. If the next input is a run, it starts now. The returned
    /// array is reused: read it at once.
    /// </summary>
    public InputCmdData[]? GetCmdData(ActorCmdState state)
    {
        if (HasPad)
            return _actor.IsActive() ? PadInputManager.Instance?.GetCmdList(out _) : null;
        if (_blinking || _actor.m_stateManager.mAutoMove || !_sequences.TryPeek(out var sequence))
            return null;
        if (sequence.Count == 0)
        {
            _sequences.Dequeue();
            _runStarted = false;
            return null;
        }
        var command = sequence[0];
        if (command.cmd == (int)InputCmdEnum.InputCmdAuto)
        {
            if (_state != ActorCmdState.ACS_AutoRun || _runDelay != 0 || _runHeld)
                return null;
            _runStarted = true;
            AutoRun((_actor.GetAITargetTrans(0) ?? _actor.LogicTransform).Position, command.distance, command.dir, command.first);
            sequence.RemoveAt(0);
            return null;
        }
        if (state != _state)
            return null;
        _actor.NotifyLinkAction();
        _state = ActorCmdState.ACS_Wait;
        _current[0] = command;
        sequence.RemoveAt(0);
        return _current;
    }

    /// <summary>The direction of the pad. It is zero for all but the player's own actor.</summary>
    public Vector2 GetInput() => HasPad && _actor.IsActive() && PadInputManager.Instance is { } pad ? pad.GetInputDir() : Vector2.Zero;

    /// <summary>Moves the actor to within a distance of a place, with a run or a blink. Assists appear there.</summary>
    public void AutoRun(Vector3 targetPos, float distance, int dir, bool first)
    {
        var blinks = _blinks--;
        _state = ActorCmdState.ACS_Stand;
        if (_actor.IsAssist())
        {
            _actor.NotifyAssistAttack();
            _actor.InitAssistAttackPos(targetPos, dir);
            return;
        }
        var toTarget = (targetPos - _actor.LogicTransform.Position) with { Y = 0 };
        var length = toTarget.Length();
        if (distance >= length)
            return;
        var goal = targetPos - toTarget * (distance / length);
        if (blinks < 1)
        {
            _actor.m_stateManager.SetAutoTarget(goal, first);
            return;
        }
        _blinking = true;
        _actor.RoundBlinkForward(goal);
    }

    /// <summary>With true the player's own actor takes sequences, like all others, instead of reading the pad.</summary>
    public void SetAIControl(bool val)
    {
        _aiControl = val;
        _actor.m_stateManager.StopAutoMove();
    }

    /// <summary>Holds back the run until a partner has started its action.</summary>
    public void SetAutoRunWait(bool wait) => _runHeld = wait;

    /// <summary>Delays the run by <paramref name="time"/> seconds. With −1 the actor runs at once, and never blinks instead.</summary>
    public void SetAutoRunWaitTime(float time)
    {
        if (!(time >= 0))
            time = _blinks = 0;
        _runDelay = time;
    }

    public float GetAutoRunWaitTime() => _runDelay;

    private void OnStateEvent(EventBase stateEvent)
    {
        if (_actor.IsActorStand())
        {
            _blinking = false;
            _state = !GameDefine.AUTO_MOVE_CMD || _runStarted ? ActorCmdState.ACS_Stand : ActorCmdState.ACS_AutoRun;
            if (!GameDefine.AUTO_MOVE_CMD)
                ClearInputCommand(clearbuffer: true);
        }
        else if (_actor.m_stateManager.IsInState<ActorStateAttack>())
        {
            _state = ActorCmdState.ACS_Attack;
        }
    }
}
