/*
 * Drives the FightCode editor with a small Lua script and checks which of the script's functions
 * run as a dragged block moves. The constructor caches the script, loads the scene, waits until
 * the editor is ready and gives it the block. Move then clears the script's log, places the block,
 * runs one frame and returns the letters that were logged.
 */
using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Time;
using Zvk.Client.Scene;
using Zvk.Client.Stage.Editors;
using Zvk.Client.Start;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Assets;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Stage.Editors;

/// <summary>The window has a script of this test, which records which of its functions the editor calls.</summary>
public sealed class EditFCodeTests : GameTest
{
    /// <summary>
    /// Each function appends its letter to called, so the log shows the order of the calls as well.
    /// The flags inside and changed are the answers of the two checks and can be set from the test.
    /// </summary>
    private const string Script = """
        called, inside, changed = "", true, true
        function CheckIntersectOutputArea() called = called .. "a" return inside end
        function CheckIndexChanged() called = called .. "i" return changed end
        function IntersectWithFixedCommand() called = called .. "f" return true end
        """;

    private readonly Window _window = TestWindow.Take();
    private readonly SceneObject _block = new("block") { SurvivesSceneLoads = true };

    public EditFCodeTests()
    {
        GameGlobal.InitGlobal();
        // This has to come before the scene is loaded, so that the window finds this script under
        // its path.
        ResourceManager.Instance!.CacheResource("assetbundle/data/lua/window/fcodemain", null, new TextAsset("FCodeMain", System.Text.Encoding.UTF8.GetBytes(Script)));
        Scenes.Add("FightCode", Startup.FindScene("FightCode")!);
        Scenes.Load("FightCode");
        Wait(static () => EditFCode.Instance is { IsReady: true });
        EditFCode.Instance!.mOnDragObj = _block;
    }

    public override void Dispose()
    {
        base.Dispose();
        _window.Leave();
        GC.SuppressFinalize(this);
    }

    [Fact]
    public void The_script_checks_where_a_block_lies_only_when_the_block_has_moved()
    {
        Assert.Equal("aif", Move(new(1, 0, 0)));
        Assert.Equal("", Move(new(1, 0, 0)));
        // A change of Z alone does not count as a move.
        Assert.Equal("", Move(new(1, 0, 5)));
        Set("inside", false);
        // The fixed command, "f", needs a yes from both checks, but a no from the first does not
        // keep the second from running.
        Assert.Equal("ai", Move(new(1, 2, 5)));
        Set("inside", true);
        Set("changed", false);
        Assert.Equal("ai", Move(new(2, 2, 5)));
        EditFCode.Instance!.PauseGame(true);
        Assert.Equal(("", 0), (Move(new(3, 2, 5)), GameTime.timeScale));
        EditFCode.Instance.PauseGame(false);
        // The block has not moved since the pause, but its position at x = 3 has not been checked
        // yet, so the checks run now.
        Assert.Equal("ai", Move(new(3, 2, 5)));
    }

    private static Scripting.LuaTable Sandbox => UIWindowManager.Instance!.FindWindow("FCodeMain")!.m_luaInjector!.Sandbox!;

    private static void Set(string name, bool value) => Sandbox.Set(name, value);

    private string Move(Vector3 position)
    {
        Sandbox.Set("called", "");
        _block.Transform.LocalPosition = position;
        Frames(1);
        return Sandbox.Get<string>("called")!;
    }
}
