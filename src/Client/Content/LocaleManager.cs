using Zvk.Client.Core;

namespace Zvk.Client.Content;

/// <summary>The texts of the player's language.</summary>
public sealed class LocaleManager : SingletonBehaviour<LocaleManager>
{
    /// <summary>The key itself, and a line in the log, when there is no text.</summary>
    public string GetString(string key, object? obj = null)
    {
        GameDebug.LogWarning("Localization", $"No text for {key}", obj);
        return key;
    }
}
