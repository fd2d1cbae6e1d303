using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Time;
using Zvk.Client.Ui.Order;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Windows;

// The depth of windows and panels, and which windows are drawn.
public sealed partial class UIWindowManager
{
    private const int FirstDepth = 0;

    /// <summary>How many depths stay free below the lowest window with a fixed depth.</summary>
    private const int DepthReserve = 100;

    private const float ShownZ = 0;

    /// <summary>The z of hidden windows, far behind the camera: they keep running, but are neither drawn nor touched.</summary>
    private const float HiddenZ = -100000;

    private int _baseDepth = FirstDepth;
    private bool _depthsDirty;

    public void ToggleRendering(SceneObject? place, bool on)
    {
        if (place is not null)
            place.Transform.LocalPosition = place.Transform.LocalPosition with { Z = on ? ShownZ : HiddenZ };
    }

    /// <summary>True for an active object that <see cref="ToggleRendering"/> hasn't hidden.</summary>
    public bool IsRendering(SceneObject place) => place.ActiveInHierarchy && MathF.Abs(place.Transform.Position.Z) < 0.01f;

    /// <summary>Has <see cref="ResetPanelDepth"/> called late in this frame.</summary>
    public void MarkPanelDepthAsDirty() => _depthsDirty = true;

    /// <summary>Puts a window's panels above those of all other windows, or at the window's fixed depth.</summary>
    public void AdjustWindowDepth(Component component)
    {
        if (component.Get<UILuaWindow>() is not { } window)
            return;
        if (window.Config.Depth != 0)
        {
            AdjustWindowDepthImpl(window, window.Config.Depth);
            return;
        }
        _baseDepth = AdjustWindowDepthImpl(window, _baseDepth);
        // Each opening takes new depths. In time they would reach those of windows with a fixed depth.
        _depthsDirty |= _baseDepth + DepthReserve > LowestFixedDepth();
    }

    /// <summary>Numbers the window's panels, beginning one above the base. Returns the highest depth.</summary>
    public int AdjustWindowDepthImpl(UILuaWindow window, int baseDepth)
    {
        foreach (var panel in window.Owner.GetAllBelow<Panel>(includeInactive: true))
            panel.depth = ++baseDepth;
        // Keys go to the topmost window.
        _respondersChanged = GameTime.frameCount;
        return baseDepth;
    }

    public void AdjustWindowDepthForLua(Component component, int baseDepth)
    {
        if (component.Get<UILuaWindow>() is { } window)
            AdjustWindowDepthImpl(window, baseDepth);
    }

    public void AdjustPanelDepth(SceneObject place) => UIDepthAdjust.UpdatePanelDepth(place);

    public void AdjustWidgetDepth(SceneObject place) => UIDepthAdjust.UpdateDepthImpl(place);

    /// <summary>Numbers the panels of all windows without a fixed depth anew, in the order in which the windows were opened.</summary>
    public void ResetPanelDepth()
    {
        _baseDepth = FirstDepth;
        DropDestroyed();
        foreach (var window in _stacked)
            _baseDepth = AdjustWindowDepthImpl(window, _baseDepth);
        _depthsDirty = false;
    }

    /// <summary>
    /// An opening full-screen window hides the windows below it, down to the next full-screen one. When it closes, they show
    /// again.
    /// </summary>
    private void UpdateWindowRendering(UILuaWindow window, bool visible)
    {
        if (!window.Config.FullScreen || window.Config.Depth != 0)
            return;
        var steps = new EveryStep();
        // The Focus hooks may close windows, which shortens the list.
        for (var i = _navigation.Count - 1; i >= 0; i = Math.Min(i, _navigation.Count) - 1)
        {
            var below = _navigation[i];
            ToggleRendering(below.Owner, !visible);
            steps.Do(() => below.Focus(!visible));
            // A hook may have closed the window that opens. Then all below it are visible again, and must stay so.
            if (below.Config.FullScreen || (visible && !window.IsDueToOpen))
                break;
        }
        steps.End();
    }

    private int LowestFixedDepth()
    {
        var lowest = int.MaxValue;
        foreach (var window in _windows.Values)
        {
            if (window.IsAlive() && window.InUse && window.Config.Depth > 0)
                lowest = Math.Min(lowest, window.Config.Depth);
        }
        return lowest;
    }

    private void DropDestroyed()
    {
        if (_stacked.RemoveAll(static window => window.IsDestroyed) > 0)
            GameDebug.LogError(Tag, "window has been destory but not removed from dynamic depth window stack.");
    }
}
