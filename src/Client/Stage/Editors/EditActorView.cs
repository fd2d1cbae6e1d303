/*
 * Shows the chosen animation through a clone of its object, so playing, scaling and moving act on
 * the copy. Each frame checks that the clone still exists and has the chosen name, then advances
 * it, updates the objects on its hooks and applies the movement keys. The panel's buttons control
 * the same clone, and stepping by single frames records the held objects' places before the frame
 * changes.
 */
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
/// Plays one animation of a figure, also frame by frame, together with what the figure holds. While the animation is paused, moving a held
/// object sets its place in that frame. W, S, A and D move the figure.
/// </summary>
public sealed class EditActorView : Component
{
    private const float Speed = 2.3f;
    private const float Growth = 0.02f;

    private static readonly (Key Key, Vector3 Direction)[] _moveKeys =
        [(Key.W, Vector3.UnitY), (Key.S, -Vector3.UnitY), (Key.A, -Vector3.UnitX), (Key.D, Vector3.UnitX)];

    /// <summary>The animation to show.</summary>
    public AnimationState2D? m_ViewAnim;

    /// <summary>The templates of the objects that the figure holds, by hook numbers.</summary>
    public List<Template?> mHookObject = [];

    private readonly SceneObject?[] _heldObjects = new SceneObject?[GameDefine.MAX_HOOK_NUM];
    private ActorAvatarPalette2D _avatar = null!;
    private EditActorPalette _palette = null!;
    private AnimationState2D? _shown;
    private SceneObject? _hooks;

    /// <summary>The first row with this preview template.</summary>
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
        // It may have been deleted in the inspector.
        _shown = _shown.Alive();
        // Names are compared because _shown is a clone, never the same object as m_ViewAnim. A
        // deleted clone counts as having no name, so it is made again in this same frame. Choosing
        // another animation with an equal name goes unnoticed.
        if (m_ViewAnim.Alive()?.Name != _shown?.Name)
            ShowChosen();
        if (_shown is null)
            return;
        var delta = GameTime.deltaTime;
        _shown.ManualUpdate(delta);
        // The list is public and can change its length. UpdateHook indexes it by hook number, so
        // with any other count the hooks are left alone.
        if (mHookObject.Count == GameDefine.MAX_HOOK_NUM)
        {
            for (var id = 0; id < _heldObjects.Length; id++)
                UpdateHook(id);
        }
        foreach (var (key, direction) in _moveKeys)
        {
            // Held keys add up: W with D moves diagonally at about 3.25 units a second, and W with
            // S cancels out.
            if (Keyboard.IsDown(key))
                _shown.Transform.LocalPosition += direction * Speed * delta;
        }
    }

    private void ShowChosen()
    {
        _shown?.Owner.Destroy();
        _shown = null;
        // Forgets the old figure's objects, so that UpdateHook makes new ones for the new figure.
        Array.Clear(_heldObjects);
        if (m_ViewAnim.Alive() is not { } chosen)
            return;
        var copy = chosen.Owner.Clone(Owner);
        // OnFrame compares this name with the choice; if it differed, the figure would be cloned
        // again every frame.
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
        // The part before the first underscore names the actor: "1001_stand_2" gives "1001". A
        // name without an underscore gives an empty string.
        _avatar.InitAvatarPalette2D(chosen.Name.Split('_', 2) is [var actor, _] ? actor : "");
        _avatar.AddSpriteRenderer(render);
        _palette.InitEditPalette(_avatar, 1, reset: true);
        _shown.mMode = WrapMode2D.Loop;
    }

    private void UpdateHook(int id)
    {
        _heldObjects[id] = _heldObjects[id].Alive();
        // A new object takes its template's name below, so the next frame sees no change. An
        // emptied slot does count as one: the old object is destroyed and nothing replaces it. An
        // object deleted elsewhere is made again.
        var changed = mHookObject[id]?.Name != _heldObjects[id]?.Name;
        if (changed)
        {
            _heldObjects[id]?.Destroy();
            _heldObjects[id] = mHookObject[id]?.Instantiate(_hooks);
            _heldObjects[id]?.Name = mHookObject[id]!.Name;
            _heldObjects[id]?.Transform.LocalScale = Vector3.One;
        }
        // While the animation is paused, the author moves the object.
        if (_heldObjects[id] is { } held && (changed || !_shown!.IsPause()))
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
        // Both results are fetched before the test, because calling the buttons inside the
        // condition would skip the second one whenever the first is pressed.
        var back = Gui.Button(27, 16, 10, 6, "上一帧");
        var forward = Gui.Button(27, 24, 10, 6, "下一帧");
        if (back || forward)
            Step(forward ? 1 : -1);
        // The button does nothing: hook points only exist as long as the shown figure.
        Gui.Button(27, 32, 10, 6, "保存");
    }

    private void Step(int step)
    {
        // Must come before the step: placing the objects for the new frame overwrites their
        // transforms, and a place set by hand would be lost. They are placed here because
        // UpdateHook doesn't do it while the animation is paused.
        for (var id = 0; id < _heldObjects.Length; id++)
        {
            if (_heldObjects[id] is { } held)
                _shown!.RecordHook(id, held.Transform);
        }
        _shown!.Step(step);
        for (var id = 0; id < _heldObjects.Length; id++)
        {
            if (_heldObjects[id] is { } held)
                _shown.SetHookObjectTrans(held.Transform, id);
        }
    }
}
