using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Stage.Figures;

/// <summary>
/// The animations of an actor, one for each of its actions, of which one plays. Its time is the clock of the whole action, and its end is
/// reported once.
/// </summary>
public abstract class ActorAnimation : DelegatedBehaviour
{
    public delegate void CallBackAnimEnd(string name);

    protected const string Tag = "Actor";

    private CallBackAnimEnd? _onEnd;
    private string _playing = "";
    private bool _endReported;

    protected string mActor = "";

    /// <summary>The action of each animation, in their order.</summary>
    protected readonly List<ActionLogicData> mLogicDataList = [];
    protected readonly AnimState mAnimState = new();
    protected readonly AnimState mNewState = new();
    protected readonly ActorShadow mShadow = new();

    /// <summary>What it belongs to: the picture of the actor, which follows the actor smoothly.</summary>
    protected Transform? mParent;

    /// <summary>Degrees by which the picture is turned.</summary>
    protected float mAnimRotate;

    public virtual void InitAnimation(Transform trans)
    {
        mParent = trans;
        mShadow.InitShadow(trans);
    }

    public virtual void SetAnimEndCallback(CallBackAnimEnd callback) => _onEnd = callback;

    public virtual void InitShadowRender(ActorShadowType type, Color col, bool ambient, Vector4 dir) => mShadow.SetShadowParam(type, col, ambient, dir);

    public virtual void ClearShadowRender() => mShadow.ClearShadow();

    public virtual void SetShadowRenderVisible(bool visible) => mShadow.SetShadowVisible(visible);

    public virtual void RefreshShadowAvatar() => mShadow.RefreshShadowAvatar(GetPaletteIndex());

    /// <summary>The row of the palette that the figure wears.</summary>
    public virtual float GetPaletteIndex() => 0;

    public virtual void SetHookRenderOrder(int val) { }

    public virtual void SetAlpha(float val) => mShadow.SetShadowAlpha(val);

    public virtual void SetMaskColor(Color32 val) { }

    public virtual void SetAddColor(Color col) { }

    /// <summary>Called in each drawn frame.</summary>
    public virtual void UpdateRenderPosition() { }

    /// <summary>Called in each fixed step.</summary>
    public virtual void UpdateAnimation(float delta)
    {
        if (_endReported || mAnimState.IsNull() || mAnimState.GetNormalizedTime() < 1)
            return;
        _endReported = true;
        _onEnd?.Invoke(_playing);
    }

    /// <summary>Finds an animation without playing it. Null, or an empty state, when there is none.</summary>
    public virtual AnimState? GetNewAnimState(string name) => null;

    /// <summary>Plays the animation of an action from its start. The returned state is empty when there is none of that name.</summary>
    public virtual AnimState SyncAnimation(string sAnimName, float speedRate)
    {
        (_playing, _endReported) = (sAnimName, false);
        return mAnimState;
    }

    public virtual void ResetAnimationRotate(float val, bool init, Vector3 center) => mAnimRotate = init ? val : mAnimRotate + val;

    public string GetActor() => mActor;

    internal ActorShadow Shadow => mShadow;

    public List<ActionLogicData> GetLogicDataList() => mLogicDataList;

    /// <summary>
    /// Sets the length of an action from its first animation. It is also the end of everything whose end the file leaves open.
    /// </summary>
    public static void FixLogicData(ActionLogicData? logicData, float length)
    {
        if (logicData is null || logicData.totalDuration != 0)
            return;
        logicData.totalDuration = length;
        if (length <= logicData.protectTime)
            GameDebug.LogWarning(Tag, $"{logicData.name} 保护时间大于动作时间 {logicData.protectTime}>={length}");
        if (logicData.realname != ActionNameDef.DefenceLoop && logicData.protectTime <= 0)
            logicData.protectTime = length;
        if (logicData.comboEnd <= 0)
            logicData.comboEnd = length;
        if (logicData.sceneFadeEnd is { } fade && fade.Start > length)
            fade.Start = length;
        if (logicData.audioVec.Count >= GameDefine.MAX_AUDIO_PER_ACTION)
            GameDebug.LogWarning(Tag, logicData.name + " 动作附加的音效太多了");
        foreach (var hit in logicData.hitDataList)
        {
            if (LogicBoxHelper.HaveBox(hit.HitBox) && hit.HitBox.Range.Count == 0)
                hit.HitBox.Range.Add(new TickRange());
        }
    }
}
