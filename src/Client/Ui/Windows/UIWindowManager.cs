using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Scene;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Windows;

/// <summary>
/// Opens, stacks and closes the game's windows. A closed window is kept, inactive and behind the camera, so that it opens at once
/// the next time; purges destroy it. A window that is opened twice has to be closed twice.
/// </summary>
public sealed partial class UIWindowManager : SingletonBehaviour<UIWindowManager>
{
    public delegate void AcquireWindowAsyncCallback(UILuaWindow window);

    /// <summary>Carries "Back", or the name of an open window to go back to.</summary>
    internal static readonly NamedEvent<string> Navigation = new("OnNavigation");

    internal static readonly NamedEvent<UILuaWindow> WindowInited = new("UI/WindowInited");
    internal static readonly NamedEvent<UILuaWindow> WindowUninited = new("UI/WindowUninited");

    private const string Tag = "UI";

    private readonly Dictionary<string, UILuaWindow> _windows = [];

    /// <summary>Windows that were requested by <see cref="AcquireWindowAsync"/> and whose callback hasn't run yet.</summary>
    private readonly HashSet<string> _pending = [];

    /// <summary>Open windows that the player can go back through, the current one last.</summary>
    private readonly List<UILuaWindow> _navigation = [];

    /// <summary>Open windows without a fixed depth, the topmost last. A window that was opened twice is listed twice.</summary>
    private readonly List<UILuaWindow> _stacked = [];

    /// <summary><see cref="UILuaWindow.ShowSource"/> of each open window that decides it for the detail windows.</summary>
    public Stack<bool> m_displaySourceStack { get; } = new();

    /// <summary>The other windows that aren't part of the background of this one: they lie above it, or are closing.</summary>
    internal IEnumerable<UILuaWindow> WindowsNotBehind(UILuaWindow own) =>
        _windows.Values.Where(window => window.IsAlive() && (window.Config.Depth > own.Config.Depth || window.Recycling && !window.HasContext));

    /// <summary>The name of the window's template, which is also that of its row in the window table.</summary>
    public static string NameOf(SceneObject window) =>
        window.Name.EndsWith(Template.CopySuffix, StringComparison.Ordinal) ? window.Name[..^Template.CopySuffix.Length] : window.Name;

    /// <summary>From the request for a window until its callback has run, or until it is clear that none will.</summary>
    public bool IsPending(string winName) => _pending.Contains(winName);

    /// <summary>The cached window of that name, open or closed.</summary>
    public UILuaWindow? FindWindow(string winName) => _windows.GetValueOrDefault(winName).Alive();

    /// <summary>The current window of the navigation; null when none is open.</summary>
    public UILuaWindow? WindowStackOnTop() => _navigation.Count > 0 ? _navigation[^1] : null;

    /// <summary>
    /// Whether an object takes input now: its own window has settled, and no other window is fading in. An object that is pressed already only
    /// needs its own window: others may open for a moment, such as while a server answers.
    /// </summary>
    public bool Listens(SceneObject place, bool isPressed = false)
    {
        var own = place.GetAbove<UILuaWindow>();
        return own is not { IsSettled: false } && (isPressed || !_windows.Values.Any(window => window != own && window.IsFadingIn));
    }

    /// <summary>Opens a window on top of all others; null when there is none of that name.</summary>
    public UILuaWindow? AcquireWindow(string winName, bool replaceTop = false)
    {
        if (GameGlobal.g_EditMode)
            return null;
        var window = TakeFromCache(winName);
        if (window is null)
        {
            _windows.Remove(winName);
            if (ResourceManager.Instance?.InstantiateWindowTemplate($"{winName}/{winName}") is not { } place)
                return null;
            window = SetUpWindow(place, winName);
        }
        Open(window, replaceTop);
        return window;
    }

    /// <summary>
    /// Opens a window at the end of a frame, and loads it in the background if need be. The callback never runs if there is no
    /// such window, or if it is being loaded already.
    /// </summary>
    public void AcquireWindowAsync(string winName, AcquireWindowAsyncCallback? callback = null, bool replaceTop = false)
    {
        if (string.IsNullOrEmpty(winName))
        {
            GameDebug.LogWarning(Tag, "null window?");
            return;
        }
        if (GameGlobal.g_EditMode)
            return;
        if (TakeFromCache(winName) is { } window)
        {
            _pending.Add(winName);
            OpenLater(window, winName, callback, replaceTop);
            return;
        }
        if (ResourceManager.Instance is not { } resources || !_pending.Add(winName))
            return;
        _windows.Remove(winName);
        resources.InstantiateWindowTemplateAsync($"{winName}/{winName}", place => OnWindowLoaded(place, winName, callback, replaceTop), lockInput: true);
    }

    public bool RecycleWindow(string winName)
    {
        if (FindWindow(winName) is not { } window)
            return false;
        RecycleWindow(window);
        return true;
    }

    /// <summary>Closes the window that the component belongs to, after its closing animation unless that is cut short.</summary>
    public void RecycleWindow(Component component, bool immediate = false, bool changeLevel = false)
    {
        var name = component.Name;
        var steps = new EveryStep();
        if (component.Get<UILuaWindow>() is { InUse: true, Recycling: false, IsLeaving: false } window)
        {
            window.Recycling = true;
            LeaveNavigation(window);
            steps.Do(() => window.OnRecycle(changeLevel));
            LeaveStack(window);
            steps.Do(() =>
            {
                if (immediate)
                    FinishClosing(window);
                else
                    window.Closing = window.PlayAnimation("Close", () => FinishClosing(window));
            });
            steps.Do(() => UpdateWindowRendering(window, false));
        }
        RecordJump(name, WindowStackOnTop()?.Name);
        steps.End();
    }

    public void DestroyWindow(string winName, bool immediate = false)
    {
        if (FindWindow(winName) is { } window)
            DestroyWindow(window, immediate);
    }

    /// <summary>Closes the window at once, however often it was opened, and frees it.</summary>
    public void DestroyWindow(Component component, bool immediate = false, bool changeLevel = false)
    {
        var steps = new EveryStep();
        if (component.Get<UILuaWindow>() is { } window)
        {
            window.ForgetContexts();
            steps.Do(() => RecycleWindow(window, immediate: true, changeLevel));
            steps.Do(() => FinishClosing(window));
            while (window.HasOpenings)
                steps.Do(() => window.OnRecycle(changeLevel));
            _stacked.RemoveAll(other => other == window);
        }
        RemoveFromCache(component.Name);
        component.Owner.DestroyNow();
        steps.End();
    }

    /// <summary>Destroys all windows, except those whose row sets DontDestory, unless <paramref name="forcePurgeAll"/> is set.</summary>
    public void PurgeCachedWindows(bool forcePurgeAll = false)
    {
        _navigation.Clear();
        _stacked.Clear();
        _sortMates.Clear();
        m_displaySourceStack.Clear();
        PublishNavigation();
        var steps = new EveryStep();
        foreach (var (name, window) in _windows.ToArray())
        {
            if (window.IsAlive())
            {
                if (window.Config.DontDestory && !forcePurgeAll)
                    continue;
                steps.Do(() => DestroyWindow(window, immediate: true, changeLevel: true));
            }
            RemoveFromCache(name);
        }
        if (forcePurgeAll)
            _baseDepth = FirstDepth;
        steps.End();
    }

    /// <summary>Destroys the closed windows. Returns false if there was none.</summary>
    public bool PurgeInactiveWindows()
    {
        var purged = false;
        foreach (var (name, window) in _windows.ToArray())
        {
            if (window.IsAlive() && window.InUse)
                continue;
            purged = true;
            RemoveFromCache(name);
            if (window.IsAlive())
                window.Owner.DestroyNow();
        }
        return purged;
    }

    /// <summary>Gives back the memory of closed windows.</summary>
    public void ReleaseUnusedWindows()
    {
        if (!PurgeInactiveWindows())
            return;
        ResourceManager.Instance?.ResetInstanceCache();
        ResourceManager.Instance?.ReleaseTemporaryAssetBundle(false);
        LuaManager.Instance?.GarbageCollect();
    }

    public int InactiveWindowCount() => _windows.Values.Count(static window => window.IsDestroyed || !window.InUse);

    protected override void InitSingleton()
    {
        if (!GameGlobal.g_EditMode)
            Listen(Navigation, OnNavigation);
    }

    protected override void DestroySingleton()
    {
        if (!GameGlobal.ApplicationQuiting)
            PurgeCachedWindows(true);
    }

    /// <summary>Returns a cached window, marked as open, with depths above all others; null if there is none of that name.</summary>
    private UILuaWindow? TakeFromCache(string winName)
    {
        if (string.IsNullOrEmpty(winName) || FindWindow(winName) is not { } window)
            return null;
        // Deactivating the window below would stop the wait for its closing animation, and it would never finish closing.
        FinishClosing(window);
        // Scripts can also close a window by setting InUse. Its bars are still open then, and have to close without its sounds.
        while (!window.InUse && window.HasOpenings)
            window.OnRecycle(changeLevel: true);
        if (window is { InUse: true, Recycling: false, IsLeaving: false, Config.Depth: 0 })
            window.SaveContext(); // It stays active, so that its script's delays and routines go on.
        else if (window.InUse)
            window.InUse = false;
        // The hooks may have opened the window and closed it again. Calling them once more for that could go on for ever.
        window.Recycling = window.IsLeaving = false;
        window.InUse = true;
        AdjustWindowDepth(window);
        return window;
    }

    /// <summary>Prepares a window that was just loaded: its parent, script and depth.</summary>
    private UILuaWindow SetUpWindow(SceneObject place, string winName)
    {
        place.Name = NameOf(place);
        GameGlobal.Instance?.AssignCameraRenderTexture(place.GetBelow<Camera>());
        place.SetParent(UIBaseProcess.Instance?.Owner);
        place.Transform.LocalPose = Pose.Origin;
        var window = place.GetOrAdd<UILuaWindow>();
        try
        {
            window.Setup();
        }
        catch
        {
            // A window that is only half set up could not be closed. The next request loads it again.
            place.DestroyNow();
            throw;
        }
        AdjustWindowDepth(window);
        _windows[winName] = window;
        return window;
    }

    private void OnWindowLoaded(SceneObject? place, string winName, AcquireWindowAsyncCallback? callback, bool replaceTop)
    {
        if (place is null || IsDestroyed)
        {
            _pending.Remove(winName);
            place?.DestroyNow();
            return;
        }
        // The window was opened by AcquireWindow meanwhile: that one is used.
        if (FindWindow(winName) is { } window)
        {
            place.DestroyNow();
            if (window.InUse)
            {
                DelayInvokeEndOfFrame(() => RunCallback(window, winName, callback));
                return;
            }
            window = TakeFromCache(winName)!;
        }
        else
        {
            try
            {
                window = SetUpWindow(place, winName);
                // It stays hidden until it opens.
                ToggleRendering(place, false);
            }
            catch
            {
                _pending.Remove(winName);
                throw;
            }
        }
        OpenLater(window, winName, callback, replaceTop);
    }

    private void OpenLater(UILuaWindow window, string winName, AcquireWindowAsyncCallback? callback, bool replaceTop) => DelayInvokeEndOfFrame(() =>
    {
        var steps = new EveryStep();
        // Otherwise the end of an earlier closing would bring back the old context later.
        if (window.IsAlive())
            steps.Do(() => FinishClosing(window));
        // The window may have been closed since the request, and even opened again.
        if (window.IsAlive() && window.IsDueToOpen)
        {
            // Other windows may have opened since the request.
            AdjustWindowDepth(window);
            steps.Do(() => Open(window, replaceTop));
        }
        steps.Do(() => RunCallback(window, winName, callback));
        steps.End();
    });

    private void RunCallback(UILuaWindow window, string winName, AcquireWindowAsyncCallback? callback)
    {
        try
        {
            if (window.IsAlive())
                callback?.Invoke(window);
        }
        finally
        {
            _pending.Remove(winName);
        }
    }

    private void Open(UILuaWindow window, bool replaceTop)
    {
        RecordJump(WindowStackOnTop()?.Name, window.Name);
        var steps = new EveryStep();
        if (replaceTop && WindowStackOnTop() is { } top)
            steps.Do(() => RecycleWindow(top));
        steps.Do(() => UpdateWindowRendering(window, true));
        ToggleRendering(window.Owner, true);
        steps.Do(() => window.Focus(true));
        // A hook may have closed the window again.
        if (!window.IsDueToOpen)
        {
            steps.End();
            return;
        }
        window.PlayAnimation("Open");
        if (window.Config.Depth == 0)
        {
            _stacked.Add(window);
            if (window.Config.Navigatable)
            {
                _navigation.Add(window);
                PublishNavigation();
            }
        }
        steps.Do(window.Init);
        if (window.IsDueToOpen)
        {
            WindowInited.Broadcast(window);
            steps.Do(window.OnAcquire);
        }
        steps.End();
    }

    /// <summary>
    /// Completes the closing of a window: after its closing animation, or sooner if the window is needed again or destroyed.
    /// </summary>
    private void FinishClosing(UILuaWindow window)
    {
        if (!window.Recycling)
            return;
        window.Closing?.Stop();
        window.Closing = null;
        window.Recycling = false;
        if (window.HasContext)
        {
            _depthsDirty = true;
            window.LoadContext();
            // The closing animation has faded it out.
            window.PlayAnimation("Open");
            return;
        }
        var steps = new EveryStep();
        window.IsLeaving = true;
        ToggleRendering(window.Owner, false);
        steps.Do(() => window.Focus(false));
        // Both hooks may open the window again. It stays open then.
        if (window.IsLeaving)
            steps.Do(window.Uninit);
        if (window.IsLeaving)
        {
            window.IsLeaving = false;
            window.InUse = false;
            WindowUninited.Broadcast(window);
        }
        steps.End();
    }

    private void LeaveStack(UILuaWindow window)
    {
        if (window.Config.Depth != 0 || _stacked.Count == 0)
            return;
        DropDestroyed();
        var index = _stacked.FindLastIndex(other => other.Name == window.Name);
        if (index >= 0)
            _stacked.RemoveAt(index);
        else
            GameDebug.LogWarning(Tag, $"failed to remove window [{window.Name}] from dynamic stack");
    }

    private void RemoveFromCache(string name)
    {
        _windows.Remove(name);
        _pending.Remove(name);
    }

    private static void RecordJump(string? from, string? to) =>
        UILogDataReporter.Instance?.RecordButtonClick(UILogDataReporter.RecordType.Jump, $"{from ?? "None"}|{to ?? "None"}");
}
