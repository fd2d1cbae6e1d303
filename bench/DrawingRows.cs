/*
 * Measures what drawing sprites costs the processor, against a single hand-written draw call.
 * Start opens the one window that the whole process shares, and has to run before anything that
 * uses GL. Fill clears the world, builds a camera and a grid of sprites, and warms up the frame.
 * Against alternates between the engine's frames and BareQuads, which changes GL state by itself,
 * so Gpu.Forget runs whenever the engine takes over again. Rows clear the world when they have
 * their result.
 */
using System.Numerics;
using Silk.NET.OpenGL;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;
using static SDL.SDL3;
using Texture = Zvk.Engine.Graphics.Texture;

namespace Zvk.Bench;

/// <summary>
/// Processor time of a frame until its picture is shown. The driver takes the calls and draws nothing, so only making the calls is
/// measured.
/// </summary>
public static class DrawingRows
{
    private const int Count = 10_000;

    private static Window? _window;

    public static readonly Row[] All =
    [
        new("drawing: 10,000 sprites, 8 textures in turn, against one bare call", 2, () => Against(moving: false)),
        new("drawing: 10,000 moving sprites, against moving objects and that call", 5, () => Against(moving: true)),
        new("drawing: 20,000 sprites against 10,000", 2.2, () =>
        {
            // Each call fills the world anew, so the two measurements don't share sprites. The
            // world is cleared after the second.
            var (more, fewer) = (TimeFrames(Count * 2), TimeFrames(Count));
            World.Clear();
            return new(Result.Text(more), Result.Text(fewer), more / fewer);
        }),
        new("drawing: bytes allocated with 10,000 sprites", 0, () =>
        {
            Fill(Count);
            var result = Result.Allocates(Frame);
            World.Clear();
            return result;
        }),
        new("switching: bytes allocated by an effect, 100 times off and on", 0, () =>
        {
            Start();
            var effect = new SceneObject("effect");
            for (var i = 0; i < 4; i++)
                new SceneObject("layer", effect).Add<ParticleSystem>();
            return ObjectRows.Switch(effect);
        }),
        new("drawing: draw calls of 10,000 sprites in 8 textures, and in 9", 1, () =>
        {
            var eight = Draws(8);
            var nine = Draws(9);
            // A draw call takes 8 textures. With 9 in turn, a new one has to begin after every 8 sprites.
            var forced = (Count + 7) / 8;
            // Gives 1 when both counts are as low as they can be. Two calls for 8 textures would
            // give 2, and 1300 calls for 9 would give 1.04.
            return new($"{eight}, {nine}", $"1, {forced}", Math.Max(eight, (double)nine / forced));
        }),
    ];

    private static Result Against(bool moving)
    {
        // Comes first: Fill clears the world, which would take the bare objects with it, and opens
        // the window that BareQuads needs.
        var sprites = Fill(Count);
        // Stays empty when nothing moves. The loops in Ours and Bare then do nothing, and only the
        // drawing is left to compare.
        var objects = moving ? Enumerable.Range(0, Count).Select(_ => new SceneObject("bare")).ToArray() : [];
        var bare = new BareQuads(Count);
        var step = 0;
        void Ours()
        {
            step++;
            // The place changes with each step, from 0 to 9 and back to 0, so no assignment
            // repeats the value from the frame before.
            for (var i = 0; i < objects.Length; i++)
                sprites[i].Transform.LocalPosition = new(step % 10, 0, 0);
            Frame();
        }
        void Bare()
        {
            step++;
            foreach (var moved in objects)
            {
                moved.Transform.LocalPosition = new(step % 10, 0, 0);
                // Reads the matrix so that the bare side also pays for working it out, not just
                // for storing a position.
                _ = moved.Transform.World;
            }
            bare.Draw();
        }
        Warm(Bare);
        // Bare has just bound its own program, buffers and textures with direct calls, and the
        // next frames are the engine's.
        Gpu.Forget();
        Warm(Ours);
        var result = Result.Compare(
            () => Result.Repeat(10, Ours),
            () =>
            {
                Result.Repeat(10, Bare);
                Gpu.Forget();
            });
        World.Clear();
        return result;
    }

    private static SpriteRenderer[] Fill(int count, int textures = 8)
    {
        Start();
        World.Clear();
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Orthographic = true;
        camera.Transform.LocalPosition = new(0, 0, -10);
        var pictures = Enumerable.Range(0, textures).Select(i => new Sprite(new Texture(64, 64, $"{i}"))).ToArray();
        var sprites = new SpriteRenderer[count];
        for (var i = 0; i < count; i++)
        {
            sprites[i] = new SceneObject("sprite").Add<SpriteRenderer>();
            sprites[i].Sprite = pictures[i % textures];
            // The integer division gives the row: sprite 250 is in column 50 of row 2, at (0,
            // -2.4). Neighbours have different textures, so a draw call has to hold several of
            // them.
            sprites[i].Transform.LocalPosition = new(i % 100 * 0.1f - 5, i / 100 * 0.05f - 2.5f, 0);
        }
        Warm(Frame);
        return sprites;
    }

    private static int Draws(int textures)
    {
        Fill(Count, textures);
        // Fill has just cleared the world and added one camera, so the first in the list is that
        // one.
        Camera.All[0].Render();
        var draws = Gpu.DrawCalls;
        World.Clear();
        return draws;
    }

    private static void Frame() => GameLoop.Frame(Clock.FixedStep);

    /// <summary>Runs frames until the runtime has compiled them as well as it can.</summary>
    private static void Warm(Action frame)
    {
        // Runs for 0.7 seconds of real time, however many frames that makes. The clock has to go
        // on by itself, since the bare frames don't go through GameLoop.
        for (var start = Clock.RealTime; Clock.RealTime < start + 0.7f;)
            frame();
    }

    private static double TimeFrames(int sprites)
    {
        Fill(sprites);
        // Takes the fastest of 30 measurements of 10 frames each, as the others were disturbed
        // more. The world stays filled, so the caller has to clear it.
        return Enumerable.Range(0, 30).Min(static _ => Result.Time(static () => Result.Repeat(10, Frame)));
    }

    /// <param name="isDrawn">Whether the driver really draws. The first call decides it for the whole process.</param>
    internal static unsafe void Start(bool isDrawn = false)
    {
        if (_window is not null)
            return;
        // SDL takes C strings here, hence the closing zero bytes. The variable has to be set
        // before the window is created, because the driver reads it when it loads.
        fixed (byte* name = "GALLIUM_NOOP\0"u8, value = "1\0"u8)
        {
            if (!isDrawn)
                SDL_setenv_unsafe(name, value, 1);
        }
        _window = new Window("Bench", 1280, 720, offscreen: true);
    }

    /// <summary>
    /// The least code that draws as many quads: writes their vertices into one of the three parts of a buffer, then makes one draw call.
    /// </summary>
    private sealed unsafe class BareQuads
    {
        private struct Quad
        {
            public Vector3 Place;
            public float Size;
            public uint Color;
            public uint Texture;
        }

        /// <summary>
        /// Loads the GL functions through SDL, so Start has to come before the first instance.
        /// </summary>
        private readonly GL _gl = GL.GetApi(name => SDL_GL_GetProcAddress(name));
        private readonly Quad[] _quads;
        private readonly uint[] _textures = new uint[8];
        private readonly uint _program;
        private readonly uint _array;
        private readonly uint _buffer;
        /// <summary>
        /// One fence per part of the buffer, zero until that part has been drawn for the first
        /// time.
        /// </summary>
        private readonly nint[] _fences = new nint[3];
        private readonly int _size;
        private int _part;

        public BareQuads(int count)
        {
            _quads = new Quad[count];
            // The same grid and order of textures as in Fill. Size is half a side, so 0.32 makes a
            // quad 0.64 wide.
            for (var i = 0; i < count; i++)
                _quads[i] = new() { Place = new(i % 100 * 0.1f - 5, i / 100 * 0.05f - 2.5f, 0), Size = 0.32f, Color = uint.MaxValue, Texture = (uint)i % 8 };
            _size = count * 4 * sizeof(QuadVertex);

            _program = _gl.CreateProgram();
            Attach(ShaderType.VertexShader, """
                #version 330 core
                layout(location = 0) in vec3 position;
                layout(location = 1) in vec2 uv;
                layout(location = 2) in vec4 color;
                layout(location = 4) in uint slot;
                uniform mat4 view;
                out vec2 v_uv;
                out vec4 v_color;
                flat out uint v_slot;
                void main() { v_uv = uv; v_color = color; v_slot = slot; gl_Position = view * vec4(position, 1.0); }
                """);
            // GLSL 3.30 can't index an array of samplers with a value that varies, so the shader
            // has eight samplers and a chain of comparisons. The slot is flat because integers
            // can't be interpolated.
            Attach(ShaderType.FragmentShader, $$"""
                #version 330 core
                in vec2 v_uv;
                in vec4 v_color;
                flat in uint v_slot;
                out vec4 result;
                {{string.Concat(Enumerable.Range(0, 8).Select(i => $"uniform sampler2D t{i};\n"))}}
                void main()
                {
                    vec4 texel = vec4(0.0);
                {{string.Concat(Enumerable.Range(0, 8).Select(i => $"    if (v_slot == {i}u) texel = texture(t{i}, v_uv);\n"))}}
                    result = texel * v_color;
                }
                """);
            _gl.LinkProgram(_program);
            _gl.UseProgram(_program);
            for (var i = 0; i < 8; i++)
            {
                _gl.Uniform1(_gl.GetUniformLocation(_program, $"t{i}"), i);
                _textures[i] = _gl.GenTexture();
                _gl.BindTexture(TextureTarget.Texture2D, _textures[i]);
                _gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba8, 64, 64, 0, PixelFormat.Rgba, PixelType.UnsignedByte, null);
            }
            _array = _gl.GenVertexArray();
            _gl.BindVertexArray(_array);
            _buffer = _gl.GenBuffer();
            _gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
            // Room for three frames, so that one part can be written while the card still reads
            // the others.
            _gl.BufferData(BufferTargetARB.ArrayBuffer, (nuint)(_size * 3), null, BufferUsageARB.StreamDraw);
            // The offsets follow the fields of Vertex: 12 bytes of place, 8 of uv, 4 of colour.
            // The colour's bytes are normalized, so 255 arrives as 1.0.
            foreach (var (location, parts, type, offset) in new[] { (0u, 3, VertexAttribPointerType.Float, 0), (1u, 2, VertexAttribPointerType.Float, 12), (2u, 4, VertexAttribPointerType.UnsignedByte, 20) })
            {
                _gl.EnableVertexAttribArray(location);
                _gl.VertexAttribPointer(location, parts, type, type == VertexAttribPointerType.UnsignedByte, (uint)sizeof(QuadVertex), (void*)offset);
            }
            _gl.EnableVertexAttribArray(4);
            // The slot needs the integer variant, as the shader takes a uint. It starts at byte
            // 28, after Mode, which no attribute reads.
            _gl.VertexAttribIPointer(4, 1, VertexAttribIType.UnsignedInt, (uint)sizeof(QuadVertex), (void*)28);
            var indices = new ushort[count * 6];
            ReadOnlySpan<ushort> corners = [0, 1, 2, 0, 2, 3];
            // Two triangles per quad: quad 1 gets 4, 5, 6, 4, 6, 7. The indices are 16 bits wide,
            // so count may be 16,384 at most; 10,000 quads end at index 39,999.
            for (var i = 0; i < indices.Length; i++)
                indices[i] = (ushort)(i / 6 * 4 + corners[i % 6]);
            // The vertex array remembers this binding, so it has to be bound at this point, and
            // Draw needn't bind the indices again.
            _gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, _gl.GenBuffer());
            fixed (ushort* data = indices)
                _gl.BufferData(BufferTargetARB.ElementArrayBuffer, (nuint)(indices.Length * 2), data, BufferUsageARB.StaticDraw);
            Gpu.Forget();
        }

        public void Draw()
        {
            _gl.Clear(ClearBufferMask.ColorBufferBit | ClearBufferMask.DepthBufferBit);
            _gl.UseProgram(_program);
            _gl.BindVertexArray(_array);
            for (var i = 0; i < 8; i++)
            {
                _gl.ActiveTexture(TextureUnit.Texture0 + i);
                _gl.BindTexture(TextureTarget.Texture2D, _textures[i]);
            }
            _gl.BindBuffer(BufferTargetARB.ArrayBuffer, _buffer);
            // Unsynchronized mapping means that the driver doesn't wait for the card. The fences
            // below are what keeps this from overwriting vertices that are still being read.
            var vertex = (Vertex*)_gl.MapBufferRange(BufferTargetARB.ArrayBuffer, _part * _size, (nuint)_size,
                MapBufferAccessMask.WriteBit | MapBufferAccessMask.UnsynchronizedBit | MapBufferAccessMask.InvalidateRangeBit);
            foreach (ref readonly var quad in _quads.AsSpan())
            {
                var (position, size) = (quad.Place, quad.Size);
                vertex[0] = new(position + new Vector3(-size, -size, 0), new(0, 0), quad.Color, quad.Texture);
                vertex[1] = new(position + new Vector3(-size, size, 0), new(0, 1), quad.Color, quad.Texture);
                vertex[2] = new(position + new Vector3(size, size, 0), new(1, 1), quad.Color, quad.Texture);
                vertex[3] = new(position + new Vector3(size, -size, 0), new(1, 0), quad.Color, quad.Texture);
                vertex += 4;
            }
            _gl.UnmapBuffer(BufferTargetARB.ArrayBuffer);
            // The indices describe a single part, and the base vertex moves them to the current
            // one: with 10,000 quads, part 1 starts at vertex 40,000.
            _gl.DrawElementsBaseVertex(PrimitiveType.Triangles, (uint)_quads.Length * 6, DrawElementsType.UnsignedShort, null, _part * _quads.Length * 4);
            _fences[_part] = _gl.FenceSync(SyncCondition.SyncGpuCommandsComplete, 0u);
            _part = (_part + 1) % 3;
            // Waits up to a second for the part that the next call will write. The first two calls
            // find no fence there. A deleted fence isn't used again, since the next call stores a
            // new one in its place before this check returns to it.
            if (_fences[_part] != 0)
            {
                _gl.ClientWaitSync(_fences[_part], SyncObjectMask.Bit, 1_000_000_000);
                _gl.DeleteSync(_fences[_part]);
            }
            SDL_GL_SwapWindow(_window!.Handle);
        }

        private void Attach(ShaderType kind, string source)
        {
            var shader = _gl.CreateShader(kind);
            _gl.ShaderSource(shader, source);
            _gl.CompileShader(shader);
            _gl.AttachShader(_program, shader);
        }

        /// <summary>
        /// Has to be as large as QuadVertex, which sets the stride and the size of the buffer, and
        /// keep its fields at the offsets given to the attributes: 0, 12, 20 and 28.
        /// </summary>
        private struct Vertex(Vector3 place, Vector2 uv, uint color, uint texture)
        {
            public Vector3 Place = place;
            public Vector2 Uv = uv;
            public uint Color = color;
            public uint Mode = 0;
            public uint Texture = texture;
        }
    }
}
