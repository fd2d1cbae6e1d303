using Silk.NET.OpenGL;
using Zvk.Engine.Graphics;
using Texture = Zvk.Engine.Graphics.Texture;

namespace Zvk.Engine.Films;

/// <summary>What a film is seen on. A picture goes to the graphics card only when something draws it.</summary>
internal sealed class FilmTexture(int width, int height) : Texture(width, height)
{
    private Projector? _source;
    private bool _hasRoom;

    /// <summary>The last picture was drawn, so somebody looks.</summary>
    public bool IsWatched { get; private set; }

    /// <summary>Shows what the projector shows now, at the next draw.</summary>
    public void Show(Projector source)
    {
        _source = source;
        IsWatched = false;
        Apply();
    }

    /// <summary>The last picture that was drawn stays.</summary>
    public void Leave() => _source = null;

    private protected override unsafe void Fill(GL gl)
    {
        if (_source is null && _hasRoom)
            return;
        IsWatched = true;
        fixed (byte* pixels = _source is null ? new byte[Width * Height * sizeof(Color32)] : _source.Pixels)
        {
            if (_hasRoom)
                gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, (uint)Width, (uint)Height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
            else
                gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)Width, (uint)Height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        }
        _hasRoom = true;
    }
}
