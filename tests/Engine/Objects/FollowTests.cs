/*
 * Checks that Follow.Toward, which moves a position toward a goal and carries the velocity between
 * calls through a ref argument, gives equal results at different frame rates and changes nothing
 * in a step without time.
 */
using System.Numerics;

namespace Zvk.Tests.Engine.Objects;

public class FollowTests
{
    [Fact]
    public void A_follower_moves_the_same_at_every_frame_rate_and_never_overshoots()
    {
        var (slow, fast) = (Travel(30), Travel(120));
        Assert.InRange(Vector3.Distance(slow, fast), 0, 0.001f);
        Assert.InRange(slow.X, 9, 10);
    }

    [Fact]
    public void A_follower_stands_still_while_no_time_passes()
    {
        var velocity = new Vector3(3, 0, 0);
        Assert.Equal(Vector3.One, Follow.Toward(Vector3.One, Vector3.Zero, ref velocity, 0.3f, 0));
        Assert.Equal(3, velocity.X);
    }

    private static Vector3 Travel(int rate)
    {
        var (position, velocity) = (Vector3.Zero, Vector3.Zero);
        // Whatever the rate, the steps add up to one second: 30 * 1/30 or 120 * 1/120.
        for (var i = 0; i < rate; i++)
            position = Follow.Toward(position, new(10, 0, 0), ref velocity, 0.4f, 1f / rate);
        return position;
    }
}
