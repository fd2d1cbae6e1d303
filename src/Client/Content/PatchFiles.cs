using System.Buffers;
using System.Buffers.Binary;
using System.Globalization;
using System.IO.Compression;
using System.IO.Enumeration;
using System.IO.Hashing;
using Microsoft.Win32.SafeHandles;

namespace Zvk.Client.Content;

/// <summary>The folder of downloaded content: what is in it, and how an archive comes over it. Any thread.</summary>
public static class PatchFiles
{
    /// <summary>More threads only wait for the file system; and one core is the game's, which goes on meanwhile.</summary>
    private static readonly int _threads = Math.Clamp(Environment.ProcessorCount - 1, 1, 4);

    private const int BufferSize = 64 * 1024;

    // Of an entry made by Unix: the upper half of its attributes begins with the type of file.
    private const int TypeOfFile = 0xF000;
    private const int PlainFile = 0x8000;
    private const int Folder = 0x4000;

    /// <summary>
    /// Tells whether files were added, lost or resized since the last time; "" for an empty folder. It sees no change that
    /// keeps a file's size.
    /// </summary>
    public static string Checksum(string folder, out int count)
    {
        var everything = new EnumerationOptions { RecurseSubdirectories = true, AttributesToSkip = 0, IgnoreInaccessible = false };
        var files = new FileSystemEnumerable<(string Path, long Size)>(folder, static (ref entry) => (entry.ToFullPath(), entry.Length), everything)
        {
            ShouldIncludePredicate = static (ref entry) => !entry.IsDirectory,
        }.ToArray();
        count = files.Length;
        if (count == 0)
            return "";

        Array.Sort(files, static (a, b) => string.CompareOrdinal(a.Path, b.Path));
        var sizes = new byte[files.Length * sizeof(long)];
        for (var i = 0; i < files.Length; i++)
            BinaryPrimitives.WriteInt64LittleEndian(sizes.AsSpan(i * sizeof(long)), files[i].Size);
        return Crc32.HashToUInt32(sizes).ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// The files of an archive, which is refused whole when one of them could leave the folder. Of two with one name the last
    /// one counts.
    /// </summary>
    public static (int Index, string Name)[] List(SafeFileHandle file)
    {
        using var archive = Open(file);
        var files = new Dictionary<string, int>();
        for (var i = 0; i < archive.Entries.Count; i++)
        {
            var entry = archive.Entries[i];
            var name = entry.FullName;
            var isFolder = name.EndsWith('/');
            if (!IsSound(isFolder ? name[..^1] : name) || (entry.ExternalAttributes >> 16 & TypeOfFile) is not (0 or PlainFile or Folder))
                throw new InvalidDataException($"{Uri.EscapeDataString(name)}: such an entry could leave the folder");
            if (!isFolder)
                files[name] = i;
        }
        return [.. files.Select(static file => (file.Value, file.Key))];
    }

    /// <summary>
    /// Unpacks over a folder. Each file is written in the workshop, a folder on the same disk, and then takes its place, so nobody
    /// ever finds half a file.
    /// </summary>
    /// <param name="entries">What <see cref="List"/> gave.</param>
    public static void Extract(SafeFileHandle file, (int Index, string Name)[] entries, string folder, string workshop)
    {
        foreach (var place in entries.Select(entry => Path.GetDirectoryName(entry.Name)!).Distinct())
            Directory.CreateDirectory(Path.Combine(folder, place));

        using var archive = Open(file);
        var files = archive.Entries;
        var next = -1;
        Exception? failure = null;
        Parallel.For(0, _threads, new ParallelOptions { MaxDegreeOfParallelism = _threads }, thread =>
        {
            // Each has a folder of its own: at a common one they would wait for each other, and take twice as long.
            var place = Directory.CreateDirectory(Path.Combine(workshop, $"{thread}")).FullName;
            var beside = Path.Combine(place, "file");
            var buffer = ArrayPool<byte>.Shared.Rent(BufferSize);
            while (Volatile.Read(ref failure) is null && Interlocked.Increment(ref next) is var i && i < entries.Length)
            {
                try
                {
                    Write(files[entries[i].Index], beside, buffer);
                    File.Move(beside, Path.Combine(folder, entries[i].Name), overwrite: true);
                }
                catch (Exception error)
                {
                    File.Delete(beside);
                    Volatile.Write(ref failure, new IOException($"{entries[i].Name}: {error.Message}", error));
                }
            }
            ArrayPool<byte>.Shared.Return(buffer);
        });
        if (failure is not null)
            throw failure;
    }

    private static bool IsSound(string name) => !Path.IsPathRooted(name) && !name.Contains('\\') && !name.Any(char.IsControl) && !name.Split('/').Any(static part => part is "" or "." or "..");

    private static void Write(ZipArchiveEntry entry, string path, byte[] buffer)
    {
        using var content = Open(entry);
        using var file = File.OpenHandle(path, FileMode.Create, FileAccess.Write, FileShare.ReadWrite);
        var checksum = new Crc32();
        long written = 0;
        while (content.ReadAtLeast(buffer, buffer.Length, throwOnEndOfStream: false) is var count && count > 0)
        {
            checksum.Append(buffer.AsSpan(0, count));
            RandomAccess.Write(file, buffer.AsSpan(0, count), written);
            written += count;
        }
        if (checksum.GetCurrentHashAsUInt32() != entry.Crc32)
            throw new InvalidDataException("The archive holds something else than it says");
    }

    private static ZipArchive Open(SafeFileHandle file) => new(new Reader(file), ZipArchiveMode.Read);

    private static Stream Open(ZipArchiveEntry entry)
    {
        lock (entry.Archive)
            return entry.Open();
    }

    /// <summary>
    /// Each thread reads at a place of its own, so that all can share one archive: the lists of several are so many objects that the game stood
    /// still for 15 ms whenever garbage was collected.
    /// </summary>
    private sealed class Reader(SafeFileHandle file) : Stream
    {
        private readonly ThreadLocal<long> _position = new();

        public override bool CanRead => true;
        public override bool CanSeek => true;
        public override bool CanWrite => false;
        public override long Length { get; } = RandomAccess.GetLength(file);
        public override long Position { get => _position.Value; set => _position.Value = value; }

        public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

        public override int Read(Span<byte> buffer)
        {
            var count = RandomAccess.Read(file, buffer, Position);
            Position += count;
            return count;
        }

        public override long Seek(long offset, SeekOrigin origin) => Position = offset + origin switch
        {
            SeekOrigin.Begin => 0,
            SeekOrigin.Current => Position,
            _ => Length,
        };

        public override void Flush() { }
        public override void SetLength(long value) => throw new NotSupportedException();
        public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();
    }
}
