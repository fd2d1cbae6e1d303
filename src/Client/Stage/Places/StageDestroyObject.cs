/*
 * Stores which object stands at this place, as the ObjectID attribute that Read and Write exchange
 * with the stage file. The remaining methods only serve editing, where the place appears as a flat
 * magenta mark.
 */
using System.Numerics;
using Zvk.Client.Combat;

namespace Zvk.Client.Stage.Places;

/// <summary>The place of an object that can be destroyed.</summary>
public sealed class StageDestroyObject : StagePartBase
{
    public int objectID;
    public StageActorHelp? mActorHelp;

    /// <summary>
    /// A missing or malformed ObjectID becomes 0 and doesn't stop the loading.
    /// </summary>
    public override void Read(PlaceElement script) => objectID = script.Loose<int>("ObjectID");

    public override void Write(PlaceElement script) => script.Put("ObjectID", objectID);

    protected override void InitForEdit()
    {
        ColorHelpBox(new(1, 0, 1, 0.4f));
        mActorHelp = Add<StageActorHelp>();
    }

    protected override void UpdateForEdit(float delta)
    {
        KeepOnGround(GameDefine.LEFT, freeSize: true);
        ShapeHelpBox(Vector3.One, lying: true);
    }

    protected override void DrawHelpGizmos()
    {
        Help.Color = new(1, 0, 1);
        Help.Box(Transform.Position + new Vector3(0, 0.05f, 0), new(1, 0.1f, 1));
    }
}
