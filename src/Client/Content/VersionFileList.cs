/*
 * Parses a comma-separated list of content files into a table by name, compares two such tables
 * and writes one back as text. Loading fills FileInfoDic, which comparing and saving then read.
 * Saving uses the column order that loading expects, so both must change together.
 */
using System.Globalization;
using System.Text;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Platform;

namespace Zvk.Client.Content;

/// <summary>One file of the content.</summary>
public sealed class FileListData
{
    public int Ver { get; set; }
    public string Md5 { get; set; } = "";
    public string FileType { get; set; } = "";
    public int Size { get; set; }
    public string Group { get; set; } = "";
    public string Name { get; set; } = "";
}

/// <summary>A list of content files that can be compared with another one.</summary>
public sealed class VersionFileList
{
    private const string Tag = "Version";
    private const string Header = "version,md5,type,size,group,name";

    /// <summary>The files by their names.</summary>
    public OrderedDictionary<string, FileListData> FileInfoDic { get; } = [];

    /// <summary>Names of the files that the local list lacks, or has in an older version or with another checksum.</summary>
    public static List<string> Compare(VersionFileList netFileList, VersionFileList localFileList)
    {
        var names = new List<string>();
        foreach (var (name, file) in netFileList.FileInfoDic)
        {
            // A newer local version passes this test: local 5 against net 3 is listed only if the
            // checksums differ.
            if (!localFileList.FileInfoDic.TryGetValue(name, out var local) || local.Ver < file.Ver)
            {
                names.Add(name);
            }
            else if (local.Md5 != file.Md5)
            {
                names.Add(name);
                GameDebug.LogWarning(Tag, name);
            }
        }
        return names;
    }

    public void LoadFromText(string content)
    {
        // Each load replaces the earlier entries instead of adding to them.
        FileInfoDic.Clear();
        // The first line is skipped unread, so columns count by position, whatever the header
        // says.
        foreach (var line in content.Split('\n').Skip(1))
        {
            var values = line.Split(',');
            if (values[0].Trim() == "")
                continue;
            // A size above 2147483647 doesn't parse as an int, so its line is skipped with a
            // warning.
            if (values.Length < 6 || !int.TryParse(values[0], CultureInfo.InvariantCulture, out var version) || !int.TryParse(values[3], CultureInfo.InvariantCulture, out var size))
            {
                GameDebug.LogWarning(Tag, $"This line describes no file: {line}");
                continue;
            }
            // Trimming also removes the '\r' that splitting Windows line ends at '\n' leaves on
            // the last column.
            var name = values[5].Trim();
            // A repeated name overwrites the earlier entry but keeps its position.
            FileInfoDic[name] = new() { Ver = version, Md5 = values[1], FileType = values[2], Size = size, Group = values[4], Name = name };
        }
    }

    /// <summary>Writes the list. A failure is only logged.</summary>
    public void SaveToText(string path)
    {
        var text = new StringBuilder(Header).Append('\n');
        foreach (var file in FileInfoDic.Values)
            text.AppendJoin(',', file.Ver, file.Md5, file.FileType, file.Size, file.Group, file.Name).Append('\n');
        try
        {
            WholeFile.Write(Folders.Own(path), Encoding.ASCII.GetBytes(text.ToString()));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            GameDebug.LogError(Tag, error.Message);
        }
    }
}
