using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;

namespace Zvk.Client.Combat.Actions;

/// <summary>The command with which one actor begins one action.</summary>
public sealed class ActorActionCommand(uint commandID, bool immediate) : Command(commandID, immediate)
{
    public ActionParam mParam { get; } = new();

    /// <summary>Always false: the command is never written down as well.</summary>
    public override bool Execute()
    {
        if (ActorManager.Instance?.GetActorInfo(mParam.mUniqueID) is { } actor)
            actor.m_stateManager.ExecuteActionCommand(mParam);
        else
            GameDebug.LogWarning("Actor", mParam.mUniqueID);
        return false;
    }
}
