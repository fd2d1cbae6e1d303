using SkiaSharp;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Films;

/// <summary>Decodes the pictures of a film, each of which may paint over the one before. Only one thread may turn it.</summary>
internal sealed class Reel : IDisposable
{
    private readonly Film _film;
    private readonly SKData _data;
    private readonly SKCodec _codec;
    private readonly SKImageInfo _info;
    private readonly Scratch _canvas;

    public Reel(Film film)
    {
        _film = film;
        _data = film.CopyPictures();
        _codec = SKCodec.Create(_data);
        _info = new(film.Width, film.Height, SKColorType.Rgba8888, SKAlphaType.Premul);
        _canvas = new(_info.BytesSize);
    }

    /// <summary>Paints a picture that begins anew, or the next after the last one. False when it is damaged, and then the canvas too.</summary>
    public unsafe bool Turn(int picture)
    {
        var before = _film.BeginningOf(picture) == picture ? -1 : picture - 1;
        fixed (byte* pixels = _canvas.GetSpan())
            return _codec.GetPixels(_info, (nint)pixels, _info.RowBytes, new(picture, before)) == SKCodecResult.Success;
    }

    /// <summary>The lowest row first, as textures want it.</summary>
    public void CopyTo(Span<byte> pixels)
    {
        var canvas = _canvas.GetSpan();
        var row = _info.RowBytes;
        for (var y = 0; y < _info.Height; y++)
            canvas.Slice(y * row, row).CopyTo(pixels[((_info.Height - 1 - y) * row)..]);
    }

    public void Dispose()
    {
        ((IDisposable)_canvas).Dispose();
        _codec.Dispose();
        _data.Dispose();
    }
}
