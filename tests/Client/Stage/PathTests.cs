using System.Numerics;
using Zvk.Client.Stage.Paths;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Tests.Client.Stage;

public sealed class PathTests : GameTest
{
    private readonly List<WayPoint> _points = [];

    /// <summary>
    /// Seen from above, with a wall from x = −1 to 1 that leaves a way on the upper side. Points: 0 left, 1 upper left, 2 upper right,
    /// 3 right, and 4 far up, which is a detour.
    /// </summary>
    [Theory]
    [InlineData(-5, 0, 5, 0, "-2 4, 2 4, 5 0")]
    [InlineData(-5, 0, -3, 1, "-3 1")]
    [InlineData(-5, 0, 3, 3.9f, "-2 4, 3 3.9")]
    // From behind the second wall no way point can be seen, so not even a target right beside the start is found.
    [InlineData(0, -50, 0, -49, "")]
    public void A_path_leads_around_walls_with_the_fewest_corners(float fromX, float fromZ, float toX, float toZ, string expected)
    {
        Wall(new(0, 0, -3), new(2, 20, 12));
        Wall(new(0, 0, -30), new(200, 20, 1));
        var paths = Build((-4, 0), (-2, 4), (2, 4), (4, 0), (0, 40));
        Link(0, 1);
        Link(1, 2);
        Link(1, 4);
        Link(4, 2);
        Link(2, 3);

        var way = paths.GetPathList(new(fromX, 7, fromZ), new(toX, -2, toZ), mustFind: true);

        Assert.Equal(expected, string.Join(", ", way.Select(static corner => FormattableString.Invariant($"{corner.X:0.#} {corner.Z:0.#}"))));
        Assert.All(way, static corner => Assert.Equal(4, corner.Y));
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_path_that_does_not_exist_is_logged_and_broken_links_are_ignored()
    {
        Wall(new(0, 0, 0), new(2, 20, 200));
        var paths = Build((-4, 0), (-2, 4), (4, 0));
        _points[0].mNearbyPointList = [null, new SceneObject("No point").Transform, _points[1].Transform];

        Assert.Empty(paths.GetPathList(new(-5, 0, 0), new(5, 0, 0), mustFind: false));
        Assert.Empty(Logged);
        Assert.Empty(paths.GetPathList(new(-5, 0, 0), new(5, 0, 0), mustFind: true));
        Assert.EndsWith("not path?", Assert.Single(Logged), StringComparison.Ordinal);
    }

    private PathWay Build(params (float X, float Z)[] points)
    {
        var root = new SceneObject("PathWay");
        foreach (var (x, z) in points)
        {
            var point = new SceneObject($"{_points.Count}", root).Add<WayPoint>();
            // The highest way point sets the height of the whole path.
            point.Transform.Position = new(x, _points.Count == 1 ? 4 : 1, z);
            _points.Add(point);
        }
        return root.Add<PathWay>();
    }

    private void Link(int a, int b)
    {
        _points[a].mNearbyPointList = [.. _points[a].mNearbyPointList, _points[b].Transform];
        _points[b].mNearbyPointList = [.. _points[b].mNearbyPointList, _points[a].Transform];
    }

    private static void Wall(Vector3 middle, Vector3 size)
    {
        var wall = new SceneObject("Wall") { Layer = LoaderScene.g_SceneWallMask };
        wall.Transform.Position = middle;
        wall.Add<BoxCollider>().Size = size;
    }
}
