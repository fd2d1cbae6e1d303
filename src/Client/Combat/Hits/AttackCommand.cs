using Zvk.Client.Combat.Actions;

namespace Zvk.Client.Combat.Hits;

/// <summary>One window of an attack box: what a hit in it says, and whom it has hit. Good for as long as the box is open.</summary>
public sealed class AttackCommand
{
    /// <summary>Who or what strikes: an actor, or a bullet of one.</summary>
    public int FireID { get; private set; }
    public ActionLogicData LogicData { get; private set; } = null!;

    /// <summary>How many roles the action has added; 1 for a blow of the actor itself.</summary>
    public int TotalCount { get; private set; }

    /// <summary>How many windows the box has.</summary>
    public int AttackCount { get; private set; }
    public int SkillID { get; private set; }
    public string SkillAction { get; private set; } = "";

    /// <summary>The character of a bullet, or 0.</summary>
    public int AddRoleID { get; private set; }
    public AttackBox FireAttackBox { get; private set; } = null!;

    /// <summary>Counts the windows from 0; the last has 999, an only one 1000.</summary>
    public int ComboIndex;

    /// <summary>Boxes that were touched in this window, by the numbers of their objects.</summary>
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
