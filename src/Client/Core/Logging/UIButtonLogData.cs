namespace Zvk.Client.Core.Logging;

/// <summary>A recorded line and its time by the server's clock, in seconds.</summary>
public readonly record struct UIButtonLogData(string id, long timestamp)
{
    public override string ToString() => $"{id},{timestamp}\n";
}
