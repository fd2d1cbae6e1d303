using Silk.NET.OpenGL;

namespace Zvk.Engine.Graphics;

/// <summary>Many small pictures of one byte a pixel, which go to the graphics card one by one.</summary>
internal sealed class SheetPage : Texture
{
    /// <summary>In pixels of the page; the lowest row first.</summary>
    public readonly record struct Part(int X, int Y, int Width, int Height, ReadOnlyMemory<byte> Numbers);

    private const int PixelsInSlice = 1024 * 1024;

    private Queue<Part> _waiting;
    private bool _made;
    private bool _inSlices;

    public SheetPage(int width, int height, string name, IEnumerable<Part> parts) : base(width, height)
    {
        Name = name;
        Filter = TextureFilter.Nearest;
        _waiting = new(parts);
    }

    /// <summary>Sends the next of them; true when all are there. Without a window they wait for the first draw.</summary>
    public bool FillSlice()
    {
        if (!Window.IsDrawing)
        {
            // What they lie in is gone after the load.
            _waiting = new(_waiting.Select(static part => part with { Numbers = part.Numbers.ToArray() }));
            return true;
        }
        _inSlices = true;
        Apply();
        _ = Handle;
        _inSlices = false;
        return _waiting.Count == 0;
    }

    protected override void OnDestroyed()
    {
        _waiting.Clear();
        base.OnDestroyed();
    }

    private protected override unsafe void Fill(GL gl)
    {
        if (!_made)
            gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.R8, (uint)Width, (uint)Height, 0, PixelFormat.Red, PixelType.UnsignedByte, null);
        _made = true;
        for (var sent = 0; _waiting.Count > 0 && (!_inSlices || sent < PixelsInSlice);)
        {
            var part = _waiting.Dequeue();
            fixed (byte* numbers = part.Numbers.Span)
                gl.TexSubImage2D(TextureTarget.Texture2D, 0, part.X, part.Y, (uint)part.Width, (uint)part.Height, PixelFormat.Red, PixelType.UnsignedByte, numbers);
            sent += part.Numbers.Length;
        }
    }
}
