/*
 * Tests the shader language, materials and their error handling on the real graphics context that
 * the base class provides. Most tests write a small shader, put it on a square through
 * SharedMaterial and compare rendered colours with values worked out from its code. Everything,
 * the shader with all features, serves both the test that links all variants and the one about
 * shared draw calls. Shaders that are meant to fail are checked through the logged messages and
 * the colour shown in their place.
 */
using System.Numerics;
using Silk.NET.OpenGL;
using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Particles;
using Shader = Zvk.Engine.Graphics.Shader;
using Texture = Zvk.Engine.Graphics.Texture;

namespace Zvk.Tests.Engine.Graphics;

public class ShaderTests : DrawingTest
{
    /// <summary>A shader that uses everything that shaders can contain.</summary>
    private const string Everything = """
        #pragma value _Push 0.5 0 0
        #pragma value _Row 1
        #pragma texture _Palette black
        #pragma keyword INVERTED
        #ifdef VERTEX
        vec3 place(vec3 position) { return position + _Push; }
        #else
        vec4 paint()
        {
            vec4 found = pixel(_Palette, vec2(pixel(_MainTex, uv).r, _Row / sizeOf(_Palette).y)) * color;
        #ifdef INVERTED
            found.rgb = found.a - found.rgb;
        #endif
            return found;
        }
        #endif
        """;

    [Fact]
    public void Every_variant_of_every_shader_compiles()
    {
        // Takes the shaders from the engine's own resources, so a new file is covered without a
        // change here. Vertex and Paint are left out, as they are not shaders to be found by name.
        var names = typeof(Shader).Assembly.GetManifestResourceNames()
            .Where(name => name.EndsWith(".glsl") && name is not ("Shaders/Vertex.glsl" or "Shaders/Paint.glsl"))
            .Select(name => Path.GetFileNameWithoutExtension(name));
        var shaders = names.Select(name => Shader.Find(name)!).Append(new Shader("Everything", Everything));
        foreach (var shader in shaders)
        {
            for (var pass = 0; pass < shader.Passes.Count; pass++)
            {
                foreach (var kind in Enum.GetValues<ProgramKind>())
                {
                    // Quads have three switches, which makes eight combinations; other kinds are
                    // tried only with all of them off. Bits 5, for example, stands for on, off,
                    // on.
                    for (var bits = 0; bits < (kind == ProgramKind.Quads ? 8 : 1); bits++)
                    {
                        var form = new ProgramForm(kind, pass, 0, (bits & 1) != 0, (bits & 2) != 0, (bits & 4) != 0);
                        AssertLinks(ShaderProgram.Sources(shader, form, isSoftware: false), $"{shader.Name} {form}");
                        // The sources differ between a graphics card and a software renderer, so
                        // both have to link.
                        AssertLinks(ShaderProgram.Sources(shader, form, isSoftware: true), $"{shader.Name} {form} in software");
                    }
                }
            }
        }
    }

    [Fact]
    public void Renderers_with_different_shader_values_share_one_draw_call()
    {
        var camera = Camera();
        var palette = new Texture(2, 2, "Palette");
        (palette.Picture![1, 0], palette.Picture[1, 1]) = (new(255, 0, 0), new(0, 0, 255));
        palette.Filter = TextureFilter.Nearest;
        var material = new Material(new Shader("Palette", Everything));
        material.SetTexture("_Palette", palette);
        var squares = new[] { Square(Color.White, -0.5f, 0), Square(Color.White, 0, 0), Square(Color.White, 0.5f, 0) };
        foreach (var square in squares)
            square.SharedMaterial = material;
        // Material changes the values of this square alone, while the others keep those of the
        // shared material. Square 0 turns red and, with the default push of 0.5, appears at x 0.
        squares[0].Material.SetFloat("_Row", 0);
        // Replaces the default push, so this square goes from (0.5, 0) to (1, 0.5).
        squares[2].Material.SetVector("_Push", new(0.5f, 0.5f, 0, 0));
        var calls = Gpu.DrawCalls;

        var picture = Screenshot(camera);

        Assert.Equal(1, Gpu.DrawCalls - calls);
        AssertColor(new(1, 0, 0), picture, 0, 0);
        AssertColor(new(0, 0, 1), picture, 0.5f, 0);
        AssertColor(new(0, 0, 1), picture, 1, 0.5f);

        squares[1].Material.EnableKeyword("INVERTED");
        // Blue with alpha 1 becomes 1 - (0, 0, 1), which is yellow. The square made at 0 is seen
        // at 0.5 because of the push.
        AssertColor(new(1, 1, 0), Screenshot(camera), 0.5f, 0);
    }

    /// <summary>Stripes of two pixels each. On the screen each pixel covers as much of one colour as of the other.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(90)]
    public void Colours_of_a_palette_are_blended_where_the_picture_is_shown_small(float turn)
    {
        var stripes = new Texture(128, 128, "Stripes") { Filter = TextureFilter.Nearest };
        // Gives 0, 1, 1, 0, 0, 1, 1, 0 and so on. As 128 can be divided by 4, all rows are alike
        // and the stripes stand upright.
        for (var i = 0; i < stripes.Picture!.Pixels.Length; i++)
            stripes.Picture.Pixels[i] = (i + 1) / 2 % 2 == 0 ? new(0, 0, 0) : new(1, 0, 0);
        var renderer = new SceneObject("Stripes").Add<SpriteRenderer>();
        renderer.Sprite = stripes.Sprite;
        // The picture holds the numbers 0 and 1 in bytes, and look turns them into black and white
        // by multiplying by 255. At a quarter of the size a screen pixel covers four texels, two
        // of each, so the blend must be 0.5. The turn by 90 tries the same along the other axis.
        renderer.SharedMaterial = new Material(new Shader("Numbers", """
            vec4 look(vec2 at) { return vec4(vec3(pixel(_MainTex, at).r * 255.0), 1.0); }
            vec4 paint() { return blended(look, _MainTex); }
            """));
        renderer.Transform.LocalScale = new(0.25f);
        renderer.Transform.LocalEuler = new(0, 0, turn);
        AssertColor(new(0.5f, 0.5f, 0.5f), Screenshot(Camera()), 0.05f, 0.05f);
    }

    [Fact]
    public void Global_values_reach_every_shader()
    {
        var camera = Camera();
        var square = Square(Color.White, 0, 0);
        // Uses eight vectors and a picture. The first check sees just the tint, so vectors that
        // were not set must count as 0 and a picture that was not set as white.
        square.SharedMaterial = new Material(new Shader("Global", """
            uniform vec4 _GlobalTint, _A, _B, _C, _D, _E, _F, _G;
            uniform sampler2D _GlobalPicture;
            vec4 paint() { return _GlobalTint * texture(_GlobalPicture, uv) + _A + _B + _C + _D + _E + _F + _G; }
            """));
        Shader.SetGlobal("_GlobalTint", new Vector4(1, 0.5f, 0, 1));
        AssertColor(new(1, 0.5f, 0), Screenshot(camera), 0, 0);

        // Changes the value after the material has been drawn, to see that it is not held on to.
        Shader.SetGlobal("_GlobalTint", new Vector4(0, 1, 0, 1));
        AssertColor(new(0, 1, 0), Screenshot(camera), 0, 0);

        Shader.SetGlobal("_GlobalPicture", Texture.Black);
        AssertColor(Color.Black, Screenshot(camera), 0, 0);
        // Global values belong to no material and would reach the shaders of later tests.
        Shader.SetGlobal("_GlobalPicture", null);
    }

    [Fact]
    public void The_passes_of_a_shader_are_drawn_in_order_and_can_be_switched_off()
    {
        var camera = Camera();
        var square = Square(Color.White, 0, 0);
        square.SharedMaterial = new Material(new Shader("Passes", """
            #pragma pass Under
            vec4 paint() { return vec4(1.0, 0.0, 0.0, 1.0); }
            #pragma pass Light
            vec4 paint() { return vec4(0.0, 1.0, 0.0, 0.0); }
            """));
        // The second pass has alpha 0, so it covers nothing and adds its green to the red below:
        // yellow.
        AssertColor(new(1, 1, 0), Screenshot(camera), 0, 0);

        square.Material.SetPass("Light", false);
        AssertColor(new(1, 0, 0), Screenshot(camera), 0, 0);

        square.Material.SetPass("Under", false);
        AssertColor(Color.Black, Screenshot(camera), 0, 0);
        Assert.False(square.Material.IsPassEnabled("Light"));
    }

    [Theory]
    [InlineData("vec4 paint() { return nothing; }")]
    [InlineData("#pragma texture _MainTex white\nvec4 paint() { return color; }")]
    [InlineData("#pragma texture _A white\n#pragma texture _B white\n#pragma texture _C white\nvec4 paint() { return color; }")]
    [InlineData("uniform sampler2D _1, _2, _3, _4, _5, _6, _7, _8;\n#define t(name) texture(name, uv)\nvec4 paint() { return t(_1) + t(_2) + t(_3) + t(_4) + t(_5) + t(_6) + t(_7) + t(_8); }")]
    public void A_broken_shader_is_logged_once_and_spoils_nothing_else(string code)
    {
        var camera = Camera();
        Square(new(0, 1, 0), 0, 0);
        Square(Color.White, 0.5f, 0).SharedMaterial = new Material(new Shader("Broken", code));

        // Drawn twice on purpose: the failure must be logged the first time only, and the second
        // picture must still show the healthy square. Magenta marks the broken one.
        Screenshot(camera);
        var picture = Screenshot(camera);

        AssertColor(new(0, 1, 0), picture, 0, 0);
        AssertColor(new(1, 0, 1), picture, 0.5f, 0);
        Assert.Contains("Broken", Assert.Single(Logged));
    }

    [Fact]
    public void An_error_of_the_graphics_card_names_the_line_of_the_shaders_file()
    {
        Square(Color.White, 0, 0).SharedMaterial = new Material(new Shader("Broken", """
            #pragma value _Glow 1
            /* What all passes
               share. */
            #pragma pass Light
            vec4 paint() { return nothing; }
            """));
        Screenshot(Camera());
        // The unknown name is in the fifth line of the text. Neither the comment over two lines,
        // nor the split into passes, nor code put before it may shift that number.
        Assert.Matches(@"Broken: \S*\b5\b", Assert.Single(Logged));
    }

    [Fact]
    public void A_material_refuses_to_be_without_a_shader()
    {
        var square = Square(new(0, 1, 0), 0, 0);
        Assert.ThrowsAny<Exception>(() => square.Material.Shader = null!);
        // The refused change must leave the old shader in use, so the square is still drawn.
        AssertColor(new(0, 1, 0), Screenshot(Camera()), 0, 0);
    }

    [Fact]
    public void Only_some_of_the_passes_may_move_vertices()
    {
        // Only the second pass has a place function. Red must stay at 0 while green moves to 0.5,
        // so the passes cannot share one vertex program.
        Square(Color.White, 0, 0).SharedMaterial = new Material(new Shader("Moved", """
            #pragma pass Still
            vec4 paint() { return vec4(1.0, 0.0, 0.0, 1.0); }
            #pragma pass Moved
            #ifdef VERTEX
            vec3 place(vec3 position) { return position + vec3(0.5, 0.0, 0.0); }
            #else
            vec4 paint() { return vec4(0.0, 1.0, 0.0, 1.0); }
            #endif
            """));
        var picture = Screenshot(Camera());
        AssertColor(new(1, 0, 0), picture, 0, 0);
        AssertColor(new(0, 1, 0), picture, 0.5f, 0);
    }

    [Fact]
    public void A_shader_that_mentions_distance_still_gets_its_paint_modes()
    {
        var particles = new SceneObject("Fog").Add<ParticleSystem>(static system => system.Light = true);
        // The word stands only in a comment and must not change how the shader is built. Full red
        // needs a mode.x of about 4, which is to come from the particles being set to Light.
        particles.Get<ParticleRenderer>()!.SharedMaterial = new Material(new Shader("Fog", """
            // Fades with distance.
            vec4 paint() { return vec4(mode.x / 4.0, 0.0, 0.0, 1.0); }
            """));
        AssertColor(new(1, 0, 0), Screenshot(Camera()), 0, 0);
    }

    /// <summary>
    /// Builds a program from both sources and fails with the driver's own message. Compiling checks
    /// each half alone; linking also finds inputs and outputs that do not match. It needs the
    /// context to be current on this thread.
    /// </summary>
    private static void AssertLinks((string Vertex, string Paint) code, string about)
    {
        var gl = Gpu.Gl;
        var program = gl.CreateProgram();
        foreach (var (kind, text) in new[] { (ShaderType.VertexShader, code.Vertex), (ShaderType.FragmentShader, code.Paint) })
        {
            var shader = gl.CreateShader(kind);
            gl.ShaderSource(shader, text);
            gl.CompileShader(shader);
            Assert.True(gl.GetShader(shader, ShaderParameterName.CompileStatus) != 0, $"{about}: {gl.GetShaderInfoLog(shader)}");
            gl.AttachShader(program, shader);
            // OpenGL only marks an attached shader for deletion here and frees it together with
            // the program.
            gl.DeleteShader(shader);
        }
        gl.LinkProgram(program);
        Assert.True(gl.GetProgram(program, ProgramPropertyARB.LinkStatus) != 0, $"{about}: {gl.GetProgramInfoLog(program)}");
        gl.DeleteProgram(program);
    }
}
