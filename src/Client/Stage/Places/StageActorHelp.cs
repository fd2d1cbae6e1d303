using Zvk.Client.Stage.Figures;
using Zvk.Client.Tables;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>Shows authors the actor that will stand in a place.</summary>
public sealed class StageActorHelp : Component
{
    public Transform? actorObj;
    public int actorID;
    public ActorAnimation? actorAnimation;

    public void UpdateActorEdit(int newID, float delta) { }

    /// <summary>Starts the animation again when it has ended.</summary>
    public void OnAnimationFinish(string action) => actorAnimation?.SyncAnimation(action, 1);

    /// <summary>The actor that a monster looks like; the monster's own number when the table doesn't have it.</summary>
    public static int GetActorID(int monsterID) => XlsxDataManager.Data?.MonsterInfo.Get(monsterID)?.ActorID ?? monsterID;
}
