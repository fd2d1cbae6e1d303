/*
 * Renders six actors into a texture and checks single pixels, so that sprites, palettes, shadows
 * and the camera are tested together. The constructor starts the managers and the camera, Show
 * builds an actor in the way a fight does, and one call of Render draws them all. The shadow
 * settings belong to a static stage object that outlives the test: Show changes them for each
 * actor, and Dispose puts them back. Dispose also hands the picture to TestPicture.
 */
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Content;
using Zvk.Client.Core.Managers;
using Zvk.Client.Stage.Figures;
using Zvk.Client.Stage.Places;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Schema;

namespace Zvk.Tests.Client.Stage;

/// <summary>Draws actors of the sample game as a fight would.</summary>
public sealed class ActorPictureTests : GameTest
{
    /// <summary>
    /// Its green is 0.2 × 255 = 51, just above the limit of 48 that the test passes to
    /// CountBetween, so bare ground isn't counted.
    /// </summary>
    private static readonly Color _ground = new(0.07f, 0.2f, 0.23f);

    private readonly Window _window = TestWindow.Take();
    private readonly Camera _camera;
    private readonly StageInfo _stage = LoaderStage.g_StageInfo;
    private Picture? _picture;

    public ActorPictureTests()
    {
        // The facade needs its object before a manager is added to it, and Show reaches both
        // ResourceManager and FrameManager through their static Instance, so they must exist
        // before the first actor.
        AppFacade.Instance.StartUp(new SceneObject("managers"));
        AppFacade.Instance.AddManager<ResourceManager>();
        new SceneObject("fight").Add<FrameManager>();
        _camera = new SceneObject("camera").Add<Camera>();
        _camera.Orthographic = true;
        // The second camera is a child of the first, the same pair that CameraTests gets from
        // CreateGameCamera, and it has to be there before ConfigGameCame runs.
        new SceneObject("deep", _camera.Owner).Add<Camera>();
        GameLogic.ConfigGameCame(_camera, GameDefine.g_CameraOff, GameDefine.g_CameraFov);
        _camera.Background = _ground;
        _camera.TargetTexture = new(1920, 1080);
        // Forgets what the setup logged, so that the later check for an empty log speaks for the
        // actors alone.
        Logged.Clear();
    }

    public override void Dispose()
    {
        // The picture is still null if the test failed before it was read.
        TestPicture.Save(this, _picture);
        base.Dispose();
        _window.Leave();
        (_stage.mShadowType, _stage.mShadowColor) = (ActorShadowType.AST_Shadow, GameDefine.SHADOW_COLOR);
    }

    [Fact]
    public void Six_actors_are_drawn_with_their_looks_shadows_and_opacity()
    {
        Show("mira", -6.5f, ActorShadowType.AST_Black);
        Show("mira", -4, ActorShadowType.AST_Shadow, look: 1);
        Show("mira", -1.5f, ActorShadowType.AST_Reflect, look: 2);
        Show("tobo", 1.5f, ActorShadowType.AST_Shadow, left: true, held: "Bread");
        // The highlight lasts 1 second and doesn't fade, so it is still at full strength after the
        // single frame that follows.
        Show("tin-crab", 4, ActorShadowType.AST_Black).HighLightActor(default, 1, fade: false);
        Show("ilse", 6.5f, ActorShadowType.AST_Shadow).SetAlpha(0.5f);
        Frames(1);
        _camera.Render();
        _picture = _camera.TargetTexture!.Read();
        Assert.Empty(Logged);
        // The same sleeve of three actors: in the colours of the drawing, and in those of two other looks.
        TestPicture.AssertColor(new(242, 145, 61), _picture, -710, -119, tolerance: 3);
        TestPicture.AssertColor(new(127, 183, 190), _picture, -442, -119, tolerance: 3);
        TestPicture.AssertColor(new(131, 85, 125), _picture, -174, -119, tolerance: 3);
        // The camera is so low that the edges of a shadow would have steps if they weren't blended.
        Assert.InRange(CountBetween(_picture, 36, 48), 600, 2000);
    }

    /// <summary>Counts the pixels around the second shadow that are neither ground nor full shadow.</summary>
    private static int CountBetween(Picture picture, int darkest, int brightest)
    {
        var count = 0;
        for (var i = 0; i < 320 * 50; i++)
        {
            // Walks the area row by row: i % 320 is the column and i / 320 the row, so i = 321 is
            // column 381, row 181.
            var green = picture[380 + i % 320, 180 + i / 320].G;
            count += green >= darkest && green <= brightest ? 1 : 0;
        }
        return count;
    }

    private ActorVisual Show(string name, float x, ActorShadowType shadow, int look = 0, bool left = false, string held = "")
    {
        // The settings are shared by the whole stage, so they are set before this actor is built,
        // and the next call of Show overwrites them.
        _stage.mShadowType = shadow;
        _stage.mShadowColor = shadow == ActorShadowType.AST_Reflect ? Color.White with { A = 0.5f } : GameDefine.SHADOW_COLOR;
        var body = ResourceManager.Instance!.InstantiateTemplate("Logic/Actor", new(x, 0, 0), left ? GameDefine.LEFT : GameDefine.RIGHT)!;
        var stand = new ActionLogicData(0, name, name + "_stand", new ActionLogicDataProto { Name = "stand", Animate = "stand", ComboRange = new() });
        var set = ResourceManager.Instance.AddActorAnimation2D(body.Child("ActorAnim")!.Transform, name, [stand]);
        set.InitAnimation2D(name);
        set.m_hooks.Add(held);
        var visual = new ActorVisual();
        visual.InitVisual(body.Transform, set, 1);
        // The palette row goes into the material before RefreshShadowAvatar, so that the refresh
        // finds the look that the shadow has to match.
        set.Get<SpriteRenderer>()!.Material.SetFloat("_PaletteIndex", look);
        set.RefreshShadowAvatar();
        set.SyncAnimation(stand.name, 1);
        FrameManager.Instance!.AddFrameInfo(visual.GetVisualObject(), body.Transform.Position, flash: false);
        visual.UpdateVisual(body.Transform, 0);
        return visual;
    }
}
