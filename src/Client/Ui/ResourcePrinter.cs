using Zvk.Client.Core.Managers;
using Zvk.Client.Ui.RichText;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Client.Ui;

/// <summary>Writes a price into the rich text on its object, and turns it red while the player can't pay. Needs a <see cref="ResourceChangeListener"/> there.</summary>
public sealed class ResourcePrinter : DelegatedBehaviour
{
    public ResourceType m_type;
    public uint m_id;
    public int m_cost;

    /// <summary>{icon}, {stock} and {cost} are replaced by the resource's icon, the player's stock and the price.</summary>
    public string m_format = "{icon}&nbsp;{cost}";

    public bool m_autoColor = true;

    /// <summary>Whether the stock turns red instead of the price.</summary>
    public bool m_StockShortMark;

    private int _stock;
    private UIHtmlLabel? _label;

    public void SetResource(ResourceType type, uint id, int cost)
    {
        (m_type, m_id, m_cost) = (type, id, cost);
        Get<ResourceChangeListener>()?.SetResource(type, id);
        Print();
    }

    public void SetFormat(string format)
    {
        m_format = format;
        Print();
    }

    /// <summary>Takes effect with the next <see cref="Print"/>.</summary>
    public void SetAutoColor(bool autoColor, bool colorStock) => (m_autoColor, m_StockShortMark) = (autoColor, colorStock);

    public void Print()
    {
        if (!_label.IsAlive() || m_type == ResourceType.ResNone)
            return;
        var isShort = m_autoColor && _stock < m_cost;
        _label.text = m_format
            .Replace("{icon}", $"<img src='ResIcon_s.{m_type}_{m_id}'/>")
            .Replace("{stock}", Write(_stock, isShort && m_StockShortMark))
            .Replace("{cost}", Write(m_cost, isShort && !m_StockShortMark));
    }

    protected override void OnCreated()
    {
        _label = Get<UIHtmlLabel>();
        Get<ResourceChangeListener>()?.AddListener(OnStockChanged, autoTrigger: true);
    }

    protected override void OnDestroyed() => Get<ResourceChangeListener>()?.RemoveListener(OnStockChanged);

    private static string Write(int number, bool isRed) => isRed ? $"<font color=#fd5454>{number}</font>" : $"{number}";

    private void OnStockChanged(ResourceType type, uint id, int stock)
    {
        if (type != m_type || id != m_id)
            return;
        _stock = stock;
        Print();
    }
}
