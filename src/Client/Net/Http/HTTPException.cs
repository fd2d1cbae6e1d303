namespace Zvk.Client.Net.Http;

/// <summary>The client has given up an exchange. This ends the attempt, not the whole request.</summary>
public sealed class HTTPException(string message) : Exception(message);
