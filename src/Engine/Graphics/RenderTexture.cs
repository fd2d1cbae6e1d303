using Silk.NET.OpenGL;
using Zvk.Engine.Graphics.Drawing;

namespace Zvk.Engine.Graphics;

public enum RenderTextureFormat
{
    /// <summary>For a copy, the format of its source; for a new texture, <see cref="Bytes"/>.</summary>
    Default,
    Bytes,

    /// <summary>Half floats, so that colours can exceed 1 between two filters.</summary>
    Halves,
}

/// <summary>A texture that cameras and filters draw into. A new one is transparent; one from the pool contains what others have drawn.</summary>
public sealed class RenderTexture : Texture
{
    private static readonly List<RenderTexture> _spare = [];

    private uint _framebuffer;
    private uint _depth;

    /// <param name="keepsDepth">Whether shaders can read its <see cref="Depth"/>.</param>
    public RenderTexture(int width, int height, int depthBits = 24, RenderTextureFormat format = RenderTextureFormat.Default, bool keepsDepth = false)
        : base(Math.Max(1, width), Math.Max(1, height))
    {
        DepthBits = depthBits;
        Format = format == RenderTextureFormat.Default ? RenderTextureFormat.Bytes : format;
        Depth = keepsDepth ? new DepthTexture(Width, Height) : null;
    }

    /// <summary>What <see cref="Texture.ReadPixels"/> reads from; null for the window.</summary>
    public static RenderTexture? Active { get; set; }

    public RenderTextureFormat Format { get; }
    public int DepthBits { get; }

    /// <summary>The depth of each pixel, from 0 at the camera's near plane to 1; null unless the texture was made to keep it.</summary>
    public Texture? Depth { get; }

    internal uint Framebuffer
    {
        get
        {
            if (_framebuffer == 0 && !IsDestroyed)
                MakeFramebuffer();
            return _framebuffer;
        }
    }

    /// <summary>Takes a texture from the pool, or makes one if none of this kind is free. Return it with <see cref="Release"/>.</summary>
    public static RenderTexture Acquire(int width, int height, int depthBits = 0, RenderTextureFormat format = RenderTextureFormat.Default, bool keepsDepth = false)
    {
        if (format == RenderTextureFormat.Default)
            format = RenderTextureFormat.Bytes;
        for (var i = _spare.Count - 1; i >= 0; i--)
        {
            var spare = _spare[i];
            if (spare.Width != width || spare.Height != height || spare.DepthBits != depthBits || spare.Format != format || spare.Depth is not null != keepsDepth)
                continue;
            _spare.RemoveAt(i);
            spare.Filter = TextureFilter.Smooth;
            spare.Wrap = TextureWrap.Clamp;
            return spare;
        }
        return new(width, height, depthBits, format, keepsDepth) { Name = "Temporary" };
    }

    /// <summary>Returns a texture to the pool. Whatever still shows it will show what others draw into it.</summary>
    public static void Release(RenderTexture? texture)
    {
        if (texture is null or { IsDestroyed: true } || _spare.Contains(texture))
            return;
        _spare.Add(texture);
        // After the window has changed its size, textures of the old size are never used again.
        if (_spare.Count > 16)
        {
            _spare[0].Destroy();
            _spare.RemoveAt(0);
        }
    }

    /// <summary>Copies a texture over the whole of another, or for null of the window. Does nothing if the destination is destroyed.</summary>
    public static void Copy(Texture source, RenderTexture? destination) => Copy(source, destination, null);

    /// <summary>
    /// The same with a material, whose main texture is the source: draws one of its passes by index, or for −1 all that are enabled.
    /// </summary>
    public static void Copy(Texture source, RenderTexture? destination, Material? material, int pass = -1) =>
        FullPicture.Draw(source, destination, material, pass);

    /// <summary>Reads the current pixels from the graphics card.</summary>
    public Picture Read() => Gpu.Read(this, 0, 0, Width, Height);

    protected override void OnDestroyed()
    {
        if (Active == this)
            Active = null;
        _spare.Remove(this);
        Depth?.Destroy();
        if (_framebuffer != 0)
            Gpu.DeleteFramebuffer(_framebuffer, _depth);
        base.OnDestroyed();
    }

    private protected override void DeleteLater(uint handle)
    {
        var (framebuffer, depth) = (_framebuffer, _depth);
        Gpu.DeleteLater(() => Gpu.DeleteFramebuffer(framebuffer, depth));
        base.DeleteLater(handle);
    }

    private protected override unsafe void Fill(GL gl)
    {
        var halves = Format == RenderTextureFormat.Halves;
        gl.TexImage2D(TextureTarget.Texture2D, 0, halves ? InternalFormat.Rgba16f : InternalFormat.Rgba8, (uint)Width, (uint)Height, 0,
            PixelFormat.Rgba, halves ? PixelType.HalfFloat : PixelType.UnsignedByte, null);
        // A window may show it before its camera draws.
        Gpu.ClearNewTexture();
    }

    private void MakeFramebuffer()
    {
        var gl = Gpu.Gl;
        var texture = Handle;
        _framebuffer = gl.GenFramebuffer();
        Gpu.BindFramebuffer(_framebuffer);
        gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, texture, 0);
        if (Depth is { } depth)
        {
            var read = depth.Handle;
            gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, TextureTarget.Texture2D, read, 0);
        }
        else if (DepthBits > 0)
        {
            _depth = gl.GenRenderbuffer();
            gl.BindRenderbuffer(RenderbufferTarget.Renderbuffer, _depth);
            gl.RenderbufferStorage(RenderbufferTarget.Renderbuffer, DepthBits > 16 ? InternalFormat.DepthComponent24 : InternalFormat.DepthComponent16, (uint)Width, (uint)Height);
            gl.FramebufferRenderbuffer(FramebufferTarget.Framebuffer, FramebufferAttachment.DepthAttachment, RenderbufferTarget.Renderbuffer, _depth);
        }
        Gpu.Clear(true, true, default);
    }

    private sealed class DepthTexture(int width, int height) : Texture(width, height)
    {
        private protected override unsafe void Fill(GL gl) =>
            gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.DepthComponent24, (uint)Width, (uint)Height, 0, PixelFormat.DepthComponent, PixelType.UnsignedInt, null);
    }
}
