using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Order;

/// <summary>
/// Draws nothing itself, but splits the widgets below and above it into different batches, so that the line or the particles on
/// its object are drawn between them.
/// </summary>
public sealed class DrawCallBreaker : Widget
{
    private Renderer? _renderer;

    public override bool alwaysDrawn => true;

    protected override void OnStart() => _renderer = Get<Renderer>();

    protected override void OnEnabled() => Panel.Updated += UpdateRenderOrder;

    protected override void OnDisabled() => Panel.Updated -= UpdateRenderOrder;

    // The panel's order changes when its window opens again, and the batch's when widgets come and go.
    private void UpdateRenderOrder()
    {
        if (!_renderer.IsAlive() || panel is null)
            return;
        if (_renderer.SortingOrder != panel.sortingOrder)
            _renderer.SortingOrder = panel.sortingOrder;
        if (batch is { } own && _renderer.RenderQueue != own.renderQueue)
            _renderer.Material.RenderQueue = own.renderQueue;
    }
}
