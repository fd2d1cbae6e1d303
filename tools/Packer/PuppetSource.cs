using SkiaSharp;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Puppets;
using Zvk.Engine.Text;
using Zvk.Packer.Figures;

namespace Zvk.Packer;

/// <summary>Packs a puppet, a figure that the game poses itself: its pieces are drawn once, cropped, side by side on one texture.</summary>
internal sealed class PuppetSource
{
    /// <summary>The folder whose figures become puppets.</summary>
    public const string Folder = "Puppets/";

    private const int PageWidth = 2048;
    private const int TallestPage = 4096;

    /// <summary>Clear pixels around each piece, so that its edges stay soft when it turns, and keep apart from others in smaller copies.</summary>
    private const int Rim = 4;

    private readonly FigureSource _source;
    private readonly PuppetPiece[] _pieces;
    private readonly Picture _page;

    private PuppetSource(string file)
    {
        _source = FigureSource.Read(file);
        using var painter = new FigurePainter(_source);
        var cuts = Enumerable.Range(0, _source.Figure.Pieces.Length).Select(piece => Cut(painter, piece)).ToArray();
        _pieces = new PuppetPiece[cuts.Length];
        var shelves = new Shelves(PageWidth);
        var height = 1;
        // The tallest first, which wastes the least room above the pieces of a row.
        foreach (var i in Enumerable.Range(0, cuts.Length).OrderByDescending(i => cuts[i].Height))
        {
            if (!shelves.TryPlace(cuts[i].Width, cuts[i].Height, TallestPage, out var x, out var y))
                throw new Mistake(file, 1, "the pieces of the drawing don't fit on a page");
            _pieces[i] = new(new(cuts[i].Left, cuts[i].Top, cuts[i].Right, cuts[i].Bottom), new(x, y, cuts[i].Width, cuts[i].Height));
            height = Math.Max(height, y + cuts[i].Height);
        }
        _page = Pictures.Draw(PageWidth, height, canvas =>
        {
            for (var i = 0; i < cuts.Length; i++)
            {
                var area = _pieces[i].OnPage;
                canvas.Save();
                canvas.Translate(area.X - cuts[i].Left, height - area.Top - cuts[i].Top);
                canvas.ClipRect(cuts[i]);
                painter.Paint(canvas, i);
                canvas.Restore();
            }
        });
    }

    /// <param name="path">The path by which the game loads the puppet.</param>
    public static IEnumerable<Item> Plan(string path, string file)
    {
        var sources = FigureSource.FilesOf(file);
        var puppet = new Lazy<PuppetSource>(() => new(file));
        yield return new(path + "Page", AssetKind.Texture, sources, () => TextureFile.Write(puppet.Value._page, smallerCopies: true));
        yield return new(path, AssetKind.Puppet, sources, () => PuppetFile.Write(puppet.Value._source.Figure, puppet.Value._pieces)) { References = [path + "Page"] };
    }

    /// <summary>
    /// The rectangle that a piece covers, in units of the drawing, each of which is a pixel here. Pieces may reach beyond the figure's box, so
    /// a margin around it is looked at as well.
    /// </summary>
    private SKRectI Cut(FigurePainter painter, int piece)
    {
        var box = _source.Figure.Box;
        var margin = (int)MathF.Ceiling(Math.Max(box.Width, box.Height) / 4);
        var (left, top) = ((int)MathF.Floor(box.Left) - margin, (int)MathF.Floor(box.Top) - margin);
        var picture = Pictures.Draw((int)MathF.Ceiling(box.Width) + 2 * margin, (int)MathF.Ceiling(box.Height) + 2 * margin, canvas =>
        {
            canvas.Translate(-left, -top);
            painter.Paint(canvas, piece);
        });
        var (first, last, low, high) = (picture.Width, -1, picture.Height, -1);
        for (var y = 0; y < picture.Height; y++)
        {
            var row = picture.Pixels.AsSpan(y * picture.Width, picture.Width);
            if (row.IndexOfAnyExcept(default(Color32)) is not (>= 0 and var from))
                continue;
            (first, last) = (Math.Min(first, from), Math.Max(last, row.LastIndexOfAnyExcept(default(Color32))));
            (low, high) = (Math.Min(low, y), y);
        }
        return last < 0
            ? new(0, 0, 1, 1)
            : new(left + first - Rim, top + picture.Height - 1 - high - Rim, left + last + 1 + Rim, top + picture.Height - low + Rim);
    }
}
