using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Order;

/// <summary>Numbers all widgets of its panel by their place in the tree, once.</summary>
public sealed class AutoDepth : Component
{
    public void AdjustDepth()
    {
        if (Owner.GetAbove<Panel>() is not { } panel)
            return;
        var depth = 0;
        foreach (var widget in panel.Owner.GetAllBelow<Widget>(includeInactive: true))
            widget.depth = ++depth;
    }

    protected override void OnStart() => AdjustDepth();
}
