using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

/// <summary>Gathers every action that a sequence of inputs can lead to, each once, in the order in which they are reached.</summary>
/// <param name="find">The action of a character that was added to the fight, or with 0 of the actor itself.</param>
/// <param name="controlled">Characters that the actor may give orders to.</param>
internal sealed class ActionWalk(List<ActionLogicData> found, Func<int, string, ActionLogicData?> find, IReadOnlyCollection<int> controlled)
{
    /// <summary>The first input begins an action, the rest are its combos.</summary>
    public void Follow(List<ActionLogicData> inputActions, List<InputCmdEnum> commands)
    {
        if (commands.Count == 0 || ActionLogicDataManager.GetInputKeyLogicData(inputActions, commands[0]) is not { } first)
            return;
        commands.RemoveAt(0);
        Follow(first, commands, role: 0);
    }

    public void Follow(ActionLogicData? action, List<InputCmdEnum>? commands, int role)
    {
        if (action is null || found.Contains(action))
            return;
        found.Add(action);

        if (commands is [var next, ..] && action.combo.FirstOrDefault(combo => combo.Key == (int)next) is { } follow && Find(0, follow.Action) is { } combo)
        {
            commands.RemoveAt(0);
            Follow(combo, commands, role);
        }
        foreach (var added in action.addRoles)
        {
            foreach (var start in added.StartActions)
                Follow(Find(added.CharacterID, start), null, added.CharacterID);
        }
        foreach (var order in action.controlRoles)
        {
            foreach (var character in controlled)
                Follow(Find(character, order.Action), null, character);
        }
        Follow(Find(role, action.dropEndAction), commands, role);
        Follow(Find(role, action.dropAction), commands, role);
        Follow(Find(role, action.nextAction), commands, role);
        Follow(Find(role, action.hitAction), commands, role);
    }

    private ActionLogicData? Find(int role, string action) => action == "" ? null : find(role, action);
}
