using Zvk.Client.Core.Events;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Host;

/// <summary>Hears from the host which link the player followed.</summary>
public sealed class YandleMessageListener : Component
{
    public void OnSpiritLinkClick(string param) => GameEvent.Instance!.Broadcast("YandleMesssageListener", param);
}
