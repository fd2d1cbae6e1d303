using Silk.NET.OpenGL;
using Texture = Zvk.Engine.Graphics.Texture;

namespace Zvk.Engine.Films;

/// <summary>
/// The texture that shows a film. It takes the current picture only when something draws it, so a film that nobody sees isn't decoded any
/// further.
/// </summary>
internal sealed class FilmTexture(int width, int height) : Texture(width, height)
{
    private Projector? _source;
    private long _due;
    private long _shown = -1;
    private bool _isAllocated;

    /// <summary>The film can't be decoded any further: the last good picture stays.</summary>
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

    /// <summary>Ends the connection to the projector. The last picture that was drawn stays.</summary>
    public void Disconnect() => _source = null;

    private protected override void Fill(GL gl)
    {
        if (_source is null)
        {
            // The film was stopped before the texture was first drawn.
            if (!_isAllocated)
                Upload(gl, new byte[Width * Height * 4]);
            return;
        }
        var next = _source.Show(_due, out var isDamaged);
        if (next != _shown)
        {
            Upload(gl, _source.Pixels);
            _source.Continue();
        }
        (_shown, IsDamaged) = (next, isDamaged);
    }

    private unsafe void Upload(GL gl, ReadOnlySpan<byte> picture)
    {
        fixed (byte* pixels = picture)
        {
            if (_isAllocated)
                gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, (uint)Width, (uint)Height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
            else
                gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)Width, (uint)Height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        }
        _isAllocated = true;
    }
}
