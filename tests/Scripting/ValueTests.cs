/*
 * Tests how values cross between C# and Lua: plain values, tables, objects, vectors and functions
 * in both directions. Most tests compile a small script with Function, turn it into a typed
 * delegate with To and look at what comes back. The cases cover equality, identity, conversion and
 * fallback values, and memory use. Class registration is shared by the tests, while each has its
 * own state.
 */
using System.Numerics;

namespace Zvk.Tests.Scripting;

public sealed class ValueTests : IDisposable
{
    /// <summary>
    /// A delegate of its own, because Func can't have ref or out parameters.
    /// </summary>
    private delegate bool Search(string name, ref int tries, out Vector3 place);

    private readonly LuaState _lua = new();

    static ValueTests()
    {
        ScriptClasses.Add(typeof(Creature).Assembly);
        ScriptClasses.Add("Vector3", typeof(Vector3));
    }

    public void Dispose() => _lua.Dispose();

    /// <summary>
    /// Values that a careless conversion would spoil: an integer too large for a double, text with
    /// a zero character, and bytes that aren't valid UTF-8 and must not come back as text.
    /// </summary>
    public static TheoryData<object?> Crossing =>
    [
        (object?)null, true, long.MaxValue, -0.5, "Größe 大 \0 x", new byte[] { 0, 255, 128 }, new Vector3(1, 2, 3), new Creature("cat"), typeof(Creature), new[] { 1, 2 },
    ];

    [Theory]
    [MemberData(nameof(Crossing), DisableDiscoveryEnumeration = true)]
    public void Any_value_passes_through_a_script_unchanged(object? value)
    {
        var echo = Function("return function(x) return x end").To<Func<object?, object?>>();
        Assert.Equal(value, echo(value));
    }

    [Fact]
    public void Tables_functions_and_objects_keep_their_identity()
    {
        var table = _lua.NewTable();
        Action<object?> callback = _ => { };
        Creature cat = new("cat");
        (table["self"], table["callback"], table["cat"]) = (table, callback, cat);
        var found = _lua.Run("""
            local t = ...
            return function(t) return { t.self == t, t.callback == t.callback, type(t.callback), t.cat == t.cat, t.cat, t.callback, t } end
            """);
        var seen = ((LuaFunction)found[0]!).To<Func<LuaTable, object?[]>>()(table);
        // The first four show identity as seen by Lua; the rest must be the very instances that
        // were put in.
        Assert.Equal([true, true, "function", true], seen[..4]);
        Assert.Same(cat, seen[4]);
        Assert.Same(callback, seen[5]);
        Assert.Same(table, seen[6]);
    }

    [Fact]
    public void A_script_function_is_always_the_same_callback_of_a_type()
    {
        _lua.Run("function f() end");
        var callback = _lua.Globals.Get<Action>("f")!;
        // The delegate is kept per function and delegate type, however the function was reached.
        // Action<int> therefore gets another one.
        Assert.Same(callback, _lua.Globals.Get<Action>("f"));
        Assert.Same(callback, Function("return f").To<Action>());
        Assert.NotSame(callback, (object)_lua.Globals.Get<Action<int>>("f")!);
        // Must arrive as the original function and not as a wrapper around its callback, or the
        // comparison in Lua would fail.
        _lua.Globals.Set("g", callback);
        Assert.Equal(true, _lua.Run("return f == g")[0]);
    }

    [Fact]
    public void A_callback_can_be_read_back_as_another_type_of_callback()
    {
        List<long> heard = [];
        _lua.Globals.Set<Action<long>>("hear", heard.Add);
        // The type differs from that of the stored delegate, so it can't be handed out itself. The
        // call has to convert the int 7 to a long on its way.
        var callback = _lua.Globals.Get<Action<int>>("hear")!;
        callback(7);
        Assert.Equal([7], heard);
        Assert.Same(callback, _lua.Globals.Get<Action<int>>("hear"));
    }

    [Fact]
    public void A_script_function_can_fill_ref_and_out_parameters()
    {
        // The script returns the result first and then the ref and out values in the order of the
        // parameters. It receives name and tries, but not the out parameter.
        var search = Function("return function(name, tries) return name == 'cat', tries + 1, CS.Vector3(1, 2, 3) end").To<Search>();
        var tries = 4;
        Assert.True(search("cat", ref tries, out var place));
        Assert.Equal((5, new Vector3(1, 2, 3)), (tries, place));
    }

    [Fact]
    public void Tables_are_read_by_key_and_by_path()
    {
        var table = (LuaTable)_lua.Run("""
            return setmetatable({ id = 1 << 60, runtimeSettings = { resolution = 720, on = false }, 'first' }, { __index = { name = 'inherited' } })
            """)[0]!;
        Assert.Equal(1L << 60, table.Get<long>("id"));
        Assert.Equal("first", table.Get<string>(1));
        // Reads follow the metatable, as a script's would.
        Assert.Equal("inherited", table.Get<string>("name"));
        Assert.Equal(720, table.Find<int>("runtimeSettings.resolution"));
        Assert.False(table.Find("runtimeSettings.on", true));
        // A missing step on the path gives the fallback, and so does a value of the wrong type in
        // the next line, where a table is asked for as int.
        Assert.Equal(30, table.Find("runtimeSettings.missing.rate", 30));
        Assert.Equal(5, table.Get("runtimeSettings", 5));
        Assert.Equal(1, table.Length);
    }

    [Fact]
    public void Passing_numbers_booleans_and_vectors_leaves_no_garbage()
    {
        _lua.Globals.Set("cat", new Creature("cat"));
        var step = Function("""
            return function(delta, on, place)
                cat.Speed = cat:Run(delta) + cat.Speed
                cat.Position = place * 2 + cat.Position
                return cat.Position
            end
            """).To<Func<float, bool, Vector3, Vector3>>();
        // Warms up, so that compiling and caches aren't measured. After that, a single boxed value
        // per call would show in the count of allocated bytes.
        for (var i = 0; i < 100; i++)
            step(0.1f, true, Vector3.One);
        var before = GC.GetAllocatedBytesForCurrentThread();
        for (var i = 0; i < 100; i++)
            step(0.1f, true, Vector3.One);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    private LuaFunction Function(string code) => (LuaFunction)_lua.Run(code)[0]!;
}
