using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Stage.Cameras;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Stage;

public sealed class CameraTests : GameTest
{
    private const float Frame = 1 / 60f;

    private readonly SceneObject _cameras;
    private readonly Camera _flat;
    private readonly Camera _deep;

    public CameraTests()
    {
        Make<ResourceManager>();
        _cameras = GameLogic.CreateGameCamera()!;
        _flat = _cameras.Get<Camera>()!;
        _deep = _cameras.Children[0].Get<Camera>()!;
    }

    [Fact]
    public void The_flat_camera_and_the_deep_ones_see_the_ground_alike()
    {
        GameLogic.ConfigGameCame(_flat, GameDefine.g_CameraOff, GameDefine.g_CameraFov);

        Assert.Equal(5.0512f, _flat.OrthographicSize, 1e-4f);
        Assert.Equal(4.0749f, _flat.Transform.Position.Y, 1e-4f);
        Assert.True(Vector3.Distance(GameDefine.g_CameraOff, _deep.Transform.Position) < 1e-3f);
        // Where the feet of whoever stands at some depth are, in a drawing of 1080 lines.
        foreach (var depth in new[] { 0, -2, -6, -10 })
            Assert.Equal(839 - 14 * depth, 1080 * (1 - _flat.WorldToViewport(new(3, 0, depth)).Y), 1f);
        foreach (var point in new Vector3[] { new(0, 0, 0), new(4, 0, 0), new(-8, 0, 0) })
            Assert.True(Vector3.Distance(_flat.WorldToViewport(point) with { Z = 0 }, _deep.WorldToViewport(point) with { Z = 0 }) < 1e-3f);
    }

    [Fact]
    public void A_fight_opens_close_by_and_is_seen_whole_after_18_frames()
    {
        var eye = Round(-25, 25);
        eye.InitCamera();
        Assert.Equal(10, _deep.FieldOfView);

        var frames = 0;
        while (!eye.CameraEnabled() && ++frames < 100)
            Frames(1, Frame);

        Assert.Equal(18, frames);
        Frames(60, Frame);
        Assert.Equal((56f, 5.0512f), (_deep.FieldOfView, _flat.OrthographicSize), (a, b) => MathF.Abs(a.Item1 - b.Item1) + MathF.Abs(a.Item2 - b.Item2) < 0.01f);
    }

    [Theory]
    // Between attacker (0) and target (1) with an offset, on either side; at the edges of the stage; in a stage narrower than the view.
    [InlineData(0, 0, true, 25, -4)]
    [InlineData(1, 0, true, 25, 6)]
    [InlineData(0.5f, 2, true, 25, 3)]
    [InlineData(0.5f, 2, false, 25, -1)]
    [InlineData(1, 40, true, 25, 16.02f)]
    [InlineData(1, 0, true, 8, 6)]
    public void It_frames_who_acts_and_stops_at_the_edges(float share, float offset, bool left, float edge, float expected)
    {
        var eye = Open(Round(-edge, edge));
        var gone = At(500);
        gone.Owner.DestroyNow();
        eye.SetParamList([At(-5), At(-3), gone], [At(6)], 1, share, offset, 0, 0, left, 1);
        Frames(240, Frame);
        Assert.Equal(expected, _cameras.Transform.Position.X, 0.02f);
    }

    [Fact]
    public void Neither_a_pause_nor_slow_frames_make_it_jump()
    {
        var eye = Open(Round(-25, 25));
        eye.SetParamList([At(10)], [], 1, 0, 0, 0, 0, true, 1);
        Frames(6, Frame);
        var (before, angle) = (_cameras.Transform.Position, _deep.FieldOfView);
        eye.ShakeCamera(5, 1, 1, 1, 1, 90);
        Clock.TimeScale = 0;
        Frames(30, Frame);
        Assert.Equal((before, angle), (_cameras.Transform.Position, _deep.FieldOfView));
        Clock.TimeScale = 1;

        Frames(1, Frame);
        Assert.InRange(_cameras.Transform.Position.X - before.X, 0, 1);
        var slow = Vector3.Distance(_cameras.Transform.Position, before);
        Frames(1, 5);
        Assert.InRange(_cameras.Transform.Position.X, before.X + slow, 10);
    }

    [Fact]
    public void A_shake_swings_twice_and_leaves_nothing_behind()
    {
        var eye = Open(Round(-25, 25));
        var rest = _cameras.Transform.Position;
        eye.ShakeCamera(2, 0.3f, 0.2f, 0.5f, 0.5f, 90);
        var farthest = 0f;
        for (var i = 0; i < 10; i++)
        {
            Frames(1, Frame);
            farthest = Math.Max(farthest, Vector3.Distance(rest, _cameras.Transform.Position));
        }
        Assert.InRange(farthest, 0.05f, 0.4f);
        Frames(120, Frame);
        Assert.True(Vector3.Distance(rest, _cameras.Transform.Position) < 0.01f);
    }

    [Fact]
    public void A_zoom_holds_until_it_is_let_go()
    {
        var eye = Open(Round(-25, 25));
        eye.SetCameraFov(0.5f, 0);
        Frames(60, Frame);
        Assert.Equal(28, _deep.FieldOfView, 0.01f);
        eye.SetCameraFov(0, 9);
        Frames(120, Frame);
        Assert.Equal(56, _deep.FieldOfView, 0.01f);
    }

    [Fact]
    public void Angles_and_speeds_of_0_do_no_lasting_harm()
    {
        var eye = Open(Round(-25, 25));
        eye.SetFov(0);
        eye.SetParamList([], [], 1, 0, 0, 0, 0, true, 0);
        eye.RefreshPerspectiveCameras();
        Frames(10, Frame);
        Assert.Equal(1, eye.GetFovPercent());
        eye.SetFov(56);
        eye.SetParamList([At(3)], [], 1, 0, 0, 0, 0, true, 1);
        Frames(240, Frame);
        Assert.Equal((3f, 56f), (_cameras.Transform.Position.X, _deep.FieldOfView), (a, b) => MathF.Abs(a.Item1 - b.Item1) + MathF.Abs(a.Item2 - b.Item2) < 0.02f);
    }

    [Fact]
    public void With_the_pad_it_looks_ahead_of_its_target()
    {
        var eye = Prepare(_cameras.Add<CameraFightSingle>(), -25, 25);
        eye.InitCamera();
        var hero = At(4);
        hero.Rotation = GameDefine.LEFT;
        eye.SetTarget(hero, 3, -8f, 50);
        Frames(240, Frame);
        Assert.True(Vector3.Distance(new(3.5f, 3, -8), _cameras.Transform.Position) < 0.02f);
    }

    private CameraFightRound Round(float left, float right) => Prepare(_cameras.Add<CameraFightRound>(), left, right);

    private static CameraFightRound Open(CameraFightRound eye)
    {
        eye.InitCamera();
        Frames(120, Frame);
        return eye;
    }

    /// <summary>As a fight does it.</summary>
    private T Prepare<T>(T eye, float left, float right) where T : CameraBase
    {
        LoaderStage.g_StageInfo.ClearInfo();
        GameLogic.ConfigGameCame(_flat, GameDefine.g_CameraOff, GameDefine.g_CameraFov);
        eye.SetLimitX(left, right);
        eye.SetHeight(_flat.Transform.Position.Y);
        eye.SetDistance(_flat.Transform.Position.Z);
        eye.SetFov(GameDefine.g_CameraFov);
        return eye;
    }

    private static Transform At(float x)
    {
        var one = new SceneObject("One");
        one.Transform.Position = new(x, 0, -5);
        return one.Transform;
    }
}
