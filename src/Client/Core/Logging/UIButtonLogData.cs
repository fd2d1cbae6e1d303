namespace Zvk.Client.Core.Logging;

/// <summary>A recorded line and the server's time of it, in seconds.</summary>
public readonly record struct UIButtonLogData(string id, long timestamp)
{
    public override string ToString() => $"{id},{timestamp}\n";
}
