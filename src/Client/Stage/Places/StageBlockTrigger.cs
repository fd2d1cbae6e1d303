/*
 * Holds the player count for a door and switches its own object off once that count is met.
 * InitBlockTrigger or AddBlockTrigger sets the needed number, and UpdateForGame compares it with
 * curPlayerNum on each update. While editing, the trigger is a coloured box with lines to its
 * doors.
 */
using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Physics;

namespace Zvk.Client.Stage.Places;

/// <summary>Waits at a door until enough players have reached it, and then disappears. Nothing counts them yet.</summary>
public sealed class StageBlockTrigger : StagePartBase
{
    public int triggerDoorID;
    public int needPlayerNum;
    public int curPlayerNum;
    public bool isTrigger;

    public void InitBlockTrigger(int playerNum)
    {
        needPlayerNum = playerNum;
        CheckPlayerNum();
    }

    /// <summary>
    /// Raises or lowers the need; with 2 needed, adding -3 gives -1, which CheckPlayerNum turns
    /// into 1.
    /// </summary>
    public void AddBlockTrigger(int num)
    {
        needPlayerNum += num;
        CheckPlayerNum();
    }

    /// <summary>Corrects <see cref="needPlayerNum"/>: it takes at least one player.</summary>
    public void CheckPlayerNum()
    {
        if (needPlayerNum >= 1)
            return;
        needPlayerNum = 1;
        GameDebug.LogWarning("Stage", "run here?");
    }

    /// <summary>Called when a player comes or leaves. It does nothing yet.</summary>
    public void ProcessTrigger(Collider collider, bool enter) { }

    /// <summary>
    /// The part's logicID doubles as the number of the door, so no attribute of its own is read.
    /// </summary>
    public override void Read(PlaceElement script) => triggerDoorID = logicID;

    protected override void UpdateForGame(float delta)
    {
        // Before a count is set, both numbers are 0 and would match, so a need of 0 keeps the
        // trigger waiting.
        if (isTrigger || needPlayerNum <= 0 || needPlayerNum != curPlayerNum)
            return;
        isTrigger = true;
        Owner.Active = false;
    }

    protected override void InitForEdit()
    {
        ColorHelpBox(new(0, 1, 0, 0.4f));
        if (spRender is not null)
            spRender.SortingOrder = -1;
    }

    protected override void UpdateForEdit(float delta)
    {
        // The reverse of Read: a door number changed while editing carries over to logicID.
        logicID = triggerDoorID;
        KeepOnGround(Quaternion.Identity);
        ShapeHelpBox(new(10, 60, 1));
    }

    protected override void DrawHelpGizmos()
    {
        Help.Color = new(1, 0, 0);
        var middle = Get<Collider>()?.Bounds.Centre ?? Transform.Position;
        Help.Box(middle, Vector3.One);
        if (triggerDoorID == 0)
            return;
        foreach (var door in LoaderStage.PartsOf<StageDoor>(STAGE_PART.Door))
        {
            if (door.doorID == triggerDoorID)
                Help.Line(middle, door.Transform.Position + Vector3.UnitY);
        }
    }
}
