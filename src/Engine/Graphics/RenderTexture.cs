using Silk.NET.OpenGL;
using Zvk.Engine.Graphics.Drawing;

namespace Zvk.Engine.Graphics;

public enum RenderTextureFormat
{
    /// <summary>The format of whatever it is made from; eight bits a channel for a new one.</summary>
    Default,
    Bytes,

    /// <summary>Half floats: colours may exceed 1 between two filters.</summary>
    Halves,
}

/// <summary>A texture that cameras and filters draw into. Its content is undefined until something was drawn.</summary>
public sealed class RenderTexture : Texture
{
    private static readonly List<RenderTexture> _spare = [];

    private uint _frame;
    private uint _depth;

    /// <param name="keepsDepth">Shaders can read its depth, too.</param>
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

    /// <summary>How far away everything in it is, from 0 at the camera's near plane to 1; null unless it was made to keep that.</summary>
    public Texture? Depth { get; }

    internal uint Frame
    {
        get
        {
            if (_frame == 0 && !IsDestroyed)
                MakeFrame();
            return _frame;
        }
    }

    /// <summary>One from the pool, made when none of that kind is free. Give it back with <see cref="Release"/>.</summary>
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

    /// <summary>Gives a texture to the pool. What still shows it sees whatever is drawn there next.</summary>
    public static void Release(RenderTexture? texture)
    {
        if (texture is null or { IsDestroyed: true } || _spare.Contains(texture))
            return;
        _spare.Add(texture);
        // After a change of size the old ones are never asked for again.
        if (_spare.Count > 16)
        {
            _spare[0].Destroy();
            _spare.RemoveAt(0);
        }
    }

    /// <summary>Draws a texture over the whole of another (null: the window), unchanged. A destroyed one takes nothing.</summary>
    public static void Copy(Texture source, RenderTexture? destination) => Copy(source, destination, null);

    /// <summary>The same through a material, whose main texture the source becomes: one pass of it by number, or all in turn.</summary>
    public static void Copy(Texture source, RenderTexture? destination, Material? material, int pass = -1) =>
        FullPicture.Draw(source, destination, material, pass);

    /// <summary>The pixels as they are now.</summary>
    public Picture Read() => Gpu.Read(this, 0, 0, Width, Height);

    protected override void OnDestroyed()
    {
        if (Active == this)
            Active = null;
        _spare.Remove(this);
        Depth?.Destroy();
        if (_frame != 0)
            Gpu.DeleteFrame(_frame, _depth);
        base.OnDestroyed();
    }

    private protected override void Abandon(uint handle)
    {
        var (frame, depth) = (_frame, _depth);
        Gpu.Abandon(() => Gpu.DeleteFrame(frame, depth));
        base.Abandon(handle);
    }

    private protected override unsafe void Fill(GL gl)
    {
        var halves = Format == RenderTextureFormat.Halves;
        gl.TexImage2D(TextureTarget.Texture2D, 0, halves ? InternalFormat.Rgba16f : InternalFormat.Rgba8, (uint)Width, (uint)Height, 0,
            PixelFormat.Rgba, halves ? PixelType.HalfFloat : PixelType.UnsignedByte, null);
    }

    private void MakeFrame()
    {
        var gl = Gpu.Gl;
        var texture = Handle;
        _frame = gl.GenFramebuffer();
        Gpu.BindFrame(_frame);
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
