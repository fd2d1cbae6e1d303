/*
 * Checks how files are replaced, read and written, and how the lists of versions are parsed,
 * changed and compared. The tests work on real files in the persistent folder, which Place names.
 * Failures show up as a null, an exception or a line in Logged, so the counts of logged lines are
 * part of what is checked and grow in the course of a test.
 */
using System.Text;
using Zvk.Client.Content;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;

namespace Zvk.Tests.Client.Content;

public sealed class FileTests : GameTest
{
    private const string Table = "version,md5,type,size,group,name\n3,ab,lua,10,base,a.txt\n4,cd,lua,20,base,b.txt\n";

    private static string Place(string name) => Path.Combine(Folders.Persistent, name);

    /// <summary>Only Windows refuses to replace a file that another program reads.</summary>
    [Fact]
    public void A_file_that_a_virus_scanner_reads_for_a_moment_is_replaced_all_the_same()
    {
        // The timer closes the reader after 200 ms. Where an open reader blocks the replacement,
        // Write has to keep trying for at least that long.
        File.WriteAllText(Place("list"), "old");
        var scanner = File.OpenRead(Place("list"));
        using var end = new Timer(_ => scanner.Dispose(), null, 200, Timeout.Infinite);
        WholeFile.Write(Place("list"), "new"u8);
        Assert.Equal("new", File.ReadAllText(Place("list")));
    }

    [Fact]
    public void A_version_table_is_read_changed_and_written()
    {
        File.WriteAllText(Place("list"), Table);
        var file = new VersionFile();
        // Before a table is loaded there is nothing to write, and the result is false.
        Assert.False(file.WriteFile(false));
        file.Load(Place("list"));
        // An unknown file gives an empty text, an unknown column gives null.
        Assert.Equal(("10", "", null), (file.GetField("a.txt", "size"), file.GetField("none", "size"), file.GetField("a.txt", "none")));
        Assert.True(file.WriteFile(false));
        Assert.Equal(Table, File.ReadAllText(Place("list")));

        // The size is more than 32 bits can hold. With true, WriteFile writes the marked rows
        // alone, so a.txt and b.txt are missing from the file afterwards.
        file.AddField("aa.txt", "lua", 1, "ef", 5_000_000_000, "base");
        file.MarkWriteTable("aa.txt");
        Assert.Throws<ArgumentException>(() => file.MarkWriteTable("aa.txt"));
        file.WriteFile(true);
        Assert.Equal("version,md5,type,size,group,name\n1,ef,lua,5000000000,base,aa.txt\n", File.ReadAllText(Place("list")));

        // Besides the two good rows, this has a short row, a second row for a.txt and a row after
        // an empty line. The version of a.txt stays 3 and doesn't become the 6 of the later row.
        file.Load(Encoding.UTF8.GetBytes(Table + "5,a\n6,ab,lua,10,base,a.txt\n\n7,never,lua,1,base,c.txt"));
        Assert.Equal("3", file.GetField("a.txt", "version"));
        Assert.Equal(5, file.GetFileNum()); // Lines of both loads. The short line doesn't count.
        Assert.Equal(2, Logged.Count);
        Assert.Throws<UnauthorizedAccessException>(() => file.Load(Environment.ProcessPath!));
    }

    [Fact]
    public void A_version_table_whose_files_are_not_in_its_name_column_is_written_as_it_was_read()
    {
        File.WriteAllText(Place("list"), "name,group\na.txt,base\n");
        var file = new VersionFile();
        file.Load(Place("list"));
        file.WriteFile(false);
        Assert.Equal("name,group\na.txt,base\n", File.ReadAllText(Place("list")));
    }

    /// <summary>
    /// The other list has version 2 and checksum x. A local 1,x is older and listed. A local 3,y is
    /// newer, but its checksum differs, so it is listed with a warning, as is a version that is no
    /// number.
    /// </summary>
    [Theory]
    [InlineData("3,y", true, 1)]
    [InlineData("1,x", true, 0)]
    [InlineData("2,x", false, 0)]
    [InlineData("much,x", true, 1)]
    public void Comparing_two_lists_finds_files_that_are_older_or_different_in_the_local_one(string local, bool listed, int warnings)
    {
        static VersionFileList Read(string start)
        {
            var list = new VersionFileList();
            list.LoadFromText($"header\r\n{start},lua,1,base,a\r\n");
            return list;
        }
        Assert.Equal(listed ? ["a"] : [], VersionFileList.Compare(Read("2,x"), Read(local)));
        Assert.Equal(warnings, Logged.Count);
    }

    [Fact]
    public void Whole_files_are_read_and_written_and_failures_logged()
    {
        FileLoader.WriteAllBytes(Place("new/file"), [1, 2, 3], new DateTime(2020, 1, 2, 0, 0, 0, DateTimeKind.Utc).Ticks);
        Assert.Equal([1, 2, 3], FileLoader.ReadAllBytes(Place("new/file")));
        Assert.Equal(2020, File.GetLastWriteTimeUtc(Place("new/file")).Year);
        Assert.Empty(Logged);
        Assert.Null(FileLoader.ReadAllText(Place("none")));
        // The file written above made "new" a folder, so this write fails. It is the second logged
        // failure, after the missing file.
        FileLoader.WriteAllText(Place("new"), "a folder stands there");
        Assert.Equal(2, Logged.Count);

        Assert.Null(FileLoader.ReadAllText(Environment.ProcessPath!));
        // The path begins with the same characters as the persistent folder but lies beside it, so
        // comparing the beginnings of the texts wouldn't be enough to refuse it.
        FileLoader.WriteAllText(Folders.Persistent + "-elsewhere", "");
        Assert.All(Logged.Skip(2), static line => Assert.Contains("outside the game's folders", line));
        Assert.Equal(4, Logged.Count);

        var heard = new List<string>();
        var loader = FileLoader.AsyncReadFile(Place("new/file"), (_, bytes) => heard.Add($"{bytes.Length} bytes"), null);
        Assert.Equal(3, loader.m_Buffer.Length); // The size is known at once, so that the progress can be shown.
        Assert.True(BackgroundWork.Wait(TimeSpan.FromSeconds(20)));
        FileLoader.AsyncReadFile(Place("none"), null, (_, _) => heard.Add("none"));
        Assert.True(BackgroundWork.Wait(TimeSpan.FromSeconds(20)));
        Assert.Equal(["3 bytes", "none"], heard);
    }
}
