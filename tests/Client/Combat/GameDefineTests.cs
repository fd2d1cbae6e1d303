/*
 * Checks how GetColliderWidth turns a depth range into a box: 10 to 30 gives depth 0.2 around 0.2,
 * while 20 to 20 or 30 to 10 gives depth 1, keeps Z and logs a warning.
 */
using System.Numerics;
using Zvk.Client.Combat;

namespace Zvk.Tests.Client.Combat;

public sealed class GameDefineTests : GameTest
{
    [Theory]
    [InlineData(0, 0, 1, 9, 0)]
    [InlineData(10, 30, 0.2f, 0.2f, 0)]
    [InlineData(-50, 50, 1, 0, 0)]
    [InlineData(30, 10, 1, 9, 1)]
    [InlineData(20, 20, 1, 9, 1)]
    public void The_boxes_of_actors_are_as_deep_as_their_data_say(float from, float to, float depth, float middle, int warnings)
    {
        var centre = new Vector3(7, 8, 9);
        Assert.Equal(depth, GameDefine.GetColliderWidth(1, new(from, to), ref centre), 1e-6f);
        Assert.Equal((7, 8), (centre.X, centre.Y));
        Assert.Equal(middle, centre.Z, 1e-6f);
        Assert.Equal(warnings, Logged.Count);
    }
}
