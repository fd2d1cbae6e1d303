using Google.Protobuf;
using Zvk.Client.Tables;

namespace Zvk.Tests.Client.Content;

/// <summary>Makes rows of tables, in the form in which the files of the game have them.</summary>
public static class Rows
{
    public static byte[] Pack<TRow>(params TRow[] rows) where TRow : IMessage =>
        [.. rows.SelectMany(row => (byte[])[.. BitConverter.GetBytes(row.CalculateSize()), .. row.ToByteArray()])];

    /// <summary>Replaces all rows of a table.</summary>
    public static void Fill<TRow>(this XlsxTable<TRow> table, params TRow[] rows) where TRow : class, IMessage<TRow>, new() =>
        table.Load(new MemoryStream(Pack(rows)));
}
