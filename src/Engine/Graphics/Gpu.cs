using System.Collections.Concurrent;
using Silk.NET.OpenGL;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;
using static SDL.SDL3;

namespace Zvk.Engine.Graphics;

/// <summary>The OpenGL context and what is set in it now, so that nothing is set twice. Only the window's thread may call it.</summary>
public static class Gpu
{
    private const int Units = 16;

    private static readonly uint[] _textures = new uint[Units];
    private static readonly ConcurrentQueue<Action> _abandoned = new();
    private static GL? _gl;
    private static bool _isSoftware;
    private static uint _program;
    private static uint _array;
    private static uint _empty;
    private static uint _frame;
    private static int _unit;
    private static bool? _blend;
    private static (bool Test, bool Write)? _depth;
    private static (int Width, int Height) _view;

    /// <summary>Draws since the last swap; read them before it.</summary>
    public static int DrawCalls { get; internal set; }

    /// <summary>Since the program started. A steady game makes none.</summary>
    public static int TexturesMade { get; internal set; }

    public static int ShadersMade { get; internal set; }

    /// <summary>Of textures, in pixels: the graphics card's own limit, or before anything was drawn what all cards can. Any thread.</summary>
    internal static int LargestSide { get; private set; } = 16384;

    /// <summary>There is no graphics card: the processor paints, and each pixel counts.</summary>
    internal static bool IsSoftware => Gl is not null && _isSoftware;

    /// <summary>Set up at first use: a window shows its first frame in half the time without it.</summary>
    internal static GL Gl => _gl ?? Start();

    internal static QuadStream Stream { get; private set; } = null!;

    private static GL Start()
    {
        if (!Window.IsDrawing)
            throw new InvalidOperationException("There is no window to draw in");
        Window.WasDrawnIn = true;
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

    /// <summary>Deletes at the end of a frame what nobody holds any more. Any thread.</summary>
    internal static void Abandon(Action delete) => _abandoned.Enqueue(delete);

    /// <summary>Call it after other code used the context: nothing counts as set any more.</summary>
    public static void Forget()
    {
        // Nothing was set yet.
        if (_gl is null)
            return;
        Array.Fill(_textures, uint.MaxValue);
        _program = _array = _frame = uint.MaxValue;
        _unit = -1;
        _blend = null;
        _depth = null;
        _view = default;
        Gl.BlendFunc(BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        Gl.DepthFunc(DepthFunction.Lequal);
    }

    internal static void EndFrame()
    {
        // Nothing was ever drawn.
        if (_gl is null)
            return;
        while (_abandoned.TryDequeue(out var delete))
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

    /// <summary>On the last unit, which no shader reads: what is bound for drawing stays.</summary>
    internal static void BindForChange(uint texture)
    {
        Bind(Units - 1, texture);
        // It may be bound there already while another unit is the one that changes go to.
        Select(Units - 1);
    }

    internal static void BindArray(uint array)
    {
        if (_array == array)
            return;
        _array = array;
        Gl.BindVertexArray(array);
    }

    internal static void BindFrame(uint frame)
    {
        if (_frame == frame)
            return;
        _frame = frame;
        Gl.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
    }

    /// <summary>Draws into a texture, or for null into the window.</summary>
    internal static void Target(RenderTexture? texture)
    {
        BindFrame(FrameOf(texture));
        var size = texture is null ? (Window.Current!.Width, Window.Current.Height) : (texture.Width, texture.Height);
        if (_view == size)
            return;
        _view = size;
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

    /// <summary>One triangle without vertices; the shader knows where its corners are.</summary>
    internal static void DrawTriangle()
    {
        BindArray(_empty);
        Gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
        DrawCalls++;
    }

    /// <summary>The colours of one target, null for the window, into another of the same size.</summary>
    internal static void CopyFrame(RenderTexture? from, RenderTexture to)
    {
        // Before either is bound: a frame that is made now gets bound itself.
        var (source, target) = (FrameOf(from), to.Frame);
        Gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, source);
        Gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, target);
        Gl.BlitFramebuffer(0, 0, to.Width, to.Height, 0, 0, to.Width, to.Height, ClearBufferMask.ColorBufferBit, BlitFramebufferFilter.Nearest);
        _frame = uint.MaxValue;
    }

    /// <summary>Null reads from the window.</summary>
    internal static unsafe Picture Read(RenderTexture? from, int x, int y, int width, int height)
    {
        var picture = new Picture(width, height);
        BindFrame(FrameOf(from));
        fixed (Color32* pixels = picture.Pixels)
            Gl.ReadPixels(x, y, (uint)width, (uint)height, PixelFormat.Rgba, PixelType.UnsignedByte, pixels);
        return picture;
    }

    /// <summary>Integers arrive in the shader as they are when <paramref name="whole"/> is set, bytes else as 0 to 1.</summary>
    internal static unsafe void Attribute(uint place, int count, VertexAttribPointerType type, int stride, int offset, bool whole = false)
    {
        Gl.EnableVertexAttribArray(place);
        if (whole)
            Gl.VertexAttribIPointer(place, count, (VertexAttribIType)type, (uint)stride, (void*)offset);
        else
            Gl.VertexAttribPointer(place, count, type, type == VertexAttribPointerType.UnsignedByte, (uint)stride, (void*)offset);
    }

    internal static void Delete(uint texture)
    {
        for (var unit = 0; unit < Units; unit++)
        {
            if (_textures[unit] == texture)
                _textures[unit] = 0;
        }
        Gl.DeleteTexture(texture);
    }

    internal static void DeleteFrame(uint frame, uint depth)
    {
        BindFrame(0);
        Gl.DeleteFramebuffer(frame);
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

    private static uint FrameOf(RenderTexture? texture) => (texture ?? Window.Current?.BackBuffer)?.Frame ?? 0;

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
