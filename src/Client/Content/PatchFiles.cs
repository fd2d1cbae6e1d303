using System.Buffers;
using System.Buffers.Binary;
using System.Globalization;
using System.IO.Compression;
using System.IO.Enumeration;
using System.IO.Hashing;
using Microsoft.Win32.SafeHandles;

namespace Zvk.Client.Content;

/// <summary>Checks the folder of downloaded content, and unpacks archives into it. Any thread may call it.</summary>
public static class PatchFiles
{
    /// <summary>More than 4 threads would only wait for the file system. One core is left for the game, which runs on meanwhile.</summary>
    private static readonly int _threads = Math.Clamp(Environment.ProcessorCount - 1, 1, 4);

    private const int BufferSize = 64 * 1024;

    // Archives made on Unix hold the type of a file in the upper half of its attributes.
    private const int FileTypeMask = 0xF000;
    private const int RegularFile = 0x8000;
    private const int Folder = 0x4000;

    /// <summary>
    /// A checksum of the sizes of all files, in the order of their paths; "" for an empty folder. It changes when a file is added,
    /// removed or resized, but not when only its content changes.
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
    /// Lists the files of an archive. Throws if any entry could be written outside the folder. Of two files with the same name, the last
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
            if (!IsSafe(isFolder ? name[..^1] : name) || (entry.ExternalAttributes >> 16 & FileTypeMask) is not (0 or RegularFile or Folder))
                throw new InvalidDataException($"{Uri.EscapeDataString(name)}: this entry could be written outside the folder");
            if (!isFolder)
                files[name] = i;
        }
        return [.. files.Select(static file => (file.Value, file.Key))];
    }

    /// <summary>
    /// Unpacks an archive into a folder, over the files there. Each file is written in the workshop, a folder on the same disk, and then
    /// moved to its place, so nobody ever finds half a file.
    /// </summary>
    /// <param name="entries">The result of <see cref="List"/>.</param>
    public static void Extract(SafeFileHandle file, (int Index, string Name)[] entries, string folder, string workshop)
    {
        MakeWay([.. entries.Select(static entry => entry.Name)], folder);
        using var archive = Open(file);
        var files = archive.Entries;
        var next = -1;
        Exception? failure = null;
        Parallel.For(0, _threads, new ParallelOptions { MaxDegreeOfParallelism = _threads }, thread =>
        {
            // Each thread writes to a folder of its own: in a common one they would wait for each other and take twice as long.
            var directory = Directory.CreateDirectory(Path.Combine(workshop, $"{thread}")).FullName;
            var temporary = Path.Combine(directory, "file");
            var buffer = ArrayPool<byte>.Shared.Rent(BufferSize);
            while (Volatile.Read(ref failure) is null && Interlocked.Increment(ref next) is var i && i < entries.Length)
            {
                try
                {
                    Write(files[entries[i].Index], temporary, buffer);
                    WholeFile.Move(temporary, Path.Combine(folder, entries[i].Name));
                }
                catch (Exception error)
                {
                    File.Delete(temporary);
                    Volatile.Write(ref failure, new IOException($"{entries[i].Name}: {error.Message}", error));
                }
            }
            ArrayPool<byte>.Shared.Return(buffer);
        });
        if (failure is not null)
            throw failure;
    }

    /// <summary>
    /// Creates the folders of these files. Where an earlier release has a file in the place of a folder, or a folder in the place of a
    /// file, that is deleted: a script may have been split into several.
    /// </summary>
    private static void MakeWay(string[] names, string folder)
    {
        foreach (var old in names.Select(name => Path.Combine(folder, name)).Where(Directory.Exists))
            Directory.Delete(old, recursive: true);
        foreach (var directory in names.Select(static name => Path.GetDirectoryName(name)!).Distinct())
        {
            for (var above = directory; above != ""; above = Path.GetDirectoryName(above)!)
            {
                if (File.Exists(Path.Combine(folder, above)))
                    File.Delete(Path.Combine(folder, above));
            }
            Directory.CreateDirectory(Path.Combine(folder, directory));
        }
    }

    private static bool IsSafe(string name) => !Path.IsPathRooted(name) && !name.Contains('\\') && !name.Any(char.IsControl) && !name.Split('/').Any(static part => part is "" or "." or "..");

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
            throw new InvalidDataException("The checksum in the archive doesn't match the file");
    }

    private static ZipArchive Open(SafeFileHandle file) => new(new Reader(file), ZipArchiveMode.Read);

    /// <summary>An archive can open only one entry at a time. Several threads can read their entries at once.</summary>
    private static Stream Open(ZipArchiveEntry entry)
    {
        lock (entry.Archive)
            return entry.Open();
    }

    /// <summary>
    /// Has a position for each thread, so that all threads can share one archive. With an archive for each thread there were so many
    /// objects that the game stood still for 15 ms whenever garbage was collected.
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
