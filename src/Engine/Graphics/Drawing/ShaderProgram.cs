/*
 * Builds one OpenGL program from a shader's pass and a form, and later feeds it uniforms and
 * textures. The constructor assembles the text with Sources and Head, compiles and links it, looks
 * up uniform locations and fixes which texture unit each sampler reads. When drawing, Use has to
 * come first, since SetClips, SetMaterial, SetLight and SetValues write to whichever program is
 * current. Texture units are shared out by number: merged or material textures at the bottom, the
 * light map on the last of those, global textures from FirstGlobalUnit up.
 */
using System.Numerics;
using System.Text;
using Silk.NET.OpenGL;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>A shader compiled in one variant: for a pass, its keywords, and the source of the geometry.</summary>
internal sealed class ShaderProgram
{
    private const int FirstGlobalUnit = MergedDraw.MaximumTextures;

    /// <summary>The last of the texture units that merged quads use. Meshes don't need it otherwise.</summary>
    private const int LightMapUnit = FirstGlobalUnit - 1;

    private static readonly string _vertexBase = Shader.ReadText("Vertex")!;
    private static readonly string _paintBase = Shader.ReadText("Paint")!;

    private readonly Shader _shader;
    private readonly uint _handle;
    /// <summary>
    /// A location is −1 when the linked program has no such active uniform. The setters either
    /// check for that or rely on OpenGL ignoring writes to −1.
    /// </summary>
    private readonly int _viewProjection;
    private readonly int _camera;
    private readonly int _world;
    private readonly int _color;
    private readonly int _textureArea;
    private readonly int _clips;
    private readonly int _lightMap;
    private readonly int _lightMapArea;
    /// <summary>
    /// Index i means the same value here, in _lastValues, in the shader's Values and in
    /// Material.ValueAt.
    /// </summary>
    private readonly int[] _values;
    private readonly Vector4[] _lastValues;

    /// <summary>The global values that the shader reads. Vectors have no texture unit (−1).</summary>
    private readonly (int Location, string Name, int Unit)[] _globals;
    /// <summary>
    /// The version of Globals whose vectors this program holds. Uniforms belong to a program, so
    /// each one keeps its own.
    /// </summary>
    private int _globalsVersion;

    public ShaderProgram(Shader shader, ProgramForm form)
    {
        _shader = shader;
        var gl = Gpu.Gl;
        var (vertexCode, paintCode) = Sources(shader, form, Gpu.IsSoftware);
        _handle = Link(vertexCode, paintCode);

        // Uniform calls act on the current program, so it must be bound before the samplers get
        // their units below.
        Gpu.Use(_handle);
        _viewProjection = Find("_ViewProjection");
        _camera = Find("_CameraPosition");
        _world = Find("_World");
        _color = Find("_Color");
        _textureArea = Find("_MainTex_ST");
        _clips = Find("_Clips");
        _lightMap = Find("_LightMap");
        _lightMapArea = Find("_LightMap_ST");
        _values = [.. shader.Values.Select(value => Find(value.Name))];
        _lastValues = new Vector4[_values.Length];
        // Texture i is read from unit i under either name, as a single sampler or as an array
        // element.
        for (var i = 0; i < MergedDraw.MaximumTextures; i++)
        {
            gl.Uniform1(Find($"_Texture{i}"), i);
            gl.Uniform1(Find($"_Textures[{i}]"), i);
        }
        // For quads, Head turns the material's texture names into macros, so there are no samplers
        // of those names to assign.
        if (form.Kind != ProgramKind.Quads)
        {
            gl.Uniform1(Find("_MainTex"), 0);
            gl.Uniform1(_lightMap, LightMapUnit);
            // Unit 0 holds the main texture, so material texture 0 reads unit 1. SetMaterial must
            // bind with the same shift.
            for (var i = 0; i < shader.Textures.Count; i++)
                gl.Uniform1(Find(shader.Textures[i].Name), i + 1);
        }
        _globals = FindGlobals(gl);
    }

    /// <summary>Deletes the program from the graphics card after its shader was unloaded with its bundle.</summary>
    ~ShaderProgram()
    {
        // The copy keeps the queued action from capturing this object, which would keep it
        // reachable after its finalizer ran.
        var handle = _handle;
        Gpu.DeleteLater(() => Gpu.Gl.DeleteProgram(handle));
    }

    /// <summary>Makes this the current program, and sets the uniforms that don't depend on the material.</summary>
    public void Use(in Matrix4x4 viewProjection, Vector3 camera)
    {
        Gpu.Use(_handle);
        Set(_viewProjection, viewProjection);
        if (_camera >= 0)
            Gpu.Gl.Uniform3(_camera, camera);
        // Textures are bound at each use, since other programs share the units. Vectors stay
        // stored in the program, and are sent again only after the version has changed.
        for (var i = 0; i < _globals.Length; i++)
        {
            if (_globals[i].Unit >= 0)
                Gpu.Bind(_globals[i].Unit, Globals.Texture(_globals[i].Name).Handle);
            else if (_globalsVersion != Globals.Version)
                Gpu.Gl.Uniform4(_globals[i].Location, Globals.Vector(_globals[i].Name));
        }
        _globalsVersion = Globals.Version;
    }

    public void SetClips(ReadOnlySpan<Vector4> rows)
    {
        if (_clips >= 0)
            Gpu.Gl.Uniform4(_clips, System.Runtime.InteropServices.MemoryMarshal.Cast<Vector4, float>(rows));
    }

    /// <summary>Sets all values and textures of a material as uniforms.</summary>
    public void SetMaterial(Material material, Texture? mainTexture, in Matrix4x4 world, float opacity = 1)
    {
        var gl = Gpu.Gl;
        Set(_world, world);
        // Opacity scales only the alpha: 0.8 with an opacity of 0.5 is sent as 0.4.
        if (_color >= 0)
            gl.Uniform4(_color, material.Color.R, material.Color.G, material.Color.B, material.Color.A * opacity);
        if (_textureArea >= 0)
            gl.Uniform4(_textureArea, material.MainTextureScale.X, material.MainTextureScale.Y, material.MainTextureOffset.X, material.MainTextureOffset.Y);
        // Without a main texture white is bound, or unit 0 would still hold that of an earlier
        // draw.
        Gpu.Bind(0, (mainTexture ?? Texture.White).Handle);
        for (var i = 0; i < _shader.Textures.Count; i++)
            Gpu.Bind(i + 1, material.TextureAt(i).Handle);
        SetValues(material);
    }

    /// <summary>Sets the light map of a mesh, and the mesh's part of it.</summary>
    public void SetLight(int map, Vector4 area)
    {
        if (_lightMap < 0)
            return;
        Gpu.Bind(LightMapUnit, Surroundings.LightMap(map).Handle);
        Gpu.Gl.Uniform4(_lightMapArea, area);
    }

    /// <summary>Sets the material's values as uniforms, for meshes and for shaders with more values than vertices can carry.</summary>
    public void SetValues(Material material)
    {
        var gl = Gpu.Gl;
        for (var i = 0; i < _values.Length; i++)
        {
            var value = material.ValueAt(i);
            // Uniforms keep their values, which are 0 at first.
            if (_values[i] < 0 || _lastValues[i] == value)
                continue;
            // Remembered per program and not per material, so switching materials sends only the
            // values that differ.
            _lastValues[i] = value;
            // The call must match the type that Head declared: OpenGL rejects four components for
            // a vec2 and leaves the uniform unchanged.
            switch (_shader.Values[i].Size)
            {
                case 1:
                    gl.Uniform1(_values[i], value.X);
                    break;
                case 2:
                    gl.Uniform2(_values[i], value.X, value.Y);
                    break;
                case 3:
                    gl.Uniform3(_values[i], value.X, value.Y, value.Z);
                    break;
                default:
                    gl.Uniform4(_values[i], value);
                    break;
            }
        }
    }

    /// <summary>The source code of both shaders of a variant.</summary>
    internal static (string Vertex, string Paint) Sources(Shader shader, ProgramForm form, bool isSoftware)
    {
        var head = Head(shader, form, isSoftware);
        var code = shader.Passes[form.Pass].Code;
        // Both stages get the same pass code, which can tell them apart by VERTEX. The head goes
        // first because GLSL wants #version before all else.
        return (head + "#define VERTEX\n" + _vertexBase.Replace("//CODE//", code), head + _paintBase.Replace("//CODE//", code));
    }

    /// <exception cref="InvalidOperationException">The code doesn't compile, with the driver's message.</exception>
    internal static uint Link(string vertexCode, string paintCode)
    {
        var gl = Gpu.Gl;
        var program = gl.CreateProgram();
        var vertex = Compile(gl, ShaderType.VertexShader, vertexCode);
        var paint = Compile(gl, ShaderType.FragmentShader, paintCode);
        gl.AttachShader(program, vertex);
        gl.AttachShader(program, paint);
        gl.LinkProgram(program);
        gl.GetProgram(program, ProgramPropertyARB.LinkStatus, out var linked);
        if (linked == 0)
            throw new InvalidOperationException(gl.GetProgramInfoLog(program));
        // OpenGL only marks attached shaders for deletion; they are freed together with the
        // program.
        gl.DeleteShader(vertex);
        gl.DeleteShader(paint);
        Gpu.ShadersMade++;
        return program;
    }

    private static unsafe void Set(int location, in Matrix4x4 matrix)
    {
        if (location < 0)
            return;
        // Sent without transposing: GLSL then takes the rows of System.Numerics as columns, so
        // matrix * vector there equals vector * matrix here.
        fixed (Matrix4x4* data = &matrix)
            Gpu.Gl.UniformMatrix4(location, 1, false, (float*)data);
    }

    private int Find(string name) => Gpu.Gl.GetUniformLocation(_handle, name);

    /// <summary>Finds the global values: the uniforms that are neither the engine's nor the material's.</summary>
    private (int, string, int)[] FindGlobals(GL gl)
    {
        // OpenGL lists an array under the name of its first element, hence the "[0]" in some of
        // these names. An engine uniform missing here would be looked up in Globals.
        var known = new HashSet<string>(_shader.Values.Select(value => value.Name).Concat(_shader.Textures.Select(texture => texture.Name)))
        {
            "_ViewProjection", "_CameraPosition", "_World", "_Color", "_MainTex_ST", "_Clips[0]", "_MainTex", "_Textures[0]", "_LightMap", "_LightMap_ST",
        };
        for (var i = 0; i < MergedDraw.MaximumTextures; i++)
            known.Add($"_Texture{i}");
        var found = new List<(int, string, int)>();
        var nextUnit = FirstGlobalUnit;
        gl.GetProgram(_handle, ProgramPropertyARB.ActiveUniforms, out var count);
        for (var i = 0u; i < count; i++)
        {
            var name = gl.GetActiveUniform(_handle, i, out _, out var type);
            if (!known.Add(name))
                continue;
            // Each sampler2D takes the next unit. A uniform of another type gets −1, and Use sends
            // it as a vector of four.
            var unit = type == UniformType.Sampler2D ? nextUnit++ : -1;
            // The last unit is used for changing textures.
            if (unit == Gpu.TextureUnits - 1)
                throw new InvalidOperationException("it reads too many global textures");
            if (unit >= 0)
                gl.Uniform1(Find(name), unit);
            found.Add((Find(name), name, unit));
        }
        return [.. found];
    }

    private static uint Compile(GL gl, ShaderType stage, string code)
    {
        var shader = gl.CreateShader(stage);
        gl.ShaderSource(shader, code);
        gl.CompileShader(shader);
        gl.GetShader(shader, ShaderParameterName.CompileStatus, out var compiled);
        return compiled != 0 ? shader : throw new InvalidOperationException(gl.GetShaderInfoLog(shader));
    }

    /// <summary>The first lines of the code, which define what differs between the variants of a shader.</summary>
    private static string Head(Shader shader, ProgramForm form, bool isSoftware)
    {
        var head = new StringBuilder("#version 330 core\n");
        // GLSL allows #extension only before ordinary code, so this must stay above the uniform
        // declarations.
        if (isSoftware)
            head.Append("#extension GL_ARB_gpu_shader5 : require\n#define SOFTWARE\n");
        head.Append($"#define {form.Kind.ToString().ToUpperInvariant()}\n");
        if (form.ManyTextures)
            head.Append($"#define TEXTURES {MergedDraw.MaximumTextures}\n");
        if (form.HasClips)
            head.Append($"#define CLIPS {MergedDraw.MaximumClips}\n");
        if (form.HasModes)
            head.Append("#define MODES\n");
        for (var i = 0; i < shader.Keywords.Count; i++)
        {
            // Bit i stands for keyword i: 5 is binary 101 and defines keywords 0 and 2.
            if ((form.Keywords >> i & 1) != 0)
                head.Append($"#define {shader.Keywords[i]}\n");
        }
        // Packed values become macros instead of uniforms, so their locations are −1 and SetValues
        // skips them.
        var packed = form.Kind == ProgramKind.Quads && shader.HasPackedValues;
        if (packed)
            head.Append("#define PACKED\n");
        foreach (var value in shader.Values)
        {
            // Offset counts floats: offset 5 with size 2 gives packed1.yz. A value must not cross
            // a group of four, or Substring throws.
            if (packed)
                head.Append($"#define {value.Name} packed{value.Offset / 4}.{"xyzw".Substring(value.Offset % 4, value.Size)}\n");
            else
                head.Append($"uniform {(value.Size == 1 ? "float" : $"vec{value.Size}")} {value.Name};\n");
        }
        // Checked before the loop below, whose "yz"[i] has letters for only two textures.
        if (form.Kind == ProgramKind.Quads && shader.Textures.Count > 2)
            throw new InvalidOperationException("sprites and widgets can have only two textures beside _MainTex");
        for (var i = 0; i < shader.Textures.Count; i++)
            head.Append(form.Kind == ProgramKind.Quads ? $"#define {shader.Textures[i].Name} slots.{"yz"[i]}\n" : $"uniform sampler2D {shader.Textures[i].Name};\n");
        // This is a plain text search, so a pass must spell the function's start exactly like this
        // to get PLACES.
        if (shader.Passes[form.Pass].Code.Contains("vec3 place("))
            head.Append("#define PLACES\n");
        if (shader.HasStance)
            head.Append("#define STANCE\n");
        return head.ToString();
    }
}
