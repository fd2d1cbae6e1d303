using Silk.NET.OpenGL;
using Texture = Zvk.Engine.Graphics.Texture;

namespace Zvk.Engine.Text;

/// <summary>The texture of the glyph page. It has one byte per pixel, which shaders read as white of that opacity.</summary>
internal sealed unsafe class GlyphTexture : Texture
{
    private readonly byte* _pixels;
    private bool _made;
    private int _from = int.MaxValue;
    private int _to;

    public GlyphTexture(int width, int height, byte* pixels) : base(width, height)
    {
        Name = "Glyphs";
        _pixels = pixels;
    }

    /// <summary>Uploads these rows to the graphics card before the next picture is drawn.</summary>
    public void Apply(int from, int to)
    {
        // Frames that show no text upload nothing, so rows may still be waiting from an earlier one.
        _from = Math.Min(_from, from);
        _to = Math.Max(_to, to);
        Apply();
    }

    private protected override void Fill(GL gl)
    {
        if (_made)
        {
            gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, _from, (uint)Width, (uint)(_to - _from), PixelFormat.Red, PixelType.UnsignedByte, _pixels + _from * Width);
            (_from, _to) = (int.MaxValue, 0);
            return;
        }
        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.R8, (uint)Width, (uint)Height, 0, PixelFormat.Red, PixelType.UnsignedByte, _pixels);
        foreach (var channel in (ReadOnlySpan<TextureParameterName>)[TextureParameterName.TextureSwizzleR, TextureParameterName.TextureSwizzleG, TextureParameterName.TextureSwizzleB, TextureParameterName.TextureSwizzleA])
            gl.TexParameter(TextureTarget.Texture2D, channel, (int)GLEnum.Red);
        (_from, _to) = (int.MaxValue, 0);
        _made = true;
    }
}
