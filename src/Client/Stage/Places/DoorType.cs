namespace Zvk.Client.Stage.Places;

public enum DoorType
{
    /// <summary>Begins closed.</summary>
    MonsterWave = 0,

    /// <summary>Begins open.</summary>
    BlockMove = 1,
}
