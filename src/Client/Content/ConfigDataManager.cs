using Zvk.Client.Core;
using Zvk.Schema;

namespace Zvk.Client.Content;

/// <summary>The configuration that the client fetched for itself, in the entry of the player's language.</summary>
public sealed class ConfigDataManager : SingletonBehaviour<ConfigDataManager>
{
    /// <summary>Heights of the picture to choose from, in pixels. Preferences hold the index.</summary>
    public static readonly int[] Resolutions = [720, 1080];

    /// <summary>Frames a second to choose from.</summary>
    public static readonly int[] TargetFramerates = [30, 60];

    /// <summary>Null until the configuration has been loaded.</summary>
    public GameDynamicConfigEntry? CurrentDynamicConfig { get; set; }

    public HttpReconnect? HttpReconnectConfig => CurrentDynamicConfig?.HttpReconnect;

    /// <summary>Host names resolve to IPv4 addresses only. Any thread reads it.</summary>
    public bool enableForceIPV4 { get; set; }
}
