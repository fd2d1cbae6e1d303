using System.Numerics;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Core.Managers;

namespace Zvk.Client.Stage.Pad;

/// <summary>What the player does with the pad.</summary>
public sealed class PadInputManager : SingletonBehaviour<PadInputManager>
{
    /// <summary>All that came since the last step.</summary>
    public InputCmdData[] GetCmdList() => [];

    public Vector2 GetInputDir() => Vector2.Zero;
}
