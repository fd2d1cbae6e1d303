/*
 * Links two states by name and holds the conditions for going from one to the other. It only
 * answers whether they hold: State.Update asks its transitions in list order and changes the state
 * for the first that agrees.
 */
namespace Zvk.Client.Combat.States.Machine;

/// <summary>A transition from one state to another. It can be taken while all its conditions hold.</summary>
public sealed class Transition(string srcStateName, string targetStateName)
{
    private readonly List<Condition> _conditions = [];

    public string SrcStateName => srcStateName;
    public string TargetStateName => targetStateName;

    public Condition AddCondition(string name, object? args, ConditionType type)
    {
        var condition = new Condition(name, args, type);
        _conditions.Add(condition);
        return condition;
    }

    /// <summary>Does nothing when it has this condition already.</summary>
    public void AddCondition(Condition condition)
    {
        // Condition defines no equality of its own, so this compares references, and two
        // conditions with equal content are both kept.
        if (!_conditions.Contains(condition))
            _conditions.Add(condition);
    }

    public void AddConditions(IEnumerable<Condition> conditions)
    {
        foreach (var condition in conditions)
            AddCondition(condition);
    }

    public void RemoveCondition(int index) => _conditions.RemoveAt(index);

    public void RemoveCondition(Condition condition) => _conditions.Remove(condition);

    /// <summary>
    /// Stops at the first condition that fails, so functions of later ones aren't called. Without
    /// conditions the result is true.
    /// </summary>
    public bool Check(FSM fsm)
    {
        foreach (var condition in _conditions)
        {
            if (!condition.Check(fsm))
                return false;
        }
        return true;
    }
}
