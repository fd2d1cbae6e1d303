using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;
using Zvk.Schema;
using static Zvk.Schema.InputCmdEnum;

namespace Zvk.Client.Stage.Pad;

/// <summary>
/// The input of the player: a direction, and the inputs for the player's own actor from all frames since the last step. After an input that
/// starts an action, others like it are ignored for a moment, so that the actor does one thing at a time.
/// </summary>
public sealed partial class PadInputManager : SingletonBehaviour<PadInputManager>
{
    private const int Capacity = 5;

    /// <summary>For how many seconds inputs are ignored when a fight begins, and after an input that starts an action.</summary>
    private const float StartSeconds = 0.3f;
    private const float BlockSeconds = 0.2f;

    /// <summary>The answer while nothing is pressed.</summary>
    private static readonly InputCmdData[] _nothing = [new() { cmd = (int)InputHoldEnd }, new() { cmd = (int)InputSpecUp }];

    private readonly InputCmdData[] _inputs = new InputCmdData[Capacity];

    /// <summary>The inputs of this frame only.</summary>
    private readonly InputCmdData[] _frameInputs = new InputCmdData[Capacity];

    private PadInputJoystick? _stick;
    private PadInputButton? _left;
    private PadInputButton? _right;
    private InputCmdData _waiting;
    private Vector2 _direction;
    private Vector2 _lastDirection;
    private float _grace;
    private float _blocked;
    private bool _isShown = true;

    public void ResetPadInput()
    {
        ClearFingerData();
        _grace = StartSeconds;
        ResetSlides();
    }

    /// <summary>Called in each frame while the fight is running.</summary>
    public void UpdatePadInput(float delta)
    {
        if (_grace > 0)
        {
            _grace -= delta;
            return;
        }
        _blocked = Math.Max(_blocked - delta, 0);
        ClearLateCmdList();
        UpdateControls(delta);
        _lastDirection = _direction;
        UpdateKeyboard();
        ApplyControls();
        if (_waiting.cmd != 0)
            AddCmdToList((InputCmdEnum)_waiting.cmd, _waiting.dir);
        _waiting.ClearCmd();
        UpdateFingers();
        UpdateDirection();
    }

    /// <param name="empty">True when there are no inputs. The returned list then says that nothing is held.</param>
    public InputCmdData[] GetCmdList(out bool empty) => GetInputs(_inputs, out empty);

    /// <inheritdoc cref="GetCmdList"/>
    public InputCmdData[] GetLateCmdList(out bool empty) => GetInputs(_frameInputs, out empty);

    public void ClearCmdList() => Array.Clear(_inputs);
    public void ClearLateCmdList() => Array.Clear(_frameInputs);

    /// <summary>Adds an input from a window, for the next frame. Only the last one counts.</summary>
    public void AddUICmd(InputCmdEnum newCmd, int dir) => _waiting = new() { cmd = (int)newCmd, dir = dir };

    public Vector2 GetInputDir() => _direction;
    public int Dir() => MathF.Sign(_direction.X);
    public void SetInputAlpha(float val) => _stick?.SetTextureAlpha(val);
    public bool GetPadInputActive() => _isShown;

    public void SetPadInputActive(bool active)
    {
        _isShown = active;
        foreach (var control in Owner.Children)
            control.Active = active;
    }

    public void AddCmdToList(InputCmdEnum newCmd, int dir)
    {
        var blocks = IsDelayCmd(newCmd);
        if (blocks && _blocked > 0)
            return;
        var input = new InputCmdData { cmd = (int)newCmd, dir = dir };
        var hasRoom = TryAdd(_inputs, input) | TryAdd(_frameInputs, input);
        if (blocks && hasRoom)
            _blocked = BlockSeconds;
    }

    /// <summary>Whether an input starts an action, and blocks others like it for a moment.</summary>
    public static bool IsDelayCmd(InputCmdEnum cmd) => cmd is not (InputUiDown or InputUiUp or InputDoubleUiTap or InputHoldStart or InputSpecDown);

    /// <summary>Tells all other controls that a finger has taken one.</summary>
    internal void ReleaseFinger(int finger, PadControl except)
    {
        foreach (var control in (ReadOnlySpan<PadControl?>)[_stick, _left, _right])
        {
            if (control != except)
                control?.LatchedFinger(finger);
        }
    }

    protected override void InitSingleton()
    {
        _stick = Owner.Child("Joystick")?.GetOrAdd<PadInputJoystick>();
        _left = Owner.Child("ButtonLeft")?.GetOrAdd<PadInputButton>();
        _right = Owner.Child("ButtonRight")?.GetOrAdd<PadInputButton>();
        ResetSlides();
    }

    protected override void DestroySingleton() => mTrailEffect.Alive()?.Destroy();

    private void UpdateControls(float delta)
    {
        if (GameLogic.IsJoyStickMode())
            _stick?.ManualUpdate(delta);
        if (GameLogic.g_InputMode != INPUT_MODE.IM_Button)
            return;
        _left?.ManualUpdate(delta);
        _right?.ManualUpdate(delta);
    }

    /// <summary>Sets the direction of a control that is held. It counts more than that of a key.</summary>
    private void ApplyControls()
    {
        if (GameLogic.IsJoyStickMode() && _stick?.GetInputDirection() is { } stickDirection && stickDirection != Vector2.Zero)
            _direction = stickDirection;
        if (GameLogic.g_InputMode != INPUT_MODE.IM_Button)
            return;
        if (_left?.IsButtonDown() == true)
            _direction.X = -1;
        else if (_right?.IsButtonDown() == true)
            _direction.X = 1;
    }

    private void UpdateDirection()
    {
        if (FightBase.Instance?.EnableInput() == false)
            _direction = Vector2.Zero;
        if (_direction != _lastDirection)
            AddCmdToList(_direction == Vector2.Zero ? InputUiUp : InputUiDown, Dir());
    }

    private static InputCmdData[] GetInputs(InputCmdData[] inputs, out bool empty)
    {
        empty = !Array.Exists(inputs, static input => input.cmd != 0);
        return empty ? _nothing : inputs;
    }

    private static bool TryAdd(InputCmdData[] inputs, InputCmdData input)
    {
        var free = Array.FindIndex(inputs, static input => input.cmd == 0);
        if (free >= 0)
            inputs[free] = input;
        return free >= 0;
    }
}
