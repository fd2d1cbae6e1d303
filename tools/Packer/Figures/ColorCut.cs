using Zvk.Engine.Graphics;

namespace Zvk.Packer.Figures;

/// <summary>
/// Finds a palette of 255 colours for everything that a figure shows. An entry has one colour for each look of the figure. Pixels that differ
/// in any look count as different, so soft edges are right in all of them. Entry 0 is transparent; entries below <see cref="FirstSolid"/>
/// are less than half opaque, and cast no shadow.
/// </summary>
internal sealed class ColorCut
{
    public const int FirstSolid = 64;
    private const int Entries = 256;

    /// <summary>Four channels for each look.</summary>
    private readonly int _channels;
    private readonly float[][] _colors = new float[Entries][];

    private sealed record Box(List<(byte[] Color, int Count)> Samples, float[] Middle, int Widest, double Spread);

    public ColorCut(int looks, IEnumerable<(byte[] Color, int Count)> samples)
    {
        _channels = looks * 4;
        _colors[0] = new float[_channels];
        var groups = samples.Where(static sample => sample.Count > 0).ToLookup(sample => IsSolid(sample.Color));
        Fill(1, FirstSolid, [.. groups[false]]);
        Fill(FirstSolid, Entries, [.. groups[true]]);
    }

    /// <summary>The palette as a picture, 256 pixels wide, with a row for each look.</summary>
    public Picture Palette
    {
        get
        {
            var palette = new Picture(Entries, _channels / 4);
            for (var number = 0; number < Entries; number++)
            {
                for (var look = 0; look < palette.Height; look++)
                    palette[number, look] = new(At(look * 4), At(look * 4 + 1), At(look * 4 + 2), At(look * 4 + 3));

                byte At(int channel) => (byte)MathF.Round(_colors[number][channel]);
            }
            return palette;
        }
    }

    /// <summary>The number of the entry that comes nearest to a colour.</summary>
    public byte Find(ReadOnlySpan<byte> color)
    {
        var (first, end) = IsSolid(color) ? (FirstSolid, Entries) : (0, FirstSolid);
        var (best, nearest) = (first, float.MaxValue);
        for (var number = first; number < end; number++)
        {
            var distance = 0f;
            var known = _colors[number];
            for (var i = 0; i < color.Length && distance < nearest; i++)
                distance += (color[i] - known[i]) * (color[i] - known[i]);
            if (distance < nearest)
                (best, nearest) = (number, distance);
        }
        return (byte)best;
    }

    /// <summary>
    /// Sorts the samples into boxes, one for each entry: the box that spreads most is cut at the middle of its widest channel, again and
    /// again.
    /// </summary>
    private void Fill(int first, int end, List<(byte[] Color, int Count)> samples)
    {
        var boxes = new List<Box> { Measure(samples) };
        while (boxes.Count < end - first && boxes.MaxBy(static box => box.Spread) is { Spread: > 0 } box)
        {
            var halves = box.Samples.ToLookup(sample => sample.Color[box.Widest] > box.Middle[box.Widest]);
            boxes.Remove(box);
            boxes.Add(Measure([.. halves[false]]));
            boxes.Add(Measure([.. halves[true]]));
        }
        for (var i = first; i < end; i++)
            _colors[i] = ColorOf(boxes[Math.Min(i - first, boxes.Count - 1)]);
    }

    /// <summary>The colour that most samples of a box have, so that flat areas keep theirs; without such a majority the average.</summary>
    private static float[] ColorOf(Box box) =>
        box.Samples.Count > 0 && box.Samples.MaxBy(static sample => sample.Count) is var (main, times) && times * 2 > box.Samples.Sum(static sample => sample.Count)
            ? [.. main.Select(static part => (float)part)]
            : box.Middle;

    private Box Measure(List<(byte[] Color, int Count)> samples)
    {
        var (sums, squares, count) = (new double[_channels], new double[_channels], 0.0);
        foreach (var (color, times) in samples)
        {
            count += times;
            for (var i = 0; i < _channels; i++)
            {
                sums[i] += (double)color[i] * times;
                squares[i] += (double)color[i] * color[i] * times;
            }
        }
        var (middle, widest, spread) = (new float[_channels], 0, 0.0);
        for (var i = 0; i < _channels && count > 0; i++)
        {
            middle[i] = (float)(sums[i] / count);
            var own = squares[i] - sums[i] * sums[i] / count;
            if (own > spread + 0.5)
                (widest, spread) = (i, own);
        }
        return new(samples, middle, widest, spread);
    }

    /// <summary>Whether a pixel is solid, by its opacity, which all looks nearly share.</summary>
    private static bool IsSolid(ReadOnlySpan<byte> color) => color[3] >= 128;
}
