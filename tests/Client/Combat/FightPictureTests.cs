using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actors;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;

namespace Zvk.Tests.Client.Combat;

/// <summary>What blows look like, on the quay. Each test leaves a strip of moments.</summary>
public sealed class FightPictureTests : StageTest
{
    private const int Width = 1280;
    private const int Height = 720;

    private readonly Window _window = TestWindow.Take();
    private readonly RenderTexture _seen = new(Width, Height);
    private readonly List<Camera> _cameras;
    private readonly List<Picture> _moments = [];

    public FightPictureTests()
    {
        LoaderStage.InitLoader();
        LoaderStage.LoadGameStage("Quay_1");
        var cameras = GameLogic.CreateGameCamera()!;
        GameLogic.ConfigGameCame(cameras.Get<Camera>()!, LoaderStage.g_StageInfo.mCameraOffPos, LoaderStage.g_StageInfo.mCameraFov);
        _cameras = [.. cameras.GetAllBelow<Camera>().OrderBy(static camera => camera.Depth)];
        _cameras.ForEach(camera => camera.TargetTexture = _seen);
    }

    public override void Dispose()
    {
        TestPicture.Leave(this, _moments.Count == 0 ? null : Strip());
        base.Dispose();
        _window.Leave();
    }

    [Theory]
    [InlineData(Mira, Crab, "attack_1", 0.2f)]
    public void A_blow_is_seen_where_it_lands(int attacker, int victim, string action, float at)
    {
        var (one, other) = (Join(attacker), Join(victim));
        Place(one, -1);
        Place(other, 1);
        Frames(2);
        one.m_stateManager.SendActionCommand(action);
        Frames((int)(at / Clock.FixedStep) + 1);
        foreach (var wait in (int[])[1, 2, 2, 2, 4, 6])
        {
            Frames(wait);
            Look(new(640, 420), 360, 270);
        }
    }

    private void Look(Vector2 middle, int width, int height)
    {
        _cameras.ForEach(static camera => camera.Render());
        var seen = _seen.Read();
        var cut = new Picture(width, height);
        for (var y = 0; y < height; y++)
        {
            for (var x = 0; x < width; x++)
                cut[x, y] = seen[(int)middle.X - width / 2 + x, Height - (int)middle.Y - height / 2 + y];
        }
        _moments.Add(cut);
    }

    private Picture Strip()
    {
        var strip = new Picture(_moments.Sum(static moment => moment.Width), _moments[0].Height);
        var left = 0;
        foreach (var moment in _moments)
        {
            for (var y = 0; y < moment.Height; y++)
            {
                for (var x = 0; x < moment.Width; x++)
                    strip[left + x, y] = moment[x, y];
            }
            left += moment.Width;
        }
        return strip;
    }

    private static void Place(ActorProcess actor, float x) => actor.m_stateManager.InitController(new(x, GameDefine.SKIN_WIDTH, 0), actor.LogicTransform.Rotation);
}
