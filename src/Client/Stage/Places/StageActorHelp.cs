using Zvk.Client.Stage.Figures;
using Zvk.Client.Tables;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Places;

/// <summary>Shows authors who will stand in a place.</summary>
public sealed class StageActorHelp : Component
{
    public Transform? actorObj;
    public int actorID;
    public ActorAnimation? actorAnimation;

    public void UpdateActorEdit(int newID, float delta) { }

    /// <summary>Plays the animation anew, for as long as the editor is open.</summary>
    public void OnAnimationFinish(string action) => actorAnimation?.SyncAnimation(action, 1);

    /// <summary>The actor that a monster looks like; the number itself when the table doesn't know it.</summary>
    public static int GetActorID(int monsterID) => XlsxDataManager.Data?.MonsterInfo.Get(monsterID)?.ActorID ?? monsterID;
}
