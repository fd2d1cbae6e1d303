using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Core.Managers;
using Zvk.Schema;

namespace Zvk.Client.Stage.Figures;

/// <summary>All animations of an actor.</summary>
public abstract class ActorAnimation : DelegatedBehaviour
{
    public delegate void CallBackAnimEnd(string name);

    protected string mActor = "";
    protected readonly List<ActionLogicData> mLogicDataList = [];
    protected readonly AnimState mAnimState = new();
    private CallBackAnimEnd? _ended;
    private string _name = "";
    private bool _told;

    public void SetAnimEndCallback(CallBackAnimEnd callback) => _ended = callback;

    public string GetActor() => mActor;

    public List<ActionLogicData> GetLogicDataList() => mLogicDataList;

    public virtual void UpdateAnimation(float delta)
    {
        if (mAnimState.IsNull() || _told || mAnimState.GetNormalizedTime() < 1)
            return;
        _told = true;
        _ended?.Invoke(_name);
    }

    public virtual AnimState SyncAnimation(string sAnimName, float speedRate)
    {
        (_name, _told) = (sAnimName, false);
        return mAnimState;
    }

    public static void FixLogicData(ActionLogicData? logicData, float length)
    {
        if (logicData is null || logicData.totalDuration != 0)
            return;
        logicData.totalDuration = length;
        if (logicData.realname != ActionNameDef.DefenceLoop && logicData.protectTime <= 0)
            logicData.protectTime = length;
        if (logicData.comboEnd <= 0)
            logicData.comboEnd = length;
        foreach (var hit in logicData.hitDataList)
        {
            if (LogicBoxHelper.HaveBox(hit.HitBox) && hit.HitBox.Range.Count == 0)
                hit.HitBox.Range.Add(new TickRange());
        }
    }
}
