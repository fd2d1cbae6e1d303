using System.Globalization;
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Time;
using Zvk.Client.Stage.Figures;
using Zvk.Client.Tables;
using Zvk.Engine.Graphics;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Panels;
using Zvk.Engine.Templates;
using Zvk.Schema;

namespace Zvk.Client.Stage.Editors;

/// <summary>
/// Plays one animation of somebody, frame by frame if need be, with things in its hands. Whoever moves such a thing while the
/// animation is held sets where it is in that frame. W, S, A and D push the figure about.
/// </summary>
public sealed class EditActorView : Component
{
    private const float Speed = 2.3f;
    private const float Growth = 0.02f;

    private static readonly (Key Key, Vector3 Way)[] _ways =
        [(Key.W, Vector3.UnitY), (Key.S, -Vector3.UnitY), (Key.A, -Vector3.UnitX), (Key.D, Vector3.UnitX)];

    /// <summary>What to look at.</summary>
    public AnimationState2D? m_ViewAnim;

    /// <summary>What it holds, by hook numbers.</summary>
    public List<Template?> mHookObject = [];

    private readonly SceneObject?[] _held = new SceneObject?[GameDefine.MAX_HOOK_NUM];
    private ActorAvatarPalette2D _avatar = null!;
    private EditActorPalette _palette = null!;
    private AnimationState2D? _shown;
    private SceneObject? _hooks;

    /// <summary>The first row whose preview is called so.</summary>
    public ActorConfig? GetActorConfig(string actor) => XlsxDataManager.Data?.ActorConfig.FirstOrDefault(row => row.PrefabRes == actor);

    public void AddHookObject(string actor) { }

    protected override void OnStart()
    {
        _avatar = Add<ActorAvatarPalette2D>();
        _palette = Add<EditActorPalette>();
        mHookObject = [.. new Template?[GameDefine.MAX_HOOK_NUM]];
        Panels.Show(DrawPanel);
    }

    protected override void OnDestroyed() => Panels.Hide(DrawPanel);

    protected override void OnFrame()
    {
        // The tree beside it may delete them.
        _shown = _shown.Alive();
        if (m_ViewAnim.Alive()?.Name != _shown?.Name)
            Change();
        if (_shown is null)
            return;
        var delta = GameTime.deltaTime;
        _shown.ManualUpdate(delta);
        if (mHookObject.Count == GameDefine.MAX_HOOK_NUM)
        {
            for (var id = 0; id < _held.Length; id++)
                UpdateHook(id);
        }
        foreach (var (key, way) in _ways)
        {
            if (Keyboard.IsDown(key))
                _shown.Transform.LocalPosition += way * Speed * delta;
        }
    }

    private void Change()
    {
        _shown?.Owner.Destroy();
        _shown = null;
        Array.Clear(_held);
        if (m_ViewAnim.Alive() is not { } chosen)
            return;
        var copy = chosen.Owner.Clone(Owner);
        copy.Name = chosen.Name;
        copy.Active = true;
        _shown = copy.Get<AnimationState2D>()!;
        var render = copy.Get<SpriteRenderer>()!;
        render.SharedMaterial = ResourceManager.Instance?.GetMaterial("Dependencies/Material/SpritePalette") ?? render.SharedMaterial;
        _shown.ManualStart();
        _shown.Play();
        _hooks = new SceneObject("HookRoot");
        GameUtility.InitLocalPosition(_hooks.Transform, copy.Transform);
        _hooks.Transform.LocalScale = new(1, 1, 0.01f);
        _avatar.InitAvatarPalette2D(chosen.Name.Split('_', 2) is [var actor, _] ? actor : "");
        _avatar.AddSpriteRenderer(render);
        _palette.InitEditPalette(_avatar, 1, reset: true);
        _shown.mMode = WrapMode2D.Loop;
    }

    private void UpdateHook(int id)
    {
        _held[id] = _held[id].Alive();
        var changed = mHookObject[id]?.Name != _held[id]?.Name;
        if (changed)
        {
            _held[id]?.Destroy();
            _held[id] = mHookObject[id]?.Instantiate(_hooks);
            _held[id]?.Name = mHookObject[id]!.Name;
            _held[id]?.Transform.LocalScale = Vector3.One;
        }
        // While it is held, its author puts things where they belong.
        if (_held[id] is { } held && (changed || !_shown!.IsPause()))
            _shown!.SetHookObjectTrans(held.Transform, id);
    }

    private void DrawPanel()
    {
        if (_shown is null)
            return;
        if (Gui.Button(2, 8, 10, 6, "播放"))
            _shown.Play();
        if (Gui.Button(2, 16, 10, 6, "停止"))
            _shown.Stop(true);
        if (Gui.Button(2, 24, 10, 6, "暂停"))
            _shown.Pause();
        if (Gui.Button(2, 32, 10, 6, "恢复"))
            _shown.Resume();
        Gui.Box(2, 40, 10, 6, "时间" + _shown.length.ToString("0.###", CultureInfo.InvariantCulture));
        if (Gui.Button(2, 48, 10, 6, "放大"))
            _shown.Transform.LocalScale += new Vector3(Growth);
        if (Gui.Button(2, 56, 10, 6, "缩小"))
            _shown.Transform.LocalScale -= new Vector3(Growth);
        if (_shown.spRender?.Sprite is { } sprite)
            DrawFrame(sprite);
    }

    private void DrawFrame(Sprite sprite)
    {
        Gui.Box(27, 8, 40, 6, $"序号: {_shown!.index} 图片: {sprite.Name}");
        var back = Gui.Button(27, 16, 10, 6, "上一帧");
        var on = Gui.Button(27, 24, 10, 6, "下一帧");
        if (back || on)
            Step(on ? 1 : -1);
        // Hook points live as long as what is shown.
        Gui.Button(27, 32, 10, 6, "保存");
    }

    private void Step(int step)
    {
        for (var id = 0; id < _held.Length; id++)
        {
            if (_held[id] is { } held)
                _shown!.RecordHook(id, held.Transform);
        }
        _shown!.Step(step);
        for (var id = 0; id < _held.Length; id++)
        {
            if (_held[id] is { } held)
                _shown.SetHookObjectTrans(held.Transform, id);
        }
    }
}
