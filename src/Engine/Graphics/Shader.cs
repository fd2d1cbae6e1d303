using System.Globalization;
using System.Numerics;
using System.Reflection;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Graphics;

/// <summary>
/// How something is painted: GLSL that OpenGL ES 3 knows too, with a few lines that say what a material may set.
/// <code>
/// #pragma value _Glow 0.5              1 to 4 numbers, and what they are at first; in the code a float or vec
/// #pragma texture _MaskTex black       white, or black (clear), while none is set; at most two beside _MainTex
/// #pragma keyword SOFT                 materials switch it; in the code an #ifdef
/// #pragma queue 3000                   render queue
/// #pragma blend off                    solid: drawn before all else and with depth; "discard" cuts out
/// #pragma pass Mask off                what follows belongs to this pass, what stands before the first one to all; off until a material wants it
///
/// vec4 paint() { return pixel(_MainTex, uv) * color; }
/// </code>
/// <c>paint</c> gives the colour multiplied by its opacity; with opacity 0 it is added to what lies behind.
/// It has <c>uv</c>, <c>color</c> (multiplied already) and <c>mode</c>, the two numbers of each vertex. Where the pixels of a texture
/// aren't colours, <c>blended(get, _MainTex)</c> asks a function of its own for the four around <c>uv</c>, and blends what it gives;
/// where it is shown small, for four from all over the pixel.
/// <c>vec3 place(vec3 position)</c>, if it is there, moves vertices; it stands in <c>#ifdef VERTEX</c>, with <c>paint</c>
/// in its <c>#else</c>. There sprites have <c>stance</c>, too: how far right of them leads to the right of the world (less than 0 for those
/// turned round), and how high this corner lies above their pivot. Positions count from the camera, which stands at <c>_CameraPosition</c>. Uniforms of any other name are global values, see <see cref="SetGlobal(string, Vector4)"/>.
/// </summary>
public sealed class Shader : Asset
{
    /// <summary>What vertices have room for; a shader with more values still works, but each material is drawn alone.</summary>
    private const int PackedValues = 8;

    /// <summary>Whatever the card refuses is shown in a colour that nobody overlooks.</summary>
    private const string Broken = "vec4 paint() { return vec4(1.0, 0.0, 1.0, 1.0); }";

    private static readonly Dictionary<string, Shader> _builtIn = [];

    private readonly Dictionary<ProgramForm, ShaderProgram> _programs = [];

    public Shader(string name, string source)
    {
        Name = name;
        Read(source);
        Merges = PackValues();
    }

    /// <summary>Sprites, widgets, particles, lines and trails unless they say otherwise.</summary>
    public static Shader Sprite { get; } = BuiltIn("Sprite");

    /// <summary>Solid meshes.</summary>
    public static Shader Solid { get; } = BuiltIn("Solid");

    internal sealed record Value(string Name, int Size, Vector4 Default)
    {
        /// <summary>First of the eight numbers in the vertices.</summary>
        public int Place;
    }

    internal sealed record TextureSlot(string Name, Texture Default);

    internal sealed record Pass(string Name, string Code, bool Solid, bool Off);

    internal List<Value> Values { get; } = [];
    internal List<TextureSlot> Textures { get; } = [];
    internal List<string> Keywords { get; } = [];
    internal List<Pass> Passes { get; } = [];

    /// <summary>Materials that differ only in their values are drawn together.</summary>
    internal bool Merges { get; }

    /// <summary>The values travel in the vertices.</summary>
    internal bool HasPackedValues => Merges && (Values.Count > 0 || HasStance);

    /// <summary>It asks for nothing that only meshes have, and is drawn in the common order.</summary>
    internal bool IsFlat { get; private set; }

    /// <summary>The vertices of this shader know how their sprite stands, and have no paint mode.</summary>
    internal bool HasStance { get; private set; }

    public int RenderQueue { get; private set; } = 3000;

    /// <summary>One of the engine's own, or null.</summary>
    public static Shader? Find(string name)
    {
        if (_builtIn.TryGetValue(name, out var known))
            return known;
        return ReadText(name) is { } source ? _builtIn[name] = new Shader(name, source) : null;
    }

    /// <summary>Sets a value that every shader may read as a uniform of that name.</summary>
    public static void SetGlobal(string name, Vector4 value) => Globals.Set(name, value);

    public static void SetGlobal(string name, float value) => Globals.Set(name, new Vector4(value, 0, 0, 0));

    /// <summary>Null makes it white again.</summary>
    public static void SetGlobal(string name, Texture? texture) => Globals.Set(name, texture);

    /// <summary>A file of the engine's folder of shaders, or null.</summary>
    internal static string? ReadText(string name)
    {
        using var stream = Assembly.GetExecutingAssembly().GetManifestResourceStream($"Shaders/{name}.glsl");
        if (stream is null)
            return null;
        using var reader = new StreamReader(stream);
        return reader.ReadToEnd();
    }

    internal ShaderProgram Program(ProgramForm form)
    {
        if (_programs.TryGetValue(form, out var program))
            return program;
        try
        {
            program = new ShaderProgram(this, form);
        }
        catch (InvalidOperationException error)
        {
            Log.Error($"Shader {Name}: {error.Message}");
            Passes[form.Pass] = Passes[form.Pass] with { Code = Broken };
            program = new ShaderProgram(this, form);
        }
        return _programs[form] = program;
    }

    private static Shader BuiltIn(string name) => Find(name) ?? throw new InvalidOperationException($"The engine lacks its shader {name}");

    private void Read(string source)
    {
        var shared = new List<string>();
        var solid = false;
        var passes = new List<(string Name, List<string> Code, bool Solid, bool Off)>();
        foreach (var line in source.Split('\n'))
        {
            if (!line.StartsWith("#pragma "))
            {
                (passes.Count == 0 ? shared : passes[^1].Code).Add(line);
                continue;
            }
            var words = line.Split(' ', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);
            switch (words[1..])
            {
                case ["value", var name, .. var numbers]:
                    var value = new float[4];
                    for (var i = 0; i < numbers.Length && i < 4; i++)
                        value[i] = float.Parse(numbers[i], CultureInfo.InvariantCulture);
                    Values.Add(new(name, Math.Clamp(numbers.Length, 1, 4), new(value)));
                    break;
                case ["texture", var name, .. var first]:
                    Textures.Add(new(name, first is ["black"] ? Texture.Black : Texture.White));
                    break;
                case ["keyword", var name]:
                    Keywords.Add(name);
                    break;
                case ["queue", var number]:
                    RenderQueue = int.Parse(number, CultureInfo.InvariantCulture);
                    break;
                case ["blend", var how]:
                    if (passes.Count == 0)
                        solid = how == "off";
                    else
                        passes[^1] = passes[^1] with { Solid = how == "off" };
                    break;
                case ["pass", var name, .. var first]:
                    passes.Add((name, [], solid, first is ["off"]));
                    break;
                default:
                    Log.Warning($"Shader {Name}: nobody understands \"{line.Trim()}\"");
                    break;
            }
        }
        if (passes.Count == 0)
            passes.Add(("Main", [], solid, false));
        var common = string.Join('\n', shared);
        foreach (var pass in passes)
            Passes.Add(new(pass.Name, common + "\n" + string.Join('\n', pass.Code), pass.Solid, pass.Off));
        IsFlat = !Passes.Exists(static pass => pass.Solid || pass.Code.Contains("normal", StringComparison.Ordinal) || pass.Code.Contains("lightMap", StringComparison.Ordinal));
        HasStance = source.Contains("stance.", StringComparison.Ordinal);
    }

    private bool PackValues()
    {
        // The widest first, so that none lies across the two vectors.
        var used = 0;
        foreach (var value in Values.OrderByDescending(value => value.Size))
        {
            if (used / 4 != (used + value.Size - 1) / 4)
                used = (used + 3) / 4 * 4;
            value.Place = used;
            used += value.Size;
        }
        return used <= PackedValues && Textures.Count <= 2;
    }
}
