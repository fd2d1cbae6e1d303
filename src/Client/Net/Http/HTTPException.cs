namespace Zvk.Client.Net.Http;

/// <summary>An exchange that the client itself gave up; it ends the attempt, not the request.</summary>
public sealed class HTTPException(string message) : Exception(message);
