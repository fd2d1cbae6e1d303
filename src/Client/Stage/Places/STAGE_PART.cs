namespace Zvk.Client.Stage.Places;

/// <summary>
/// The kinds of parts on a stage. In files their elements are called "Stage" and the kind. Kinds without a reader don't occur in files.
/// </summary>
public enum STAGE_PART
{
    Door = 0,
    BlockTrigger = 1,
    MonsterWave = 2,
    AttackObject = 3,
    DestoryObject = 4,
    Chest = 5,
    Static = 6,
    UnReachArea = 7,
    WeatherRain = 8,
    SpecialRoom = 9,
    ShuiJing = 10,
    ProtectTarget = 11,
}
