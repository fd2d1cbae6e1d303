using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Order;

/// <summary>Draws nothing itself, but keeps the widgets below it and above it apart, so that the line or the particles on its object lie between them.</summary>
public sealed class DrawCallBreaker : Widget
{
    private Renderer? _line;

    public override bool alwaysDrawn => true;

    protected override void OnStart() => _line = Get<Renderer>();

    protected override void OnEnabled() => Panel.Updated += Follow;

    protected override void OnDisabled() => Panel.Updated -= Follow;

    // A window that opens again lies higher than before, and widgets come and go.
    private void Follow()
    {
        if (!_line.IsAlive() || panel is null)
            return;
        if (_line.SortingOrder != panel.sortingOrder)
            _line.SortingOrder = panel.sortingOrder;
        if (batch is { } own && _line.RenderQueue != own.renderQueue)
            _line.Material.RenderQueue = own.renderQueue;
    }
}
