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
/// All that an actor can be seen doing: an animation for each of its actions, of which one plays. Its clock is the clock of
/// the whole action, and its end is told once.
/// </summary>
public abstract class ActorAnimation : DelegatedBehaviour
{
    public delegate void CallBackAnimEnd(string name);

    protected const string Tag = "Actor";

    private CallBackAnimEnd? _ended;
    private string _playing = "";
    private bool _told;

    protected string mActor = "";

    /// <summary>One for each animation, in their order.</summary>
    protected readonly List<ActionLogicData> mLogicDataList = [];
    protected readonly AnimState mAnimState = new();
    protected readonly AnimState mNewState = new();
    protected readonly ActorShadow mShadow = new();

    /// <summary>Whom it belongs to, or what is seen of them.</summary>
    protected Transform? mParent;

    /// <summary>Degrees by which the picture is turned about its own middle.</summary>
    protected float mAnimRotate;

    public virtual void InitAnimation(Transform trans)
    {
        mParent = trans;
        mShadow.InitShadow(trans);
    }

    public virtual void SetAnimEndCallback(CallBackAnimEnd callback) => _ended = callback;

    public virtual void InitShadowRender(ActorShadowType type, Color col, bool ambient, Vector4 dir) => mShadow.SetShadowParam(type, col, ambient, dir);

    public virtual void ClearShadowRender() => mShadow.ClearShadow();

    public virtual void SetShadowRenderVisible(bool visible) => mShadow.SetShadowVisible(visible);

    public virtual void RefreshShadowAvatar() => mShadow.RefreshShadowAvatar(GetPaletteIndex());

    /// <summary>The look that it wears.</summary>
    public virtual float GetPaletteIndex() => 0;

    public virtual void SetHookRenderOrder(int val) { }

    public virtual void SetAlpha(float val) => mShadow.SetShadowAlpha(val);

    public virtual void SetMaskColor(Color32 val) { }

    public virtual void SetAddColor(Color col) { }

    /// <summary>In each drawn frame.</summary>
    public virtual void UpdateRenderPosition() { }

    /// <summary>In each step.</summary>
    public virtual void UpdateAnimation(float delta)
    {
        if (_told || mAnimState.IsNull() || mAnimState.GetNormalizedTime() < 1)
            return;
        _told = true;
        _ended?.Invoke(_playing);
    }

    /// <summary>A look at an animation without playing it; null without such a thing.</summary>
    public virtual AnimState? GetNewAnimState(string name) => null;

    /// <summary>Plays an action from its start. What comes back holds nothing when there is no such animation.</summary>
    public virtual AnimState SyncAnimation(string sAnimName, float speedRate)
    {
        (_playing, _told) = (sAnimName, false);
        return mAnimState;
    }

    public virtual void ResetAnimationRotate(float val, bool init, Vector3 center) => mAnimRotate = init ? val : mAnimRotate + val;

    public string GetActor() => mActor;

    internal ActorShadow Shadow => mShadow;

    public List<ActionLogicData> GetLogicDataList() => mLogicDataList;

    /// <summary>An action learns from its first animation how long it lasts; what its file leaves open ends with it.</summary>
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
