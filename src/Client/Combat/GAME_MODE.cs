namespace Zvk.Client.Combat;

/// <summary>
/// The kind of a fight. A recorded fight runs like a round fight, but <see cref="GameLogic.IsRoundMode"/> is false for it.
/// </summary>
public enum GAME_MODE
{
    /// <summary>The player moves one actor with the pad.</summary>
    GM_SINGLE = 0,

    /// <summary>Two teams take turns with cards.</summary>
    GM_ROUND_NORMAL = 1,
    GM_RECORD = 2,
}
