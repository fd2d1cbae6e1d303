using Zvk.Client.Core;
using Zvk.Schema;

namespace Zvk.Client.Content;

/// <summary>The configuration that the client fetched for itself, in the entry of the player's language.</summary>
public sealed class ConfigDataManager : SingletonBehaviour<ConfigDataManager>
{
    /// <summary>Null until the configuration has been loaded.</summary>
    public GameDynamicConfigEntry? CurrentDynamicConfig { get; set; }

    public HttpReconnect? HttpReconnectConfig => CurrentDynamicConfig?.HttpReconnect;

    /// <summary>Host names resolve to IPv4 addresses only. Any thread reads it.</summary>
    public bool enableForceIPV4 { get; set; }
}
