using Zvk.Client.Combat.Actions;

namespace Zvk.Client.Combat.Hits;

/// <summary>One time window of an attack box: the data of its hits, and what it has hit. It is valid while the box is open.</summary>
public sealed class AttackCommand
{
    /// <summary>The id of the attacking actor or bullet.</summary>
    public int FireID { get; private set; }
    public ActionLogicData LogicData { get; private set; } = null!;

    /// <summary>How many roles the action has added; 1 for a hit of the actor itself.</summary>
    public int TotalCount { get; private set; }

    /// <summary>How many time windows the box has.</summary>
    public int AttackCount { get; private set; }
    public int SkillID { get; private set; }
    public string SkillAction { get; private set; } = "";

    /// <summary>The character of the attacking bullet; 0 for an actor.</summary>
    public int AddRoleID { get; private set; }
    public AttackBox FireAttackBox { get; private set; } = null!;

    /// <summary>The index of the window, but 999 for the last one, and 1000 for the only one.</summary>
    public int ComboIndex;

    /// <summary>The instance ids of all objects that were touched in this window.</summary>
    public List<int> AttackJudgeList { get; } = [];

    public void InitCommand(int id, ActionLogicData data, int totalCount, int attackCount, int skillid, string action, int addRoleID, AttackBox attackBox)
    {
        (FireID, LogicData, TotalCount, AttackCount) = (id, data, totalCount, attackCount);
        (SkillID, SkillAction, AddRoleID, FireAttackBox) = (skillid, action, addRoleID, attackBox);
        ComboIndex = 0;
        AttackJudgeList.Clear();
    }

    public bool InJudgeList(int id) => AttackJudgeList.Contains(id);

    public void AddJudgeList(int id) => AttackJudgeList.Add(id);
}
