using System.IO.Hashing;
using System.Runtime.InteropServices;
using Zvk.Engine.Graphics;
using Zvk.Engine.Puppets;
using Zvk.Engine.Text;

namespace Zvk.Packer.Figures;

/// <summary>
/// Draws every frame of a figure in all of its looks, and packs them as numbers of palette entries: the looks share these, and each has a
/// palette of its own. Keeps several cores busy for some seconds.
/// </summary>
internal sealed class FigureSheet
{
    /// <summary>Pixels to a unit of the drawing: a person is then 3.5 units of the world high.</summary>
    public const float Scale = 0.7f;

    /// <summary>The point between the feet, which every drawing has here.</summary>
    public const float PivotX = 300;
    public const float PivotY = 560;

    private const int PageWidth = 4096;
    private const int TallestPage = 4096;

    /// <summary>Clear pixels around each frame, so that no neighbour shines through its soft edges.</summary>
    private const int Rim = 1;

    /// <summary>The palette is made from one frame in this many, and from those in which something new appears.</summary>
    private const int SampleStep = 4;

    private readonly record struct Frame(FigureMove Move, int Number)
    {
        public string Name => NameOf(Move, Number);
        public bool IsSample => Number % SampleStep == 0 || Number == Move.Hit || Array.Exists(Move.Shows, ShowsNow);

        private bool ShowsNow(ShowKey show) => show.Frame == Number;
    }

    /// <summary>What a frame shows, without the clear pixels around it.</summary>
    private sealed record Cut(int X, int Y, int Width, int Height, byte[] Numbers);

    private readonly string _file;
    private readonly FigureSource[] _looks;
    private readonly FigureMove[] _moves;
    private readonly int _left;
    private readonly int _below;
    private readonly int _width;
    private readonly int _height;

    /// <param name="looks">The figure as it was drawn, then in other colours.</param>
    public FigureSheet(string file, FigureSource[] looks, FigureMove[] moves)
    {
        (_file, _looks, _moves) = (file, looks, moves);
        var box = looks[0].Figure.Box;
        _left = Pixels(PivotX - box.Left);
        _below = Pixels(box.Bottom - PivotY);
        _width = _left + Pixels(box.Right - PivotX);
        _height = _below + Pixels(PivotY - box.Top);

        static int Pixels(float units) => (int)MathF.Ceiling(units * Scale) + Rim;
    }

    public static string NameOf(FigureMove move, int frame) => $"{move.Name}_{frame}";

    public byte[] Pack()
    {
        Frame[] frames = [.. _moves.SelectMany(static move => Enumerable.Range(0, move.Frames).Select(frame => new Frame(move, frame)))];
        var colors = new ColorCut(_looks.Length, Gather([.. frames.Where(static frame => frame.IsSample)]));
        var cuts = new Cut[frames.Length];
        Paint(frames, static () => new Dictionary<ulong, byte>(), (known, i, pictures) => cuts[i] = Trim(Number(pictures, colors, known)));
        return Arrange(frames, cuts, colors.Palette);
    }

    /// <summary>Counts the colours in some frames. Here a colour is what a pixel has in all looks together.</summary>
    private IEnumerable<(byte[] Color, int Count)> Gather(Frame[] frames)
    {
        var all = new Dictionary<ulong, (byte[] Color, int Count)>();
        Paint(frames, static () => 0, (_, _, pictures) =>
        {
            var own = new Dictionary<ulong, (byte[] Color, int Count)>();
            Walk(pictures, (_, key, color, times) => own[key] = own.TryGetValue(key, out var known) ? (known.Color, known.Count + times) : (color.ToArray(), times));
            lock (all)
            {
                foreach (var (key, (color, count)) in own)
                    all[key] = (color, count + all.GetValueOrDefault(key).Count);
            }
        });
        return all.Values;
    }

    /// <summary>Draws frames in every look, each on one of several threads with a state of its own.</summary>
    private void Paint<T>(Frame[] frames, Func<T> begin, Action<T, int, Picture[]> use) => Parallel.For(
        0, frames.Length,
        () => (Painters: Array.ConvertAll(_looks, static look => new FigurePainter(look)), State: begin()),
        (i, _, local) =>
        {
            use(local.State, i, Array.ConvertAll(local.Painters, painter => Pictures.Draw(_width, _height, canvas =>
            {
                canvas.Translate(_left, _height - _below);
                canvas.Scale(Scale);
                canvas.Translate(-PivotX, -PivotY);
                painter.Paint(canvas, frames[i].Move, frames[i].Number);
            })));
            return local;
        },
        static local => Array.ForEach(local.Painters, static painter => painter.Dispose()));

    private delegate void Run(int start, ulong key, ReadOnlySpan<byte> color, int length);

    /// <summary>Calls back for each run of pixels in which no look changes its colour. Transparent runs are left out.</summary>
    private static void Walk(Picture[] pictures, Run report)
    {
        Span<uint> color = stackalloc uint[pictures.Length];
        var count = pictures[0].Pixels.Length;
        for (int start = 0, length; start < count; start += length)
        {
            length = count - start;
            for (var look = 0; look < color.Length; look++)
            {
                var rest = MemoryMarshal.Cast<Color32, uint>(pictures[look].Pixels.AsSpan(start, length));
                color[look] = rest[0];
                if (rest.IndexOfAnyExcept(rest[0]) is > 0 and var other)
                    length = other;
            }
            var bytes = MemoryMarshal.AsBytes(color);
            if (color.ContainsAnyExcept(0u))
                report(start, XxHash3.HashToUInt64(bytes), bytes, length);
        }
    }

    private static byte[] Number(Picture[] pictures, ColorCut colors, Dictionary<ulong, byte> known)
    {
        var numbers = new byte[pictures[0].Pixels.Length];
        Walk(pictures, (start, key, color, length) =>
        {
            if (!known.TryGetValue(key, out var number))
                known[key] = number = colors.Find(color);
            numbers.AsSpan(start, length).Fill(number);
        });
        return numbers;
    }

    private Cut Trim(byte[] numbers)
    {
        var (left, right, low, high) = (_width, 0, _height, 0);
        for (var y = 0; y < _height; y++)
        {
            var row = numbers.AsSpan(y * _width, _width);
            if (row.IndexOfAnyExcept((byte)0) is not (>= 0 and var first))
                continue;
            (left, right) = (Math.Min(left, first), Math.Max(right, row.LastIndexOfAnyExcept((byte)0)));
            (low, high) = (Math.Min(low, y), y);
        }
        if (left > right)
            (left, right, low, high) = (_left, _left, _below, _below);
        (left, low) = (Math.Max(left - Rim, 0), Math.Max(low - Rim, 0));
        var (width, height) = (Math.Min(right + Rim + 1, _width) - left, Math.Min(high + Rim + 1, _height) - low);
        var cut = new byte[width * height];
        for (var y = 0; y < height; y++)
            numbers.AsSpan((low + y) * _width + left, width).CopyTo(cut.AsSpan(y * width));
        return new(left, low, width, height, cut);
    }

    /// <summary>Places all frames of a move on one page, so that the texture changes only when a move begins.</summary>
    private byte[] Arrange(Frame[] frames, Cut[] cuts, Picture palette)
    {
        var pages = new List<(int Width, int Height)>();
        var images = new List<SheetImage>();
        var shown = new List<SheetFrame>();
        var shelves = new Shelves(PageWidth);
        foreach (var move in frames.Index().GroupBy(static frame => frame.Item.Move))
        {
            // Pages are filled row by row. With the highest frames first, a quarter less of them stays empty.
            int[] order = [.. move.Select(static frame => frame.Index).OrderByDescending(i => cuts[i].Height)];
            if (pages.Count == 0 || !TryPlace())
            {
                pages.Add((PageWidth, 0));
                shelves.Clear();
                if (!TryPlace())
                    throw new Mistake(_file, 1, $"the move \"{move.Key.Name}\" is too large: its frames don't fit into a picture of {PageWidth} × {TallestPage} pixels");
            }

            bool TryPlace()
            {
                var (newImages, newFrames, height) = (new List<SheetImage>(), new List<SheetFrame>(), pages.Count > 0 ? pages[^1].Height : 0);
                foreach (var i in order)
                {
                    var cut = cuts[i];
                    // Frames that look the same share an image.
                    var same = newImages.FindIndex(image => image.Width == cut.Width && image.Height == cut.Height && image.Numbers.AsSpan().SequenceEqual(cut.Numbers));
                    if (same < 0)
                    {
                        if (!shelves.TryPlace(cut.Width, cut.Height, TallestPage, out var x, out var y))
                            return false;
                        same = newImages.Count;
                        newImages.Add(new(pages.Count - 1, x, y, cut.Width, cut.Height, cut.Numbers));
                        height = Math.Max(height, y + cut.Height);
                    }
                    newFrames.Add(new(frames[i].Name, images.Count + same, _left - cut.X, _below - cut.Y));
                }
                images.AddRange(newImages);
                shown.AddRange(newFrames);
                pages[^1] = (PageWidth, height);
                return true;
            }
        }
        return SheetFile.Write(palette, pages, images, shown);
    }
}
