using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Scripting;

namespace Zvk.Client.Stage.Figures;

/// <summary>
/// Animations of drawn frames. Only the one that plays is updated; its frame is copied to the renderer on this object and to the shadow,
/// and the hook objects follow it.
/// </summary>
public sealed class ActorAnimation2D : ActorAnimation
{
    internal const string SmoothKeyword = "SMOOTH_ON";

    private static readonly Vector3 _hookScale = new(1, 1, 0.01f);
    private static readonly Vector3 _hookScaleLeft = new(-1, 1, 0.01f);

    private readonly List<AnimationState2D> _states = [];
    private readonly List<ActorHookInfo> _hooks = [];
    private readonly List<Renderer> _held = [];
    private AnimationState2D? _current;
    private SpriteRenderer? _render;
    private Transform? _hookRoot;
    private Vector3 _rotateCenter;

    /// <summary>The inactive parent of all animations, so that they cost nothing when the actor moves.</summary>
    private SceneObject Parked => field ??= new("Animations", Owner) { Active = false };

    /// <summary>What the actor holds, by its hook numbers. Fill it between <see cref="InitAnimation2D"/> and <see cref="InitAnimation"/>.</summary>
    public List<string> m_hooks = [];

    protected override void OnDestroyed() => _states.ForEach(static state => state.Forget());

    /// <param name="animObj">Carries the frames; the set gets its own copy.</param>
    /// <param name="delay">Seconds for each frame, 0 for as long as they were made for.</param>
    /// <param name="mode">0 for a loop.</param>
    public void AddAnimation(SceneObject animObj, ActionLogicData logicData, float delay, int mode)
    {
        var copy = animObj.Clone(Parked);
        copy.Transform.LocalPose = Pose.Origin;
        var state = copy.Get<AnimationState2D>()!;
        state.animName = logicData.name;
        state.mMode = mode == 0 ? WrapMode2D.Loop : WrapMode2D.Once;
        if (delay != 0)
            state.mDelay = delay;
        _states.Add(state);
        mLogicDataList.Add(logicData);
        copy.Active = false;
    }

    /// <summary>Call it once all animations were added.</summary>
    public void InitAnimation2D(string actor)
    {
        m_hooks.Clear();
        mActor = actor;
        _render = Get<SpriteRenderer>();
        Material? material = null;
        for (var i = 0; i < _states.Count; i++)
        {
            var state = _states[i];
            state.ManualStart();
            state.Owner.Layer = Owner.Layer;
            if (state.spRender is { } own && _render is not null)
                (own.SortingLayer, own.SortingOrder) = (_render.SortingLayer, _render.SortingOrder);
            FixLogicData(mLogicDataList[i], state.length);
            material ??= state.spRender?.SharedMaterial;
        }
        if (material is not null && _render is not null)
            _render.SharedMaterial = material;
        Transform.LocalScale = new(GameDefine.ANIM_SCALE);
    }

    public override void InitAnimation(Transform trans)
    {
        base.InitAnimation(trans);
        _hookRoot = new SceneObject("HookRoot", Owner).Transform;
        _hookRoot.LocalScale = _hookScale;
        foreach (var name in m_hooks)
        {
            if (name != "")
                AddHook(name);
        }
    }

    public override void InitShadowRender(ActorShadowType type, Color col, bool ambient, Vector4 dir)
    {
        base.InitShadowRender(type, col, ambient, dir);
        mShadow.CreateShadow();
        // The kind of the shadow may change in the middle of an action.
        if (_current is not null)
            ShowFrame(begins: true);
        BindAs<LuaTable>(ConfigDataManager.PreferencesPath, OnGamePreferencesChanged, autoTrigger: true);
    }

    public AnimationState2D? GetAnimationState2D(string name)
    {
        foreach (var state in _states)
        {
            if (state.animName == name)
                return state;
        }
        return null;
    }

    public override AnimState GetNewAnimState(string name)
    {
        mNewState.state2D = GetAnimationState2D(name);
        return mNewState;
    }

    public override float GetPaletteIndex() => _render?.Material.GetFloat("_PaletteIndex") ?? 0;

    public override void SetHookRenderOrder(int val)
    {
        foreach (var hook in _hooks)
            GameUtility.SetRenderSorting(hook.hookTrans.Owner, "", val);
    }

    public override void SetAlpha(float val)
    {
        base.SetAlpha(val);
        FadeHeld(_held, val);
    }

    /// <summary>Fades what an actor holds.</summary>
    internal static void FadeHeld(List<Renderer> held, float alpha)
    {
        foreach (var renderer in held)
        {
            if (renderer is MeshRenderer)
                renderer.Material.SetColor("_TintColor", renderer.Material.GetColor("_TintColor") with { A = alpha });
            else
                renderer.Fade = alpha;
        }
    }

    public override void SetMaskColor(Color32 val)
    {
        foreach (var held in _held)
            held.Material.SetColor("_TintColor", val);
    }

    public override void SetAddColor(Color col)
    {
        foreach (var held in _held)
            held.Material.SetColor("_AddColor", col);
    }

    public override void UpdateAnimation(float delta)
    {
        if (_current is null)
            return;
        _current.ManualUpdate(delta);
        ShowFrame(begins: false);
        base.UpdateAnimation(delta);
    }

    public override AnimState SyncAnimation(string sAnimName, float speedRate)
    {
        base.SyncAnimation(sAnimName, speedRate);
        _current = mAnimState.state2D = GetAnimationState2D(sAnimName);
        if (_current is null)
        {
            GameDebug.LogWarning(Tag, sAnimName);
            return mAnimState;
        }
        Transform.LocalPosition = AnchorOf(_current);
        _current.speed = speedRate;
        _current.Play();
        ShowFrame(begins: true);
        return mAnimState;
    }

    public override void ResetAnimationRotate(float val, bool init, Vector3 center)
    {
        base.ResetAnimationRotate(val, init, center);
        _rotateCenter = center;
    }

    public override void UpdateRenderPosition()
    {
        if (_current is null || mParent is null)
            return;
        mShadow.UpdateShadowPosition(_current.mAnchor);
        var facing = mParent.Rotation;
        var left = !facing.Near(GameDefine.RIGHT);
        if (left && !facing.Near(GameDefine.LEFT))
            GameDebug.LogWarning(Tag, facing);
        if (_hookRoot is not null)
            _hookRoot.LocalPose = new(Vector3.Zero, facing, left ? _hookScaleLeft : _hookScale);
        mShadow.SetShadowRotate(left ? GameDefine.SHADOW_LEFT : GameDefine.SHADOW_RIGHT);
        PlacePicture(Transform, mParent, _current.mAnchor, mAnimRotate, _rotateCenter);
    }

    /// <summary>Places a picture at its anchor, leaning to the camera of the fight, and turned if its action wants that.</summary>
    /// <param name="body">What it belongs to, and lies below.</param>
    /// <param name="center">The point about which it turns, in hundredths of a unit from the anchor.</param>
    internal static void PlacePicture(Transform picture, Transform body, float anchor, float turn, Vector3 center)
    {
        var offset = GameDefine.GetAnchorPoint(anchor, picture.LocalScale.X);
        picture.LocalPose = new(offset, GameLogic.GetFightRotate(body.Rotation), picture.LocalScale);
        if (turn == 0)
            return;
        if (!body.Rotation.Near(GameDefine.RIGHT))
            center.X = -center.X;
        var pivot = body.Position + offset + center / ActionVectors.PerUnit;
        var turned = Quaternion.CreateFromAxisAngle(picture.Forward, turn * (MathF.PI / 180));
        picture.Position = pivot + Vector3.Transform(picture.Position - pivot, turned);
        picture.Rotation = turned * picture.Rotation;
    }

    public void UpdateHookObj()
    {
        foreach (var hook in _hooks)
            _current!.SetHookObjectTrans(hook.hookTrans, hook.hookIndex);
    }

    /// <summary>Smooths the edges of figure and shadow if the player's settings say so. Without any settings they are smooth.</summary>
    public void OnGamePreferencesChanged(LuaTable? table)
    {
        _render?.Material.SetKeyword(SmoothKeyword, Choice("roleQuality") != 0);
        mShadow.OnShadowPreferencesChanged(SmoothKeyword, Choice("shadowQuality"));

        int Choice(string name) => table?.Find("runtimeSettings." + name, 0) ?? 1;
    }

    private void AddHook(string name)
    {
        var held = ResourceManager.Instance?.GetHookObject(name) ?? new SceneObject(name);
        GameUtility.InitLocalPosition(held.Transform, _hookRoot);
        if (_render is not null)
            GameUtility.SetRenderSorting(held, _render.SortingLayer, _render.SortingOrder);
        _hooks.Add(new() { hookIndex = _hooks.Count, hookTrans = held.Transform });
        _held.AddRange(held.GetAllBelow<Renderer>(includeInactive: true));
    }

    /// <summary>Shows the current frame on the figure and its shadow, and moves the hook objects.</summary>
    private void ShowFrame(bool begins)
    {
        _current!.SetSpriteRenderer(_render, begins);
        _current.SetSpriteRenderer(mShadow.GetShadowRender(), begins && mShadow.NeedRenderTexture());
        mShadow.UpdateShadowTexture();
        UpdateHookObj();
    }

    private Vector3 AnchorOf(AnimationState2D state) => GameDefine.GetAnchorPoint(state.mAnchor, Transform.LocalScale.X);
}
