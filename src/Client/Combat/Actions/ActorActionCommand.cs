using Zvk.Client.Combat.Actors;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;

namespace Zvk.Client.Combat.Actions;

/// <summary>The command that starts one action of one actor.</summary>
public sealed class ActorActionCommand(uint commandID, bool immediate) : Command(commandID, immediate)
{
    public ActionParam mParam { get; } = new();

    /// <summary>Always returns false: the command is never recorded with <see cref="Command.Serialize"/>.</summary>
    public override bool Execute()
    {
        if (ActorManager.Instance?.GetActorInfo(mParam.mUniqueID) is { } actor)
            actor.m_stateManager.ExecuteActionCommand(mParam);
        else
            GameDebug.LogWarning("Actor", mParam.mUniqueID);
        return false;
    }
}
