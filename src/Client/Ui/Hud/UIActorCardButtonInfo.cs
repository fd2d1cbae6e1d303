using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Net.Registry;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Zvk.Scripting;
using Zvk.Widgets;
using Zvk.Widgets.Motion;

namespace Zvk.Client.Ui.Hud;

/// <summary>The effects that a card's button keeps. All others play once.</summary>
public enum CardUIEffect
{
    SHOW,
    ACTIVE,
    LINK1,
    LINK2,
}

/// <summary>One button of the player's hand in a fight, as scripts use it: its card, its locks and its effects.</summary>
public sealed class UIActorCardButtonInfo
{
    /// <summary>An effect on the button that is switched on and off.</summary>
    public sealed class UIEffectInfo
    {
        public string path = "";
        public SceneObject? obj;

        public bool IsActive => obj is { IsDestroyed: false, Active: true };

        public void ChangeActive(bool on) => WidgetTools.SetActive(obj, on);
    }

    private const string ChosenOnce = "P_CardEffect1";
    private const string PlayedOnce = "P_CardEffect3";
    private const string Guide = "tutorial_topplan_02";

    /// <summary>The child that keeps its colours when the button turns grey.</summary>
    private const string SettingButton = "SkillSetting";

    /// <summary>In the order of <see cref="CardUIEffect"/>.</summary>
    private static readonly string[] _effects = ["P_CardEffect4", "P_CardEffect2", "P_CardLink1", "P_CardLink2"];

    public SceneObject? btn;

    // The position of the button when it doesn't move.
    public float baseX;
    public float baseY;

    /// <summary>The depth of the button's panel. Effects are drawn right above it.</summary>
    public int panelDepth;

    public List<UIEffectInfo> effectList = [];

    /// <summary>Locked, because the tutorial asks for another card.</summary>
    public bool guideLock;

    public SceneObject? guideEffect;

    /// <summary>The last value given to <see cref="SetBtnEnable"/>; false for a locked card.</summary>
    public bool useEnable = true;

    /// <summary>Null if the button has no card.</summary>
    public RoundCardInfo? card;

    /// <summary>Locked by a script, whatever the card says.</summary>
    public bool manualLock;

    // Only scripts read and write these.
    public int uniqueID;
    public bool used;
    public float introTime;
    public int cardIndex;
    public int scardIndex;
    public int linkIndex;
    public bool showCard;
    public bool support;

    /// <summary>The card as a Lua table.</summary>
    public LuaTable? cardLua
    {
        get => ProtoHelper.ToLuaTable(card);
        set => card = value is null ? null : ProtoHelper.FromLuaTable<RoundCardInfo>(value);
    }

    public bool HaveCard() => card is not null;
    public int GetActorRuntimeID() => card?.ActorRuntimeID ?? 0;
    public int GetActorID() => card?.ActorID ?? 0;
    public bool IsDead() => card?.Dead == true;
    public bool IsLocked() => manualLock || card?.Lock == true;
    public bool ShowCard() => showCard;

    public bool IsEnableClick() => HaveCard() && !guideLock && useEnable && btn.Alive()?.Get<Widget>() is not { graify: true } && !IsDead();

    /// <summary>Creates the effects that the button keeps. Called once for each button.</summary>
    public void InitEffect(int depth)
    {
        panelDepth = depth;
        foreach (var name in _effects)
        {
            var effect = GameLogic.CreateUIEffectFromPool(name, Vector3.Zero, Vector3.Zero, btn?.Transform, loop: true, depth + 1, setParent: true, 1, 1);
            effectList.Add(new() { path = name, obj = effect });
        }
    }

    /// <summary>A locked card shows no effects.</summary>
    public void SetEffectActive(CardUIEffect effect, bool active)
    {
        if ((int)effect < effectList.Count)
            effectList[(int)effect].ChangeActive(active && !IsLocked());
    }

    public void SetBtnEnable(bool enable)
    {
        useEnable = enable && !IsLocked();
        if (!btn.IsAlive())
            return;
        foreach (var widget in btn.GetAllBelow<Widget>(includeInactive: true))
            widget.graify = !useEnable;
        btn.Child(SettingButton)?.Get<Widget>()?.graify = false;
    }

    public void SetBtnActive(bool val) => WidgetTools.SetActive(btn, val);

    public void HideBtn() => UIWindowManager.Instance?.ToggleRendering(btn.Alive(), false);

    public void SetBtnPosition() => btn.Alive()?.Transform.LocalPosition = new(baseX, baseY, 0);

    /// <summary>Plays the effects of a card that was just chosen. Only a button of full size goes on glowing.</summary>
    public void ActiveCard(float scale)
    {
        SetEffectActive(CardUIEffect.SHOW, false);
        SetEffectActive(CardUIEffect.LINK1, false);
        SetEffectActive(CardUIEffect.LINK2, false);
        SetEffectActive(CardUIEffect.ACTIVE, scale == 1);
        ShowOnce(ChosenOnce, scale);
        if (btn.Alive()?.Get<TweenScale>() is not { } tween)
            return;
        tween.PlayForward();
        tween.ResetToBeginning();
    }

    /// <summary>Plays the effect of a card that was just played, and hides the button.</summary>
    public void DisActiveCard(float scale)
    {
        ShowOnce(PlayedOnce, scale);
        HideBtn();
        btn.Alive()?.Get<TweenPosition>()?.DestroyNow();
    }

    /// <summary>Removes the card and hides the button. The tutorial's highlight stays.</summary>
    public void ClearBtnInfo()
    {
        uniqueID = cardIndex = scardIndex = linkIndex = 0;
        introTime = 0;
        used = guideLock = showCard = support = manualLock = false;
        card = null;
        foreach (var effect in effectList)
            effect.ChangeActive(false);
        SetBtnEnable(true);
        HideBtn();
        SetBtnActive(false);
        if (!btn.IsAlive())
            return;
        btn.Get<TweenRotation>()?.DestroyNow();
        btn.Get<TweenAlpha>()?.DestroyNow();
        btn.Get<TweenPosition>()?.DestroyNow();
        UIWindowHelp.ChangeWidgetAlpha(btn.Get<WidgetRectangle>(), 1);
    }

    /// <summary>True locks the card for the tutorial. False highlights it as the one to play.</summary>
    public void SetGuideLock(bool state)
    {
        if (state)
            ClearGuideLock();
        else if (!guideEffect.IsAlive())
            guideEffect = GameLogic.CreateUIEffectOnce(Guide, btn?.Transform, once: false, setParent: false, panelDepth + 1);
        guideLock = state;
    }

    public void ClearGuideLock()
    {
        guideLock = false;
        guideEffect.Alive()?.Destroy();
        guideEffect = null;
    }

    private void ShowOnce(string effect, float scale)
    {
        if (btn is { IsDestroyed: false, ActiveInHierarchy: true })
            GameLogic.CreateUIEffectFromPool(effect, Vector3.Zero, Vector3.Zero, btn.Transform, loop: false, panelDepth + 1, setParent: false, scale, 1);
    }
}
