/*
 * Drives a UIActorCardButtonInfo as the game would and checks its effects, locks and clicks. The
 * constructor starts the facade and its managers, builds a button with its tweens and a
 * SkillSetting child, gives it a card and then calls InitEffect. Each test changes the state of
 * the card or the button and reads back which effects run, whether a click counts and what is left
 * after the card is played.
 */
using Zvk.Client.Content;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Tasks;
using Zvk.Client.Stage.Effects;
using Zvk.Client.Ui.Hud;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Widgets;
using Zvk.Widgets.Motion;

namespace Zvk.Tests.Client.Ui;

/// <summary>The button of a card in the player's hand, with the effects of the sample game.</summary>
public sealed class CardButtonTests : GameTest
{
    private readonly UIActorCardButtonInfo _info;
    private readonly Widget _button;
    private readonly Widget _setting;

    public CardButtonTests()
    {
        AppFacade.Instance.StartUp(new SceneObject("Game"));
        AppFacade.Instance.AddManager<TaskManager>();
        AppFacade.Instance.AddManager<ResourceManager>();
        AppFacade.Instance.AddManager<UIWindowManager>();
        AppFacade.Instance.AddManager<EffectPoolManager>();
        _button = Make<Widget>();
        _button.Add<TweenScale>();
        _button.Add<TweenPosition>();
        _setting = new SceneObject("SkillSetting", _button.Owner).Add<Widget>();
        _info = new() { btn = _button.Owner, card = new() { ActorID = 7, ActorRuntimeID = 70 } };
        // The effects are sorted one above the number given here, so 10 leads to the sorting order
        // 11 that the first test expects.
        _info.InitEffect(10);
    }

    [Fact]
    public void Effects_lie_right_above_their_card_and_a_lock_switches_the_glow_off()
    {
        // The order matters, because effects are addressed by index: ACTIVE is 1 and LINK1 is 2.
        Assert.Equal(["P_CardEffect4", "P_CardEffect2", "P_CardLink1", "P_CardLink2"], _info.effectList.Select(effect => effect.obj!.Name));
        Assert.All(_info.effectList, effect => Assert.All(effect.obj!.GetAllBelow<Renderer>(), renderer => Assert.Equal(11, renderer.SortingOrder)));

        // At 0.8 the card is not ready yet and nothing glows; the glow comes on at 1.
        _info.ActiveCard(0.8f);
        Assert.DoesNotContain(_info.effectList, effect => effect.IsActive);
        _info.ActiveCard(1);
        Assert.Equal([1], Active());
        _info.SetEffectActive(CardUIEffect.LINK1, true);
        Assert.Equal([1, 2], Active());
        _info.card!.Lock = true;
        // For a locked card, asking for the glow switches off the one that already runs. The link
        // effect is not touched by the lock.
        _info.SetEffectActive(CardUIEffect.ACTIVE, true);
        Assert.Equal([2], Active());

        int[] Active() => [.. Enumerable.Range(0, 4).Where(i => _info.effectList[i].IsActive)];
    }

    [Fact]
    public void Only_the_unlocked_card_of_a_living_actor_can_be_clicked()
    {
        _info.SetBtnEnable(true);
        Assert.True(_info.IsEnableClick());
        // Each pair blocks the click and undoes that before the next one starts, so each condition
        // is shown to be enough alone.
        foreach (var (disable, enable) in new (Action, Action)[]
        {
            (() => _info.card!.Dead = true, () => _info.card!.Dead = false),
            (() => _info.SetGuideLock(true), () => _info.SetGuideLock(false)),
            (() => _button.graify = true, () => _button.graify = false),
            (() => _info.SetBtnEnable(false), () => _info.SetBtnEnable(true)),
        })
        {
            disable();
            Assert.False(_info.IsEnableClick());
            enable();
            Assert.True(_info.IsEnableClick());
        }
        // A manual lock wins over SetBtnEnable(true): the button stays unusable and turns grey,
        // but its SkillSetting child keeps its colour.
        _info.manualLock = true;
        _info.SetBtnEnable(true);
        Assert.Equal((false, true, false), (_info.useEnable, _button.graify, _setting.graify));
    }

    [Fact]
    public void The_tutorial_highlights_the_card_to_play_once()
    {
        // Lifting the guide lock is what makes the highlight. A second call must keep the same
        // object, or highlights would pile up on the card.
        _info.SetGuideLock(false);
        var highlight = _info.guideEffect!;
        _info.SetGuideLock(false);
        Assert.Same(highlight, _info.guideEffect);
        _info.SetGuideLock(true);
        Frames(1);
        Assert.Equal((true, null, true), (highlight.IsDestroyed, _info.guideEffect, _info.guideLock));
    }

    [Fact]
    public void A_played_card_leaves_an_empty_place()
    {
        // The tween is removed at once, so it cannot go on moving the button after the card is
        // gone.
        _info.DisActiveCard(1);
        Assert.Null(_button.Get<TweenPosition>());
        Assert.False(UIWindowManager.Instance!.IsRendering(_button.Owner));
        // The played effect hangs below an object with the name of the effect, and the newest is
        // its last child. It is switched off again within 90 frames.
        var played = World.Find("P_CardEffect3")!.Children[^1];
        Assert.True(played.Active);
        Frames(90);
        Assert.False(played.Active);

        // The lock is set first to show that clearing lifts its effect: useEnable is true again
        // for the next card.
        _info.manualLock = true;
        _info.ClearBtnInfo();
        Assert.Equal((false, 0, false, true), (_info.HaveCard(), _info.GetActorID(), _button.Owner.Active, _info.useEnable));
        Assert.Null(_info.cardLua);
    }
}
