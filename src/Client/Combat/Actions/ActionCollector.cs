using Zvk.Schema;

namespace Zvk.Client.Combat.Actions;

/// <summary>Collects all actions that a sequence of inputs can lead to, each once, in the order in which they are reached.</summary>
/// <param name="find">Finds an action of an added role by its character, or with 0 an action of the actor itself.</param>
/// <param name="controlled">The characters of roles that the actor may give orders to.</param>
internal sealed class ActionCollector(List<ActionLogicData> found, Func<int, string, ActionLogicData?> find, IReadOnlyCollection<int> controlled)
{
    /// <summary>The first input starts an action, the rest are its combos.</summary>
    public void Collect(List<ActionLogicData> inputActions, List<InputCmdEnum> commands)
    {
        if (commands.Count == 0 || ActionLogicDataManager.GetInputKeyLogicData(inputActions, commands[0]) is not { } first)
            return;
        commands.RemoveAt(0);
        Collect(first, commands, role: 0);
    }

    public void Collect(ActionLogicData? action, List<InputCmdEnum>? commands, int role)
    {
        if (action is null || found.Contains(action))
            return;
        found.Add(action);

        if (commands is [var next, ..] && action.combo.FirstOrDefault(combo => combo.Key == (int)next) is { } link && Find(0, link.Action) is { } combo)
        {
            commands.RemoveAt(0);
            Collect(combo, commands, role);
        }
        foreach (var added in action.addRoles)
        {
            foreach (var start in added.StartActions)
                Collect(Find(added.CharacterID, start), null, added.CharacterID);
        }
        foreach (var order in action.controlRoles)
        {
            foreach (var character in controlled)
                Collect(Find(character, order.Action), null, character);
        }
        Collect(Find(role, action.dropEndAction), commands, role);
        Collect(Find(role, action.dropAction), commands, role);
        Collect(Find(role, action.nextAction), commands, role);
        Collect(Find(role, action.hitAction), commands, role);
    }

    private ActionLogicData? Find(int role, string action) => action == "" ? null : find(role, action);
}
