/*
 * Measures a bloom filter written in direct GL calls. The constructor allocates four half-float
 * targets and compiles four programs, so a window with a GL context has to exist first. Draw then
 * sends the picture through them: the bright parts of _source go to the quarter-size _light, the
 * blur goes back and forth between _light and _other, and the last pass adds _light to _source in
 * _result. Set and Pass both select the program they work on, and Pass reads its input through
 * texture unit 0.
 */
using Silk.NET.OpenGL;
using Zvk.Engine.Graphics;
using static SDL.SDL3;

namespace Zvk.Bench;

/// <summary>Bloom in plain OpenGL: takes the bright parts, blurs them across and upwards, and adds them to the picture.</summary>
internal sealed unsafe class BareBloom
{
    private static readonly GL _gl = GL.GetApi(name => SDL_GL_GetProcAddress(name));

    private readonly int _width;
    private readonly int _height;
    private readonly int _blurTimes;
    private readonly uint _array;
    /// <summary>
    /// _light and _other have a quarter of the width and height. There are two of them because a
    /// pass can't read the texture it draws into.
    /// </summary>
    private readonly (uint Texture, uint Frame) _source, _result, _light, _other;
    private readonly uint _bright, _across, _upward, _combine;

    public BareBloom(int width, int height, int blurTimes)
    {
        (_width, _height, _blurTimes) = (width, height, blurTimes);
        _array = _gl.GenVertexArray();
        _source = Target(width, height);
        _result = Target(width, height);
        _light = Target(width / 4, height / 4);
        _other = Target(width / 4, height / 4);
        // A pixel is scaled by how far its brightest channel exceeds the threshold. With first =
        // 0.95, the clear colour (0.2, 0.4, 1.5) gets the factor 0.55 / 1.5 = 0.37, while a pixel
        // that reaches 0.95 at most turns black. The 0.001 keeps a black pixel from dividing by
        // zero.
        _bright = Program("vec4 t = texture(a, uv); float b = max(t.r, max(t.g, t.b)); result = t * (max(b - first, 0.0) / max(b, 0.001));");
        _across = Program(Blur("vec2(1.0, 0.0)"));
        _upward = Program(Blur("vec2(0.0, 1.0)"));
        // Here a is the blurred light and b the picture. The glow counts less where the picture is
        // bright already: with third = 0.1, a channel of 0.4 takes 0.6 * 0.9 + 0.1 = 0.64 of it,
        // and a channel of 1 or more takes 0.1.
        _combine = Program("""
            vec4 t = texture(b, uv), light = texture(a, uv);
            vec3 glow = light.rgb * first * smoothstep(0.0, second, max(light.r, max(light.g, light.b)));
            result = vec4(t.rgb + glow * mix(max(1.0 - t.rgb, 0.0), vec3(1.0), third), t.a);
            """);
        Gpu.Forget();
    }

    /// <summary>Waits until the graphics card has drawn everything.</summary>
    public static void Finish() => _gl.Finish();

    public void Draw()
    {
        _gl.BindVertexArray(_array);
        _gl.Disable(EnableCap.Blend);
        _gl.Disable(EnableCap.DepthTest);
        Set(_bright, 0.95f);
        Set(_across, 1);
        Set(_upward, 1);
        Set(_combine, 2.5f, 0.1f, 0.1f);
        Pass(_bright, _source, _light, 4);
        for (var i = 0; i < _blurTimes; i++)
        {
            // Both directions run in each round, so the result is back in _light, where the next
            // round and the last pass read it.
            Pass(_across, _light, _other, 4);
            Pass(_upward, _other, _light, 4);
        }
        // The picture goes to unit 1, where Program has pointed sampler b. Pass switches back to
        // unit 0 for its own input and leaves this binding alone.
        _gl.ActiveTexture(TextureUnit.Texture1);
        _gl.BindTexture(TextureTarget.Texture2D, _source.Texture);
        Pass(_combine, _light, _result, 1);
        _gl.Finish();
        Gpu.Forget();
    }

    /// <summary>Called for each picture, as in the game, since the settings of a filter may change at any time.</summary>
    private void Set(uint program, params ReadOnlySpan<float> values)
    {
        _gl.UseProgram(program);
        for (var i = 0; i < values.Length; i++)
            _gl.Uniform1(i, values[i]);
    }

    private void Pass(uint program, (uint Texture, uint Frame) from, (uint Texture, uint Frame) to, int part)
    {
        _gl.UseProgram(program);
        _gl.ActiveTexture(TextureUnit.Texture0);
        _gl.BindTexture(TextureTarget.Texture2D, from.Texture);
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, to.Frame);
        // The division has to round as in the constructor, so that the viewport covers the whole
        // target: part is 4 for _light and _other, and 1 for _result.
        _gl.Viewport(0, 0, (uint)(_width / part), (uint)(_height / part));
        _gl.DrawArrays(PrimitiveType.Triangles, 0, 3);
    }

    private (uint, uint) Target(int width, int height)
    {
        var (texture, frame) = (_gl.GenTexture(), _gl.GenFramebuffer());
        _gl.BindTexture(TextureTarget.Texture2D, texture);
        _gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba16f, (uint)width, (uint)height, 0, PixelFormat.Rgba, PixelType.HalfFloat, null);
        // The default filter expects mipmaps, and this texture has none. Blur also needs linear
        // filtering, since it reads between texels.
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)TextureMinFilter.Linear);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapS, (int)TextureWrapMode.ClampToEdge);
        _gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureWrapT, (int)TextureWrapMode.ClampToEdge);
        _gl.BindFramebuffer(FramebufferTarget.Framebuffer, frame);
        _gl.FramebufferTexture2D(FramebufferTarget.Framebuffer, FramebufferAttachment.ColorAttachment0, TextureTarget.Texture2D, texture, 0);
        // Fills the target with a blue above the 0.95 threshold. Draw doesn't write to _source, so
        // this colour is the picture that goes through the filter each time.
        _gl.ClearColor(0.2f, 0.4f, 1.5f, 1);
        _gl.Clear(ClearBufferMask.ColorBufferBit);
        return (texture, frame);
    }

    /// <summary>
    /// Nine texels from five reads: an offset such as 1.38462 lies between two texels, and linear
    /// filtering mixes them. The weights add up to 1 (0.22703 + 2 * 0.31622 + 2 * 0.07027), so
    /// repeated rounds keep the brightness.
    /// </summary>
    private static string Blur(string direction) => $"""
        vec2 next = {direction} * first / vec2(textureSize(a, 0));
        result = texture(a, uv) * 0.22703 + (texture(a, uv + next * 1.38462) + texture(a, uv - next * 1.38462)) * 0.31622
            + (texture(a, uv + next * 3.23077) + texture(a, uv - next * 3.23077)) * 0.07027;
        """;

    private uint Program(string code)
    {
        var program = _gl.CreateProgram();
        // The corners come from the vertex number alone, without a buffer: (-1, -1), (3, -1) and
        // (-1, 3) make one triangle that covers the viewport.
        Attach(ShaderType.VertexShader, "out vec2 uv; void main() { uv = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0); gl_Position = vec4(uv * 2.0 - 1.0, 0.0, 1.0); }");
        Attach(ShaderType.FragmentShader, $"in vec2 uv; out vec4 result; uniform sampler2D a; uniform sampler2D b; layout(location = 0) uniform float first; layout(location = 1) uniform float second; layout(location = 2) uniform float third; void main() {{ {code} }}");
        _gl.LinkProgram(program);
        _gl.UseProgram(program);
        // Sampler a keeps its default, unit 0. In a program that doesn't use b the location is -1,
        // and GL ignores the call.
        _gl.Uniform1(_gl.GetUniformLocation(program, "b"), 1);
        return program;

        void Attach(ShaderType kind, string source)
        {
            var shader = _gl.CreateShader(kind);
            _gl.ShaderSource(shader, "#version 330 core\n#extension GL_ARB_explicit_uniform_location : require\n" + source);
            _gl.CompileShader(shader);
            _gl.AttachShader(program, shader);
        }
    }
}
