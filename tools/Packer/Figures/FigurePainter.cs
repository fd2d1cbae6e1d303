using SkiaSharp;
using Svg.Skia;
using Zvk.Engine.Graphics;
using Zvk.Engine.Puppets;

namespace Zvk.Packer.Figures;

/// <summary>
/// Draws a figure in any pose. Reading its pieces takes longer than drawing many frames, so keep it. One thread at a time may use it.
/// </summary>
public sealed class FigurePainter : IDisposable
{
    private readonly Figure _figure;
    private readonly string[] _drawings;

    /// <summary>Each is read when it is first drawn: a figure that was painted frame by frame has hundreds, and a thread needs only some.</summary>
    private readonly SKSvg?[] _pieces;
    private readonly PartPose[] _pose;
    private readonly int[] _shown;

    public FigurePainter(FigureSource source)
    {
        _figure = source.Figure;
        _pose = new PartPose[_figure.Parts.Length];
        _shown = new int[_figure.Sets.Length];
        _drawings = source.Drawings;
        _pieces = new SKSvg?[_drawings.Length];
    }

    public void Dispose() => Array.ForEach(_pieces, static piece => piece?.Dispose());

    /// <summary>Draws a frame of a move into a picture of the size of the figure's box.</summary>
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

    /// <summary>Draws a frame of a move in the units of the drawing.</summary>
    public void Paint(SKCanvas canvas, FigureMove move, float frame)
    {
        _figure.Pose(move, frame, _pose, _shown);
        for (var i = 0; i < _pieces.Length; i++)
        {
            if (!Figure.Shows(_figure.Pieces[i], _shown))
                continue;
            var matrix = _pose[_figure.Pieces[i].Part].Matrix;
            canvas.Save();
            canvas.Concat(new SKMatrix(matrix.M11, matrix.M21, matrix.M31, matrix.M12, matrix.M22, matrix.M32, 0, 0, 1));
            Paint(canvas, i);
            canvas.Restore();
        }
    }

    /// <summary>Draws one piece alone, at its place in the drawing.</summary>
    public void Paint(SKCanvas canvas, int piece) =>
        // DrawPicture would skip the piece where its own frame of 1 × 1 lies beyond the canvas.
        (_pieces[piece] ??= Pictures.ReadAlone(_drawings[piece])).Picture!.Playback(canvas);
}
