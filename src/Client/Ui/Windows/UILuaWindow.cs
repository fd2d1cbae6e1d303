using Zvk.Client.Core.Data;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Sound;
using Zvk.Client.Core.Time;
using Zvk.Client.Scene;
using Zvk.Client.Tables;
using Zvk.Client.Ui.Effects;
using Zvk.Client.Ui.Order;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Schema;
using Zvk.Scripting;
using Zvk.Widgets;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Motion;
using Zvk.Widgets.Sprites;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// The component at the root of every window. It calls the hooks of the window's script, and opens the bars and plays the sounds
/// that the window's row in the window table asks for. <see cref="UIWindowManager"/> opens and closes it.
/// <para>
/// An open window is <see cref="InUse"/>. While its closing animation plays it is also <see cref="Recycling"/>, and while its last hooks run
/// <see cref="IsLeaving"/>. After that it is none of these: inactive, but kept for the next time.
/// </para>
/// </summary>
public class UILuaWindow : DelegatedBehaviour
{
    /// <summary>Tweens of this group play when the window opens.</summary>
    public const int EntryTweenGroup = 100;

    /// <summary>
    /// How long after its opening a window ignores presses, in <see cref="Clock.SeenTime"/>: longer than its entry tweens play,
    /// and than a hasty double click takes.
    /// </summary>
    private const float SecondsToSettle = 0.35f;

    private const string BackgroundEffect = "P_BGani_01_L";

    /// <summary>The widget that shows the animated background, if the window has one.</summary>
    public SceneObject? m_effectBG;

    /// <summary>Panel depths to restore: one set for each time the window was opened again while it was open.</summary>
    private readonly Stack<Dictionary<int, int>> _contexts = new();

    private List<Tween> _entryTweens = [];
    private WindowHooks _hooks = WindowHooks.None;
    private StateAnimator? _animator;
    private SortMate? _sortMate;
    private string _musicBefore = "";
    private float _openedAt = float.MinValue;
    private int _openings;
    private bool _initialized;
    private bool _widgetDepthsDirty;

    public LuaInjector? m_luaInjector { get; private set; }

    /// <summary>The window's row in the window table; an empty one when there is none.</summary>
    public UIWindowConfig Config => field ??= XlsxDataManager.Data?.UIWindowConfig.Get(UIWindowManager.NameOf(Owner)) ?? new();

    /// <summary>Open or closing. A window that is not in use is inactive.</summary>
    [Momentary]
    public bool InUse
    {
        get;
        set
        {
            field = value;
            Owner.Active = value;
            if (!value && Config.ShowSort)
                UIWindowManager.Instance?.PopSortMate(null);
        }
    } = true;

    /// <summary>The window is being closed.</summary>
    [Momentary]
    public bool Recycling { get; set; }

    /// <summary>Whether the details of an item, opened from this window, also tell where the item can be found.</summary>
    [Momentary]
    public bool ShowSource { get; set; }

    /// <summary>What the shared sort bar is set to while this window is on top.</summary>
    [Momentary]
    public SortMate? SortMate
    {
        get => _sortMate;
        set
        {
            if (_sortMate is not null && _sortMate != value)
                UIWindowManager.Instance?.ChangeCurrentSortMate(_sortMate, value);
            _sortMate = value;
        }
    }

    /// <summary>
    /// The window has been open for a moment and isn't closing. Until then it ignores presses: they were meant for what was there
    /// before.
    /// </summary>
    public bool IsSettled => InUse && !Recycling && !IsNew;

    /// <summary>No entry tween is playing.</summary>
    public bool TweenerAnimEnd => !_entryTweens.Exists(static tween => tween.IsActive);

    internal bool IsFadingIn => InUse && !Recycling && IsNew && Config.AutoPlayTween;

    private bool IsNew => Clock.SeenTime - _openedAt < SecondsToSettle;

    internal bool HasContext => _contexts.Count > 0;

    /// <summary>The bars and sounds of at least one opening haven't been taken back yet by <see cref="OnRecycle"/>.</summary>
    internal bool HasOpenings => _openings > 0;

    /// <summary>
    /// A requested opening is still to come, and hasn't been closed meanwhile. Each request but the first saves a context, and the end of a
    /// closing takes one back. Windows with a fixed depth have none.
    /// </summary>
    internal bool IsDueToOpen => InUse && (Config.Depth != 0 ? !Recycling : _openings < _contexts.Count + (Recycling ? 0 : 1));

    /// <summary>The window has closed, and its script's last hooks are running. They may open it again.</summary>
    internal bool IsLeaving { get; set; }

    /// <summary>
    /// The routine that waits for the closing animation. The manager stops it if the window has to close or open again sooner.
    /// </summary>
    internal Routine? Closing { get; set; }

    /// <summary>Called once, when the window has been made and has its parent.</summary>
    public void Setup()
    {
        var name = UIWindowManager.NameOf(Owner);
        if (Config.Name != name)
            GameDebug.LogError("UI", $"Missing window config for: {name}");
        ShowSource = Config.ShowSource;
        m_luaInjector = Get<LuaInjector>();
        _hooks = new(m_luaInjector?.Sandbox);
        // Without SetupWindow the buttons have no handlers, so the player couldn't close the window.
        if (m_luaInjector is { IsBroken: true } && _hooks.SetupWindow is null)
            throw new InvalidOperationException($"{name} can't open, because an error has stopped its script");
        foreach (var button in Owner.GetAllBelow<ButtonColor>(includeInactive: true))
            button.Initialize();
        _entryTweens = Owner.GetAllBelow<Tween>(includeInactive: true).FindAll(static tween => tween.group == EntryTweenGroup);
        foreach (var tween in _entryTweens)
        {
            tween.Enabled = false;
            tween.ResetToBeginning();
        }
        _animator = Get<StateAnimator>();
        _hooks.SetupWindow?.Invoke();
    }

    public void Init()
    {
        _openedAt = Clock.SeenTime;
        var first = !_initialized;
        _initialized = true;
        var steps = new EveryStep();
        if (first)
            steps.Do(() => _hooks.InitWindow?.Invoke());
        if (Config.AutoPlayTween)
            steps.Do(PlayWindowTweens);
        steps.End();
    }

    public void Uninit()
    {
        ClearUp();
        _initialized = false;
        _hooks.UninitWindow?.Invoke();
    }

    /// <summary>Also ends what the window's script has subscribed to through its injector.</summary>
    public override void ClearUp()
    {
        base.ClearUp();
        m_luaInjector.Alive()?.ClearUp();
    }

    public void Focus(bool on)
    {
        if (on)
            ResetEffectRenderOrder();
        _hooks.Focus?.Invoke(on);
    }

    public void Back() => _hooks.BackWindow?.Invoke();

    /// <summary>Gives effects and figures in the window the present depth of their panel.</summary>
    public void ResetEffectRenderOrder()
    {
        foreach (var follower in Owner.GetAllBelow<PanelFollower>(includeInactive: true))
            follower.ResetRenderOrder();
    }

    public void PlayWindowTweens()
    {
        foreach (var tween in _entryTweens)
        {
            // Reset comes second: a tween that last played backward would otherwise begin at its end.
            tween.PlayForward();
            tween.ResetToBeginning();
        }
    }

    /// <summary>
    /// Plays an animation of the window and calls back when it has ended, whatever the time scale. If the window has none of that
    /// name, it calls back before this returns.
    /// </summary>
    public Routine? PlayAnimation(string animName, Action? onComplete = null)
    {
        if (IsActive && _animator.IsAlive() && _animator.Play(animName))
        {
            // Apply the first pose now, or this frame would still show the old one.
            _animator.Advance(0);
            return onComplete is null ? null : DelayInvokeInSeconds(_animator.CurrentLength, onComplete);
        }
        onComplete?.Invoke();
        return null;
    }

    /// <summary>Called before the window is opened again while it is open.</summary>
    public void SaveContext()
    {
        var depths = Owner.GetAllBelow<Panel>(includeInactive: true).ToDictionary(static panel => panel.InstanceId, static panel => panel.depth);
        _hooks.SaveContext?.Invoke();
        _contexts.Push(depths);
    }

    /// <summary>Goes back to the context that was saved last; false when there is none.</summary>
    public bool LoadContext()
    {
        if (!_contexts.TryPop(out var depths))
            return false;
        foreach (var panel in Owner.GetAllBelow<Panel>(includeInactive: true))
        {
            if (!depths.TryGetValue(panel.InstanceId, out var depth) || depth == panel.depth)
                continue;
            panel.depth = depth;
            panel.RebuildBatches();
        }
        _hooks.LoadContext?.Invoke();
        return true;
    }

    internal void ForgetContexts() => _contexts.Clear();

    /// <summary>The window has just been opened: opens the bars, and sets the sounds and values that belong to it.</summary>
    public void OnAcquire()
    {
        if (UIWindowManager.Instance is not { } windows)
            return;
        _openings++;
        var steps = new EveryStep();
        if (Config.ShowNavigation)
            steps.Do(() => windows.AcquireWindow("Navigation"));
        if (Config.ShowResource)
            steps.Do(() => windows.AcquireWindow("Resource"));
        if (Config.ShowMessenger)
            steps.Do(() => windows.AcquireWindow("Messenger"));
        if (Config.ShowSort)
        {
            windows.PushSortMate(_sortMate);
            steps.Do(() => windows.AcquireWindow("Sort"));
        }
        if (DecidesSource)
        {
            PublishSource(ShowSource);
            windows.m_displaySourceStack.Push(ShowSource);
        }
        if (Config.ShowShare && SharingIsOn && GetDataAs<LuaTable>("accountCache")?.Get<string>("entryType") != "guest")
            steps.Do(() => windows.AcquireWindow("ShareScreen"));
        SetData("AchievementContext/UnlockShow", Config.ShowAchievement);
        StartBackground();
        StartSounds();
        steps.End();
    }

    /// <summary>The window begins to close: takes back what <see cref="OnAcquire"/> has done.</summary>
    public void OnRecycle(bool changeLevel = false)
    {
        if (!HasOpenings)
            return;
        _openings--;
        var steps = new EveryStep();
        if (UIWindowManager.Instance is { } windows)
        {
            if (Config.ShowShare && SharingIsOn)
                steps.Do(() => windows.RecycleWindow("ShareScreen"));
            if (Config.ShowSort)
            {
                windows.PopSortMate(null);
                steps.Do(() => windows.RecycleWindow("Sort"));
            }
            if (Config.ShowMessenger)
                steps.Do(() => windows.RecycleWindow("Messenger"));
            if (Config.ShowResource)
                steps.Do(() => windows.RecycleWindow("Resource"));
            if (Config.ShowNavigation)
                steps.Do(() => windows.RecycleWindow("Navigation"));
            if (DecidesSource)
            {
                windows.m_displaySourceStack.TryPop(out _);
                PublishSource(windows.m_displaySourceStack.TryPeek(out var source) && source);
            }
            if (windows.WindowStackOnTop() is { } top)
                SetData("AchievementContext/UnlockShow", top.Config.ShowAchievement);
        }
        EndSounds(changeLevel);
        steps.End();
    }

    /// <summary>To be called when widgets were added to the window: all its widgets are numbered anew late in this frame.</summary>
    public void MarkWidgetDepthAsDirty() => _widgetDepthsDirty = true;

    protected override void BaseFrame()
    {
        if (Updates)
            _hooks.UpdateWindow?.Invoke(GameTime.deltaTime);
    }

    protected override void BaseLateFrame()
    {
        if (Updates)
            _hooks.LateUpdateWindow?.Invoke(GameTime.deltaTime);
        if (!_widgetDepthsDirty)
            return;
        _widgetDepthsDirty = false;
        UIDepthAdjust.UpdateDepthImpl(Owner);
    }

    protected override void BaseDestroyed()
    {
        base.BaseDestroyed();
        var destroyed = _hooks.DestroyWindow;
        _hooks = WindowHooks.None;
        var steps = new EveryStep();
        steps.Do(() => UIWindowManager.Instance?.Forget(this));
        steps.Do(() => destroyed?.Invoke());
        steps.Do(() => m_luaInjector?.Unload());
        steps.End();
    }

    private bool Updates => _initialized && InUse && GameLoading.Instance?.IsDetailLoading() != true;

    private bool SharingIsOn => IsOn("AccountSwitch", "Share");

    /// <summary>Whether this window decides <see cref="ShowSource"/> for the detail windows above it. Those two themselves don't.</summary>
    private bool DecidesSource => Config.Navigatable && Config.Name is not ("EquipDetail" or "ItemDetail");

    private void PublishSource(bool shown)
    {
        SetData("EquipDetail/DisplaySource", shown);
        SetData("ItemDetail/DisplaySource", shown);
    }

    private void StartBackground()
    {
        if (!m_effectBG.IsAlive())
            return;
        if (m_effectBG.Get<TextureWidget>() is null)
            GameDebug.LogError("UI", $"The background effect of {Name} needs a texture widget on {m_effectBG.Name}", this);
        m_effectBG.GetOrAdd<EffectGenerator>().m_EffectName = BackgroundEffect;
    }

    private void StartSounds()
    {
        if (SoundManager.Instance is not { } sounds)
            return;
        if (Config.OpenSE != "")
            sounds.PlaySound(Config.OpenSE);
        // Opened again while it is open, the window would remember its own music.
        if (_openings == 1)
            _musicBefore = sounds.GetCurrentMusic();
        // During the first tutorial the town has music of its own.
        if (Config.Music != "" && Config.Name == "City" && DataBinding.ToNumber(GetData("CurrentTutorial")) == 1)
            sounds.StopCurrentMusic();
        else
            sounds.PlayMusic(Config.Music);
    }

    private void EndSounds(bool changeLevel)
    {
        if (changeLevel || SoundManager.Instance is not { } sounds)
            return;
        if (Config.CloseSE != "")
            sounds.PlaySound(Config.CloseSE);
        if (Config.ResumePreviousMusic && !HasOpenings)
            sounds.PlayMusic(_musicBefore);
    }
}
