namespace Zvk.Client.Combat;

/// <summary>
/// The kind of a fight. A recorded fight runs like a round fight, but <see cref="GameLogic.IsRoundMode"/> is false for it.
/// </summary>
public enum GAME_MODE
{
    GM_SINGLE = 0,
    GM_ROUND_NORMAL = 1,
    GM_RECORD = 2,
}
