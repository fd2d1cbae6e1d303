using Zvk.Client.Core;

namespace Zvk.Client.Content;

/// <summary>The texts of the player's language.</summary>
public sealed class LocaleManager : SingletonBehaviour<LocaleManager>;
