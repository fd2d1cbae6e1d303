/*
 * Creates the attack box on entry, then offers each step to possible successors in a fixed order,
 * stopping at the first that takes it.
 */
using Zvk.Client.Combat.Actions;

namespace Zvk.Client.Combat.States;

/// <summary>The actor attacks, or holds its defence.</summary>
public sealed class ActorStateAttack : ActorStateImpl
{
    public override void BeginState() => pManager.CreateAttackBox();

    public override void UpdateState(float delta)
    {
        // Only a defence accepts action commands before its animation ends.
        if (ActionLogicHelper.IsDefenceAction(pManager.mLogicData) && pManager.UpdateActionCommand())
            return;
        if (!pManager.UpdateDropEnd() && !pManager.UpdateComboCommand())
            UpdateAfterAnimation();
    }
}
