/*
 * Checks the conversion between Euler angles and rotations, and that objects keep the right pose
 * when they change parents. The rotation tests use Angles alone. The others build small trees of
 * SceneObjects, move them with SetParent and compare points in world space, with a small tolerance
 * for rounding.
 */
using System.Numerics;

namespace Zvk.Tests.Engine.Objects;

public class TransformTests : EngineTest
{
    /// <summary>
    /// The last two rows tell the order apart. With y before x, the fourth would give (0, 0, 1),
    /// and with x before z the fifth would give (0, 1, 0).
    /// </summary>
    [Theory]
    [InlineData(0, 90, 0, 1, 0, 0, 0, 0, -1)]
    [InlineData(90, 0, 0, 0, 1, 0, 0, 0, 1)]
    [InlineData(0, 0, 90, 1, 0, 0, 0, 1, 0)]
    [InlineData(90, 90, 0, 0, 1, 0, 1, 0, 0)] // about x first, then y
    [InlineData(90, 0, 90, 1, 0, 0, 0, 0, 1)] // about z first, then x
    public void Angles_turn_about_z_then_x_then_y(float x, float y, float z, float px, float py, float pz, float qx, float qy, float qz)
    {
        var turned = Vector3.Transform(new(px, py, pz), Angles.FromEuler(x, y, z));
        Assert.True(Vector3.Distance(turned, new(qx, qy, qz)) < 1e-5f, $"{turned}");
    }

    /// <summary>
    /// Rotations are compared, not angles, since different angles can give the same rotation. With
    /// x at 90, y and z turn about the same axis, so the single values can not be told back. The
    /// angles read must lie from 0 to just below 360.
    /// </summary>
    [Theory]
    [InlineData(10, 20, 30)]
    [InlineData(350, 180, 270)]
    [InlineData(90, 40, 0)]
    public void Angles_that_are_read_back_give_the_same_rotation(float x, float y, float z)
    {
        var turn = Angles.FromEuler(x, y, z);
        var read = Angles.ToEuler(turn);
        Assert.True(turn.Near(Angles.FromEuler(read)), $"{read}");
        Assert.All([read.X, read.Y, read.Z], angle => Assert.InRange(angle, 0, 359.9999f));
    }

    /// <summary>
    /// The scales are all 1 or -1, so nothing is sheared and a position, rotation and scale can
    /// hold the pose exactly. The point (0, 1, 3) lies away from the origin of the lamp, so a wrong
    /// rotation or mirroring would move it too.
    /// </summary>
    [Fact]
    public void An_object_that_is_taken_from_a_mirrored_parent_keeps_its_place()
    {
        var figure = new SceneObject("figure") { Transform = { LocalScale = new(-1, 1, 1), LocalEuler = new(0, 0, 20) } };
        var hand = new SceneObject("hand", figure) { Transform = { LocalPosition = new(2, 1, 0), LocalEuler = new(0, 0, 30), LocalScale = new(1, 1, -1) } };
        var lamp = new SceneObject("lamp", hand) { Transform = { LocalPosition = new(1, 0, 0), LocalEuler = new(40, 0, 10) } };
        var tip = lamp.Transform.ToWorld(new(0, 1, 3));

        lamp.SetParent(null);
        Assert.True(Vector3.Distance(tip, lamp.Transform.ToWorld(new(0, 1, 3))) < 1e-4f);
        lamp.SetParent(hand);
        Assert.True(Vector3.Distance(tip, lamp.Transform.ToWorld(new(0, 1, 3))) < 1e-4f);
    }

    [Fact]
    public void An_object_keeps_its_place_in_the_world_or_below_its_new_parent()
    {
        var parent = new SceneObject("parent") { Transform = { LocalPosition = new(10, 0, 0), LocalEuler = new(0, 90, 0), LocalScale = new(2, 2, 2) } };
        var child = new SceneObject("child") { Transform = { LocalPosition = new(1, 2, 3) } };

        // The world pose is kept by default, so the local one has to make up for the parent's
        // shift, turn and double size.
        child.SetParent(parent);
        Assert.True(Vector3.Distance(new(1, 2, 3), child.Transform.Position) < 1e-4f);
        Assert.True(Vector3.Distance(Vector3.One, child.Transform.Scale) < 1e-4f);

        // Here the local pose is kept instead. The parent moves once while the child is detached
        // and once after it is attached again, so a world position remembered from before either
        // move would show.
        child.SetParent(null, keepWorldPose: false);
        parent.Transform.LocalPosition = new(20, 0, 0);
        child.SetParent(parent, keepWorldPose: false);
        parent.Transform.LocalPosition = new(30, 0, 0);
        Assert.True(Vector3.Distance(parent.Transform.ToWorld(child.Transform.LocalPosition), child.Transform.Position) < 1e-4f);
    }
}
