/*
 * Checks that ClearInfo puts number, direction, camera angle and time back to their defaults,
 * which are not all 0, but leaves the shadow type alone.
 */
using Zvk.Client.Stage.Figures;
using Zvk.Client.Stage.Places;

namespace Zvk.Tests.Client.Stage;

public sealed class StageInfoTests
{
    [Fact]
    public void A_cleared_stage_keeps_only_its_shadows()
    {
        var info = new StageInfo { mStageID = 3, mBornDir = new(-1, 0), mCameraFov = 0, mStageTime = 9, mShadowType = ActorShadowType.AST_Black };
        info.ClearInfo();
        Assert.Equal((0, new(1, 1), 56, 0), (info.mStageID, info.mBornDir, info.mCameraFov, info.mStageTime));
        Assert.Equal(ActorShadowType.AST_Black, info.mShadowType);
    }
}
