using SkiaSharp;
using Svg.Skia;
using Zvk.Engine.Graphics;
using Zvk.Engine.Puppets;

namespace Zvk.Packer.Figures;

/// <summary>
/// Draws a figure in any pose. The pieces are read once, which takes longer than many frames. One thread at a time.
/// </summary>
public sealed class FigurePainter : IDisposable
{
    private readonly Figure _figure;
    private readonly SKSvg[] _pieces;
    private readonly PartPose[] _pose;
    private readonly int[] _shown;

    public FigurePainter(FigureSource source)
    {
        _figure = source.Figure;
        _pose = new PartPose[_figure.Parts.Length];
        _shown = new int[_figure.Sets.Length];
        _pieces = Array.ConvertAll(source.Drawings, SKSvg.CreateFromSvg);
    }

    public void Dispose() => Array.ForEach(_pieces, static piece => piece.Dispose());

    /// <summary>The figure's whole box, whose upper left corner is that of the picture.</summary>
    /// <param name="scale">Pixels to a unit of the drawing.</param>
    public Picture Paint(FigureMove move, float frame, float scale)
    {
        var box = _figure.Box;
        return Pictures.Draw((int)MathF.Ceiling(box.Width * scale), (int)MathF.Ceiling(box.Height * scale), canvas =>
        {
            canvas.Scale(scale);
            canvas.Translate(-box.Left, -box.Top);
            Paint(canvas, move, frame);
        });
    }

    /// <summary>In the units of the drawing.</summary>
    public void Paint(SKCanvas canvas, FigureMove move, float frame)
    {
        _figure.Pose(move, frame, _pose, _shown);
        for (var i = 0; i < _pieces.Length; i++)
        {
            if (!Figure.Shows(_figure.Pieces[i], _shown))
                continue;
            var place = _pose[_figure.Pieces[i].Part].Matrix;
            canvas.Save();
            canvas.Concat(new SKMatrix(place.M11, place.M21, place.M31, place.M12, place.M22, place.M32, 0, 0, 1));
            Paint(canvas, i);
            canvas.Restore();
        }
    }

    /// <summary>One piece alone, where it was drawn.</summary>
    public void Paint(SKCanvas canvas, int piece) =>
        // Drawing the picture as one would leave it out when its own small frame lies beyond the canvas.
        _pieces[piece].Picture!.Playback(canvas);
}
