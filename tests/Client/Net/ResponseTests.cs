/*
 * Tests without a network how a Response is read from a ConnectionStream. Read runs a fresh
 * Response over a memory stream that holds a whole reply, gives it out in portions or never ends;
 * Reply builds such a stream for a given type and encoding. What the stream still holds afterwards
 * is checked too, since the next reply on a connection would begin there. Json and Lz4Block are
 * also tested directly.
 */
using System.Collections;
using System.IO.Compression;
using System.Text;
using Google.Protobuf;
using Zvk.Client.Net.Http;
using Zvk.Schema;

namespace Zvk.Tests.Client.Net;

public class ResponseTests
{
    /// <summary>
    /// A 204 or 304 has no body, whatever its content-length says. Without a length the body runs
    /// to the end of the stream, and so it does for "Chunked", as the capital letter is not
    /// understood. Chunk sizes are hexadecimal: A announces the ten characters of ", dear all". A
    /// missing trailer is accepted, but an extension after the chunk size is not.
    /// </summary>
    public static TheoryData<string, string> Replies => new()
    {
        // What the server sends, and: status, reason, body and what is left for the next reader, or the error.
        { "HTTP/1.1 204\r\ncontent-length: 0\r\n\r\n", "204||" },
        { "HTTP/1.1 204 Nothing\r\n\r\nnext", "204|Nothing||next" },
        { "HTTP/1.1 304 Known\r\ncontent-length: 9\r\n\r\nnext", "304|Known||next" },
        { "HTTP/1.1 404 Not  Found\r\nContent-Length: 2\r\n\r\nnohello", "404|Not  Found|no|hello" },
        { "HTTP/1.1 200 OK\n\nto the end", "200|OK|to the end" },
        { "HTTP/1.1 200 OK\r\nno colon ends the head\r\nrest", "200|OK|rest" },
        { "HTTP/1.1 200 OK\r\ntransfer-encoding: chunked\r\n\r\n5\r\nhello\r\nA\r\n, dear all\r\n0\r\ntrailer: x\r\n\r\nnext", "200|OK|hello, dear all|next" },
        { "HTTP/1.1 200 OK\r\ntransfer-encoding: chunked\r\n\r\n5\r\nhello\r\n0\r\n", "200|OK|hello" },
        { "HTTP/1.1 200 OK\r\ntransfer-encoding: Chunked\r\n\r\n5\r\nhello", "200|OK|5\r\nhello" },
        { "HTTP/1.1 2x0 OK\r\n\r\n", "Bad Status Code" },
        { "HTTP/1.1\r\n\r\n", "Bad Status Code" },
        { "HTTP/1.1 200 OK\r\ncontent-le", "Unterminated Stream Encountered." },
        { "HTTP/1.1 200 OK\r\ncontent-length: 9\r\n\r\nshort", "Response length does not match content length" },
        { "HTTP/1.1 200 OK\r\ntransfer-encoding: chunked\r\n\r\n5;x=1\r\nhello\r\n0\r\n\r\n", "Bad chunk size" },
    };

    [Theory]
    [MemberData(nameof(Replies))]
    public async Task Replies_are_read_to_their_last_byte_and_no_further(string sent, string expected)
    {
        // With 1 or 7 bytes per read, line ends, chunk sizes and bodies are cut at different
        // places; the result must stay the same.
        foreach (var bytesPerRead in (int[])[1, 7, 4096])
        {
            var stream = new ConnectionStream(new Trickle(Encoding.Latin1.GetBytes(sent), bytesPerRead));
            try
            {
                var reply = await Read(stream);
                var body = Encoding.Latin1.GetString(reply.bytes!);
                // Reads on to the end, so that Received holds whatever the reply left over.
                while (await stream.ReceiveAsync())
                {
                }
                var rest = Encoding.Latin1.GetString(stream.Received);
                Assert.Equal(expected, $"{reply.status}|{reply.message}|{body}{(rest == "" ? "" : "|" + rest)}");
            }
            catch (HTTPException e)
            {
                // The same column holds the error text, so an error in place of a reply fails the
                // comparison, and so does the reverse.
                Assert.Equal(expected, e.Message);
            }
        }
    }

    [Fact]
    public async Task Compressed_replies_are_decompressed()
    {
        var text = string.Concat(Enumerable.Repeat("again and ", 50));
        using var gzip = new MemoryStream();
        // The packer must be disposed before ToArray, as it writes its last bytes only then.
        using (var packer = new GZipStream(gzip, CompressionMode.Compress, leaveOpen: true))
            packer.Write(Encoding.UTF8.GetBytes(text));

        Assert.Equal(text, (await Read(Reply("text/plain", "gzip", gzip.ToArray()))).Text);
        Assert.Equal(text, (await Read(Reply("text/plain", "lz4", Lz4Block.Compress(Encoding.UTF8.GetBytes(text))))).Text);
        // The first four bytes claim 2147483647 bytes of content; the broken block gives an empty
        // text and not an exception.
        Assert.Equal("", (await Read(Reply("text/plain", "lz4", [255, 255, 255, 127, 0]))).Text);
        Assert.Null((await Read(Reply("application/json; charset=utf-8", "", [(byte)'1']))).Text);
    }

    /// <summary>
    /// The rows never finish the status line, the headers and the body in turn, so reading has to
    /// be limited in all three.
    /// </summary>
    [Theory]
    [InlineData("HTTP/1.1 200 ", "a")]
    [InlineData("HTTP/1.1 200 OK\r\n", "name: value\r\n")]
    [InlineData("HTTP/1.1 200 OK\r\n\r\n", "body")]
    public async Task A_reply_that_never_ends_is_refused(string start, string again)
    {
        var stream = new ConnectionStream(new Endless(Encoding.ASCII.GetBytes(start), Encoding.ASCII.GetBytes(string.Concat(Enumerable.Repeat(again, 1000)))));
        await Assert.ThrowsAsync<HTTPException>(() => Read(stream));
    }

    [Fact]
    public async Task A_small_compressed_reply_can_not_take_all_memory()
    {
        using var gzip = new MemoryStream();
        using (var packer = new GZipStream(gzip, CompressionLevel.Fastest, leaveOpen: true))
        {
            // 300 MiB of zeros pack into a small body, so the limit has to apply to the
            // decompressed size.
            for (var i = 0; i < 300; i++)
                packer.Write(new byte[1 << 20]);
        }
        await Assert.ThrowsAsync<HTTPException>(() => Read(Reply("text/plain", "gzip", gzip.ToArray())));
    }

    /// <summary>
    /// A lone half becomes U+FFFD, a full pair stays, and after an escaped backslash "ud83d" is
    /// plain text.
    /// </summary>
    [Theory]
    [InlineData("\"\\ud83d\"", "\uFFFD")]
    [InlineData("\"\\ude00 \\ud83d\\ude00 \\\\ud83d\"", "\uFFFD 😀 \\ud83d")]
    public void Half_a_surrogate_pair_in_json_is_replaced(string json, string text) => Assert.Equal(text, Json.Decode(json));

    [Fact]
    public void A_table_that_contains_itself_can_not_become_json()
    {
        var table = new Hashtable();
        // Must end in an exception that can be caught; endless recursion would bring down the
        // process.
        table["self"] = table;
        Assert.Throws<ArgumentException>(() => Json.Encode(table));
    }

    [Fact]
    public async Task Json_inside_a_binary_reply_is_read_as_a_table()
    {
        // 9007199254740993 is 2^53 + 1, which a double cannot hold, so whole numbers must not pass
        // through one.
        var envelope = new RestfulResponse { RawJson = """{"error": {"msg": "späť", "codes": [9007199254740993, 2.5, true, null]}}""" };

        var table = (await Read(Reply("application/wireformat", "", envelope.ToByteArray()))).ToHashTable();

        Assert.Equal("""{"error":{"msg":"späť", "codes":[9007199254740993, 2.5, true, null]}}""", Json.Encode(table));
    }

    /// <summary>Servers expect exactly this layout. Compressing a text and decompressing it again would not show a change of it.</summary>
    [Fact]
    public void Lz4_blocks_keep_their_layout()
    {
        // 20 is the length of the text. 0x1a then means one literal and a match of 10 + 4 = 14 at
        // distance 1, and 0x50 means five literals: 1 + 14 + 5 = 20.
        byte[] packed = [20, 0, 0, 0, 0x1a, (byte)'a', 1, 0, 0x50, .. "aaaaa"u8];

        Assert.Equal(new string('a', 20), Encoding.ASCII.GetString(Lz4Block.Decompress(packed)!));
        Assert.Equal(packed, Lz4Block.Compress(Encoding.ASCII.GetBytes(new string('a', 20))));
        // Without the last literals only 15 of the 20 promised bytes come out.
        Assert.Null(Lz4Block.Decompress(packed.AsSpan(0, 8)));
    }

    /// <summary>
    /// The content-length counts the body as sent, still compressed. The status is 500, so bodies
    /// of errors are decompressed too.
    /// </summary>
    private static ConnectionStream Reply(string type, string encoding, byte[] body) => new(new MemoryStream(
        [.. Encoding.ASCII.GetBytes($"HTTP/1.1 500 Broken\r\nContent-Type: {type}\r\ncontent-encoding: {encoding}\r\ncontent-length: {body.Length}\r\n\r\n"), .. body]));

    private static async Task<Response> Read(ConnectionStream stream)
    {
        var reply = new Response { request = new Request("GET", "http://localhost/") };
        await reply.ReadFromStreamAsync(stream);
        return reply;
    }

    /// <summary>
    /// Gives start once and then again without end. With a non-empty buffer a read never returns 0,
    /// so the reader has to stop by itself.
    /// </summary>
    private sealed class Endless(byte[] start, byte[] again) : MemoryStream(start)
    {
        public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancellationToken = default)
        {
            if (Position < Length)
                return base.ReadAsync(buffer, cancellationToken);
            var count = Math.Min(again.Length, buffer.Length);
            again.AsSpan(0, count).CopyTo(buffer.Span);
            return new(count);
        }
    }

    /// <summary>Gives its bytes in small portions, as a network connection does.</summary>
    private sealed class Trickle(byte[] data, int bytesPerRead) : MemoryStream(data)
    {
        /// <summary>
        /// Shortens the buffer and not the data, so the end is still reported as 0 bytes.
        /// </summary>
        public override ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancellationToken = default) =>
            base.ReadAsync(buffer[..Math.Min(bytesPerRead, buffer.Length)], cancellationToken);
    }
}
