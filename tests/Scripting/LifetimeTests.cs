/*
 * Tests how a LuaState behaves at the edges of its life: while closing, during garbage collection,
 * in coroutines, under endless scripts and from other threads. Each test creates its own state, so
 * closing or overflowing one doesn't affect the next; the classes registered in the static
 * constructor are what they share. Scripts go in as text through Run, which returns their results
 * as an array, with Lua integers as long. Three helpers carry the harder cases: RunForSeconds
 * hurries the clock of the state, OnThread calls from a foreign thread, and Use leaves garbage
 * behind without keeping it alive in the caller.
 */
using System.Runtime.CompilerServices;
using System.Text;

namespace Zvk.Tests.Scripting;

public sealed class LifetimeTests
{
    /// <summary>
    /// Registers the assembly once, before the first test, and not per state: the tests below hand
    /// Creature objects to scripts, which read members such as Name from them.
    /// </summary>
    static LifetimeTests() => ScriptClasses.Add(typeof(Creature).Assembly);

    [Fact]
    public void Scripts_require_others_by_name()
    {
        Dictionary<string, string> scripts = new() { ["Fights/rules"] = "return { name = ... }", ["broken"] = "\n\nlocal = 1" };
        using LuaState lua = new() { Loader = name => scripts.TryGetValue(name, out var text) ? Encoding.UTF8.GetBytes(text) : null };
        Assert.Equal("Fights/rules", lua.Run("return require('Fights/rules').name")[0]);
        // The loader answers null for an unknown name. That has to become a Lua error which names
        // the script.
        Assert.Contains("no script 'missing'", Assert.Throws<LuaException>(() => lua.Run("require 'missing'")).Message);
        Assert.Contains("broken:3:", Assert.Throws<LuaException>(() => lua.Run("require 'broken'")).Message);
    }

    [Fact]
    public void After_a_state_was_closed_its_tables_and_functions_do_nothing()
    {
        // Not declared with using, since the test closes the state halfway and then goes on with
        // what it left behind.
        LuaState lua = new();
        var table = lua.NewTable();
        var function = (LuaFunction)lua.Run("return function() return 1 end")[0]!;
        // Made before the state is closed, so that the test holds a delegate that outlives it.
        // Afterwards it must return the default of its type, 0 instead of 1.
        var callback = function.To<Func<int>>();
        Assert.Equal(1, callback());
        lua.Dispose();
        // The write is dropped without an error, so the read below finds nothing and returns the
        // caller's fallback, 7.
        table.Set("x", 1);
        Assert.Equal(7, table.Get("x", 7));
        Assert.Equal(0, callback());
        Assert.Empty(function.Call());
        Assert.Empty(lua.Run("return 1"));
        lua.Tick();

        using LuaState next = new();
        // A table belongs to the state that made it. In another state it has to arrive as nil, not
        // as whatever happens to be stored there under the same reference.
        next.Globals.Set("old", table);
        Assert.Equal(true, next.Run("return old == nil")[0]);
    }

    [Fact]
    public void After_a_result_of_the_wrong_type_the_state_can_be_closed_as_always()
    {
        LuaState lua = new();
        var ended = false;
        lua.Globals.Set<Action>("ended", () => ended = true);
        // The global "left" has a finaliser that Lua runs at the latest when the state is closed.
        // So "ended" tells whether the close went through after the failed conversion of { 'one' }
        // to a list of int.
        var wrong = (LuaFunction)lua.Run("left = setmetatable({}, { __gc = function() ended() end }) return function() return { 'one' } end")[0]!;
        Assert.Contains("a table with something else in it", Assert.Throws<LuaException>(() => wrong.To<Func<List<int>>>()()).Message);
        lua.Dispose();
        Assert.True(ended);
    }

    /// <summary>Lua would raise an error about the change, and that would jump over managed frames.</summary>
    [Fact]
    public void A_finaliser_can_not_change_a_table_that_is_being_read()
    {
        using LuaState lua = new();
        // The parameter is a dictionary of strings, so the whole table is walked and converted
        // before the lambda runs. The entry for i = 1, for example, has the key 1.5 and the value
        // 1.25.
        lua.Globals.Set<Func<Dictionary<string, string>, int>>("count", static map => map.Count);
        // Each round stores one entry and drops one object with a finaliser. The step loop stops
        // after the first finalisers ran, so more may be due while count reads the table. From
        // then on a finaliser would empty the table and add 700 random keys, which breaks a walk
        // that is under way. A result of 3000 shows that none ran in between.
        Assert.Equal([3000L, true], lua.Run("""
            local t, reads, runs, meta = {}, false, 0, {}
            function meta.__gc()
              runs = runs + 1
              if reads then
                for key in next, t do t[key] = nil end
                for i = 1, 700 do t[math.random()] = 1.5 end
              end
            end
            collectgarbage("incremental", 0, 100, 3)
            for i = 1, 3000 do t[i + 0.5], _ = i + 0.25, setmetatable({}, meta) end
            while runs == 0 do collectgarbage "step" end
            reads = true
            local counted = count(t)
            return counted, runs > 0
            """));
    }

    [Fact]
    public void A_script_may_close_its_own_state()
    {
        LuaState lua = new();
        // The script gets Dispose itself as a function, so the close is requested while Lua is
        // still running on this state.
        lua.Globals.Set<Action>("close", lua.Dispose);
        // After the first close() the script goes on to create a thousand tables and then closes
        // again. The state therefore has to stay usable until the script has returned, and a
        // second close must do no harm.
        lua.Run("close() local t = {} for i = 1, 1000 do t[i] = {} end close()");
        Assert.True(lua.IsClosed);
    }

    [Fact]
    public void Callbacks_work_in_coroutines()
    {
        using LuaState lua = new();
        // Calls the script twice from managed code: x + 1 turns 1 into 2 and then 3, and x * 3
        // turns 1 into 3 and then 9.
        lua.Globals.Set<Func<Func<int, int>, int>>("twice", step => step(step(1)));
        lua.Globals.Set<Action>("fail", () => throw new InvalidOperationException("no"));
        // The first routine() ends at the yield with 3, the second with the final 9. In between, a
        // yield inside a callback must fail, as managed frames can't be suspended with the
        // coroutine, and the exception from "fail" must reach pcall as an ordinary Lua error. Both
        // therefore leave false in "seen".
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
    public void Endless_recursion_between_scripts_and_the_program_is_an_error()
    {
        using var lua = new LuaState();
        lua.Globals.Set<Action<Action>>("call", action => action());
        // Every level adds Lua and managed frames to the same native stack. Lua's own limit has to
        // stop this first, because .NET ends the whole process when its stack overflows.
        Assert.StartsWith("C stack overflow", Assert.Throws<LuaException>(() => lua.Run("local function again() call(again) end again()")).Message);
        Assert.Equal(2L, lua.Run("return 1 + 1")[0]);
    }

    [Fact]
    public void A_coroutine_that_calls_itself_is_told_so()
    {
        using var lua = new LuaState();
        // The local is declared before it is assigned, so that the function captures it and
        // resumes its own coroutine, which is running and not suspended.
        Assert.Contains("non-suspended", Assert.Throws<LuaException>(() => lua.Run("local again again = coroutine.wrap(function() again() end) again()")).Message);
    }

    [Fact]
    public void A_script_that_loops_forever_is_ended_with_its_file_and_line()
    {
        using LuaState lua = new() { Patience = 1 };
        // No timer helps here, unlike in RunForSeconds, so the state has to notice by itself that
        // its patience is over. The message starts with the name and line of the looping code.
        Assert.Contains("chunk:1: this has held the game", Assert.Throws<LuaException>(() => lua.Run("while true do end")).Message);
    }

    /// <summary>
    /// The loops run in the main chunk, in a coroutine inside another one, below a managed
    /// callback, and under a pcall that catches the error and starts anew. For the last one it
    /// isn't enough to raise the error once.
    /// </summary>
    [Theory]
    [InlineData("while true do end")]
    [InlineData("coroutine.wrap(function() local thread = coroutine.create(function() repeat local t = {} until #t > 0 end) error(select(2, coroutine.resume(thread)), 0) end)()")]
    [InlineData("again(function() while true do end end)")]
    [InlineData("while true do pcall(function() while true do coroutine.wrap(function() end)() end end) end")]
    public void A_script_that_loops_forever_is_ended_wherever_it_runs(string script)
    {
        using LuaState lua = new() { Patience = 10 };
        lua.Globals.Set<Action<Action>>("again", action => action());
        Assert.Contains("this has held the game", RunForSeconds(lua, script).Message);
        // The same state must be able to do long work afterwards. Five million rounds show that
        // the interruption isn't still in force.
        Assert.Equal(5_000_000L, lua.Run("local n = 0 for i = 1, 5000000 do n = n + 1 end return n")[0]);
    }

    [Fact]
    public void A_script_that_loops_forever_is_ended_also_after_a_stack_overflow()
    {
        using LuaState lua = new() { Patience = 60 };
        // The parentheses in "return (again())" prevent a tail call. Without them Lua would reuse
        // the stack frame and loop forever instead of overflowing. The coroutine is finished after
        // its first resume, so later ones fail and return at once.
        const string Recursion = "local thread = coroutine.create(function() end) local function again() coroutine.resume(thread, 1, 2, 3, 4, 5, 6) return (again()) end again()";
        Assert.Contains("stack overflow", Assert.Throws<LuaException>(() => lua.Run(Recursion)).Message);
        Assert.Contains("this has held the game", RunForSeconds(lua, "while true do end").Message);
    }

    /// <summary>Runs a script that fails after some seconds. For the state, a second passes each millisecond.</summary>
    private static LuaException RunForSeconds(LuaState lua, string script)
    {
        using Timer seconds = new(_ => lua.CheckCall(), null, 1, 1);
        return Assert.Throws<LuaException>(() => lua.Run(script));
    }

    [Fact]
    public void Objects_and_functions_that_scripts_no_longer_use_are_collected()
    {
        using LuaState lua = new();
        // The keys are weak, so an entry in this table doesn't keep its creature alive.
        lua.Run("cats = setmetatable({}, { __mode = 'k' })");
        (int Objects, int References) before = (0, 0);
        long memory = 0;
        for (var round = 0; round < 3; round++)
        {
            // The first round is a warm-up that fills whatever is created once. The baseline is
            // taken after it, so the test measures the growth of the two later rounds.
            if (round == 1)
                (before, memory) = (lua.Held, lua.MemoryInUse);
            Use(lua);
            // The order matters. As long as a managed wrapper lives, Lua must keep its value, so
            // .NET collects first and Tick follows when the finalisers have run. Lua collects
            // twice, because an object with a finaliser is freed only in the cycle after the one
            // that finalised it.
            GC.Collect();
            GC.WaitForPendingFinalizers();
            lua.Tick();
            lua.CollectGarbage();
            lua.CollectGarbage();
        }
        Assert.Equal(before, lua.Held);
        // The two measured rounds make 200 creatures. If their tables in "cats" were left over,
        // they would take far more than the 1000 bytes allowed here.
        Assert.InRange(lua.MemoryInUse, 0, memory + 1000);
    }

    [Fact]
    public void A_collected_object_never_answers_in_the_name_of_another()
    {
        // No object counts as destroyed by this answer, so IsNull() in the script can't be true
        // for that reason.
        using var lua = new LuaState { IsDestroyed = static _ => false };
        lua.Globals.Set<Func<int, Creature>>("make", static number => new($"{number}"));
        // Each creature is stored with its number as text. After a collection, make(-1) creates
        // new objects that could take over the places of collected ones. A creature still found
        // under "7" must then answer "7" or be null, but not "-1". The finaliser checks the same
        // at a moment when its creature may already be gone.
        lua.Run("""
            local seen = setmetatable({}, { __mode = 'k' })
            local last
            for i = 1, 200000 do
              seen[make(i)] = tostring(i)
              -- This table is finalised later than the creature in it.
              if i % 1000 == 0 then last = setmetatable({ make(i) }, { __gc = function(it) assert(it[1]:IsNull() or it[1].Name == tostring(i)) end }) end
              if i % 20000 == 0 then
                collectgarbage()
                for key in pairs(seen) do make(-1) end
                for creature, name in pairs(seen) do
                  assert(creature:IsNull() or creature.Name == name, name)
                end
              end
            end
            """);
    }

    [Fact]
    public void Objects_that_nobody_uses_do_not_pile_up()
    {
        using var lua = new LuaState();
        var most = 0;
        lua.Globals.Set<Func<Creature>>("make", () =>
        {
            most = Math.Max(most, lua.Held.Objects);
            return new("heavy");
        });
        lua.Run("for i = 1, 200000 do make() end");
        // Nothing here asks for a collection, so the state has to get rid of unused objects by
        // itself while 200,000 are made. The lower bound shows that Held counted them at all.
        Assert.InRange(most, 1, 30_000);
    }

    [Fact]
    public void Callbacks_from_another_thread_wait_for_the_game_and_calls_with_a_result_are_refused()
    {
        var posted = new Queue<Action>();
        // Calls that arrive on a foreign thread end up in this queue, and the test decides when
        // they run.
        using var lua = new LuaState { Post = posted.Enqueue };
        lua.Run("heard = {} function hear(...) heard[#heard + 1] = table.concat({ ... }, ' ') end");
        var hear = lua.Globals.Get<LuaFunction>("hear")!;
        Action<string, int> typed = hear.To<Action<string, int>>();
        FreeCallback free = hear.To<FreeCallback>();
        var refused = new List<Exception?>();
        OnThread(() =>
        {
            typed("one", 1);
            free("two", 2.5f);
            // Each of these needs a result or touches the state at once, so it can't be put off
            // like the two calls above and has to throw.
            foreach (var reach in (Action[])[() => hear.To<Func<int>>()(), () => hear.Call(), () => lua.Run("x = 1"), () => _ = lua.Globals, lua.Tick, lua.Dispose])
                refused.Add(Record.Exception(reach));
        });
        Assert.All(refused, static error => Assert.Contains("scripts run on the thread", Assert.IsType<LuaException>(error).Message));
        // Still empty, because the posted calls wait until this thread takes them from the queue.
        // They then run in the order in which they were made.
        Assert.Equal("", lua.Run("return table.concat(heard, '|')")[0]);
        while (posted.TryDequeue(out var call))
            call();
        Assert.Equal("one 1|two 2.5", lua.Run("return table.concat(heard, '|')")[0]);

        lua.Dispose();
        // With the state closed, a late call must be dropped and not queued.
        OnThread(() => typed("late", 3));
        Assert.Empty(posted);
    }

    [Fact]
    public void An_error_message_with_broken_characters_keeps_its_line()
    {
        using var lua = new LuaState();
        // Lua itself makes the byte E9 from the escape. Alone it isn't valid UTF-8, so it turns
        // into U+FFFD, while the position before it and the traceback after it stay readable.
        Assert.StartsWith("chunk:1: caf\uFFFD\nstack traceback:", Assert.Throws<LuaException>(() => lua.Run("error('caf\\xe9')")).Message);
    }

    [Fact]
    public void Too_many_arguments_are_an_error()
    {
        using var lua = new LuaState();
        var count = (LuaFunction)lua.Run("return function(...) return select('#', ...) end")[0]!;
        // The array holds nulls, which arrive as nil. select('#') counts those too, hence 1000.
        // Two million don't fit on Lua's stack, which must be noticed as an error.
        Assert.Equal(1000L, count.Call(new object[1000])[0]);
        Assert.Contains("full", Assert.Throws<LuaException>(() => count.Call(new object[2_000_000])).Message);
    }

    /// <summary>
    /// Each expression must come out as nil or false without raising an error: a missing function
    /// is nil, a refused load returns nil first, and pcall returns false when the access inside it
    /// fails.
    /// </summary>
    [Theory]
    [InlineData("os.execute")]
    [InlineData("os.remove")]
    [InlineData("os.exit")]
    [InlineData("io.popen")]
    [InlineData("io.open")]
    [InlineData("package.loadlib")]
    [InlineData("loadfile")]
    [InlineData("load('\\27Lua')")]
    [InlineData("debug.getupvalue")]
    [InlineData("require('debug').getinfo")]
    [InlineData("pcall(function() return CS.System.Diagnostics.Process.Start end)")]
    [InlineData("pcall(function() return CS.System.IO.File.ReadAllText end)")]
    [InlineData("pcall(function() return CS.System.Type.GetType('System.IO.File').ReadAllText end)")]
    [InlineData("pcall(function() return CS.Creature.Assembly.Location end)")]
    [InlineData("pcall(function() return CS.System.IO.FileInfo('a') end)")]
    [InlineData("pcall(function() return CS.System.Environment.Exit end)")]
    [InlineData("pcall(function() return CS.System.GC.AllocateUninitializedArray end)")]
    [InlineData("pcall(function() return CS.Creature['InvokeMember*'] end)")]
    [InlineData("pcall(function() return CS.System.Numerics.Vector4.LoadUnsafe end)")]
    [InlineData("pcall(function() return CS.Creature.Open(3) end)")]
    public void Scripts_reach_no_files_and_programs(string expression)
    {
        using var lua = new LuaState();
        Assert.Equal(true, lua.Run($"return not {expression}")[0]);
    }

    [Fact]
    public void Scripts_can_run_what_they_compiled_themselves()
    {
        using LuaState lua = new();
        // Compiled code that comes from string.dump is accepted, in contrast to the bare header
        // that is refused above. The global x is looked up in the given environment, hence 5.
        Assert.Equal(5L, lua.Run("return load(string.dump(load('return x')), 'x', 'b', { x = 5 })()")[0]);
    }

    /// <summary>
    /// Waits for the thread, so callers can check the outcome at once. An exception that escapes
    /// from the work would end the test process, so callers have to catch what they expect.
    /// </summary>
    private static void OnThread(ThreadStart work)
    {
        Thread worker = new(work);
        worker.Start();
        worker.Join();
    }

    /// <summary>
    /// Must not be inlined: its locals could then live on in the caller's frame and keep the last
    /// creatures from being collected.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void Use(LuaState lua)
    {
        // Ties each creature to Lua in three ways: as a weak key, in a table and as a variable
        // captured by a function. Reading it back through that function shows that it was really
        // in use.
        var keep = (LuaFunction)lua.Run("return function(cat) cats[cat] = {}; return { cat }, function() return cat end end")[0]!;
        for (var i = 0; i < 100; i++)
        {
            var held = keep.Call(new Creature("cat"));
            Assert.Equal("cat", ((LuaFunction)held[1]!).To<Func<Creature>>()().Name);
        }
    }
}
