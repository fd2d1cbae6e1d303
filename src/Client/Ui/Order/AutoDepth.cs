using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Order;

/// <summary>Sets the depths of all widgets in its panel by their order in the object tree, once.</summary>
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
