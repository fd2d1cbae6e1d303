using Zvk.Engine.Graphics;
using Zvk.Widgets;

namespace Zvk.Client.Ui;

/// <summary>Draws nothing itself, but keeps the widgets below it and above it apart, so that the line on its object lies between them.</summary>
public sealed class DrawCallBreaker : Widget
{
    public override bool alwaysDrawn => true;

    protected override void OnStart()
    {
        if (Get<Renderer>() is { } line && panel is not null)
            line.SortingOrder = panel.sortingOrder;
    }
}
