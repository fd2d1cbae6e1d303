/*
 * Checks how Lua tables are turned into protobuf messages and back. The tests go through two
 * delegates, _decode from bytes to a table and _encode from a table to bytes, and compare the
 * outcome with the protoc program, with the generated C# classes or with expected values. xUnit
 * creates a new instance for each test, so each has a fresh Lua state that Dispose closes. Protoc
 * runs the program as a child process, with paths that Known reads from the metadata of the test
 * assembly.
 */
using System.Diagnostics;
using System.Reflection;
using System.Text;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Schema;

namespace Zvk.Tests.Scripting;

/// <summary>Compares the module "pb" with protoc, the reference for messages.</summary>
public sealed class MessageTests : IDisposable
{
    /// <summary>
    /// Generated C# classes nest inner messages in a class "Types", and reflection joins nested
    /// names with a plus sign. So "ApiMail.result" is looked up as "ApiMail+Types+result". For an
    /// unknown name the lookup gives null.
    /// </summary>
    private readonly LuaState _lua = new()
    {
        FindMessage = name => typeof(STActor).Assembly.GetType($"Zvk.Schema.{name.Replace(".", "+Types+")}")?.GetProperty("Descriptor")!.GetValue(null) as MessageDescriptor,
    };
    private readonly Func<string, byte[], LuaTable> _decode;
    private readonly Func<string, LuaTable, byte[]> _encode;

    public MessageTests()
    {
        // The module is found in package.loaded without a require, so the state has to load it
        // when it is created.
        _decode = _lua.Globals.Find<LuaFunction>("package.loaded.pb.decode")!.To<Func<string, byte[], LuaTable>>();
        _encode = _lua.Globals.Find<LuaFunction>("package.loaded.pb.encode")!.To<Func<string, LuaTable, byte[]>>();
    }

    public void Dispose() => _lua.Dispose();

    /// <summary>
    /// A row holds the schema file, the message type, the message in protoc's text format and the
    /// same message as Lua code. The first table mixes both spellings of field names, gives a whole
    /// number as -5.0 and sets zeros such as profitId, which must not appear in the bytes. The
    /// second has bytes that aren't text, the same character as UTF-8 bytes and as an escape, and
    /// an enum value given by its number.
    /// </summary>
    public static TheoryData<string, string, string, string> Samples => new()
    {
        {
            "common.proto", "STResourceDynamic",
            """
            actor {
              id: 4294967295
              body_equips { key: "hand" value: 7 }
              skills { }
              is_new: true
              talent_info { talent_id: 1 talent_value: 2 }
              talent_info { talent_id: 3 }
              special_attr_ids: 1
              special_attr_ids: 300
              count_delta: -5
            }
            multiple: 2
            in_box { base_res { } }
            in_box { extra: true }
            """,
            """
            { actor = {
                id = 4294967295, bodyEquips = { hand = 7 }, skills = { {} }, specialAttrIds = { 1, 300 }, is_new = true,
                talentInfo = { { talentId = 1, talentValue = 2 }, { talentId = 3, talentValue = 0 } }, countDelta = -5.0 },
              multiple = 2, profitId = 0, inBox = { { baseRes = {} }, { extra = true } } }
            """
        },
        {
            "cs.proto", "RestfulResponse",
            """
            repeated_message {
              type: "Mail"
              datas: "\000\377"
              datas: ""
            }
            raw_json: "\"\303\251\""
            type: ResponseType_RepeatedMessage
            """,
            """
            { repeatedMessage = { type = "Mail", datas = { "\0\xff", "" } }, rawJson = '"\u{e9}"', type = 2 }
            """
        },
    };

    [Theory]
    [MemberData(nameof(Samples))]
    public void Messages_are_written_and_read_as_protoc_does_it(string file, string type, string text, string table)
    {
        var bytes = Protoc(file, $"--encode={type}", Encoding.UTF8.GetBytes(text));
        // Protoc doesn't look at the exit code. Without this check, a failed run could pass as an
        // empty message.
        Assert.NotEmpty(bytes);
        Assert.Equal(bytes, _encode(type, (LuaTable)_lua.Run($"return {table}")[0]!));
        Assert.Equal(bytes, _encode(type, _decode(type, bytes)));
        // The text is compared word by word, so line breaks and indentation don't count. A new
        // sample has to list its fields in the order in which protoc prints them.
        Assert.Equal(Words(text), Words(Encoding.UTF8.GetString(Protoc(file, $"--decode={type}", _encode(type, _decode(type, bytes))))));
    }

    [Fact]
    public void An_absent_field_reads_as_its_default()
    {
        _lua.Globals.Set("actor", _decode("STActor", []));
        // The defaults come from the lookup and aren't stored, as next finds no entry. A missing
        // message reads as nil, whereas a missing list has the length 0.
        Assert.Equal([0L, false, 0L, null, true], _lua.Run("return actor.level, actor.isNew, #actor.skills, actor.skillDiversion, next(actor) == nil"));
        // That empty list isn't part of the message, so an insertion would be lost. It must raise
        // an error that tells the script to assign a list.
        Assert.Contains("assign a new one", Assert.Throws<LuaException>(() => _lua.Run("table.insert(actor.skills, {})")).Message);
    }

    [Fact]
    public void Long_names_of_messages_do_not_pile_up()
    {
        var message = _lua.NewTable();
        long memory = 0;
        for (var i = 0; i <= 10_000; i++)
        {
            // The name has 43 characters. Lua shares equal strings only up to 40, so each call may
            // pass a new string object, and a cache keyed by it would grow with every call.
            _encode(nameof(ApiExtremeChallengeSelectActorsAndBuffItems), message);
            if (i == 0)
                memory = MemoryInUse();
        }
        // Measured from the first call on, so what is loaded once doesn't count. For the 10,000
        // further calls, the limit leaves 10 bytes each. Shrinking is fine.
        Assert.InRange(MemoryInUse() - memory, long.MinValue, 100_000);

        long MemoryInUse()
        {
            // Garbage has to go first, so that only memory still in use is compared.
            _lua.CollectGarbage();
            return _lua.MemoryInUse;
        }
    }

    [Fact]
    public void A_field_answers_to_both_of_its_names()
    {
        _lua.Globals.Set("actor", _decode("STActor", new STActor { IsNew = true, Id = 7 }.ToByteArray()));
        Assert.Equal([true, true, 7L, 0L, null], _lua.Run("return actor.is_new, actor.isNew, actor.id, #actor.special_attr_ids, actor.nothing"));
        // Written with underscores, but the names listed below show that the table keeps one entry
        // per field, under its other spelling. The false stays as an entry, although it is the
        // default.
        _lua.Run("actor.is_new, actor.special_attr_ids, actor.level = false, { 3 }, 2");
        Assert.Equal(["id isNew level specialAttrIds", false], _lua.Run("""
            local names = {}
            for name in pairs(actor) do names[#names + 1] = name end
            table.sort(names)
            return table.concat(names, " "), actor.isNew
            """));
        // The expected message doesn't set IsNew, since a false is not written to the bytes.
        Assert.Equal(new STActor { Id = 7, Level = 2, SpecialAttrIds = { 3 } }, STActor.Parser.ParseFrom(_encode("STActor", (LuaTable)_lua.Globals["actor"]!)));
    }

    [Fact]
    public void Messages_that_follow_each_other_are_merged_into_one()
    {
        // Protobuf reads joined messages as one. Single values that are set survive, lists are
        // appended to 1, 2, 3, and maps are united. The second, empty SkillDiversion must not wipe
        // out the SelectVersion 3 of the first.
        var first = new STActor { Id = 1, SpecialAttrIds = { 1 }, SkillDiversion = new() { SelectVersion = 3 }, BodyEquips = { ["a"] = 1 } }.ToByteArray();
        var second = new STActor { Level = 2, SpecialAttrIds = { 2, 3 }, SkillDiversion = new(), BodyEquips = { ["b"] = 2 } }.ToByteArray();
        byte[] whole = [.. first, .. second];
        Assert.Equal(STActor.Parser.ParseFrom(whole), STActor.Parser.ParseFrom(_encode("STActor", _decode("STActor", whole))));
    }

    [Theory]
    [InlineData("dir.proto", "ReqDirAccountSwitch", "0A040A0228010A020A00")]
    [InlineData("cs.proto", "ScTeamDungeonMemberChange", "220B0A01611202100212021803")]
    public void Nested_messages_in_several_pieces_keep_all_their_fields(string file, string type, string hex)
    {
        var pieces = Convert.FromHexString(hex);
        // Both sides are compared as protoc's text and not as bytes, because the same message may
        // be cut into pieces differently.
        Assert.Equal(Protoc(file, $"--decode={type}", pieces), Protoc(file, $"--decode={type}", _encode(type, _decode(type, pieces))));
    }

    [Fact]
    public void Broken_bytes_give_an_error_or_a_table_but_never_a_crash()
    {
        // The range below copies the array, so this message stays whole for the check at the end.
        // The fixed seed makes a failure repeatable.
        var whole = new STResourceDynamic { Actor = new() { Id = 300, Skills = { new STSkill() }, BodyEquips = { ["hand"] = 1 } }, InBox = { new STResourceDynamic() } }.ToByteArray();
        Random random = new(7);
        for (var i = 0; i < 20_000; i++)
        {
            // Cuts the message at a random length, from nothing to the whole, and then overwrites
            // up to two bytes. A LuaException is an accepted outcome; another exception fails the
            // test.
            var bytes = whole[..random.Next(whole.Length + 1)];
            for (var change = random.Next(3); change > 0 && bytes.Length > 0; change--)
                bytes[random.Next(bytes.Length)] = (byte)random.Next(256);
            try
            {
                _decode("STResourceDynamic", bytes);
            }
            catch (LuaException)
            {
            }
        }
        // After all the broken input, the same state must still decode an intact message.
        Assert.Equal(300L, _decode("STResourceDynamic", whole).Find<long>("actor.id"));
    }

    /// <summary>
    /// The second value is Lua code that Run turns into a table first, so the refusal comes from
    /// the encoder. Its message must name the field as well as the type.
    /// </summary>
    [Theory]
    [InlineData("STActor", "{ level = -1 }", "STActor.level can't hold -1")]
    [InlineData("STActor", "{ level = 'high' }", "STActor.level takes a whole number")]
    [InlineData("STActor", "{ skills = 1 }", "STActor.skills takes a table")]
    [InlineData("Nothing", "{}", "no message is called 'Nothing'")]
    public void A_table_that_does_not_fit_its_message_is_refused(string type, string table, string message) =>
        Assert.Contains(message, Assert.Throws<LuaException>(() => _encode(type, (LuaTable)_lua.Run($"return {table}")[0]!)).Message);

    [Fact]
    public void Decoding_again_and_again_does_not_pile_up_memory()
    {
        var bytes = new STResourceDynamic { InBox = { Enumerable.Range(0, 1000).Select(i => new STResourceDynamic { Multiple = 1 }) } }.ToByteArray();
        _lua.Globals.Set("bytes", bytes);
        _lua.Run("for i = 1, 200 do require('pb').decode('STResourceDynamic', bytes) end");
        // The 200 rounds decode more than 200,000 messages, which would have to fit into 15 bytes
        // each if none were freed. The test doesn't ask for a collection, so Lua has to keep up by
        // itself.
        Assert.InRange(_lua.MemoryInUse, 0, 3_000_000);
    }

    private static byte[] Protoc(string file, string mode, byte[] input)
    {
        var schema = Known("Schema");
        // Each folder directly below the schema is a search path, so a file is given by its bare
        // name.
        ProcessStartInfo start = new(Known("Protoc"), [mode, .. Directory.GetDirectories(schema).Select(folder => $"-I{folder}"), $"-I{Known("StandardSchema")}", file])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true, // notices about unused imports
        };
        using var process = Process.Start(start)!;
        process.StandardInput.BaseStream.Write(input);
        // protoc reads its input to the end, so it would wait forever if this stayed open.
        process.StandardInput.Close();
        using MemoryStream output = new();
        // Read before waiting for the exit: the program would block on a full pipe, and the wait
        // would not end.
        process.StandardOutput.BaseStream.CopyTo(output);
        process.WaitForExit();
        return output.ToArray();
    }

    /// <summary>
    /// A key that the build didn't record throws here.
    /// </summary>
    private static string Known(string key) => typeof(MessageTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(data => data.Key == key).Value!;

    private static string[] Words(string text) => text.Split([' ', '\r', '\n'], StringSplitOptions.RemoveEmptyEntries);
}
