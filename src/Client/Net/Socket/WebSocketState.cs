namespace Zvk.Client.Net.Socket;

/// <summary>The states of a connection as scripts know them. The program itself distinguishes more.</summary>
public enum WebSocketState
{
    Connecting,
    Disconnected,
    Authenticating,
    Working,
}
