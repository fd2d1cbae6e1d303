/*
 * Places the boat only after the swing was added, so it checks that the centre of the motion isn't
 * fixed at the moment of adding.
 */
using Zvk.Engine.Animation;

namespace Zvk.Tests.Engine.Animation;

public class SwingTests : EngineTest
{
    [Fact]
    public void An_object_swings_around_the_place_in_which_its_maker_has_put_it()
    {
        var boat = new SceneObject("Boat");
        boat.Transform.Position = new(9, 0, 0);
        boat.Add<Swing>().MoveY = new(1, 4, 0);
        boat.Transform.Position = new(2, 3, 0);
        Frames(2);
        Assert.Equal(2, boat.Transform.Position.X);
        Assert.InRange(boat.Transform.Position.Y, 2, 4);
    }
}
