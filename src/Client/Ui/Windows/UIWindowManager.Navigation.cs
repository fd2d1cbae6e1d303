using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Keys;

namespace Zvk.Client.Ui.Windows;

// Going back, hardware keys, and what the shared sort bar is set to.
public sealed partial class UIWindowManager
{
    private readonly List<SortMate> _sortMates = [];
    private readonly List<UIKeyResponser> _responders = [];

    /// <summary>The frame in which a responder was last added or removed; null once the list is sorted.</summary>
    private int? _respondersChanged;

    public void RegisterKeyResponse(UIKeyResponser responder)
    {
        _responders.Add(responder);
        _respondersChanged = GameTime.frameCount;
    }

    public void UnregisterKeyResponse(UIKeyResponser responder)
    {
        _responders.Remove(responder);
        _respondersChanged = GameTime.frameCount;
    }

    public void PushSortMate(SortMate? mate)
    {
        if (mate is not null && !IsOnTop(mate))
            _sortMates.Add(mate);
        SetData("SortMate/Current", mate);
    }

    /// <summary>Removes the topmost settings if they are the given ones, or if their window is closed.</summary>
    public void PopSortMate(SortMate? mate = null)
    {
        DropTopSortMate(mate);
        SetData("SortMate/Current", _sortMates.Count > 0 ? _sortMates[^1] : null);
    }

    public void ChangeCurrentSortMate(SortMate? from, SortMate? to)
    {
        DropTopSortMate(from);
        PushSortMate(to);
    }

    /// <summary>Removes a destroyed or closed window from the navigation: the player could not go back past it.</summary>
    internal void Forget(UILuaWindow window)
    {
        if (_navigation.RemoveAll(other => other == window) == 0 || GameGlobal.ApplicationQuiting)
            return;
        PublishNavigation();
        UpdateWindowRendering(window, false);
        ForgetClosed();
    }

    protected override void OnLateFrame()
    {
        if (_respondersChanged is null)
        {
            // By index, because the key's handler may open and close windows.
            for (var i = 0; i < _responders.Count; i++)
            {
                if (!_responders[i].IsReleased || !IsRendering(_responders[i].Owner))
                    continue;
                _responders[i].Trigger();
                break;
            }
        }
        else if (_respondersChanged != GameTime.frameCount)
        {
            _responders.Sort();
            _respondersChanged = null;
        }
        if (_depthsDirty)
            ResetPanelDepth();
    }

    /// <summary>Back one screen, or to an open screen further down.</summary>
    private void OnNavigation(string target)
    {
        if (WindowStackOnTop() is not { } top)
        {
            GameDebug.LogError(Tag, "Window stack is empty while trying to navigate.");
            return;
        }
        if (target == "Back")
        {
            Leave(top, immediate: false);
            return;
        }
        if (FindWindow(target) is not { } wanted || !_navigation.Contains(wanted))
        {
            GameDebug.LogError(Tag, $"Can not navigate to window [{target}], make sure it's navigatable, non-staic depth and in stack.");
            return;
        }
        // Stop at a window that is closed or closing already: it would stay on top for ever.
        while (WindowStackOnTop() is { InUse: true, Recycling: false } next && next != wanted)
            Leave(next, immediate: true);
    }

    private void Leave(UILuaWindow window, bool immediate)
    {
        var steps = new EveryStep();
        steps.Do(window.Back);
        steps.Do(() => RecycleWindow(window, immediate));
        steps.End();
    }

    private void LeaveNavigation(UILuaWindow window)
    {
        if (!window.Config.Navigatable || window.Config.Depth != 0 || WindowStackOnTop() is not { } top)
            return;
        if (top != window)
        {
            GameDebug.LogError(Tag, $"Try to pop [{window.Name}] but [{top.Name}] is on top.");
            return;
        }
        _navigation.RemoveAt(_navigation.Count - 1);
        PublishNavigation();
        ForgetClosed();
    }

    /// <summary>Removes the top window if it was closed while others covered it.</summary>
    private void ForgetClosed()
    {
        if (WindowStackOnTop() is { } top && (!top.InUse || top.IsLeaving || top is { Recycling: true, HasContext: false }))
            Forget(top);
    }

    private void PublishNavigation() => SetData("NavigationContext", WindowStackOnTop()?.Name ?? "");

    private bool IsOnTop(SortMate mate) => _sortMates.Count > 0 && _sortMates[^1] == mate;

    private void DropTopSortMate(SortMate? mate)
    {
        if (_sortMates.Count > 0 && (_sortMates[^1] == mate || _sortMates[^1].uiLuaWindow is not { IsDestroyed: false, InUse: true }))
            _sortMates.RemoveAt(_sortMates.Count - 1);
    }
}
