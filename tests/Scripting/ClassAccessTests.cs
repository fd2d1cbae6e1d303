/*
 * Runs short Lua scripts against the Creature class to check how scripts reach C# members:
 * reading, calling, assigning, events, errors and destroyed objects. The classes are registered
 * once for the process, in the static constructor, while each test case gets its own LuaState and
 * its own cat, set as a global. Most tests run a script and look at its results; others look at
 * the fields of _cat afterwards or at the message of a LuaException.
 */
using System.Numerics;

namespace Zvk.Tests.Scripting;

public sealed class ClassAccessTests : IDisposable
{
    /// <summary>
    /// The state itself doesn't know when an object counts as destroyed; it asks this function.
    /// </summary>
    private readonly LuaState _lua = new() { IsDestroyed = target => target is Creature { IsDestroyed: true } };
    private readonly Creature _cat = new("cat");

    /// <summary>
    /// ScriptClasses is static, so this has to happen just once, before the first script asks for
    /// CS.Creature or CS.Vector3.
    /// </summary>
    static ClassAccessTests()
    {
        ScriptClasses.Add(typeof(Creature).Assembly);
        ScriptClasses.Add("Vector3", typeof(Vector3));
        ScriptClasses.Add("Hashtable", typeof(System.Collections.Hashtable));
    }

    public ClassAccessTests() => _lua.Globals.Set("cat", _cat);

    public void Dispose() => _lua.Dispose();

    /// <summary>
    /// Whole numbers come back from Lua as long, so an expected int is widened first. The Id is
    /// 2^53 + 1, which a double can't hold, so it shows that integers stay exact. An out parameter
    /// becomes a further result: TryFind gives true and 1. "cat.egg" reaches the string indexer,
    /// and a key that it throws on, such as stone, reads as nil. Arrays keep counting from 0, so
    /// Items()[1] is "two". Objects are equal by identity, vectors by value.
    /// </summary>
    [Theory]
    [InlineData("cat.Name", "cat")]
    [InlineData("cat.Speed", 1.5)]
    [InlineData("cat.Id", 9_007_199_254_740_993)]
    [InlineData("cat.Nickname", null)]
    [InlineData("cat.NoSuchThing", null)]
    [InlineData("cat:Run(3)", 6.0)]
    [InlineData("cat:Run(3, 5)", 15.0)]
    [InlineData("cat:Take(7)", "int 7")]
    [InlineData("cat:Take('x')", "text x")]
    [InlineData("cat:Take({'x', 'y'})", "texts x+y")]
    [InlineData("cat:Take(print)", "callback")]
    [InlineData("select('#', cat:TryFind('egg'))", 2)]
    [InlineData("select(2, cat:TryFind('egg'))", 1)]
    [InlineData("cat:Count()", 0)]
    [InlineData("cat:Count(1, 2, 3)", 3)]
    [InlineData("cat.egg", 1)]
    [InlineData("cat.stone", null)]
    [InlineData("cat:Find(CS.Creature, 'cat') == cat", true)]
    [InlineData("cat:Find('cat') == cat", true)]
    [InlineData("cat == CS.Creature('cat')", false)]
    [InlineData("#cat:Items()", 3)]
    [InlineData("cat:Items()[1]", "two")]
    [InlineData("cat:Items()[3]", null)]
    [InlineData("CS.Creature.MostLegs", 8)]
    [InlineData("CS.Creature.Mood.Wild", 5)]
    [InlineData("CS.Creature.Mood.WILD", 5)]
    [InlineData("CS.Creature('dog').Name", "dog")]
    [InlineData("CS.Scripting.Creature('dog').Name", "dog")]
    [InlineData("cat:GetType() == CS.Creature", true)]
    [InlineData("cat:GetType().Name", "Creature")]
    [InlineData("CS.System.Uri.EscapeDataString('a b')", "a%20b")]
    [InlineData("CS.NoSuchClass", null)]
    [InlineData("cat:IsNull()", false)]
    [InlineData("CS.Vector3(1, 2, 3).x", 1.0)]
    [InlineData("(CS.Vector3(1, 2, 3) * 2 + CS.Vector3.One).Z", 7.0)]
    [InlineData("CS.Vector3(1, 2, 3) == CS.Vector3(1, 2, 3)", true)]
    [InlineData("CS.Vector3(3, 0, 4):Length()", 5.0)]
    [InlineData("CS.Vector3():Dot(CS.Vector3.One, CS.Vector3(1, 2, 3))", 6.0)]
    [InlineData("tostring(CS.Vector3())", "<0, 0, 0>")]
    public void Scripts_can_use_the_members_of_classes(string expression, object? value) =>
        Assert.Equal(value is int number ? (long)number : value, _lua.Run($"return {expression}")[0]);

    [Fact]
    public void What_a_script_assigns_arrives_in_the_object()
    {
        // Position is a struct, so place is a copy: setting its X to 9 must leave the cat at (1,
        // 2, 3). The assertion inside the script checks that the same object comes back from the
        // map and from the property.
        _lua.Run("""
            cat.Speed, cat.Feeling, cat.Position, CS.Creature.Born = 2, CS.Creature.Mood.Wild, CS.Vector3(1, 2, 3), 4
            local place = cat.Position
            place.X = 9
            local map = CS.Hashtable()
            map.key = cat
            cat.Anything = map
            assert(map.key == cat and cat.Anything == map)
            """);
        Assert.Equal((2, Creature.Mood.Wild, new Vector3(1, 2, 3), 4), (_cat.Speed, _cat.Feeling, _cat.Position, Creature.Born));
    }

    [Fact]
    public void Any_text_can_be_a_key_of_a_map_and_looking_it_up_uses_no_memory()
    {
        // Any text works as a key, and Count still reads the property of the map.
        _lua.Run("""
            map = CS.Hashtable()
            for _, key in ipairs { "", "*", "C*", "egg" } do
              map[key] = key
              assert(map[key] == key and map.Count > 0)
            end
            """);
        // Collecting before and after leaves only what is still held. The loop looks up 5,000
        // different missing keys; the limit of 10,000 allows a rise of just 2 for each, so an
        // entry remembered per key would exceed it.
        _lua.CollectGarbage();
        var before = _lua.MemoryInUse;
        _lua.Run("for i = 1, 5000 do assert(map['key' .. i] == nil) end");
        _lua.CollectGarbage();
        Assert.InRange(_lua.MemoryInUse, 0, before + 10_000);
    }

    [Fact]
    public void Scripts_can_subscribe_to_an_event_and_unsubscribe()
    {
        // Unsubscribing works only if the Lua function turns into an equal delegate both times.
        // Otherwise "two" would be heard as well and the count would be 2.
        var heard = _lua.Run("""
            local heard = {}
            local function hear(text) heard[#heard + 1] = text end
            cat:add_Called(hear)
            cat:Call("one")
            cat:remove_Called(hear)
            cat:Call("two")
            return #heard, heard[1]
            """);
        Assert.Equal([1L, "one"], heard);
    }

    [Fact]
    public void An_exception_in_a_member_becomes_a_script_error_with_both_call_stacks()
    {
        var caught = _lua.Run("return pcall(function() cat:Fail() end)");
        Assert.Equal(false, caught[0]);
        Assert.Contains("too wild", (string)caught[1]!);

        var thrown = Assert.Throws<LuaException>(() => _lua.Run("\nlocal function deep() cat:Fail() end\ndeep()", "Fights/start"));
        Assert.StartsWith("Fights/start:2: ", thrown.Message);
        Assert.Contains("Creature.Fail()", thrown.Message);
        // Lua may describe deep as a local or as an upvalue; both are accepted.
        Assert.Contains("in upvalue 'deep'", thrown.Message.Replace("in local", "in upvalue"));
        // The state must still work after an error has left it.
        Assert.Equal(3L, _lua.Run("return 1 + 2")[0]);
    }

    /// <summary>
    /// Places count the object before the colon as the first, so 'fast' is at place 2. An
    /// assignment is a statement and can't follow return, hence the functions around the last
    /// three.
    /// </summary>
    [Theory]
    [InlineData("cat.Run(3)", "write object:Member(…)")]
    [InlineData("cat:Run('fast')", "Single wanted at place 2, a string given")]
    [InlineData("cat:Run(1, 1 << 40)", "Int32 wanted at place 3, the number 1099511627776 given")]
    [InlineData("getmetatable(cat).__index(5, 'Name')", "is no C# object")]
    [InlineData("cat:Take(true)", "Take can't be called with these arguments")]
    [InlineData("(function() cat.NoSuchThing = 1 end)()", "NoSuchThing: Creature has no such member")]
    [InlineData("(function() cat.Speed = {} end)()", "Speed: Single wanted, a table given")]
    [InlineData("(function() cat.Name = 'x' end)()", "can't be used this way")]
    public void Using_a_member_wrongly_is_an_error_that_says_why(string use, string message) =>
        Assert.Contains(message, Assert.Throws<LuaException>(() => _lua.Run($"return {use}")).Message);

    [Fact]
    public void A_destroyed_object_can_be_asked_whether_it_is_null_but_not_used()
    {
        _cat.IsDestroyed = true;
        Assert.Equal(true, _lua.Run("return cat:IsNull()")[0]);
        // The answer must stay the same when the state has ticked many times since the object was
        // destroyed.
        for (var i = 0; i < 100; i++)
            _lua.Tick();
        Assert.Equal(true, _lua.Run("return cat:IsNull()")[0]);
        Assert.Contains("this Creature is destroyed", Assert.Throws<LuaException>(() => _lua.Run("return cat.Name")).Message);
    }
}
