using Zvk.Engine.Graphics;
using Zvk.Widgets;

namespace Zvk.Client.Ui;

/// <summary>Draws nothing itself, but keeps the widgets below it and above it apart, so that the line or the particles on its object lie between them.</summary>
public sealed class DrawCallBreaker : Widget
{
    private Renderer? _line;

    public override bool alwaysDrawn => true;

    protected override void OnStart()
    {
        _line = Get<Renderer>();
        Follow();
    }

    // A window that opens again lies higher than before.
    protected override void OnLateFrame() => Follow();

    private void Follow()
    {
        if (_line is not null && panel is not null)
            _line.SortingOrder = panel.sortingOrder;
    }
}
