/*
 * Tests the JSON functions of the Lua module quibbet from C#. The constructor fetches decode and
 * encode from a new LuaState and turns them into delegates, which the tests call directly; a
 * LuaException raised inside passes through them. Where a test needs a Lua table or bytes that a
 * C# string can't carry, it runs a script instead.
 */
namespace Zvk.Tests.Scripting;

public sealed class JsonTests : IDisposable
{
    private readonly LuaState _lua = new();
    private readonly Func<string, object?> _decode;
    private readonly Func<object?, string> _encode;

    public JsonTests()
    {
        _decode = ((LuaFunction)_lua.Run("return require('quibbet').decode")[0]!).To<Func<string, object?>>();
        _encode = ((LuaFunction)_lua.Run("return require('quibbet').encode")[0]!).To<Func<object?, string>>();
    }

    public void Dispose() => _lua.Dispose();

    /// <summary>
    /// Whole numbers become long even when written as 1.5e3, but 2^64 is beyond long and becomes a
    /// double. Half of a surrogate pair on its own turns into U+FFFD, and a byte order mark at the
    /// start is skipped.
    /// </summary>
    [Theory]
    [InlineData("9007199254740993", 9_007_199_254_740_993)]
    [InlineData("-9223372036854775808", long.MinValue)]
    [InlineData("18446744073709551616", 18446744073709551616.0)]
    [InlineData(" 1.5e3\n", 1500L)]
    [InlineData("-0.25", -0.25)]
    [InlineData("1E400", double.PositiveInfinity)]
    [InlineData("\"\\u0041\\n\\/\\ud83d\\ude00 \\ud83d!\"", "A\n/😀 \uFFFD!")]
    [InlineData("\"\\ud83d\\u0041\"", "\uFFFDA")]
    [InlineData("\uFEFFtrue", true)]
    [InlineData("null", null)]
    public void A_json_value_is_read(string text, object? value) => Assert.Equal(value, _decode(text));

    /// <summary>
    /// An empty list and an empty object must stay distinct though Lua has only tables, and null
    /// must keep its place in a list.
    /// </summary>
    [Theory]
    [InlineData("{\"tags\":[]}")]
    [InlineData("{\"more\":{}}")]
    [InlineData("[1,null,[null,3],{\"a\":\"\\\"\\\\\\n\\u0001é\"}]")]
    [InlineData("[[[]]]")]
    [InlineData("0.1")]
    public void Json_that_was_read_is_written_the_same_way(string text) => Assert.Equal(text, _encode(_decode(text)));

    [Theory]
    [InlineData("")]
    [InlineData("[1,]")]
    [InlineData("[1 2]")]
    [InlineData("{\"a\" 1}")]
    [InlineData("{a:1}")]
    [InlineData("{\"a\":1,}")]
    [InlineData("01")]
    [InlineData("-")]
    [InlineData("1.")]
    [InlineData(".5")]
    [InlineData("+1")]
    [InlineData("1e")]
    [InlineData("NaN")]
    [InlineData("'a'")]
    [InlineData("\"open")]
    [InlineData("\"tab\t\"")]
    [InlineData("\"\\x\"")]
    [InlineData("\"\\u12g4\"")]
    [InlineData("true false")]
    [InlineData("[")]
    public void Broken_json_is_an_error_with_its_line_and_byte(string text) =>
        Assert.Matches(@"JSON, line 1, byte \d+: .+", Assert.Throws<LuaException>(() => _decode(text)).Message);

    [Fact]
    public void Long_and_deep_lists_are_read_and_endlessly_deep_ones_are_an_error()
    {
        // The text has no spaces, as the encoder writes none, so it can be compared as it is.
        var numbers = $"[{string.Join(',', Enumerable.Range(1, 10_000).Select(static i => $"[{i}]"))}]";
        var list = (LuaTable)_decode(numbers)!;
        Assert.Equal(10_000, list.Length);
        Assert.Equal(numbers, _encode(list));
        // 500 levels must pass, while 100,000 must give an ordinary script error and not exhaust
        // the stack, which would end the process.
        Assert.NotNull(_decode(new string('[', 500) + new string(']', 500)));
        Assert.Contains("depth", Assert.Throws<LuaException>(() => _decode(new string('[', 100_000))).Message);
    }

    [Fact]
    public void Broken_characters_in_json_are_replaced()
    {
        // Lua itself makes the byte FF from its escape; that byte is never valid in UTF-8.
        Assert.Equal("a\uFFFD", _lua.Run("return require('quibbet').decode('\"a\\xff\"')")[0]);
        Assert.Equal("\"a\uFFFD\"", _lua.Run("return require('quibbet').encode('a\\xff')")[0]);
    }

    /// <summary>
    /// Gaps in a list are filled with null, but a key of 1000001 makes an object, which avoids a
    /// million nulls. Doubles without a fraction are written as integers, such as 2^54 + 4, while
    /// 2^62 already appears with an exponent.
    /// </summary>
    [Theory]
    [InlineData("{}", "{}")]
    [InlineData("{ 1, 2, nil, 4 }", "[1,2,null,4]")]
    [InlineData("{ [3] = 'x' }", "[null,null,\"x\"]")]
    [InlineData("{ [1000001] = 'x' }", "{\"1000001\":\"x\"}")]
    [InlineData("{ 1.0, 0.5 }", "[1,0.5]")]
    [InlineData("{ 2.0 ^ 54 + 4, -1e17, 2.0 ^ 62 }", "[18014398509481988,-100000000000000000,4.611686018427388E+18]")]
    public void The_keys_of_a_table_decide_whether_it_becomes_a_list_or_an_object(string table, string text) =>
        Assert.Equal(text, _encode(_lua.Run($"return {table}")[0]));

    /// <summary>Lua keeps the keys in a random order, so many tables are tried.</summary>
    [Fact]
    public void A_table_with_items_and_names_loses_none_of_its_names() => Assert.Equal(0L, _lua.Run("""
        local json, lost = require 'quibbet', 0
        for try = 1, 1000 do
          local mixed = { ['a' .. try] = 1, ['b' .. try] = 2, ['c' .. try] = 3 }
          mixed[1] = 'x'
          if not json.encode(mixed):find('"a') then lost = lost + 1 end
        end
        return lost
        """)[0]);

    /// <summary>
    /// The first table contains itself, so writing it would never end.
    /// </summary>
    [Theory]
    [InlineData("(function() local t = {} t[1] = t return t end)()", "inside each other")]
    [InlineData("{ 0/0 }", "NaN")]
    [InlineData("{ print }", "functions")]
    [InlineData("{ [true] = 1 }", "keys")]
    public void Values_that_json_can_not_express_are_refused(string value, string message) =>
        Assert.Contains(message, Assert.Throws<LuaException>(() => _encode(_lua.Run($"return {value}")[0])).Message);
}
