using Zvk.Client.Core.Events;
using Zvk.Engine.Objects;

namespace Zvk.Client.Core.Host;

/// <summary>Is told by the host whether the player has the publisher's data card.</summary>
public sealed class DolmenListener : Component
{
    internal static readonly NamedEvent<bool> GetDolmenStatus = new("GetDolmenStatus");

    public void OnCheckDolmenStatus(string isDolmen) => GetDolmenStatus.Broadcast(isDolmen == "1");
}
