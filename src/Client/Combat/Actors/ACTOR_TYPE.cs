namespace Zvk.Client.Combat.Actors;

/// <summary>The side of an actor, and who controls it. Scripts and records store the numbers.</summary>
public enum ACTOR_TYPE
{
    AT_None = 0,
    AT_MainPlayer = 1,
    AT_Monster = 2,
    AT_DamageObj = 3,
    AT_DropObj = 4,
    AT_BossNetPlayer = 5,
    AT_BossNetMonster = 6,
    AT_MultiNetAIPlayer = 7,
    AT_PKNetAIPlayer = 8,
    AT_PVPNetPlayer = 9,
    AT_PVENetPlayer = 10,
    AT_PVENetMonster = 11,
    AT_CityMainPlayer = 12,
    AT_CityNetPlayer = 13,
    AT_CityLocalPlayer = 14,
    AT_All = 15,
}
