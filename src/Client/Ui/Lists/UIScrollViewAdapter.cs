using Zvk.Client.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Widgets;
using Zvk.Widgets.Layout;

namespace Zvk.Client.Ui.Lists;

/// <summary>
/// Gives the grid or the endless list on its object as many items as fit on a wider screen. New ones are copies of the last.
/// </summary>
public sealed class UIScrollViewAdapter : Component
{
    public void ScreenSizeChanged()
    {
        if (GameGlobal.g_EditMode || Owner.GetAbove<ScrollView>() is not { } view || Owner.Children.Count == 0)
            return;
        var width = view.panel.viewSize.X + ExtraWidth(view.panel);
        if (Get<Grid>() is { } grid)
        {
            DynamicScale((int)MathF.Floor(width / grid.cellWidth));
            grid.Reposition();
        }
        else if (Get<WrapContent>() is { } list)
        {
            DynamicScale((int)MathF.Ceiling(width / list.itemSize) + 1);
            list.CollectChildren();
        }
    }

    protected override void OnCreated() => ScreenSizeChanged();

    /// <summary>How much wider the screen is than the design, less what the window leaves free beside a notch.</summary>
    private static float ExtraWidth(Panel panel)
    {
        var extra = MathF.Ceiling(UIBaseProcess.AdaptedAspect * UIBaseProcess.DesignHeight) - UIBaseProcess.DesignWidth;
        if (!GameGlobal.DoesDeviceHaveNotch() || AnchorRoot(panel)?.Get<UIWindowSize>() is not { } size)
            return extra;
        return extra - (size.m_leftNotch ? 0 : WidgetRoot.LeftNotchWidth) - (size.m_rightNotch ? 0 : WidgetRoot.RightNotchWidth);
    }

    /// <summary>Follows the left anchors from target to target, and returns the last one.</summary>
    private static SceneObject? AnchorRoot(WidgetRectangle? rectangle)
    {
        SceneObject? root = null;
        while (rectangle?.leftAnchor.target.Alive() is { } target)
        {
            root = target;
            rectangle = target.Get<WidgetRectangle>();
        }
        return root;
    }

    private void DynamicScale(int expectedCount)
    {
        var model = Owner.Children[^1];
        while (Owner.Children.Count < expectedCount)
            model.Clone(Owner).Name = model.Name;
        // At least one stays, even if none fits: later items are copied from it.
        while (Owner.Children.Count > Math.Max(1, expectedCount))
            WidgetTools.Destroy(Owner.Children[^1]);
    }
}
