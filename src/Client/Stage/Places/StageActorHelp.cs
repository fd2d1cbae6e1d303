using Zvk.Client.Tables;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>Shows authors who will stand in a place.</summary>
public sealed class StageActorHelp : Component
{
    public Transform? actorObj;
    public int actorID;

    public void UpdateActorEdit(int newID, float delta) { }

    /// <summary>The actor that a monster looks like; the number itself when the table doesn't know it.</summary>
    public static int GetActorID(int monsterID) => XlsxDataManager.Data?.MonsterInfo.Get(monsterID)?.ActorID ?? monsterID;
}
