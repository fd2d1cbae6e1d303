using Silk.NET.OpenGL;
using Texture = Zvk.Engine.Graphics.Texture;

namespace Zvk.Engine.Films;

/// <summary>
/// What a film is seen on. Only when something draws it does it take the picture that is due, so a film that nobody sees is not decoded
/// any further.
/// </summary>
internal sealed class FilmTexture(int width, int height) : Texture(width, height)
{
    private Projector? _source;
    private long _due;
    private long _shown = -1;
    private bool _hasRoom;

    /// <summary>The last good picture is on show.</summary>
    public bool IsDamaged { get; private set; }

    public void Show(Projector source, long due)
    {
        if (_source == source && _shown == due)
            return;
        if (_source != source)
            (_source, _shown, IsDamaged) = (source, -1, false);
        _due = due;
        Apply();
    }

    /// <summary>The last picture that was drawn stays.</summary>
    public void Leave() => _source = null;

    private protected override void Fill(GL gl)
    {
        if (_source is null)
        {
            // It was stopped before anybody saw it.
            if (!_hasRoom)
                Upload(gl, new byte[Width * Height * 4]);
            return;
        }
        var next = _source.Show(_due, out var isDamaged);
        if (next != _shown)
        {
            Upload(gl, _source.Pixels);
            _source.GoOn();
        }
        (_shown, IsDamaged) = (next, isDamaged);
    }

    private unsafe void Upload(GL gl, ReadOnlySpan<byte> picture)
    {
        fixed (byte* pixels = picture)
        {
            if (_hasRoom)
                gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, (uint)Width, (uint)Height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
            else
                gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)Width, (uint)Height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        }
        _hasRoom = true;
    }
}
