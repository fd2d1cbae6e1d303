using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Order;

/// <summary>Gives the renderers below it a sorting order, which places them between panels.</summary>
public sealed class RendererSortOrder : Component
{
    public int sortingOrder;

    protected override void OnEnabled()
    {
        foreach (var renderer in Owner.GetAllBelow<Renderer>())
        {
            if (renderer.Owner == Owner || renderer.Get<RendererSortOrder>() is null)
                renderer.SortingOrder = sortingOrder;
        }
    }
}
