/*
 * Turns the triangle lists that ImGui builds in each frame into OpenGL draw calls. The constructor
 * creates one shader program, one vertex array and two buffers, which all later frames reuse. The
 * public Draw sets the state shared by the whole frame, then hands each list to the private Draw,
 * which refills the buffers and draws command by command.
 */
using ImGuiNET;
using Silk.NET.OpenGL;
using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Platform;
using Texture = Zvk.Engine.Graphics.Texture;

namespace Zvk.Engine.Panels;

/// <summary>Draws all panels into the window.</summary>
internal sealed unsafe class PanelPicture
{
    /// <summary>
    /// Positions are pixels from the top left. In a window of 800 by 600, (0, 0) becomes (-1, 1)
    /// and (800, 600) becomes (1, -1). The tint is multiplied by its alpha here, so blending must
    /// expect premultiplied colours.
    /// </summary>
    private const string VertexCode = """
        #version 330 core
        layout(location = 0) in vec2 position;
        layout(location = 1) in vec2 fontPosition;
        layout(location = 2) in vec4 tint;
        uniform vec2 size;
        out vec2 uv;
        out vec4 color;
        void main() {
            uv = fontPosition;
            color = vec4(tint.rgb * tint.a, tint.a);
            gl_Position = vec4(position / size * vec2(2.0, -2.0) + vec2(-1.0, 1.0), 0.0, 1.0);
        }
        """;

    private const string PaintCode = """
        #version 330 core
        uniform sampler2D font;
        in vec2 uv;
        in vec4 color;
        out vec4 pixel;
        void main() { pixel = color * texture(font, uv).a; }
        """;

    private readonly uint _program;
    private readonly int _size;
    private readonly uint _array;
    private readonly uint _vertices;
    private readonly uint _indices;

    public PanelPicture()
    {
        var gl = Gpu.Gl;
        _program = ShaderProgram.Link(VertexCode, PaintCode);
        _size = gl.GetUniformLocation(_program, "size");
        _array = gl.GenVertexArray();
        _vertices = gl.GenBuffer();
        _indices = gl.GenBuffer();
        Gpu.BindArray(_array);
        // The vertex array remembers this binding, so it must be bound first. The private Draw
        // relies on that and binds only the vertex buffer again.
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _indices);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, _vertices);
        Gpu.Attribute(0, 2, VertexAttribPointerType.Float, sizeof(ImDrawVert), 0);
        Gpu.Attribute(1, 2, VertexAttribPointerType.Float, sizeof(ImDrawVert), 8);
        Gpu.Attribute(2, 4, VertexAttribPointerType.UnsignedByte, sizeof(ImDrawVert), 16);
    }

    public Texture FontTexture { get; set; } = Texture.White;

    public void Draw(ImDrawDataPtr data)
    {
        // No frame with panels is complete yet.
        if (data.NativePtr is null || !data.Valid)
            return;
        var gl = Gpu.Gl;
        Gpu.Target(null);
        Gpu.Blend(true);
        Gpu.Depth(false, false);
        Gpu.Use(_program);
        Gpu.Bind(0, FontTexture.Handle);
        gl.Uniform2(_size, (float)Screen.Width, Screen.Height);
        gl.Enable(EnableCap.ScissorTest);
        for (var i = 0; i < data.CmdListsCount; i++)
            Draw(gl, data.CmdListsRange[i]);
        // Left on, the last panel's rectangle would also clip whatever is drawn next.
        gl.Disable(EnableCap.ScissorTest);
    }

    private void Draw(GL gl, ImDrawListPtr list)
    {
        Gpu.BindArray(_array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, _vertices);
        gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)(list.VtxBuffer.Size * sizeof(ImDrawVert)), (void*)list.VtxBuffer.Data, BufferUsageARB.StreamDraw);
        gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)(list.IdxBuffer.Size * sizeof(ushort)), (void*)list.IdxBuffer.Data, BufferUsageARB.StreamDraw);
        for (var i = 0; i < list.CmdBuffer.Size; i++)
        {
            var command = list.CmdBuffer[i];
            var (left, top, right, bottom) = (command.ClipRect.X, command.ClipRect.Y, command.ClipRect.Z, command.ClipRect.W);
            // A negative width or height would become a huge number in the casts to uint below.
            if (right <= left || bottom <= top)
                continue;
            // OpenGL measures from the bottom: at a height of 600, a clip from 100 to 250 starts
            // at 350 and is 150 high.
            gl.Scissor((int)left, (int)(Screen.Height - bottom), (uint)(right - left), (uint)(bottom - top));
            // The index offset is passed in bytes, so 300 becomes 600. The vertex offset is added
            // to each 16-bit index, which lets a list exceed 65,536 vertices.
            gl.DrawElementsBaseVertex(PrimitiveType.Triangles, command.ElemCount, DrawElementsType.UnsignedShort, (void*)(command.IdxOffset * sizeof(ushort)), (int)command.VtxOffset);
            Gpu.DrawCalls++;
        }
    }
}
