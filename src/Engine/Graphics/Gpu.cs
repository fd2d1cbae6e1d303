using System.Collections.Concurrent;
using Silk.NET.OpenGL;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;
using static SDL.SDL3;

namespace Zvk.Engine.Graphics;

/// <summary>The OpenGL context. It remembers the current state, so that nothing is set twice. Only the window's thread may call it.</summary>
public static class Gpu
{
    internal const int TextureUnits = 16;

    private static readonly uint[] _textures = new uint[TextureUnits];
    private static readonly ConcurrentQueue<Action> _deletions = new();
    private static GL? _gl;
    private static bool _isSoftware;
    private static uint _program;
    private static uint _array;
    private static uint _empty;
    private static uint _framebuffer;
    private static int _unit;
    private static bool? _blend;
    private static (bool Test, bool Write)? _depth;
    private static (int Width, int Height) _viewport;

    /// <summary>The number of draw calls since the last swap.</summary>
    public static int DrawCalls { get; internal set; }

    /// <summary>The number of textures made since the program started. Steady frames make none.</summary>
    public static int TexturesMade { get; internal set; }

    public static int ShadersMade { get; internal set; }

    /// <summary>
    /// The largest width and height of textures: the graphics card's limit, or before anything was drawn a common one. Any thread may read
    /// it.
    /// </summary>
    internal static int LargestSide { get; private set; } = 16384;

    /// <summary>Whether the processor draws, since there is no graphics card. Then each pixel takes time.</summary>
    internal static bool IsSoftware => Gl is not null && _isSoftware;

    /// <summary>Initialised at first use: without it a window shows its first frame in half the time.</summary>
    internal static GL Gl => _gl ?? Start();

    internal static QuadStream Stream { get; private set; } = null!;

    private static GL Start()
    {
        if (!Window.IsDrawing)
            throw new InvalidOperationException("There is no window to draw in");
        Window.IsGpuReady = true;
        _gl = GL.GetApi(name => SDL_GL_GetProcAddress(name));
        _isSoftware = _gl.GetStringS(StringName.Renderer).Contains("llvmpipe", StringComparison.Ordinal);
        LargestSide = _gl.GetInteger(GetPName.MaxTextureSize);
        Forget();
        _gl.PixelStore(PixelStoreParameter.UnpackAlignment, 1);
        _gl.PixelStore(PixelStoreParameter.PackAlignment, 1);
        _empty = _gl.GenVertexArray();
        Stream = new QuadStream();
        return _gl;
    }

    /// <summary>Runs the action at the end of a frame: for finalizers, which run on another thread, to delete OpenGL objects.</summary>
    internal static void DeleteLater(Action delete) => _deletions.Enqueue(delete);

    /// <summary>Forgets the remembered state. Call it after other code has used the context.</summary>
    public static void Forget()
    {
        // Nothing was set yet.
        if (_gl is null)
            return;
        Array.Fill(_textures, uint.MaxValue);
        _program = _array = _framebuffer = uint.MaxValue;
        _unit = -1;
        _blend = null;
        _depth = null;
        _viewport = default;
        Gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        Gl.DepthFunc(DepthFunction.Lequal);
    }

    internal static void EndFrame()
    {
        // Nothing was ever drawn.
        if (_gl is null)
            return;
        while (_deletions.TryDequeue(out var delete))
            delete();
        DrawCalls = 0;
        Stream.NextPart();
    }

    internal static void Use(uint program)
    {
        if (_program == program)
            return;
        _program = program;
        Gl.UseProgram(program);
    }

    internal static void Bind(int unit, uint texture)
    {
        if (_textures[unit] == texture)
            return;
        _textures[unit] = texture;
        Select(unit);
        Gl.BindTexture(TextureTarget.Texture2D, texture);
    }

    /// <summary>Binds a texture in order to change it, to the last unit, which no shader reads. So textures bound for drawing stay.</summary>
    internal static void BindForChange(uint texture)
    {
        Bind(TextureUnits - 1, texture);
        // If it was bound there already, another unit may still be the active one.
        Select(TextureUnits - 1);
    }

    internal static void BindArray(uint array)
    {
        if (_array == array)
            return;
        _array = array;
        Gl.BindVertexArray(array);
    }

    internal static void BindFramebuffer(uint framebuffer)
    {
        if (_framebuffer == framebuffer)
            return;
        _framebuffer = framebuffer;
        Gl.BindFramebuffer(FramebufferTarget.Framebuffer, framebuffer);
    }

    /// <summary>Sets what is drawn into: a texture, or for null the window.</summary>
    internal static void Target(RenderTexture? texture)
    {
        BindFramebuffer(FramebufferOf(texture));
        // Shaders have eight textures, even where they use fewer. If one of them were the target, OpenGL would leave the result undefined.
        for (var unit = 0; texture is not null && unit < TextureUnits; unit++)
        {
            if (_textures[unit] == texture.Handle)
                Bind(unit, 0);
        }
        var size = texture is null ? (Window.Current!.Width, Window.Current.Height) : (texture.Width, texture.Height);
        if (_viewport == size)
            return;
        _viewport = size;
        Gl.Viewport(0, 0, (uint)size.Item1, (uint)size.Item2);
    }

    internal static void Blend(bool on)
    {
        if (_blend == on)
            return;
        _blend = on;
        Toggle(EnableCap.Blend, on);
    }

    internal static void Depth(bool test, bool write)
    {
        if (_depth == (test, write))
            return;
        _depth = (test, write);
        Toggle(EnableCap.DepthTest, test);
        Gl.DepthMask(write);
    }

    internal static void Clear(bool color, bool depth, Color value)
    {
        if (color)
            Gl.ClearColor(value.R * value.A, value.G * value.A, value.B * value.A, value.A);
        if (depth)
            Depth(true, true);
        Gl.Clear((color ? ClearBufferMask.ColorBufferBit : 0) | (depth ? ClearBufferMask.DepthBufferBit : 0));
    }

    /// <summary>
    /// Makes the texture that is bound for a change transparent. A new one contains whatever was in the graphics card's memory.
    /// </summary>
    internal static void ClearNewTexture()
    {
        // The software renderer has cleared it already. Doing it again would take time.
        if (IsSoftware)
            return;
        var (framebuffer, before) = (Gl.GenFramebuffer(), _framebuffer);
        BindFramebuffer(framebuffer);
        Gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, _textures[TextureUnits - 1], 0);
        Clear(color: true, depth: false, default);
        DeleteFramebuffer(framebuffer, depth: 0);
        // A camera may be drawing, if the texture is first used there.
        if (before != uint.MaxValue)
            BindFramebuffer(before);
    }

    /// <summary>Draws one triangle without a vertex buffer: the shader calculates its vertices.</summary>
    internal static void DrawTriangle()
    {
        BindArray(_empty);
        Gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        DrawCalls++;
    }

    /// <summary>Copies the colours of one target, or for null of the window, into another of the same size.</summary>
    internal static void CopyColors(RenderTexture? from, RenderTexture to)
    {
        // Both are read before binding, since a framebuffer that is only made now gets bound.
        var (source, target) = (FramebufferOf(from), to.Framebuffer);
        Gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, source);
        Gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, target);
        Gl.BlitFramebuffer(0, 0, to.Width, to.Height, 0, 0, to.Width, to.Height, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        _framebuffer = uint.MaxValue;
    }

    /// <summary>Reads pixels from a texture, or for null from the window.</summary>
    internal static unsafe Picture Read(RenderTexture? from, int x, int y, int width, int height)
    {
        var picture = new Picture(width, height);
        BindFramebuffer(FramebufferOf(from));
        fixed (Color32* pixels = picture.Pixels)
            Gl.ReadPixels(x, y, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        return picture;
    }

    /// <summary>
    /// Describes a vertex attribute. With <paramref name="isInteger"/> the shader gets integers; otherwise bytes become 0 to 1.
    /// </summary>
    internal static unsafe void Attribute(uint location, int count, VertexAttribPointerType type, int stride, int offset, bool isInteger = false)
    {
        Gl.EnableVertexAttribArray(location);
        if (isInteger)
            Gl.VertexAttribIPointer(location, count, (VertexAttribIType)type, (uint)stride, (void*)offset);
        else
            Gl.VertexAttribPointer(location, count, type, type == VertexAttribPointerType.UnsignedByte, (uint)stride, (void*)offset);
    }

    internal static void Delete(uint texture)
    {
        for (var unit = 0; unit < TextureUnits; unit++)
        {
            if (_textures[unit] == texture)
                _textures[unit] = 0;
        }
        Gl.DeleteTexture(texture);
    }

    internal static void DeleteFramebuffer(uint framebuffer, uint depth)
    {
        BindFramebuffer(0);
        Gl.DeleteFramebuffer(framebuffer);
        if (depth != 0)
            Gl.DeleteRenderbuffer(depth);
    }

    internal static void DeleteMesh(uint array, uint buffer, uint indices)
    {
        BindArray(0);
        Gl.DeleteVertexArray(array);
        Gl.DeleteBuffer(buffer);
        Gl.DeleteBuffer(indices);
    }

    private static uint FramebufferOf(RenderTexture? texture) => (texture ?? Window.Current?.BackBuffer)?.Framebuffer ?? 0;

    private static void Select(int unit)
    {
        if (_unit == unit)
            return;
        _unit = unit;
        Gl.ActiveTexture(TextureUnit.Texture0 + unit);
    }

    private static void Toggle(EnableCap state, bool on)
    {
        if (on)
            Gl.Enable(state);
        else
            Gl.Disable(state);
    }
}
