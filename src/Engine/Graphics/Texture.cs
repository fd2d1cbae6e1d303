using System.Runtime.InteropServices;
using Silk.NET.OpenGL;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Graphics;

public enum TextureFilter
{
    Smooth,
    Nearest,
}

public enum TextureWrap
{
    Clamp,
    Repeat,

    /// <summary>Repeats to the sides, but not upward and downward.</summary>
    RepeatAcross,
}

/// <summary>
/// A picture that shaders read. Any thread may make one: its pixels are uploaded to the graphics card when it is first drawn.
/// Texture coordinates begin at the lower left corner.
/// </summary>
public class Texture : Asset
{
    /// <summary>The number of the merged draw that used it last, and its slot there.</summary>
    internal int SlotDraw;
    internal byte Slot;

    private const int PixelsInSlice = 256 * 1024;

    private readonly bool _hasMipmaps;
    private uint _handle;
    private bool _changed = true;
    private bool _samplingChanged = true;
    private int _rowsFilled;
    private int _levelsFilled;
    private TextureFilter _filter;
    private TextureWrap _wrap;

    /// <param name="smallerCopies">Whether to make mipmaps, for textures that are shown much smaller than they are.</param>
    public Texture(Picture picture, bool smallerCopies = false) : this(picture.Width, picture.Height)
    {
        Picture = picture;
        _hasMipmaps = smallerCopies;
    }

    /// <summary>A transparent texture, to be filled through <see cref="Picture"/>.</summary>
    public Texture(int width, int height, string name) : this(width, height) => (Picture, Name) = (new Picture(width, height), name);

    internal Texture(int width, int height, bool smallerCopies = false)
    {
        // Drivers may crash on larger ones.
        if ((uint)width > Gpu.LargestSide || (uint)height > Gpu.LargestSide)
            throw new ArgumentException($"A texture can't have {width} × {height} pixels, only {Gpu.LargestSide} each way");
        Width = width;
        Height = height;
        _hasMipmaps = smallerCopies;
    }

    /// <summary>For textures that were never destroyed, such as those of unloaded bundles that nobody uses any more.</summary>
    ~Texture()
    {
        if (_handle != 0)
            DeleteLater(_handle);
    }

    public static Texture White { get; } = Plain("White", Color32.White);

    /// <summary>Transparent black: whatever is drawn with it is invisible.</summary>
    public static Texture Black { get; } = Plain("Black", default);

    public int Width { get; }
    public int Height { get; }

    /// <summary>
    /// The pixels, to read and to write; call <see cref="Apply"/> after writing. Null where only the graphics card has them: on render
    /// textures and those from bundles.
    /// </summary>
    public Picture? Picture { get; private set; }

    /// <summary>A sprite of the whole texture, with its pivot in the middle.</summary>
    public Sprite Sprite => field ??= new(this);

    public TextureFilter Filter
    {
        get => _filter;
        set
        {
            _samplingChanged |= _filter != value;
            _filter = value;
        }
    }

    public TextureWrap Wrap
    {
        get => _wrap;
        set
        {
            _samplingChanged |= _wrap != value;
            _wrap = value;
        }
    }

    internal uint Handle
    {
        get
        {
            // Whatever still shows a destroyed texture becomes transparent.
            if (IsDestroyed)
                return Black.Handle;
            if (_changed || _samplingChanged)
                Upload();
            return _handle;
        }
    }

    /// <summary>Reads a PNG, JPG, WebP or GIF file; null when it is none.</summary>
    public static Texture? Decode(ReadOnlySpan<byte> file, bool smallerCopies = false) =>
        Picture.Decode(file) is { } picture ? new Texture(picture, smallerCopies) : null;

    /// <summary>Uploads what was written into <see cref="Picture"/> before the next draw.</summary>
    public void Apply() => _changed = true;

    /// <summary>
    /// Uploads the next part of these pixels, so that a large picture doesn't hold up a single frame; true when all are uploaded. Without a
    /// window they are kept in <see cref="Picture"/> for the first draw.
    /// </summary>
    /// <param name="levels">The picture, then its mipmaps, if it has any.</param>
    internal unsafe bool Fill(ReadOnlySpan<ReadOnlyMemory<byte>> levels)
    {
        if (!Window.IsDrawing)
        {
            Picture = new Picture(Width, Height);
            levels[0].Span.CopyTo(MemoryMarshal.AsBytes(Picture.Pixels.AsSpan()));
            return true;
        }
        var gl = Gpu.Gl;
        Prepare(gl);
        var (level, width, height) = (_levelsFilled, Math.Max(1, Width >> _levelsFilled), Math.Max(1, Height >> _levelsFilled));
        if (_rowsFilled == 0)
            gl.TexImage2D(TextureTarget.Texture2D, level, InternalFormat.Rgba8, (uint)width, (uint)height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
        var rows = Math.Min(height - _rowsFilled, Math.Max(1, PixelsInSlice / width));
        fixed (byte* next = levels[level].Span[(_rowsFilled * width * sizeof(Color32))..])
            gl.TexSubImage2D(TextureTarget.Texture2D, level, 0, _rowsFilled, (uint)width, (uint)rows, PixelFormat.Rgba, PixelType.UnsignedByte, next);
        _rowsFilled += rows;
        if (_rowsFilled == height)
            (_levelsFilled, _rowsFilled) = (level + 1, 0);
        _changed = _levelsFilled < levels.Length;
        return !_changed;
    }

    /// <summary>
    /// Copies an area of the active render texture (else of the window) into this one, its lower left corner to x, y.
    /// </summary>
    public void ReadPixels(int sourceX, int sourceY, int width, int height, int x = 0, int y = 0)
    {
        if (Picture is not { } picture)
            return;
        var read = Gpu.Read(RenderTexture.Active, sourceX, sourceY, width, height);
        for (var row = Math.Max(0, -y); row < height && y + row < Height; row++)
        {
            var from = Math.Max(0, -x);
            var count = Math.Min(width, Width - x) - from;
            if (count > 0)
                read.Pixels.AsSpan(row * width + from, count).CopyTo(picture.Pixels.AsSpan((y + row) * Width + x + from));
        }
        _changed = true;
    }

    protected override void OnDestroyed()
    {
        Picture = null;
        if (_handle != 0)
            Gpu.Delete(_handle);
        _handle = 0;
    }

    private protected virtual void DeleteLater(uint handle) => Gpu.DeleteLater(() => Gpu.Delete(handle));

    private protected virtual unsafe void Fill(GL gl)
    {
        if (Picture is null)
            return;
        fixed (Color32* pixels = Picture.Pixels)
            gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, (uint)Width, (uint)Height, 0, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        if (_hasMipmaps)
            gl.GenerateMipmap(TextureTarget.Texture2D);
    }

    private void Upload()
    {
        var gl = Gpu.Gl;
        Prepare(gl);
        if (_changed)
            Fill(gl);
        _changed = false;
    }

    private void Prepare(GL gl)
    {
        if (_handle == 0)
        {
            _handle = gl.GenTexture();
            Gpu.TexturesMade++;
        }
        Gpu.BindForChange(_handle);
        // Set before the first upload: otherwise drivers also allocate memory for mipmaps that never come.
        if (_samplingChanged)
            SetSampling(gl);
        _samplingChanged = false;
    }

    private void SetSampling(GL gl)
    {
        var smooth = _filter == TextureFilter.Smooth;
        var shrinking = smooth ? _hasMipmaps ? TextureMinFilter.LinearMipmapNearest : TextureMinFilter.Linear : TextureMinFilter.Nearest;
        var across = _wrap == TextureWrap.Clamp ? TextureWrapMode.ClampToEdge : TextureWrapMode.Repeat;
        var upward = _wrap == TextureWrap.Repeat ? TextureWrapMode.Repeat : TextureWrapMode.ClampToEdge;
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)shrinking);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)(smooth ? TextureMagFilter.Linear : TextureMagFilter.Nearest));
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)across);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)upward);
    }

    private static Texture Plain(string name, Color32 color)
    {
        var texture = new Texture(4, 4, name);
        Array.Fill(texture.Picture!.Pixels, color);
        return texture;
    }
}
