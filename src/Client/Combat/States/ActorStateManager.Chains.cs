using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Actors;
using Zvk.Schema;
using static Zvk.Schema.InputCmdEnum;

namespace Zvk.Client.Combat.States;

// Which action follows: by an input, a combo, a landing, a fall, or the end of the one before.
public sealed partial class ActorStateManager
{
    public InputCmdData[]? GetInputCmdData(ActorCmdState state) => mActorProcess.m_input.GetCmdData(state);

    public ActionLogicData? GetInputKeyLogicData(InputCmdEnum curCmd) => ActionLogicDataManager.GetInputKeyLogicData(InputActions, curCmd);

    /// <summary>How far from its target the actor stops for the action of an input.</summary>
    public float GetInputKeyActionDistance(InputCmdEnum curCmd) =>
        GetInputKeyLogicData(curCmd)?.distance is > 0 and var distance ? distance : GameDefine.MIN_ATTACK_DIS;

    /// <summary>Starts the action of a new input. Returns false when there is none.</summary>
    public bool UpdateActionCommand()
    {
        var defending = ActionLogicHelper.IsDefenceAction(mLogicData);
        foreach (var command in GetInputCmdData(ActorCmdState.ACS_Stand) ?? [])
        {
            var key = (InputCmdEnum)command.cmd;
            // These inputs only hold the defence.
            if (defending && key is InputSpecDown or InputHoldStart)
                key = InputCmdNone;
            if (GetInputKeyLogicData(key) is { } action)
                return SendAttackCommand(action.name, ActionFaceOptionEnum.ActionFaceOptionNone, command.dir);
        }
        return false;
    }

    /// <summary>
    /// Starts the combo for one of the inputs since the action began. Only the first input that has a combo counts, even when it is too
    /// early for that.
    /// </summary>
    public bool UpdateComboCommand()
    {
        if (_playing is null)
            return false;
        foreach (var command in mActorInputCmd.GetInputCmd())
        {
            if (FindCombo((InputCmdEnum)command.cmd, command.dir) is { } combo)
                return MayFollow(combo) && SendAttackCommand(combo.Action, (ActionFaceOptionEnum)combo.FaceOption, command.dir);
        }
        return false;
    }

    /// <summary>Starts the action for a landing, once for each landing.</summary>
    public bool UpdateDropEnd() => IsDropGround() && SendActionCommand(mLogicData!.dropEndAction);

    public bool UpdateNextAction() => (!IsGrounded() && SendActionCommand(mLogicData!.dropAction)) || SendActionCommand(mLogicData!.nextAction);

    public bool UpdateDrop() => !IsGrounded() && SendActionCommand(ActionNameDef.Drop);

    public void UpdateRunOrStand()
    {
        var direction = GetMoveDirection();
        if (direction == Vector2.Zero)
            SendStandByActionCommand();
        else if (!mInDashInputMode)
            SendWalkActionCommand(direction, empty: false);
    }

    /// <summary>Takes over a new direction of the pad, or its release.</summary>
    private void UpdateInputCommand()
    {
        foreach (var command in GetInputCmdData(ActorCmdState.ACS_None) ?? [])
        {
            if ((InputCmdEnum)command.cmd is not (InputDoubleUiTap or InputUiDown or InputUiUp))
                continue;
            NotifyInput(mActorProcess.m_input.GetInput());
            return;
        }
    }

    private bool MayFollow(ComboData combo)
    {
        if (mLogicData!.interrupts.Contains(combo.Action))
            return true;
        var time = _playing!.GetTime();
        return mLogicData.protectTime <= time && time <= mLogicData.comboEnd && (mAttackHit || !combo.AfterHit);
    }

    /// <summary>A slide that has no combo of its own counts as a tap.</summary>
    private ComboData? FindCombo(InputCmdEnum key, int dir) =>
        ComboOf(key, dir) ?? (key is InputSlideForward or InputSlideUp or InputSlideDown ? ComboOf(InputTap, dir) : null);

    private ComboData? ComboOf(InputCmdEnum key, int dir)
    {
        var combos = mLogicData!.combo;
        for (var i = 0; i < combos.Count; i++)
        {
            if (combos[i].Key == (int)key || (combos[i].Key == (int)InputSlideBack && key == InputSlideForward && dir * GetFace() < 0))
                return combos[i];
        }
        return null;
    }
}
