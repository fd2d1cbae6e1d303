/*
 * Shows a stage door while it is closed and hides it when it opens. Read fills in the type and
 * wave, from which InitForGame picks the starting state; SetDoorOpen changes it later. The editing
 * methods colour the door by type and draw lines to its waves.
 */
using System.Numerics;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Client.Stage.Places;

/// <summary>
/// A door that is closed until its wave of monsters is beaten, or open from the start. It is only a picture and blocks nobody.
/// </summary>
public sealed class StageDoor : StagePartBase
{
    public int doorID;
    public DoorType doorType;
    public int waveNum;
    public bool doorOpen;

    public void SetDoorOpen(bool open)
    {
        doorOpen = open;
        // The collider goes off for closed doors too, so the state only affects rendering and
        // particles.
        if (Get<Collider>() is { } collider)
            collider.Enabled = false;
        GameUtility.SetRenderVisible(Owner, !open);
        GameUtility.SetParticlePlay(Owner, !open);
    }

    public bool IsDoorOpen() => doorOpen;

    public override void Read(PlaceElement script)
    {
        doorID = logicID;
        doorType = (DoorType)script.Loose<int>("Type");
        waveNum = script.Loose<int>("Wave");
    }

    public override void Write(PlaceElement script) => script.Put("Type", (int)doorType).Put("Wave", waveNum);

    /// <summary>
    /// BlockMove doors start open and all other types closed, so doorType must be read before this
    /// runs.
    /// </summary>
    protected override void InitForGame() => SetDoorOpen(doorType == DoorType.BlockMove);

    protected override void InitForEdit()
    {
        Owner.Layer = 0;
        // The camera that shows the rope also shows its mark.
        helpBox?.Owner.Layer = LoaderScene.g_SceneObjMask;
    }

    protected override void UpdateForEdit(float delta)
    {
        logicID = doorID;
        KeepOnGround(Quaternion.Identity);
        ShapeHelpBox(new(0.2f, 60, 1));
        // Runs on each update so that a changed type shows at once; other types keep their last
        // colour.
        if (doorType == DoorType.BlockMove)
            ColorHelpBox(new(1, 0, 0, 0.4f));
        else if (doorType == DoorType.MonsterWave)
            ColorHelpBox(new(1, 1, 0, 0.4f));
    }

    protected override void DrawHelpGizmos()
    {
        if (doorType == DoorType.MonsterWave)
        {
            Help.Color = new(1, 0, 1);
            if (waveNum == 0)
                return;
            // Several waves can share a number, and each match gets its own line, ending just
            // above the ground point.
            foreach (var wave in LoaderStage.PartsOf<StageMonsterWave>(STAGE_PART.MonsterWave))
            {
                if (wave.waveNum == waveNum)
                    Help.Line(Transform.Position, wave.Transform.Position + new Vector3(0, 0.05f, 0));
            }
        }
        else
        {
            Help.Color = new(1, 0, 0);
        }
        Help.Box(Transform.Position, Vector3.One);
    }
}
