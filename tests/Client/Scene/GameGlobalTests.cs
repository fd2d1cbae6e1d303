/*
 * Tests the game-wide settings and events that GameGlobal and its helpers work out: the shape of
 * the picture, the frame rate, the width of a notch, pauses, and the drawing order of sprites.
 * Most tests open SceneBalance first, which needs the scenes that the base class registers, then
 * change an input and read the result at once, without running a frame. The player's preferences
 * are Lua tables, made in a Lua state that lives as long as the test.
 */
using Zvk.Client.Core.Host;
using Zvk.Client.Core.Managers;
using Zvk.Client.Scene;
using Zvk.Client.Tables;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Scripting;
using Zvk.Tests.Client.Content;

namespace Zvk.Tests.Client.Scene;

public class GameGlobalTests : SceneTest
{
    private readonly LuaState _lua = new();

    public override void Dispose()
    {
        // The base is taken down first, so the tables given to the game through SetData still have
        // a living Lua state meanwhile.
        base.Dispose();
        _lua.Dispose();
    }

    /// <summary>
    /// The text is run as a Lua chunk: "{}" becomes "return {}", and the first returned value is
    /// the table.
    /// </summary>
    private LuaTable Preferences(string table) => (LuaTable)_lua.Run($"return {table}")[0]!;

    [Theory]
    [InlineData(1024, 768, 1.7777778f)]
    [InlineData(2400, 1000, 2.2222223f)]
    [InlineData(2000, 1000, 2f)]
    public void The_picture_has_the_shape_of_the_screen_within_limits(int width, int height, float aspect)
    {
        // 1024 by 768 is 1.33 and is raised to 16:9, 2400 by 1000 is 2.4 and is lowered to 20:9,
        // and 2 lies between these limits and stays.
        Screen.Resize(width, height);
        Open<SceneBalance>();
        Assert.Equal(aspect, UIBaseProcess.AdaptedAspect);
    }

    [Theory]
    [InlineData("{ runtimeSettings = { targetFramerate = 1 } }", 0, 60, 1)]
    [InlineData("{ runtimeSettings = { targetFramerate = 0 } }", 0, 30, 2)]
    [InlineData("{ runtimeSettings = { targetFramerate = 1 } }", 45, 45, 0)]
    [InlineData("{ runtimeSettings = { targetFramerate = 7 } }", 0, 60, 1)]
    [InlineData("{}", 0, 30, 2)]
    public void The_frame_rate_is_that_of_the_scene_or_the_players_choice(string preferences, int sceneRate, int rate, int syncs)
    {
        Open<SceneBalance>();
        Configure(new() { SceneName = "SceneBalance", FixedFrameRate = sceneRate, KeepDeviceAwake = sceneRate > 0 });
        // The scene's rate goes before the player's: 45 gives 45 without syncs. Otherwise setting
        // 1 gives 60 with one sync and 0 gives 30 with two. An unknown setting such as 7 works
        // like 1, a missing one like 0.
        Game.SetData("config/gamePreferences", Preferences(preferences));
        Assert.Equal((rate, syncs), (Application.FrameRate, Application.VerticalSyncs));
        Assert.Equal(sceneRate > 0, Screen.KeepAwake);
    }

    /// <summary>First the player's setting, then the table's row for the model, then the host's own figure.</summary>
    [Theory]
    [InlineData("{ screenNotchSetting = { width = 33 } }", "Slab", 50, 33)]
    [InlineData("{}", "Slab", 50, 88)]
    [InlineData("{}", "Other", 50, 50)]
    [InlineData("{}", "Other", 0, 44)]
    [InlineData("{}", "Other", -1, null)]
    public void The_width_of_a_notch_comes_from_the_player_the_table_or_the_device(string preferences, string model, int host, int? width)
    {
        Open<SceneBalance>();
        // For a model without a row the device's 50 is taken, and the "Default" row steps in only
        // when the device answers 0. With -1 there is no width at all.
        XlsxDataManager.Data!.CompatNotch.Fill(new() { Model = "Slab", NotchWidth = 88 }, new() { Model = "Default", NotchWidth = 44 });
        Game.SetData("config/gamePreferences", Preferences(preferences));
        HostBridge.Register(NativeInterface.DeviceClass, (method, _) => method switch
        {
            "External_GetModel" => model,
            "External_GetNotch" => host,
            _ => null,
        });
        Assert.Equal(width, (int?)GameGlobal.GetDeviceNotch()?.NotchWidth);
    }

    [Fact]
    public void Scripts_are_told_of_a_pause()
    {
        Open<SceneBalance>();
        var heard = new List<bool>();
        Game.RegisterGameEventAuto("ApplicationPause", heard.Add);
        Application.IsPaused = true;
        Application.IsPaused = false;
        Assert.Equal([true, false], heard);
    }

    [Fact]
    public void The_game_centre_that_started_the_game_is_noted_once()
    {
        PlatformManager.checkFromPibboGameCenter = true;
        var manager = Make<PlatformManager>();
        Assert.True(manager.IsPibboGameCenter);
        Assert.False(manager.IsVeskGameCenter);
        // The static flag was read when the manager was made. Reading the property again must not
        // bring the old answer back.
        manager.IsPibboGameCenter = false;
        Assert.False(manager.IsPibboGameCenter);
    }

    [Fact]
    public void Sprites_of_a_scene_are_ordered_by_their_distance()
    {
        var scene = new SceneObject("scene");
        foreach (var (name, depth) in (ReadOnlySpan<(string, float)>)[("far", 5), ("near", 1), ("middle", 3), ("middle too", 3)])
            new SceneObject(name, scene).Add<SpriteRenderer>().Transform.Position = new(0, 0, depth);
        // The start order is set before the component sorts. The farthest sprite gets 10 and the
        // nearest 13, so near ones are drawn last; the two at depth 3 keep their order in the
        // scene. The start order then moves on by the four sprites to 14.
        var resort = scene.Add<SceneResort>(static resort => resort.m_startOrder = 10);
        Assert.Equal([10, 13, 11, 12], scene.GetAllBelow<Renderer>().Select(renderer => renderer.SortingOrder));
        Assert.Equal(14, resort.m_startOrder);
    }
}
