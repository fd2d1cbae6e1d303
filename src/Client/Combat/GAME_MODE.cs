namespace Zvk.Client.Combat;

/// <summary>What kind of fight it is. A recorded one is not a round fight to those who ask.</summary>
public enum GAME_MODE
{
    GM_SINGLE = 0,
    GM_ROUND_NORMAL = 1,
    GM_RECORD = 2,
}
