using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Effects;
using Zvk.Client.Tables;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Stage.Figures;

/// <summary>
/// Shows a figure in a window, right above the texture widget of its object, with what it holds. It stands on the object, whose
/// scale gives it its size.
/// </summary>
public sealed class ActorUIPreview : PanelFollower
{
    /// <summary>Interface units to a unit of figures, whose pixels become 1.8 units large.</summary>
    private const float Size = 180;

    private const string Layer = "UI";

    private readonly List<ActorHookInfo> mHookList = [];
    private readonly List<MeshRenderer> _held = [];
    private SceneObject? m_effectInstance;
    private SpriteRenderer? m_renderer;
    private AnimationState2D? m_anim2D;
    private int m_actorID;
    private int m_changeCount;
    private int m_resourceNum = 3;
    private float m_speed = 1;

    protected override bool HasContent => m_effectInstance.IsAlive() && m_renderer is not null;

    /// <summary>Shows somebody of the table of actors, dressed in a row of their palette. Null when there is nothing to show.</summary>
    public SceneObject? ResetActor(int actorID, int closeIndex)
    {
        if (actorID != m_actorID)
        {
            Clear();
            if (XlsxDataManager.Data?.ActorConfig.Get(actorID) is { } row)
                Show(row);
        }
        m_renderer?.Material.SetFloat("_PaletteIndex", closeIndex);
        return m_effectInstance;
    }

    /// <summary>After so many changes what they loaded is let go.</summary>
    public void SetReleaseNum(int val) => m_resourceNum = val;

    public void SetPlaySpeed(float val) => m_speed = val;

    public void ReleaseResource()
    {
        ResourceManager.Instance?.ReleaseTemporaryAssetBundle(unloadAsset: false);
        LuaManager.Instance?.GarbageCollect();
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Optimized, blocking: false);
    }

    public void UpdateHookObj()
    {
        foreach (var hook in mHookList)
            m_anim2D?.SetHookObjectTrans(hook.hookTrans, hook.hookIndex);
    }

    protected override void TakeOrder(int order) => GameUtility.SetRenderSorting(m_effectInstance, "", order);

    protected override void TakeQueue(int queue)
    {
        m_renderer!.Material.RenderQueue = queue;
        foreach (var held in _held)
            held.Material.RenderQueue = queue;
    }

    protected override void TakeAlpha(float alpha)
    {
        m_renderer!.Color = m_renderer.Color with { A = alpha };
        foreach (var held in _held)
            held.Material.SetColor("_TintColor", held.Material.GetColor("_TintColor") with { A = alpha });
    }

    protected override void OnEnabled() => SetShown(true);

    protected override void OnDisabled() => SetShown(false);

    protected override void OnFrame()
    {
        if (m_effectInstance is not { IsDestroyed: false, ActiveInHierarchy: true } || m_anim2D is null)
            return;
        m_anim2D.ManualUpdate(GameTime.unscaledDeltaTime * m_speed);
        UpdateHookObj();
    }

    private void SetShown(bool shown)
    {
        if (m_effectInstance.IsAlive())
            m_effectInstance.Active = shown;
    }

    private void Clear()
    {
        m_actorID = 0;
        if (m_effectInstance is null)
            return;
        mHookList.Clear();
        _held.Clear();
        m_effectInstance.DestroyNow();
        (m_effectInstance, m_renderer, m_anim2D) = (null, null, null);
        if (++m_changeCount < m_resourceNum)
            return;
        m_changeCount = 0;
        ReleaseResource();
    }

    private void Show(ActorConfig row)
    {
        if (ResourceManager.Instance?.GetActorPreviewTemplate(row.PrefabRes) is not { } figure)
            return;
        m_actorID = row.Id;
        m_effectInstance = figure;
        var seen = figure.Children[0];
        Hold(row, seen);
        GameUtility.InitLocalPosition(figure.Transform, Transform);
        GameUtility.SetRenderLayer(figure, Layer);

        m_renderer = seen.Get<SpriteRenderer>();
        m_anim2D = seen.Get<AnimationState2D>();
        BeginFollowing();
        if (m_renderer is not null && m_anim2D is not null)
        {
            m_anim2D.mMode = WrapMode2D.Loop;
            m_anim2D.ManualStart();
            m_anim2D.Play();
            m_anim2D.ChangeShaderTexture(m_renderer);
        }
        UpdateHookObj();
        figure.Transform.LocalScale = new(Size);
        SetShown(IsActive);
    }

    /// <summary>Gives the figure what it holds, flat enough to lie between two widgets.</summary>
    private void Hold(ActorConfig row, SceneObject figure)
    {
        var root = new SceneObject("HookRoot", figure);
        root.Transform.LocalScale = new Vector3(1, 1, 0.01f);
        foreach (var name in row.HookObject)
        {
            if (name == "")
                continue;
            var held = ResourceManager.Instance?.GetHookObject(name) ?? new SceneObject(name);
            GameUtility.InitLocalPosition(held.Transform, root.Transform);
            mHookList.Add(new() { hookIndex = mHookList.Count, hookTrans = held.Transform });
        }
        root.GetAllBelow(_held, includeInactive: true);
    }
}
