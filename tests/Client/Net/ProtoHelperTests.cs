/*
 * Checks how ProtoHelper creates protobuf messages by name and converts them from and to bytes and
 * JSON. Right names come from the schema assembly by reflection, wrong ones are listed by hand.
 * The other tests feed damaged, missing or unfitting data and look at whether null, an exception
 * or a partly filled message comes back.
 */
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Zvk.Client.Net.Registry;
using Zvk.Schema;

namespace Zvk.Tests.Client.Net;

public class ProtoHelperTests : GameTest
{
    private static readonly string[] _hidden = ["CameraInfo", "LinkInfo", "BoardActorAction"];

    [Fact]
    public void Every_message_of_the_schema_is_found_by_its_full_name()
    {
        // ToDictionary throws on a duplicate key, so two messages with the same full name would
        // fail here.
        var types = typeof(ApiDungeon).Assembly.GetTypes()
            .Where(type => type.IsAssignableTo(typeof(IMessage)))
            .ToDictionary(type => ((MessageDescriptor)type.GetProperty("Descriptor")!.GetValue(null)!).FullName);

        Assert.All(types, type => Assert.Equal(_hidden.Contains(type.Key) ? null : type.Value, ProtoHelper.CreateByName(type.Key)?.GetType()));
    }

    [Theory]
    [InlineData("")]
    [InlineData("result")]
    [InlineData(".ApiDungeon.result")]
    [InlineData("apidungeon.result")]
    [InlineData("ApiDungeon+Types+result")]
    [InlineData("ApiDungeon.")]
    [InlineData("ApiDungeon, Zvk.Schema")]
    [InlineData("CsReflection")]
    [InlineData("ScChapterInfo.st_chapter_info.RecordDungeonsEntry")]
    public void A_wrong_name_finds_no_message(string name)
    {
        Assert.Null(ProtoHelper.CreateByName(name));
        // 0xff begins a varint that never ends, so parsing it would throw; null shows that the
        // name is looked up first.
        Assert.Null(ProtoHelper.FromData(name, [0xff]));
    }

    [Fact]
    public void Each_call_creates_its_own_message() =>
        Assert.NotSame(ProtoHelper.CreateByName("Kick"), ProtoHelper.CreateByName("Kick"));

    [Fact]
    public void A_damaged_message_keeps_what_could_be_read_or_throws()
    {
        // Cuts into the last string: its length still says 7, but only "some" is left.
        var data = new CsConnect { Token = "t", OpenId = "someone" }.ToByteArray()[..^3];

        Assert.Equal("t", ProtoHelper.FromData<CsConnect>(data)!.Token);
        Assert.Throws<InvalidProtocolBufferException>(() => ProtoHelper.FromData("CsConnect", data));
        // Missing data gives null from the typed overload, but an empty message from the one that
        // takes a name.
        Assert.Null(ProtoHelper.FromData<CsConnect>(null));
        Assert.Equal(new CsConnect(), ProtoHelper.FromData("CsConnect", null));
    }

    [Fact]
    public void A_message_from_json_skips_unknown_fields_and_refuses_wrong_values()
    {
        Assert.Equal(7, ProtoHelper.FromJson<Kick>("""{"later": [1], "reason": 7}""")!.Reason);
        // 4294967295 does not fit into Reason. This text and the next one account for the two
        // lines in the log.
        Assert.Null(ProtoHelper.FromJson<Kick>("""{"reason": 4294967295}"""));
        Assert.Null(ProtoHelper.FromJson<Kick>("no JSON"));
        Assert.Equal(2, Logged.Count);
        Assert.Contains("\"type\": \"ResponseType_RawJson\"", ProtoHelper.ToJson(new RestfulResponse()));
    }

    [Fact]
    public void The_bytes_of_a_message_are_shared_and_not_copied()
    {
        byte[] data = [1, 2, 3];

        Assert.Same(data, ProtoHelper.ToByteArrayUnsafe(ProtoHelper.CopyFromUnsafe(data)));
        // The wrapped part starts at index 2, so handing out the whole array behind it would be
        // wrong here.
        Assert.Equal([3], ProtoHelper.ToByteArrayUnsafe(UnsafeByteOperations.UnsafeWrap(data.AsMemory(2))));
    }
}
