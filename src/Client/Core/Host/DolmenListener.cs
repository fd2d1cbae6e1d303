using Zvk.Client.Core.Events;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Host;

/// <summary>Hears from the host whether the player has the publisher's data card.</summary>
public sealed class DolmenListener : Component
{
    public void OnCheckDolmenStatus(string isDolmen) => GameEvent.Instance!.Broadcast("GetDolmenStatus", isDolmen == "1");
}
