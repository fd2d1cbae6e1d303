/*
 * Checks WebSocketFrame against frames given as hex: reading, writing, incomplete input and broken
 * input. Read returns how many bytes it used up, where 0 means that more are needed, and hands out
 * the frame separately.
 */
using Zvk.Client.Net.Socket;

namespace Zvk.Tests.Client.Net;

public class WebSocketFrameTests
{
    /// <summary>Bytes on the wire, opcode, whether it is the last fragment, start of the payload, length of the payload.</summary>
    public static TheoryData<string, int, bool, string, int> Frames => new()
    {
        { "810548656c6c6f", WebSocketFrame.Text, true, "48656c6c6f", 5 },
        { "818537fa213d7f9f4d5158", WebSocketFrame.Text, true, "48656c6c6f", 5 },
        { "010348656c", WebSocketFrame.Text, false, "48656c", 3 },
        { "8900", WebSocketFrame.Ping, true, "", 0 },
        { $"827e0100{new string('a', 512)}", WebSocketFrame.Binary, true, "aaaa", 256 },
        { $"827f0000000000010000{new string('b', 131072)}", WebSocketFrame.Binary, true, "bbbb", 65536 },
    };

    [Theory]
    [MemberData(nameof(Frames))]
    public void Frames_are_read_and_written_byte_for_byte(string wire, int opcode, bool final, string start, int length)
    {
        var bytes = Convert.FromHexString(wire);

        // Each cut leaves the frame incomplete, so nothing may be used up. Twenty bytes reach past
        // the longest header, making more cuts of the long frames needless.
        for (var cut = 0; cut < Math.Min(bytes.Length, 20); cut++)
            Assert.Equal(0, WebSocketFrame.Read(bytes.AsSpan(0, cut), out _));
        // The three extra bytes belong to whatever comes next and must not be counted.
        Assert.Equal(bytes.Length, WebSocketFrame.Read([.. bytes, 1, 2, 3], out var frame));
        Assert.Equal((opcode, final, length), (frame!.Value.Opcode, frame.Value.Final, frame.Value.Payload.Length));
        Assert.StartsWith(start, Convert.ToHexStringLower(frame.Value.Payload));

        var masked = (bytes[1] & 0x80) != 0;
        // Frames are written without a mask, so the masked sample comes back as its unmasked twin.
        Assert.Equal(masked ? "810548656c6c6f" : wire, Convert.ToHexStringLower(frame.Value.ToBytes()));
    }

    [Theory]
    [InlineData("c10161")] // a reserved bit
    [InlineData("830161")] // no such opcode
    [InlineData("090161")] // a ping in fragments
    public void Malformed_frames_are_skipped(string wire)
    {
        // The three bad bytes are used up without yielding a frame, and the ping after them is
        // left for the next call.
        Assert.Equal(3, WebSocketFrame.Read(Convert.FromHexString(wire + "8900"), out var frame));
        Assert.Null(frame);
    }

    /// <summary>
    /// Returning 0 would make a caller wait for bytes that never come, so this has to throw.
    /// </summary>
    [Fact]
    public void A_frame_that_announces_an_impossible_length_is_refused() =>
        Assert.Throws<InvalidDataException>(() => WebSocketFrame.Read(Convert.FromHexString("827fffffffffffffffff"), out _));
}
