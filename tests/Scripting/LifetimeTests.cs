using System.Runtime.CompilerServices;
using System.Text;

namespace Zvk.Tests.Scripting;

public sealed class LifetimeTests
{
    [Fact]
    public void Scripts_require_others_by_name()
    {
        Dictionary<string, string> scripts = new() { ["Fights/rules"] = "return { name = ... }", ["broken"] = "\n\nlocal = 1" };
        using LuaState lua = new() { Loader = name => scripts.TryGetValue(name, out var text) ? Encoding.UTF8.GetBytes(text) : null };
        Assert.Equal("Fights/rules", lua.Run("return require('Fights/rules').name")[0]);
        Assert.Contains("no script 'missing'", Assert.Throws<LuaException>(() => lua.Run("require 'missing'")).Message);
        Assert.Contains("broken:3:", Assert.Throws<LuaException>(() => lua.Run("require 'broken'")).Message);
    }

    [Fact]
    public void A_closed_state_leaves_everything_inert()
    {
        LuaState lua = new();
        var table = lua.NewTable();
        var function = (LuaFunction)lua.Run("return function() return 1 end")[0]!;
        var callback = function.To<Func<int>>();
        Assert.Equal(1, callback());
        lua.Dispose();
        table.Set("x", 1);
        Assert.Equal(7, table.Get("x", 7));
        Assert.Equal(0, callback());
        Assert.Empty(function.Call());
        Assert.Empty(lua.Run("return 1"));
        lua.Tick();

        using LuaState next = new();
        next.Globals.Set("old", table);
        Assert.Equal(true, next.Run("return old == nil")[0]);
    }

    [Fact]
    public void A_result_that_does_not_fit_ends_its_call_like_any_other()
    {
        LuaState lua = new();
        var ended = false;
        lua.Globals.Set<Action>("ended", () => ended = true);
        var wrong = (LuaFunction)lua.Run("left = setmetatable({}, { __gc = function() ended() end }) return function() return { 'one' } end")[0]!;
        Assert.Contains("a table with something else in it", Assert.Throws<LuaException>(() => wrong.To<Func<List<int>>>()()).Message);
        lua.Dispose();
        Assert.True(ended);
    }

    [Fact]
    public void A_script_may_close_its_own_state()
    {
        LuaState lua = new();
        lua.Globals.Set<Action>("close", lua.Dispose);
        lua.Run("close() local t = {} for i = 1, 1000 do t[i] = {} end close()");
        Assert.True(lua.IsClosed);
    }

    [Fact]
    public void Callbacks_work_on_coroutines()
    {
        using LuaState lua = new();
        lua.Globals.Set<Func<Func<int, int>, int>>("twice", step => step(step(1)));
        lua.Globals.Set<Action>("fail", () => throw new InvalidOperationException("no"));
        var results = lua.Run("""
            local seen = {}
            local routine = coroutine.wrap(function()
                local first = twice(function(x) return x + 1 end)
                coroutine.yield(first)
                seen[1] = pcall(twice, function(x) coroutine.yield(x) end)
                seen[2] = pcall(fail)
                return twice(function(x) return x * 3 end)
            end)
            return routine(), routine(), seen[1], seen[2]
            """);
        Assert.Equal([3L, 9L, false, false], results);
    }

    [Fact]
    public void Endless_recursion_across_the_border_is_an_error()
    {
        using var lua = new LuaState();
        lua.Globals.Set<Action<Action>>("call", action => action());
        Assert.StartsWith("C stack overflow", Assert.Throws<LuaException>(() => lua.Run("local function again() call(again) end again()")).Message);
        Assert.Equal(2L, lua.Run("return 1 + 1")[0]);
    }

    [Fact]
    public void What_is_given_up_is_let_go()
    {
        using LuaState lua = new();
        lua.Run("cats = setmetatable({}, { __mode = 'k' })");
        (int Objects, int References) before = (0, 0);
        long memory = 0;
        for (var round = 0; round < 3; round++)
        {
            if (round == 1)
                (before, memory) = (lua.Held, lua.MemoryInUse);
            Use(lua);
            GC.Collect();
            GC.WaitForPendingFinalizers();
            lua.Tick();
            lua.CollectGarbage();
            lua.CollectGarbage();
        }
        Assert.Equal(before, lua.Held);
        Assert.InRange(lua.MemoryInUse, 0, memory + 1000);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void Use(LuaState lua)
    {
        var keep = (LuaFunction)lua.Run("return function(cat) cats[cat] = {}; return { cat }, function() return cat end end")[0]!;
        for (var i = 0; i < 100; i++)
        {
            var held = keep.Call(new Creature("cat"));
            Assert.Equal("cat", ((LuaFunction)held[1]!).To<Func<Creature>>()().Name);
        }
    }
}
