using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Time;
using Zvk.Client.Tables;
using Zvk.Client.Ui.Effects;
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
    /// <summary>How many units of the interface a unit of a figure becomes. A pixel of its frames is then 1.8 units large.</summary>
    private const float Size = 180;

    private const string Layer = "UI";

    private readonly List<ActorHookInfo> _hooks = [];
    private readonly List<Renderer> _held = [];
    private SceneObject? _figure;
    private SpriteRenderer? _renderer;
    private AnimationState2D? _animation;
    private int _actorId;
    private int _changes;
    private int _changesToRelease = 3;
    private float _speed = 1;

    protected override bool HasContent => _figure.IsAlive() && _renderer is not null;

    /// <summary>
    /// Shows an actor from the table of actors, in the colours of a row of its palette. Null when there is nothing to show.
    /// </summary>
    public SceneObject? ResetActor(int actorID, int closeIndex)
    {
        if (actorID != _actorId)
        {
            Clear();
            if (XlsxDataManager.Data?.ActorConfig.Get(actorID) is { } row)
                Show(row);
        }
        _renderer?.Material.SetFloat("_PaletteIndex", closeIndex);
        return _figure;
    }

    /// <summary>Sets after how many changes of the figure unused resources are released.</summary>
    public void SetReleaseNum(int val) => _changesToRelease = val;

    public void SetPlaySpeed(float val) => _speed = val;

    public void ReleaseResource()
    {
        ResourceManager.Instance?.ReleaseTemporaryAssetBundle(unloadAsset: false);
        LuaManager.Instance?.GarbageCollect();
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Optimized, blocking: false);
    }

    public void UpdateHookObj()
    {
        foreach (var hook in _hooks)
            _animation?.SetHookObjectTrans(hook.hookTrans, hook.hookIndex);
    }

    protected override void TakeOrder(int order) => GameUtility.SetRenderSorting(_figure, "", order);

    protected override void TakeQueue(int queue)
    {
        _renderer!.Material.RenderQueue = queue;
        foreach (var held in _held)
            held.Material.RenderQueue = queue;
    }

    protected override void TakeAlpha(float alpha)
    {
        _renderer!.Color = _renderer.Color with { A = alpha };
        ActorAnimation2D.FadeHeld(_held, alpha);
    }

    protected override void OnEnabled() => SetShown(true);

    protected override void OnDisabled() => SetShown(false);

    protected override void OnFrame()
    {
        if (_figure is not { IsDestroyed: false, ActiveInHierarchy: true } || _animation is null)
            return;
        _animation.ManualUpdate(GameTime.unscaledDeltaTime * _speed);
        UpdateHookObj();
    }

    private void SetShown(bool shown)
    {
        if (_figure.IsAlive())
            _figure.Active = shown;
    }

    private void Clear()
    {
        _actorId = 0;
        if (_figure is null)
            return;
        _hooks.Clear();
        _held.Clear();
        _figure.DestroyNow();
        (_figure, _renderer, _animation) = (null, null, null);
        if (++_changes < _changesToRelease)
            return;
        _changes = 0;
        ReleaseResource();
    }

    private void Show(ActorConfig row)
    {
        if (ResourceManager.Instance?.GetActorPreviewTemplate(row.PrefabRes) is not { } figure)
            return;
        _actorId = row.Id;
        _figure = figure;
        var body = figure.Children[0];
        AddHookObjects(row, body);
        GameUtility.InitLocalPosition(figure.Transform, Transform);
        GameUtility.SetRenderLayer(figure, Layer);

        _renderer = body.Get<SpriteRenderer>();
        _animation = body.Get<AnimationState2D>();
        BeginFollowing();
        if (_renderer is not null && _animation is not null)
        {
            _animation.mMode = WrapMode2D.Loop;
            _animation.ManualStart();
            _animation.Play();
            _animation.ChangeShaderTexture(_renderer);
        }
        UpdateHookObj();
        figure.Transform.LocalScale = new(Size);
        SetShown(IsActive);
    }

    /// <summary>Gives the figure what it holds, flat enough to lie between two widgets.</summary>
    private void AddHookObjects(ActorConfig row, SceneObject figure)
    {
        var root = new SceneObject("HookRoot", figure);
        root.Transform.LocalScale = new Vector3(1, 1, 0.01f);
        foreach (var name in row.HookObject)
        {
            if (name == "")
                continue;
            var held = ResourceManager.Instance?.GetHookObject(name) ?? new SceneObject(name);
            GameUtility.InitLocalPosition(held.Transform, root.Transform);
            _hooks.Add(new() { hookIndex = _hooks.Count, hookTrans = held.Transform });
        }
        root.GetAllBelow(_held, includeInactive: true);
    }
}
