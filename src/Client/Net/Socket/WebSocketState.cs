namespace Zvk.Client.Net.Socket;

/// <summary>How scripts tell what a connection of theirs is doing; the program itself knows finer steps.</summary>
public enum WebSocketState
{
    Connecting,
    Disconnected,
    Authenticating,
    Working,
}
