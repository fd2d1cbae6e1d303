using Silk.NET.OpenGL;

namespace Zvk.Engine.Graphics;

/// <summary>A texture that contains many small pictures, with one byte per pixel. They are uploaded one by one.</summary>
internal sealed class SheetPage : Texture
{
    /// <summary>One of the pictures: its area on the page in pixels, and the colour number of each pixel, the lowest row first.</summary>
    public readonly record struct Part(int X, int Y, int Width, int Height, ReadOnlyMemory<byte> Numbers);

    private const int PixelsInSlice = 1024 * 1024;

    private Queue<Part> _waiting;
    private bool _isAllocated;
    private bool _inSlices;

    public SheetPage(int width, int height, string name, IEnumerable<Part> parts) : base(width, height)
    {
        Name = name;
        Filter = TextureFilter.Nearest;
        _waiting = new(parts);
    }

    /// <summary>Uploads the next pictures; true when all are uploaded. Without a window they are kept until the first draw.</summary>
    public bool FillSlice()
    {
        if (!Window.IsDrawing)
        {
            // Copied, since their memory is freed after loading.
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
        if (!_isAllocated)
        {
            gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.R8, (uint)Width, (uint)Height, 0, PixelFormat.Red, PixelType.UnsignedByte, null);
            // Figures that are shown small also read a little of the gaps between the pictures.
            Gpu.ClearNewTexture();
        }
        _isAllocated = true;
        for (var sent = 0; _waiting.Count > 0 && (!_inSlices || sent < PixelsInSlice);)
        {
            var part = _waiting.Dequeue();
            fixed (byte* numbers = part.Numbers.Span)
                gl.TexSubImage2D(TextureTarget.Texture2D, 0, part.X, part.Y, (uint)part.Width, (uint)part.Height, PixelFormat.Red, PixelType.UnsignedByte, numbers);
            sent += part.Numbers.Length;
        }
    }
}
