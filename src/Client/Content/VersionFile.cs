using System.Globalization;
using System.Text;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Platform;

namespace Zvk.Client.Content;

/// <summary>
/// A table of content files, as a text file: a line of column names, then one line for each file, with its name in the last column. It
/// can be loaded, changed and written back.
/// </summary>
public sealed class VersionFile
{
    private const string Tag = "Version";
    private const char Delimiter = ',';

    /// <summary>The order in which columns are written, whatever the header says.</summary>
    private static readonly string[] _writtenColumns = ["version", "md5", "type", "size", "group", "name"];

    private readonly Dictionary<string, Dictionary<string, string>> _files = [];
    private readonly HashSet<string> _toWrite = [];
    private readonly HashSet<string> _changed = [];
    private readonly List<string> _lines = [];
    private string[] _columns = [];
    private string _path = "";
    private bool _loaded;

    /// <summary>A missing file changes nothing. Only below the game's own folders: scripts choose the path.</summary>
    public void Load(string path)
    {
        path = Folders.Own(path, toRead: true);
        if (!File.Exists(path))
            return;
        _path = path;
        using var reader = new StreamReader(path);
        Read(reader);
    }

    public void Load(byte[]? bytes)
    {
        if (bytes is null)
            return;
        using var reader = new StreamReader(new MemoryStream(bytes));
        Read(reader);
    }

    /// <summary>A value of a file: "" for an unknown file, null for a missing column.</summary>
    public string? GetField(string key, string column) => _files.TryGetValue(key, out var row) ? row.GetValueOrDefault(column) : "";

    public void SetField(string key, string column, string value) => _files[key][column] = value;

    public void AddField(string id, string type, int version, string md5, long size, string group)
    {
        Dictionary<string, string> row = new()
        {
            ["type"] = type,
            ["version"] = version.ToString(CultureInfo.InvariantCulture),
            ["md5"] = md5,
            ["size"] = size.ToString(CultureInfo.InvariantCulture),
            ["group"] = group,
        };
        Add(id, row);
    }

    /// <exception cref="ArgumentException">The file is marked already.</exception>
    public void MarkWriteTable(string key) => Mark(_toWrite, key);

    /// <exception cref="ArgumentException">The file is marked already.</exception>
    public void MarkChangeTable(string key) => Mark(_changed, key);

    public HashSet<string> GetChangeTable() => _changed;

    /// <summary>The number of lines, of all loads together.</summary>
    public int GetFileNum() => _lines.Count;

    public string GetFileInfo(int index) => _lines[index];

    /// <summary>
    /// Writes the table to the file it was loaded from, with <paramref name="del"/> only the files that are marked for it. False when
    /// nothing was loaded.
    /// </summary>
    public bool WriteFile(bool del)
    {
        if (!_loaded)
            return false;
        var text = new StringBuilder().AppendJoin(Delimiter, _columns).Append('\n');
        foreach (var key in _files.Keys.Where(key => !del || _toWrite.Contains(key)).Order(StringComparer.CurrentCulture))
        {
            foreach (var column in _writtenColumns)
            {
                if (_files[key].TryGetValue(column, out var value))
                    text.Append(value).Append(Delimiter);
            }
            text.Append(key).Append('\n');
        }
        WholeFile.Write(Folders.Own(_path), Encoding.UTF8.GetBytes(text.ToString()));
        return true;
    }

    private void Read(StreamReader reader)
    {
        _loaded = true;
        if (reader.ReadLine() is { } header && header.Contains(Delimiter))
            _columns = header.Split(Delimiter);
        if (_columns.Length == 0)
        {
            GameDebug.LogError(Tag, "Could not read fileds description");
            return;
        }
        _files.Clear();
        _toWrite.Clear();
        _changed.Clear();
        while (reader.ReadLine() is { } line && line.Contains(Delimiter))
        {
            var values = line.Split(Delimiter);
            if (values.Length < _columns.Length)
            {
                GameDebug.LogWarning(Tag, $"A line is too short: {line}");
                continue;
            }
            var row = new Dictionary<string, string>();
            for (var i = 0; i < _columns.Length - 1; i++)
                row[_columns[i]] = values[i];
            Add(values[_columns.Length - 1], row);
            _lines.Add(line);
        }
    }

    private void Add(string key, Dictionary<string, string> row)
    {
        if (!_files.TryAdd(key, row))
            GameDebug.LogWarning(Tag, "run here?");
    }

    private static void Mark(HashSet<string> marks, string key)
    {
        if (!marks.Add(key))
            throw new ArgumentException($"{key} is marked already");
    }
}
