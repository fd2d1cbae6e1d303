using Zvk.Client.Core.Logging;
using Zvk.Client.Ui.Order;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Windows;

// What lies above what, and what is shown at all.
public sealed partial class UIWindowManager
{
    private const int FirstDepth = 0;

    /// <summary>Depths to keep free below the lowest window with a fixed one.</summary>
    private const int DepthReserve = 100;

    private const float Shown = 0;

    /// <summary>Far behind the camera: hidden windows run on but are neither drawn nor touched.</summary>
    private const float Parked = -100000;

    private int _baseDepth = FirstDepth;
    private bool _depthsDirty;

    public void ToggleRendering(SceneObject? place, bool on)
    {
        if (place is not null)
            place.Transform.LocalPosition = place.Transform.LocalPosition with { Z = on ? Shown : Parked };
    }

    /// <summary>Active and not parked.</summary>
    public bool IsRendering(SceneObject place) => place.ActiveInHierarchy && MathF.Abs(place.Transform.Position.Z) < 0.01f;

    /// <summary>All windows without a fixed place are stacked anew late in this frame.</summary>
    public void MarkPanelDepthAsDirty() => _depthsDirty = true;

    /// <summary>Puts a window's panels above all others, or to its fixed place.</summary>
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
        // Each opening takes new depths; in time they would reach the windows that always lie above.
        _depthsDirty |= _baseDepth + DepthReserve > LowestFixedDepth();
    }

    /// <summary>Numbers the panels from one above the base on. Returns the highest.</summary>
    public int AdjustWindowDepthImpl(UILuaWindow window, int baseDepth)
    {
        foreach (var panel in window.Owner.GetAllBelow<Panel>(includeInactive: true))
            panel.depth = ++baseDepth;
        return baseDepth;
    }

    public void AdjustWindowDepthForLua(Component component, int baseDepth)
    {
        if (component.Get<UILuaWindow>() is { } window)
            AdjustWindowDepthImpl(window, baseDepth);
    }

    public void AdjustPanelDepth(SceneObject place) => UIDepthAdjust.UpdatePanelDepth(place);

    public void AdjustWidgetDepth(SceneObject place) => UIDepthAdjust.UpdateDepthImpl(place);

    /// <summary>Stacks all windows without a fixed place anew, in the order they were opened.</summary>
    public void ResetPanelDepth()
    {
        _baseDepth = FirstDepth;
        DropDestroyed();
        foreach (var window in _stacked)
            _baseDepth = AdjustWindowDepthImpl(window, _baseDepth);
        _depthsDirty = false;
    }

    /// <summary>A full screen hides the windows below it, down to the next full screen, and shows them again when it goes.</summary>
    private void UpdateWindowRendering(UILuaWindow window, bool visible)
    {
        if (!window.Config.FullScreen || window.Config.Depth != 0)
            return;
        var steps = new EveryStep();
        // Their scripts may go further back on the way.
        for (var i = _navigation.Count - 1; i >= 0; i = Math.Min(i, _navigation.Count) - 1)
        {
            var below = _navigation[i];
            ToggleRendering(below.Owner, !visible);
            steps.Do(() => below.Focus(!visible));
            if (below.Config.FullScreen)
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
