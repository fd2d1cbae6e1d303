using System.Numerics;
using Zvk.Client.Combat.States;
using Zvk.Client.Stage.Pad;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actors;

/// <summary>What an actor waits for: it takes only inputs that fit.</summary>
public enum ActorCmdState
{
    ACS_None = 0,

    /// <summary>The run to its target.</summary>
    ACS_AutoRun = 1,
    ACS_Stand = 2,
    ACS_Attack = 3,

    /// <summary>An input was taken; the actor's next state says what follows.</summary>
    ACS_Wait = 4,
}

/// <summary>
/// The inputs of one actor. The player's own listens to the pad; everybody else gets whole sequences, "go there, strike, strike", and
/// takes one after the other as they fit to what it does.
/// </summary>
public sealed class ActorInput
{
    private readonly Queue<List<InputCmdData>> _sequences = [];
    private readonly InputCmdData[] _current = new InputCmdData[1];
    private ActorProcess _actor = null!;
    private ActorCmdState _state;

    /// <summary>The sequence's run has begun.</summary>
    private bool _ran;
    private bool _aiControl;
    private float _runDelay;
    private bool _runHeld;

    /// <summary>How many runs may be a blink instead.</summary>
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

    /// <summary>The inputs are taken from the list itself.</summary>
    public void AddInputCommand(List<InputCmdData> commandList) => _sequences.Enqueue(commandList);

    public bool IsInputCommandEmpty() => _sequences.Count == 0;

    /// <param name="clearbuffer">What the actor has kept for combos, too.</param>
    public void ClearInputCommand(bool clearbuffer)
    {
        if (clearbuffer)
            _actor.m_stateManager.mActorInputCmd.ClearInputCmd();
        _actor.m_stateManager.StopAutoMove();
        _current[0].ClearCmd();
        _sequences.Clear();
        _ran = _runHeld = _blinking = false;
        _runDelay = 0;
        _blinks = 1;
    }

    /// <summary>What there is for somebody who waits for it. Asking for the run starts it. Read the answer at once.</summary>
    public InputCmdData[]? GetCmdData(ActorCmdState state)
    {
        if (HasPad)
            return _actor.IsActive() ? PadInputManager.Instance?.GetCmdList(out _) : null;
        if (_blinking || _actor.m_stateManager.mAutoMove || !_sequences.TryPeek(out var sequence))
            return null;
        if (sequence.Count == 0)
        {
            _sequences.Dequeue();
            _ran = false;
            return null;
        }
        var command = sequence[0];
        if (command.cmd == (int)InputCmdEnum.InputCmdAuto)
        {
            if (_state != ActorCmdState.ACS_AutoRun || _runDelay != 0 || _runHeld)
                return null;
            _ran = true;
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

    /// <summary>Where the pad leads. Only the player's own actor has one.</summary>
    public Vector2 GetInput() => HasPad && _actor.IsActive() && PadInputManager.Instance is { } pad ? pad.GetInputDir() : Vector2.Zero;

    /// <summary>Goes up to so far from a place: on foot, or in a blink. Assists appear there.</summary>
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
        var way = (targetPos - _actor.LogicTransform.Position) with { Y = 0 };
        var length = way.Length();
        if (distance >= length)
            return;
        var goal = targetPos - way * (distance / length);
        if (blinks < 1)
        {
            _actor.m_stateManager.SetAutoTarget(goal, first);
            return;
        }
        _blinking = true;
        _actor.RoundBlinkForward(goal);
    }

    /// <summary>The player's own actor acts like all others.</summary>
    public void SetAIControl(bool val)
    {
        _aiControl = val;
        _actor.m_stateManager.StopAutoMove();
    }

    /// <summary>Holds back the run until a partner has begun.</summary>
    public void SetAutoRunWait(bool wait) => _runHeld = wait;

    /// <summary>Without a time (−1) the actor runs at once, and doesn't blink.</summary>
    public void SetAutoRunWaitTime(float time)
    {
        if (!(time >= 0))
            time = _blinks = 0;
        _runDelay = time;
    }

    public float GetAutoRunWaitTime() => _runDelay;

    private void OnStateEvent(EventBase eve)
    {
        if (_actor.IsActorStand())
        {
            _blinking = false;
            _state = !GameDefine.AUTO_MOVE_CMD || _ran ? ActorCmdState.ACS_Stand : ActorCmdState.ACS_AutoRun;
            if (!GameDefine.AUTO_MOVE_CMD)
                ClearInputCommand(clearbuffer: true);
        }
        else if (_actor.m_stateManager.IsInState<ActorStateAttack>())
        {
            _state = ActorCmdState.ACS_Attack;
        }
    }
}
