using Google.Protobuf;
using Zvk.Client.Tables;

namespace Zvk.Tests.Client.Content;

/// <summary>Rows as table files hold them.</summary>
public static class Rows
{
    public static byte[] Pack<TRow>(params TRow[] rows) where TRow : IMessage =>
        [.. rows.SelectMany(row => (byte[])[.. BitConverter.GetBytes(row.CalculateSize()), .. row.ToByteArray()])];

    /// <summary>In place of all that the table had.</summary>
    public static void Fill<TRow>(this XlsxTable<TRow> table, params TRow[] rows) where TRow : class, IMessage<TRow>, new() =>
        table.Load(new MemoryStream(Pack(rows)));
}
