using Zvk.Client.Core.Managers;
using Zvk.Engine.Objects;
using Zvk.Widgets;

namespace Zvk.Client.Stage.Effects;

/// <summary>
/// Shows something among widgets that is no widget: right above the one on its object, and fading with their panel. It looks once a
/// frame, when all panels are up to date, and writes only what differs.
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

    /// <summary>That of everything above the panel, too: while a window fades, its inner panels keep their own.</summary>
    private protected virtual float SeenAlpha => CachedPanel?.finalAlpha ?? 1;

    /// <summary>Whether there is something that can follow the panel.</summary>
    protected abstract bool HasContent { get; }

    /// <summary>Order and queue are taken over anew, even if they are the same.</summary>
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

    /// <summary>Something new is shown: it has taken over nothing yet.</summary>
    private protected void BeginFollowing(int order = 0)
    {
        (m_renderOrder, m_renderQueue, m_Alpha) = (order, -1, 1);
        UpdateRender();
    }
}
