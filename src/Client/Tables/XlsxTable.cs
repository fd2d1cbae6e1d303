using System.Collections;
using Google.Protobuf;
using Zvk.Client.Core.Logging;

namespace Zvk.Client.Tables;

public abstract class XlsxTable
{
    /// <summary>
    /// Replaces all rows by those of a table file, which holds the length of each row and then its message. A damaged file throws, and
    /// the rows before the damage stay.
    /// </summary>
    public abstract void Load(Stream? stream);
}

/// <summary>All rows of one table, in the order of its file. Readers must never change a row.</summary>
public abstract class XlsxTable<TRow> : XlsxTable, IEnumerable<TRow> where TRow : class, IMessage<TRow>, new()
{
    /// <summary>The rows themselves, not a copy.</summary>
    public List<TRow> Data { get; private set; } = [];

    public int Count => Data.Count;

    /// <summary>Null past the end.</summary>
    public TRow? this[int position] => position < Count ? Data[position] : null;

    public override void Load(Stream? stream)
    {
        if (stream is null)
            return;
        Data = [];
        ClearIndex();
        using var reader = new BinaryReader(stream);
        while (stream.Position < stream.Length)
        {
            var length = reader.ReadInt32();
            if (length < 0)
                throw new InvalidDataException($"A row of {typeof(TRow).Name} has the length {length}");
            var row = new TRow();
            row.MergeFrom(reader.ReadBytes((int)Math.Min(length, stream.Length - stream.Position)));
            Data.Add(row);
            Index(row);
        }
    }

    public IEnumerator<TRow> GetEnumerator() => Data.GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    private protected virtual void ClearIndex() { }

    private protected virtual void Index(TRow row) { }
}

/// <summary>A table whose rows are found by their key. Of rows with equal keys the first counts.</summary>
public abstract class XlsxTable<TRow, TKey>(Func<TRow, TKey> keyOf) : XlsxTable<TRow> where TRow : class, IMessage<TRow>, new() where TKey : struct
{
    private readonly Dictionary<TKey, TRow> _index = [];

    public TRow? Get(TKey key) => _index.GetValueOrDefault(key);

    private protected override void ClearIndex() => _index.Clear();

    private protected override void Index(TRow row)
    {
        if (keyOf(row) is var key && !_index.TryAdd(key, row))
            GameDebug.LogWarning("Xlsx", $"策划们看这里，[{typeof(TRow).Name}] 表里面有错误的key{key}");
    }
}
