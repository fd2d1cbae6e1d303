/*
 * Turns a figure and the places of its pieces into bytes, and such bytes back into a puppet. The
 * format has no field names or tags, so Write and Read must handle the same fields in the same
 * order and widths: a change to one needs the same change in the other. Each list is a 16-bit
 * count followed by its items. Read parses and checks the bytes at once, but leaves the page to
 * the callback it returns, which creates the puppet.
 */
using System.Numerics;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;

namespace Zvk.Engine.Puppets;

/// <summary>Reads and writes puppets in bundles. The page is a texture in its own bundle, the only one that a puppet refers to.</summary>
public static class PuppetFile
{
    public static byte[] Write(Figure figure, IReadOnlyList<PuppetPiece> pieces)
    {
        var writer = new ByteWriter();
        writer.Single(figure.Rate);
        Write(writer, figure.Box);
        WriteAll(writer, figure.Parts, part =>
        {
            writer.String(part.Name);
            writer.Int32(part.Parent);
            Write(writer, part.Pivot);
        });
        WriteAll(writer, figure.Sets, set =>
        {
            writer.String(set.Name);
            WriteAll(writer, set.Choices, writer.String);
            writer.Int32(set.Drawn);
        });
        // Zip pairs by position and stops at the shorter list, so there must be one placement for
        // each of the figure's pieces, in the same order.
        WriteAll(writer, [.. figure.Pieces.Zip(pieces)], pair =>
        {
            var (piece, placement) = pair;
            writer.Int32(piece.Part);
            writer.Int32(piece.Set);
            writer.Int32(piece.Choice);
            Write(writer, placement.Drawn);
            // The rectangle is stored by its edges, and the box serves only as four numbers: its
            // Top holds the lower edge. Read subtracts to get the size back, so edges at 10 and 42
            // become an X of 10 and a width of 32.
            Write(writer, new FigureBox(placement.OnPage.X, placement.OnPage.Y, placement.OnPage.Right, placement.OnPage.Top));
        });
        WriteAll(writer, figure.Moves, move => Write(writer, move));
        return writer.ToArray();
    }

    /// <summary>
    /// Null means that the bytes were rejected. A missing page shows only when the returned
    /// callback runs, which then throws.
    /// </summary>
    internal static Finish? Read(BundleFile file)
    {
        var reader = new ByteReader(file.Payload.Span);
        var rate = reader.Single();
        var box = ReadBox(ref reader);
        // The second argument is the size of the smallest possible item in bytes, and must change
        // with the format. A part takes 14: 2 for an empty name, 4 for the parent and 8 for the
        // pivot.
        var parts = new FigurePart[reader.Count(reader.UInt16(), 14)];
        for (var i = 0; i < parts.Length; i++)
            parts[i] = new(reader.String(), (int)reader.UInt32(), ReadVector(ref reader));
        var sets = new FigureSet[reader.Count(reader.UInt16(), 8)];
        for (var i = 0; i < sets.Length; i++)
            sets[i] = ReadSet(ref reader);
        var pieces = new FigurePiece[reader.Count(reader.UInt16(), 44)];
        var placements = new PuppetPiece[pieces.Length];
        for (var i = 0; i < pieces.Length; i++)
        {
            // Indices can be -1, which is stored as 0xFFFFFFFF; the cast to int turns it back into
            // -1.
            pieces[i] = new((int)reader.UInt32(), (int)reader.UInt32(), (int)reader.UInt32());
            var drawn = ReadBox(ref reader);
            var (left, low, right, high) = ReadBox(ref reader);
            placements[i] = new(drawn, new(left, low, right - left, high - low));
        }
        // 21 bytes are a move with an empty name and no keys or shows: 2 + 2 + 1 for name, frames
        // and loop, 3 * 4 for hit, hold and stride, and 2 + 2 for the two counts.
        var moves = new FigureMove[reader.Count(reader.UInt16(), 21)];
        for (var i = 0; i < moves.Length; i++)
            moves[i] = ReadMove(ref reader);
        // One check after all reads covers every field above. Bytes left over are rejected too, as
        // they mean that the layout differs from the one read here.
        if (reader.Failed || reader.Left != 0 || file.References is not [var page])
            return null;
        var figure = new Figure { Parts = parts, Pieces = pieces, Sets = sets, Moves = moves, Rate = rate, Box = box };
        if (!IsValid(figure))
            return null;
        return () => Bundle.Resolve(page) is Texture texture ? new Puppet(file.AssetName, figure, placements, texture) : throw new InvalidDataException("the page is missing");
    }

    /// <summary>Whether all indices are valid, so that no pose reads beyond the end of a list.</summary>
    private static bool IsValid(Figure figure) =>
        figure.Parts.Length > 0 && figure.Rate > 0
        && figure.Parts.Index().All(static part => part.Item.Parent >= -1 && part.Item.Parent < part.Index)
        && Array.TrueForAll(figure.Pieces, piece => piece.Part >= 0 && piece.Part < figure.Parts.Length && piece.Set >= -1 && piece.Set < figure.Sets.Length)
        && Array.TrueForAll(figure.Moves, move => move.Frames > 0 && move.Keys.Length == figure.Parts.Length && Array.TrueForAll(move.Shows, show => show.Set >= 0 && show.Set < figure.Sets.Length));

    private static void Write(ByteWriter writer, FigureMove move)
    {
        writer.String(move.Name);
        // Frame numbers take 16 bits and have to lie between 0 and 65535. Hit and Hold take 32,
        // because they can be -1.
        writer.UInt16(move.Frames);
        writer.Byte(move.Loop ? (byte)1 : (byte)0);
        writer.Int32(move.Hit);
        writer.Int32(move.Hold);
        writer.Single(move.Stride);
        // Parts without keys get an empty list, since only the position in the outer list ties
        // keys to their part.
        WriteAll(writer, move.Keys, keys => WriteAll(writer, keys, key =>
        {
            writer.UInt16(key.Frame);
            writer.Byte((byte)key.Ease);
            writer.Single(key.Angle);
            Write(writer, key.Offset);
            Write(writer, key.Scale);
        }));
        WriteAll(writer, move.Shows, show =>
        {
            writer.UInt16(show.Frame);
            writer.UInt16(show.Set);
            writer.Int32(show.Choice);
        });
    }

    private static FigureMove ReadMove(ref ByteReader reader)
    {
        var (name, frames, loop) = (reader.String(), reader.UInt16(), reader.Byte() != 0);
        var (hit, hold, stride) = ((int)reader.UInt32(), (int)reader.UInt32(), reader.Single());
        var keys = new MoveKey[reader.Count(reader.UInt16(), 2)][];
        for (var i = 0; i < keys.Length; i++)
        {
            // A key has a fixed size of 23 bytes: 2 for the frame, 1 for the ease, 4 for the angle
            // and 8 each for offset and scale.
            keys[i] = new MoveKey[reader.Count(reader.UInt16(), 23)];
            for (var j = 0; j < keys[i].Length; j++)
                keys[i][j] = new(reader.UInt16(), (MoveEase)reader.Byte(), reader.Single(), ReadVector(ref reader), ReadVector(ref reader));
        }
        var shows = new ShowKey[reader.Count(reader.UInt16(), 8)];
        for (var i = 0; i < shows.Length; i++)
            shows[i] = new(reader.UInt16(), reader.UInt16(), (int)reader.UInt32());
        return new() { Name = name, Frames = frames, Loop = loop, Hit = hit, Hold = hold, Stride = stride, Keys = keys, Shows = shows };
    }

    private static FigureSet ReadSet(ref ByteReader reader)
    {
        var name = reader.String();
        var choices = new string[reader.Count(reader.UInt16(), 2)];
        for (var i = 0; i < choices.Length; i++)
            choices[i] = reader.String();
        return new(name, choices, (int)reader.UInt32());
    }

    private static void WriteAll<T>(ByteWriter writer, T[] items, Action<T> write)
    {
        writer.UInt16(items.Length);
        Array.ForEach(items, write);
    }

    private static void Write(ByteWriter writer, Vector2 value)
    {
        writer.Single(value.X);
        writer.Single(value.Y);
    }

    private static void Write(ByteWriter writer, FigureBox box)
    {
        Write(writer, new Vector2(box.Left, box.Top));
        Write(writer, new Vector2(box.Right, box.Bottom));
    }

    /// <summary>
    /// C# evaluates arguments from left to right, so the values are read in the order in which they
    /// were written; ReadBox relies on this too.
    /// </summary>
    private static Vector2 ReadVector(ref ByteReader reader) => new(reader.Single(), reader.Single());

    private static FigureBox ReadBox(ref ByteReader reader) => new(reader.Single(), reader.Single(), reader.Single(), reader.Single());
}
