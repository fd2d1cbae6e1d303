namespace Zvk.Client.Stage.Places;

public enum DoorType
{
    /// <summary>The door begins closed.</summary>
    MonsterWave = 0,

    /// <summary>The door begins open.</summary>
    BlockMove = 1,
}
