/*
 * Tests the cameras of a fight in simulated frames. CreateGameCamera gives an orthographic camera
 * with a perspective one below it, and both must show the same picture. Prepare sets a fight
 * camera up, Open also plays its opening to the end, and then the tests steer it with
 * SetParamList, SetTarget or a shake. Many tests run 120 or 240 frames before they compare,
 * because the camera approaches its goal gradually.
 */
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
    private readonly Camera _orthographic;
    private readonly Camera _perspective;

    public CameraTests()
    {
        Make<ResourceManager>();
        _cameras = GameLogic.CreateGameCamera()!;
        _orthographic = _cameras.Get<Camera>()!;
        _perspective = _cameras.Children[0].Get<Camera>()!;
    }

    [Fact]
    public void The_orthographic_and_the_perspective_camera_show_the_ground_alike()
    {
        GameLogic.ConfigGameCame(_orthographic, GameDefine.g_CameraOff, GameDefine.g_CameraFov);

        Assert.Equal(5.0512f, _orthographic.OrthographicSize, 1e-4f);
        Assert.Equal(4.0749f, _orthographic.Transform.Position.Y, 1e-4f);
        Assert.True(Vector3.Distance(GameDefine.g_CameraOff, _perspective.Transform.Position) < 1e-3f);
        // On which line of a picture with 1080 lines an actor's feet stand, by the actor's depth in the stage.
        foreach (var depth in new[] { 0, -2, -6, -10 })
            Assert.Equal(839 - 14 * depth, 1080 * (1 - _orthographic.WorldToViewport(new(3, 0, depth)).Y), 1f);
        // Z is set to 0 because the two cameras measure depth differently; just the place in the
        // picture has to agree.
        foreach (var point in new Vector3[] { new(0, 0, 0), new(4, 0, 0), new(-8, 0, 0) })
            Assert.True(Vector3.Distance(_orthographic.WorldToViewport(point) with { Z = 0 }, _perspective.WorldToViewport(point) with { Z = 0 }) < 1e-3f);
    }

    [Fact]
    public void The_camera_starts_close_to_a_fight_and_shows_all_of_it_after_18_frames()
    {
        var camera = Round(-25, 25);
        camera.InitCamera();
        Assert.Equal(10, _perspective.FieldOfView);

        var frames = 0;
        // The counter goes up once before each frame, so at the end it equals the number of frames
        // that ran. The limit of 100 keeps a camera that never gets ready from hanging the test.
        while (!camera.CameraEnabled() && ++frames < 100)
            Frames(1, Frame);

        Assert.Equal(18, frames);
        Frames(60, Frame);
        Assert.Equal(56, _perspective.FieldOfView, 0.01f);
        Assert.Equal(5.0512f, _orthographic.OrthographicSize, 0.01f);
    }

    [Theory]
    // A point between attacker (0) and target (1) plus an offset, on either side; at the edges of the stage; in a stage narrower than the view.
    [InlineData(0, 0, true, 25, -4)]
    [InlineData(1, 0, true, 25, 6)]
    [InlineData(0.5f, 2, true, 25, 3)]
    [InlineData(0.5f, 2, false, 25, -1)]
    [InlineData(1, 40, true, 25, 16.02f)]
    [InlineData(1, 0, true, 8, 6)]
    public void The_camera_looks_between_attacker_and_target_but_not_beyond_the_stage(float share, float offset, bool left, float edge, float expected)
    {
        var camera = Open(Round(-edge, edge));
        // A target destroyed during the fight must be left out. If it counted, the attackers'
        // middle would be (-5 - 3 + 500) / 3 = 164.
        var destroyed = At(500);
        destroyed.Owner.DestroyNow();
        // The attackers' middle is -4 and the target is at 6, so a share of 0.5 gives 1, and the
        // offset of 2 makes it 3, or -1 on the other side. Half a 16:9 view is 5.0512 × 16 / 9 =
        // 8.98 wide, so a stage edge at 25 stops the camera at 16.02. With edges at -8 and 8 the
        // view is wider than the stage, and the camera isn't held back.
        camera.SetParamList([At(-5), At(-3), destroyed], [At(6)], 1, share, offset, 0, 0, left, 1);
        Frames(240, Frame);
        Assert.Equal(expected, _cameras.Transform.Position.X, 0.02f);
    }

    [Fact]
    public void Invalid_numbers_do_the_camera_no_lasting_harm()
    {
        var camera = Open(Round(-25, 25));
        var rest = _cameras.Transform.Position;
        // Any sum with NaN is NaN again. If one got into the stored angle or position, the gradual
        // approach could never get rid of it, so the test checks that the camera finds its way
        // back.
        camera.SetTargetFov(float.NaN, 0);
        camera.SetFov(float.NaN);
        camera.ShakeCamera(1, float.NaN, 0, 1, 1, 90);
        Frames(10, Frame);
        camera.SetParamList([], [], 1, 0, 0, 0, 0, true, 1);
        Frames(120, Frame);
        Assert.Equal(56, _perspective.FieldOfView, 0.01f);
        Assert.Equal(5.0512f, _orthographic.OrthographicSize, 0.01f);
        Assert.True(Vector3.Distance(rest, _cameras.Transform.Position) < 0.01f);
    }

    [Fact]
    public void Neither_a_pause_nor_slow_frames_make_the_camera_jump()
    {
        var camera = Open(Round(-25, 25));
        camera.SetParamList([At(10)], [], 1, 0, 0, 0, 0, true, 1);
        Frames(6, Frame);
        var (before, angle) = (_cameras.Transform.Position, _perspective.FieldOfView);
        // The shake starts right before the pause, so the comparison also proves that a shake
        // stands still while time does.
        camera.ShakeCamera(5, 1, 1, 1, 1, 90);
        Clock.TimeScale = 0;
        Frames(30, Frame);
        Assert.Equal((before, angle), (_cameras.Transform.Position, _perspective.FieldOfView));
        Clock.TimeScale = 1;

        Frames(1, Frame);
        // The first frame after the pause may move the camera by 1 at most; the paused time must
        // not be caught up.
        Assert.InRange(_cameras.Transform.Position.X - before.X, 0, 1);
        var slow = Vector3.Distance(_cameras.Transform.Position, before);
        // A frame of 5 seconds must bring the camera further, but not past its target at 10.
        Frames(1, 5);
        Assert.InRange(_cameras.Transform.Position.X, before.X + slow, 10);
    }

    [Fact]
    public void A_shaken_camera_comes_back_to_where_it_was()
    {
        var camera = Open(Round(-25, 25));
        var rest = _cameras.Transform.Position;
        camera.ShakeCamera(2, 0.3f, 0.2f, 0.5f, 0.5f, 90);
        var farthest = 0f;
        for (var i = 0; i < 10; i++)
        {
            Frames(1, Frame);
            // Keeps the largest distance, because a shake swings and may be close to the middle in
            // any single frame.
            farthest = Math.Max(farthest, Vector3.Distance(rest, _cameras.Transform.Position));
        }
        Assert.InRange(farthest, 0.05f, 0.4f);
        Frames(120, Frame);
        Assert.True(Vector3.Distance(rest, _cameras.Transform.Position) < 0.01f);
    }

    [Fact]
    public void A_zoom_lasts_until_it_is_released()
    {
        var camera = Open(Round(-25, 25));
        // The first argument is a share of the normal angle: 56 × 0.5 = 28. A share of 0, as used
        // below, releases the zoom instead of closing the view.
        camera.SetCameraFov(0.5f, 0);
        Frames(60, Frame);
        Assert.Equal(28, _perspective.FieldOfView, 0.01f);
        camera.SetCameraFov(0, 9);
        Frames(120, Frame);
        Assert.Equal(56, _perspective.FieldOfView, 0.01f);
    }

    [Fact]
    public void An_angle_or_a_speed_of_0_does_the_camera_no_lasting_harm()
    {
        var camera = Open(Round(-25, 25));
        camera.SetFov(0);
        camera.SetParamList([], [], 1, 0, 0, 0, 0, true, 0);
        camera.RefreshPerspectiveCameras();
        Frames(10, Frame);
        // The percentage must be 1 even while the angle is 0.
        Assert.Equal(1, camera.GetFovPercent());
        camera.SetFov(56);
        // With a proper angle and a speed of 1 in the last argument, the same camera must work
        // normally again.
        camera.SetParamList([At(3)], [], 1, 0, 0, 0, 0, true, 1);
        Frames(240, Frame);
        Assert.Equal(3, _cameras.Transform.Position.X, 0.02f);
        Assert.Equal(56, _perspective.FieldOfView, 0.02f);
    }

    [Fact]
    public void In_a_fight_with_the_pad_the_camera_looks_ahead_of_its_target()
    {
        var camera = Prepare(_cameras.Add<CameraFightSingle>(), -25, 25);
        camera.InitCamera();
        var hero = At(4);
        hero.Rotation = GameDefine.LEFT;
        camera.SetTarget(hero, 3, -8f, 50);
        Frames(240, Frame);
        // The hero at 4 faces left, so the camera aims 0.5 ahead of him, at 3.5. Height 3 and
        // depth -8 are the values given to SetTarget.
        Assert.True(Vector3.Distance(new(3.5f, 3, -8), _cameras.Transform.Position) < 0.02f);
    }

    private CameraFightRound Round(float left, float right) => Prepare(_cameras.Add<CameraFightRound>(), left, right);

    private static CameraFightRound Open(CameraFightRound camera)
    {
        camera.InitCamera();
        // These 120 frames are far more than the 18 of the opening, so the tests start from a
        // camera at rest.
        Frames(120, Frame);
        return camera;
    }

    /// <summary>Sets a camera up as a fight does.</summary>
    private T Prepare<T>(T camera, float left, float right) where T : CameraBase
    {
        // The stage information is static and may hold values from an earlier test.
        LoaderStage.g_StageInfo.ClearInfo();
        GameLogic.ConfigGameCame(_orthographic, GameDefine.g_CameraOff, GameDefine.g_CameraFov);
        camera.SetLimitX(left, right);
        // Height and distance are read from the orthographic camera, so ConfigGameCame must have
        // placed it before.
        camera.SetHeight(_orthographic.Transform.Position.Y);
        camera.SetDistance(_orthographic.Transform.Position.Z);
        camera.SetFov(GameDefine.g_CameraFov);
        return camera;
    }

    private static Transform At(float x)
    {
        var target = new SceneObject("Target");
        target.Transform.Position = new(x, 0, -5);
        return target.Transform;
    }
}
