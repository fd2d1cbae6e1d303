namespace Zvk.Client.Net.Rest;

/// <summary>The client's persistent connections.</summary>
public enum WebSocketTag
{
    PushService,
    FightService,
    DungeonTeamService,
}
