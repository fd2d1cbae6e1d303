using Zvk.Client.Core.Events;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Host;

/// <summary>Is told by the host which link the player has followed.</summary>
public sealed class YandleMessageListener : Component
{
    internal static readonly NamedEvent<string> SpiritLinkClick = new("YandleMesssageListener");

    public void OnSpiritLinkClick(string param) => SpiritLinkClick.Broadcast(param);
}
