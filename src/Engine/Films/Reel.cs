using SkiaSharp;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Films;

/// <summary>Decodes the pictures of a film in order, since each may only change a part of the last. Only one thread may use it.</summary>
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

    /// <summary>
    /// Decodes a key frame, or the picture after the last one decoded. False when it is damaged; the canvas can't be used then.
    /// </summary>
    public unsafe bool Decode(int picture)
    {
        var before = _film.KeyFrameOf(picture) == picture ? -1 : picture - 1;
        fixed (byte* pixels = _canvas.GetSpan())
            return _codec.GetPixels(_info, (nint)pixels, _info.RowBytes, new(picture, before)) == SKCodecResult.Success;
    }

    /// <summary>Copies the last picture, with the lowest row first, as textures expect it.</summary>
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
