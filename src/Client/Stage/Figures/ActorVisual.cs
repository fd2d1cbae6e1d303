using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Bullets;
using Zvk.Client.Combat.Flow;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Client.Net.Registry;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Schema;
using static Zvk.Schema.AddEffectBehindRoleOptionEnum;

namespace Zvk.Client.Stage.Figures;

/// <summary>
/// The look of an actor or a bullet: fights change its colour, opacity and drawing order only here. It also shows the effects of actions.
/// </summary>
public sealed class ActorVisual
{
    /// <summary>Added to the drawing order of an actor, this puts it in front of all others; subtracted, behind them.</summary>
    internal const int OrderStep = 10000;

    private const string Tag = "Actor";

    /// <summary>Moves the picture smoothly to the places that the fixed steps record.</summary>
    private readonly FrameObject _frames = new();

    private SpriteRenderer? _render;
    private ActorAnimation? _animation;
    private ActorShadow? _shadow;
    private BulletBase? _bullet;
    private Transform? _effectPoint;
    private bool _orderEnabled;

    private float _highLightTime;
    private float _highLightTotal;
    private bool _highLightFades;
    private Color _highLightColor;
    private float _deadColorTime;

    /// <summary>What lies at the actor's feet and comes and goes with its shadow, if anything does.</summary>
    public SceneObject? m_roleEffect;

    /// <summary>Call it for actors. Bullets have no set of animations, and use the four methods below it instead.</summary>
    public void InitVisual(Transform actor, ActorAnimation anim, int uniqueID)
    {
        _frames.m_visualObject = FrameManager.Instance?.CreateVisualObject(actor);
        InitAnimTrans(anim.Transform);
        InitEffectPoint(actor);
        if (_frames.m_visualObject is { } picture)
            anim.InitAnimation(picture);
        var stage = LoaderStage.g_StageInfo;
        anim.InitShadowRender(stage.mShadowType, stage.mShadowColor, stage.mShadowAmbient, stage.mShadowLightDir);
        _animation = anim;
        SetActorRenderOrder(0);
        ResetActorColor();
    }

    public void InitAnimTrans(Transform trans) => _render = trans.Owner.Get<SpriteRenderer>();

    public void InitEffectPoint(Transform trans) => _effectPoint = trans;

    public void SetBullet(BulletBase bullet) => _bullet = bullet;

    public void SetShadow(ActorShadow shadow) => _shadow = shadow;

    /// <summary>Keeps the places that the fight records after each step, for the picture to follow.</summary>
    public FrameObject GetVisualObject() => _frames;

    /// <summary>Called in each drawn frame.</summary>
    public void UpdateVisual(Transform logicTrans, float delta)
    {
        FrameManager.Instance?.UpdateVisualObject(_frames, logicTrans);
        _animation?.UpdateRenderPosition();
        UpdateActorColor(delta);
    }

    /// <summary>Sets a colour that is added to those of the picture.</summary>
    public void SetActorColor(Color col)
    {
        _render?.Material.SetColor("_AddColor", col);
        _animation?.SetAddColor(col);
    }

    public void ResetActorColor()
    {
        _highLightTime = _deadColorTime = 0;
        SetActorColor(GameDefine.g_NormalColor2D);
    }

    /// <summary>Highlights the actor for <paramref name="time"/> seconds. A clear colour stands for the usual one.</summary>
    public void HighLightActor(Color col, float time, bool fade)
    {
        _highLightColor = col == Color.Clear ? GameDefine.g_HighLightColor2D : col;
        _highLightTime = _highLightTotal = time;
        _highLightFades = fade;
        if (!fade)
            SetActorColor(_highLightColor);
    }

    /// <summary>The actor turns white, and stays so until its colour is reset. Returns how long that takes.</summary>
    public float NotifyActorDeadColor()
    {
        _highLightTime = 0;
        return _deadColorTime = GameDefine.ACTOR_DEAD_TIME;
    }

    public void UpdateActorColor(float delta)
    {
        if (_highLightTime != 0)
        {
            _highLightTime -= delta;
            if (_highLightTime <= 0)
                ResetActorColor();
            else if (_highLightFades)
                SetActorColor(Color.Lerp(GameDefine.g_NormalColor2D, _highLightColor, _highLightTime / _highLightTotal));
        }
        if (_deadColorTime != 0)
        {
            _deadColorTime = Math.Max(_deadColorTime - delta, 0);
            SetActorColor(Color.Lerp(GameDefine.g_NormalColor2D, GameDefine.g_WhiteColor2D, 1 - _deadColorTime / GameDefine.ACTOR_DEAD_TIME));
        }
    }

    public void SetAlpha(float alpha)
    {
        if (_render is null || _render.Color.A == alpha)
            return;
        _render.Color = _render.Color with { A = alpha };
        _animation?.SetAlpha(alpha);
        _shadow?.SetShadowAlpha(alpha);
    }

    public bool IsActorVisible() => _render is not { Color.A: 0 };

    /// <summary>Tints the picture without changing its opacity. A clear colour removes the tint.</summary>
    public void SetMaskColor(Color32 val)
    {
        if (_render is null)
            return;
        var color = (val == GameDefine.COLOR32_CLEAR ? Color32.White : val) with { A = ((Color32)_render.Color).A };
        _render.Color = color;
        _animation?.SetMaskColor(color);
    }

    public void SetFootEffectVisible(bool val)
    {
        m_roleEffect.Alive()?.Active = val;
        _animation?.SetShadowRenderVisible(val);
    }

    public void RotateRender(float val, bool init, Vector3 center)
    {
        if (_animation is not null)
            _animation.ResetAnimationRotate(val, init, center);
        else
            _bullet?.ResetAnimationRotate(val, init, center);
    }

    public void SetActorRenderOrder(int val)
    {
        _render?.SortingOrder = val;
        _animation?.SetHookRenderOrder(val);
    }

    /// <summary>Sets whether actions may change the drawing order.</summary>
    public void SetOrderEnable(bool val) => _orderEnabled = val;

    public void TryRenderOrder(int val)
    {
        if (_orderEnabled)
            SetActorRenderOrder(val);
    }

    /// <summary>Shows an effect of an action or a hit. Null when there is nothing to see, or when scripts show it.</summary>
    /// <param name="hitPoint">In the space of <paramref name="hitTrans"/>; only hits have one.</param>
    public SceneObject? CreateVisualEffect(EffectObjectData effect, Vector3 hitPoint, Transform? hitTrans, float speed, bool hitEffect, float scale)
    {
        // The target of a delayed effect may be destroyed by now.
        if (effect.Name == "" || hitTrans is { IsDestroyed: true } || effect.HideEffectWhenNoVisible && !IsActorVisible())
            return null;
        var option = (AddEffectBehindRoleOptionEnum)effect.BehindRole;
        if (option == AddEffectInCameraUi)
        {
            ShowByScript(effect);
            return null;
        }
        var origin = effect.Binding && _frames.m_visualObject is { } picture ? picture : _effectPoint!;
        var target = hitTrans ?? origin;
        var position = hitEffect
            ? hitPoint + InUnits(effect.OffPosition)
            : ConvertX(InUnits(effect.Position), target, origin);
        if (!hitEffect)
            target = origin;
        var facing = target.Rotation;
        var right = facing.Near(GameDefine.RIGHT);
        if (!right && !facing.Near(GameDefine.LEFT))
            GameDebug.LogWarning(Tag, facing);

        position += GameLogic.GetEffectRelativePos(option, target.Owner);
        var angles = new Vector3(0, 0, -effect.Rotation);
        var size = (effect.Scale is { X: not 0 } own ? own.X : 1) * scale;
        var flip = 1;
        var isFullScreen = option is AddEffectFullScreenLayer or AddEffectFullScreenTopFront;
        if (isFullScreen)
        {
            if (SceneFight.Instance?.mEffectCamera is not { Children: [var screenRoot, ..] })
                return null;
            (position, angles, size, target) = (new(0, 0, GameDefine.EFFECT_CAM_DIS), Vector3.Zero, 1, screenRoot.Transform);
            flip = effect.Rotation != 0 && !right ? -1 : 1;
        }
        var order = option switch { AddEffectInRoleUp => 1, AddEffectInRoleDown => 1000, _ => 0 };
        var loop = effect.DurationBinding || effect.CustomDurationId != 0;
        var shown = GameLogic.CreateFightEffectFromPool(
            effect.Name, position, angles, target.Owner, effect.Binding, size, speed, loop, GameLogic.GetEffectSortingLayer(option), flip, order);
        if (isFullScreen)
            GameUtility.SetRenderLayer(shown, option == AddEffectFullScreenTopFront ? GameLogic.g_LayerSceneFront : GameLogic.g_LayerSceneMain);
        return shown;
    }

    private static void ShowByScript(EffectObjectData effect)
    {
        if (FightLuaLogic.Instance?.mFightRoundSandBox?.Get<Scripting.LuaFunction>("FightEffectInCameraUI") is { } show)
            show.Call(ProtoHelper.ToLuaTable(effect));
        else
            GameDebug.LogWarning(Tag, $"no round script shows {effect.Name}");
    }

    /// <summary>Converts a position from one local space to another, but only its x. Height and depth stay as they are.</summary>
    private static Vector3 ConvertX(Vector3 position, Transform from, Transform to) =>
        position with { X = to.ToLocal(from.ToWorld(position)).X };

    private static Vector3 InUnits(Vector2Proto? hundredths) => new(hundredths.ToVector2() / ActionVectors.PerUnit, 0);
}
