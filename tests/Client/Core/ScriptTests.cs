/*
 * Runs Lua scripts inside scene objects. LuaInjector gives an object a sandbox, the table that
 * holds the script's variables, and LuaHookBehaviour calls functions in it such as Start or Frame
 * as the object lives. Attach puts test code into such a sandbox and returns it, so a test can
 * step frames and then read what the script recorded. The constructor starts the managers that
 * scripts reach, and the last tests check what remains when objects or the engine are gone.
 */
using System.Numerics;
using System.Runtime.CompilerServices;
using Zvk.Client.Content;
using Zvk.Client.Core.Data;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Time;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;
using Zvk.Scripting;

namespace Zvk.Tests.Client.Core;

public class ScriptTests : GameTest
{
    private const string Lantern = """
        Lantern
          at: 1 2 3
          [LuaInjector]
            m_luaScriptPath: Examples/Lantern
            m_injections:
              - gasketName: flame
                target: Flame
          [LuaHookBehaviour]
          Flame
        """;

    public ScriptTests()
    {
        AppFacade.Instance.StartUp(new SceneObject("root"));
        AppFacade.Instance.AddManager<GameDebug>();
        AppFacade.Instance.AddManager<ResourceManager>();
        AppFacade.Instance.AddManager<LuaManager>();
        AppFacade.Instance.AddManager<GameEvent>();
        AppFacade.Instance.AddManager<DataBindingManager>();
        // Later assertions count entries in Logged, so starting up must not have added one.
        Assert.Empty(Logged);
    }

    private static LuaManager Lua => LuaManager.Instance!;

    [Fact]
    public void A_script_in_a_template_can_move_its_object()
    {
        var lantern = new Template(TemplateText.Parse("Lantern", Lantern, _ => null), "Lantern", (_, _) => null).Instantiate();
        Frames(1, 0.05f);
        for (var i = 1; i < 15; i++)
            Frames(1, 0.05f);
        Assert.InRange(Vector3.Distance(new(1, 2.4f, 3), lantern.Transform.Position), 0, 0.001f);
        var injector = lantern.Get<LuaInjector>()!;
        // The entry from the template has to survive the assignment of an empty list.
        injector.Injections = [];
        Assert.Equal(("flame", lantern.Children[0]), (injector.Injections[0].gasketName, injector.Injections[0].target));
        Assert.Empty(Logged);
    }

    [Fact]
    public void The_hooks_of_a_script_are_called_in_the_order_of_a_components_life()
    {
        // Defines all hooks in one loop through _ENV, which is the sandbox here. Hooks that
        // receive a time note it with two decimals, the others only their name.
        var calls = Attach("""
            calls = {}
            for _, name in ipairs { "Create", "Start", "Enable", "Frame", "LateFrame", "FixedStep", "Disable", "Destroy" } do
              _ENV[name] = function(seconds) table.insert(calls, seconds and string.format("%s %.2f", name, seconds) or name) end
            end
            """, out var lantern).Get<LuaTable>("calls")!;
        Frames(1, 0.05f);
        lantern.DestroyNow();
        // Time left over from earlier tests may bring a second step.
        Assert.Equal(
            ["Create", "Enable", "Start", "FixedStep 0.03", "Frame 0.05", "LateFrame 0.05", "Disable", "Destroy"],
            calls.ToList().OrderBy(call => call.Key).Select(call => call.Value).Distinct());
    }

    [Fact]
    public void Of_two_scripts_on_an_object_the_first_gets_the_hooks()
    {
        var lantern = new SceneObject("place");
        var first = LuaHookBehaviour.AttachLua(lantern, "Examples/Lantern")!;
        var second = LuaHookBehaviour.AttachLua(lantern, null)!;
        Frames(3, 0.05f);
        Assert.Equal((true, false), (first.Get<object>("Frame") is not null, second.Get<object>("Frame") is not null));
        // The injector shows the sandbox attached last, yet the hooks stay with the first script:
        // the object has moved, and only that script has a Frame function.
        Assert.Same(second, lantern.Get<LuaInjector>()!.Sandbox);
        Assert.NotEqual(0, lantern.Transform.Position.Y);
    }

    [Fact]
    public void Scripts_can_bind_data_and_receive_events()
    {
        // 9007199254740993 is 2^53 + 1, which a double cannot hold, so the comparison at the end
        // fails if the number leaves the integer type on its way through the table. Unregistering
        // passes the same Lua function again and has to find the earlier registration by it.
        var sandbox = Attach("""
            heard = {}
            local function hear(...) heard[#heard + 1] = table.concat({ ... }, " ") end
            this:Bind("town/lamps", function(count) heard[#heard + 1] = count end, true)
            this:RegisterGameEventAuto("Dusk", hear)
            this:RegisterGameEventAuto("Tide", this:MakeDelegate(function(height, place) hear(height, place) end))
            this:SetData("town/lamps", 9007199254740993)
            this:BroadcastGameEvent("Dusk", 1, "two", 3.5)
            this:BroadcastGameEvent("Tide", 2, "quay")
            this:UnregisterGameEventAuto("Dusk", hear)
            this:BroadcastGameEvent("Dusk", "unheard")
            same = this:GetData("town/lamps") == 9007199254740993
            """, out _);
        Assert.Equal([9_007_199_254_740_993, "1 two 3.5", "2 quay"], sandbox.Get<object?[]>("heard")!);
        Assert.True(sandbox.Get<bool>("same"));
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_script_can_wait_for_frames_and_seconds()
    {
        var seen = Attach("""
            seen = {}
            require("Common/routine").Start(this, function(wait)
              for i = 1, 3 do
                seen[i] = CS.Clock.FrameCount
                wait()
              end
              wait(0.5)
              seen[4] = CS.Clock.FrameCount
            end)
            """, out _).Get<LuaTable>("seen")!;
        Frames(10, 0.1f);
        var first = seen.Get<int>(1);
        // The first three entries are one frame apart. The third wait() leads to first + 3, and
        // 0.5 seconds at 0.1 per frame take five more, which gives first + 8.
        Assert.Equal([first, first + 1, first + 2, first + 8], new[] { 1, 2, 3, 4 }.Select(i => seen.Get<int>(i)));
    }

    /// <summary>If another thread called into the script engine while the game uses it, the process would crash.</summary>
    [Fact]
    public void Callbacks_of_background_work_reach_scripts_in_the_next_frame()
    {
        AppFacade.Instance.AddManager<Loom>();
        GameLoop.Stepped = true;
        File.WriteAllText(Path.Combine(Folders.Persistent, "note"), "lamps");
        // Expects 100 calls from Async, one from the file and one error, 102 in all. A script
        // function cannot serve as work that returns a result, so the last line reaches its error
        // callback and not "never".
        var heard = Attach("""
            heard = {}
            local function hear(word) heard[#heard + 1] = word end
            for i = 1, 100 do CS.Loom.Async(function() hear("work") end) end
            CS.FileLoader.AsyncReadFile("note", function(path, bytes) hear(bytes) end, nil)
            CS.Loom.AsyncAndQueue(function() return 1 end, function() hear("never") end, function(error) hear(error.Message) end)
            """, out _).Get<LuaTable>("heard")!;
        // Nothing may run while the script is still being attached, however quickly the other
        // threads are done.
        Assert.Equal(0, heard.Length);
        Frames(1);
        Assert.Equal(102, heard.Length);
        var words = heard.ToList().Select(static pair => (string)pair.Value!).ToHashSet();
        Assert.Equal(3, words.Count);
        Assert.Contains("lamps", words);
        Assert.Contains(words, static word => word.Contains("nor wait for results"));
    }

    [Fact]
    public void A_table_can_be_saved_to_a_file_and_read_again()
    {
        var file = Path.Combine(Folders.Persistent, "kept");
        var table = (LuaTable)Lua.DoString("return { name = 'Mira', lamps = { 1, 2 } }")[0]!;
        Lua.SaveToFile(table, file);
        Assert.Equal("Mira", Lua.LoadFromFile(file)!.Get<string>("name"));
        Assert.Equal(2, Lua.LoadFromFile(file)!.Find<long[]>("lamps")!.Length);
        // Cut-off content and, further down, a missing file both give null without an entry in the
        // log.
        File.WriteAllText(file, "{ \"name\": ");
        Assert.Null(Lua.LoadFromFile(file));
        File.Delete(file);
        Assert.Null(Lua.LoadFromFile(file));

        Assert.Empty(Logged);
        // A directory in the file's place makes writing fail, which is logged and not thrown.
        Directory.CreateDirectory(file);
        Lua.SaveToFile(table, file);
        Assert.Single(Logged);
    }

    [Fact]
    public void Objects_with_scripts_that_come_and_go_leave_nothing_behind()
    {
        var after = new List<((int, int) Held, long Memory)>();
        for (var batch = 0; batch < 3; batch++)
        {
            for (var round = 0; round < 50; round++)
                Use();
            Settle();
            // The first batch may still fill caches, so memory is compared between the second and
            // third, with a little room. The objects held across the border of the two languages
            // must not grow at all.
            after.Add((Lua.Env!.Held, Lua.Env.MemoryInUse));
        }
        Assert.Equal(after[0].Held, after[2].Held);
        Assert.InRange(after[2].Memory, 0, after[1].Memory + 500);
    }

    [Fact]
    public void Components_with_scripts_survive_the_end_of_the_script_engine()
    {
        var sandbox = Attach("function Frame() frames = (frames or 0) + 1 end", out var owner);
        Frames(2);
        Assert.True(sandbox.Get<int>("frames") > 0);
        // Ends the engine while a component still has hooks in it; the next frames must pass
        // without an error.
        Lua.Release();
        Assert.True(Lua.Disposed && Lua.Env is null);
        Frames(2);
        Assert.Null(owner.Get<LuaInjector>()!.Sandbox);

        AppFacade.Instance.ClearAllManagers();
        AppFacade.Instance.AddManager<ResourceManager>();
        AppFacade.Instance.AddManager<LuaManager>();
        // With a new engine the component must not hand out the table of the old one.
        Assert.NotSame(sandbox, owner.Get<LuaInjector>()!.Sandbox);
        owner.DestroyNow();
        Frames(1);
        Assert.Empty(Logged);
    }

    /// <summary>Makes an object whose script is the given code, and returns the variables of the script.</summary>
    private static LuaTable Attach(string code, out SceneObject owner)
    {
        owner = new SceneObject("place");
        // The injector comes first because it makes the sandbox. The code is then loaded with that
        // table as its environment, so its globals become the script's variables, and the hook
        // component follows when the functions already exist.
        var sandbox = owner.Add<LuaInjector>().Sandbox!;
        ((LuaFunction)Lua.DoString("return function(code, env) assert(load(code, '=test', 't', env))() end")[0]!).Call(code, sandbox);
        owner.Add<LuaHookBehaviour>();
        return sandbox;
    }

    /// <summary>
    /// Kept out of line so that no local of this method lives on in the caller's frame and keeps
    /// the object from being collected.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void Use()
    {
        Attach("""
            function Frame() this.Transform.LocalPosition = this.Transform.LocalPosition + CS.Vector3.UnitX end
            this:Bind("some/path", function() this:IsNull() end, true)
            """, out var owner);
        Frames(2);
        owner.DestroyNow();
    }

    private static void Settle()
    {
        // Object and script refer to each other across two garbage collectors. What one frees may
        // release something the other holds, so both take several turns, with frames in between
        // for work left to the game's thread.
        for (var i = 0; i < 3; i++)
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            Frames(2);
            Lua.GarbageCollect();
        }
    }
}
