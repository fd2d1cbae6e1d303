/*
 * Feeds hex bytes to the websocket frame reader and the LZ4 unpacker, and compares what the
 * writers produce with such bytes.
 */
using System.IO.Pipelines;
using System.Text;
using Zvk.Server;

namespace Zvk.Tests.Server;

/// <summary>Compares with fixed bytes, so that client and server can't share a mistake without anybody noticing.</summary>
public class WireTests
{
    /// <summary>
    /// In 81 the high bit marks the final frame and 1 is text; 01 lacks that bit. In the masked
    /// case 85 is the mask bit plus length 5, and 37 xor 7f gives 48, "H".
    /// </summary>
    [Theory]
    [InlineData("810548656c6c6f", 1, true, "Hello")]
    [InlineData("818537fa213d7f9f4d5158", 1, true, "Hello")] // masked
    [InlineData("010348656c", 1, false, "Hel")]
    [InlineData("8900", Frame.Ping, true, "")]
    public async Task A_websocket_frame_is_read_as_the_standard_says(string bytes, int kind, bool final, string text)
    {
        var frame = await Frame.Read(PipeReader.Create(new MemoryStream(Convert.FromHexString(bytes))), default);
        Assert.Equal((kind, final, text), (frame.Kind, frame.Final, Encoding.ASCII.GetString(frame.Payload)));
    }

    [Theory]
    [InlineData(0, "8200")]
    [InlineData(125, "827d")]
    [InlineData(126, "827e007e")]
    [InlineData(65535, "827effff")]
    [InlineData(65536, "827f0000000000010000")]
    public void A_websocket_frame_is_written_unmasked_with_the_shortest_length(int length, string head)
    {
        var bytes = new Frame(Frame.Binary, new byte[length]).ToBytes();
        // Cutting the payload off the end leaves the head, whose length grows at 126 and at 65536.
        Assert.Equal(head, Convert.ToHexStringLower(bytes[..^length]));
    }

    [Fact]
    public void A_compressed_body_is_its_size_and_one_lz4_block()
    {
        // The size is 20, low byte first. Token 1a means 1 literal and a match of 10 + 4, so 1 +
        // 14 + 5 = 20.
        const string Packed = "14000000" + "1a610100" + "506161616161"; // a, 14 more of it, and the last five as they are
        var text = Encoding.ASCII.GetBytes(new string('a', 20));
        Assert.Equal(text, Lz4.Unpack(Convert.FromHexString(Packed)));
        Assert.Equal(Packed, Convert.ToHexStringLower(Lz4.Pack(text)));
        Assert.Throws<InvalidDataException>(() => Lz4.Unpack(Convert.FromHexString("ffffffff" + "1a610100506161616161")));
    }
}
