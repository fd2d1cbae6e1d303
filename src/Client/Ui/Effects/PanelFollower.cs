using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Ui.Effects;

/// <summary>
/// Shows something that is no widget among widgets: right above the widget on its object, and fading with their panel. It checks once a
/// frame, after all panels were updated, and only writes what has changed.
/// </summary>
public abstract class PanelFollower : DelegatedBehaviour
{
    /// <summary>The order, queue and alpha that were last taken over from the panel.</summary>
    public int m_renderOrder;
    public int m_renderQueue = -1;
    public float m_Alpha = 1;

    private Panel? _panel;

    /// <summary>The nearest panel above it.</summary>
    public Panel? CachedPanel => _panel ??= Owner.GetAbove<Panel>();

    private protected Widget? Widget { get; private set; }

    /// <summary>
    /// The opacity to show. It includes everything above the panel: while a window fades, its inner panels keep their own.
    /// </summary>
    private protected virtual float SeenAlpha => CachedPanel?.finalAlpha ?? 1;

    /// <summary>Whether there is something that can follow the panel.</summary>
    protected abstract bool HasContent { get; }

    /// <summary>Lets order and queue be taken over again, even if they haven't changed.</summary>
    public void ResetRenderOrder() => (m_renderOrder, m_renderQueue) = (0, 0);

    public void CheckRenderOrder()
    {
        if (!HasContent || CachedPanel is not { } panel)
            return;
        if (m_renderOrder != panel.sortingOrder)
        {
            m_renderOrder = panel.sortingOrder;
            TakeOrder(m_renderOrder);
        }
        if (m_Alpha != SeenAlpha)
        {
            m_Alpha = SeenAlpha;
            TakeAlpha(m_Alpha);
        }
    }

    public void CheckRenderQueue()
    {
        if (!HasContent || Widget.Alive()?.batch is not { } batch || m_renderQueue == batch.renderQueue)
            return;
        m_renderQueue = batch.renderQueue;
        TakeQueue(m_renderQueue);
    }

    protected abstract void TakeOrder(int order);
    protected abstract void TakeQueue(int queue);
    protected abstract void TakeAlpha(float alpha);

    protected override void BaseCreated() => Widget = Get<Widget>();

    protected override void BaseEnabled() => Panel.Updated += UpdateRender;

    protected override void BaseDisabled() => Panel.Updated -= UpdateRender;

    protected override void BaseParentChanged() => _panel = null;

    private protected virtual void UpdateRender()
    {
        CheckRenderOrder();
        CheckRenderQueue();
    }

    /// <summary>Call it when there is something new to show: it takes over order, queue and opacity.</summary>
    private protected void BeginFollowing(int order = 0)
    {
        (m_renderOrder, m_renderQueue, m_Alpha) = (order, -1, 1);
        UpdateRender();
    }
}
