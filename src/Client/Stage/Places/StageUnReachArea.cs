/*
 * Marks an area in edit mode with a red box lying on the ground.
 */
using System.Numerics;

namespace Zvk.Client.Stage.Places;

/// <summary>An area where no actor goes.</summary>
public sealed class StageUnReachArea : StagePartBase
{
    protected override void InitForEdit() => ColorHelpBox(new(1, 0, 0, 0.4f));

    protected override void UpdateForEdit(float delta)
    {
        // The help box takes its size from the part's own scale, so that isn't reset to 1.
        KeepOnGround(Quaternion.Identity, freeSize: true);
        ShapeHelpBox(Vector3.One, lying: true);
    }
}
