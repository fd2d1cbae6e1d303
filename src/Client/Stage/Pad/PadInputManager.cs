using System.Numerics;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Managers;
using Zvk.Schema;

namespace Zvk.Client.Stage.Pad;

/// <summary>What the player does with the pad.</summary>
public sealed class PadInputManager : SingletonBehaviour<PadInputManager>
{
    public InputCmdData[] GetCmdList() => [];
    public Vector2 GetInputDir() => Vector2.Zero;
    public void SetPadInputActive(bool active) { }
    public void SetInputAlpha(float val) { }
    public void UpdatePadInput(float delta) { }
    public void ResetPadInput() { }
    public void ClearCmdList() { }
    public void AddUICmd(InputCmdEnum newCmd, int dir) { }
}
