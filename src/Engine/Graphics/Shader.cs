using System.Globalization;
using System.Numerics;
using System.Reflection;
using System.Text.RegularExpressions;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Graphics;

/// <summary>
/// A shader: GLSL, with #pragma lines that say what a material can set.
/// <code>
/// #pragma value _Glow 0.5              1 to 4 numbers, here with their initial values; in the code a float or vec
/// #pragma texture _MaskTex black       white, or black (transparent), until one is set; at most two beside _MainTex
/// #pragma keyword SOFT                 can be switched on by materials; in the code an #ifdef
/// #pragma queue 3000                   render queue
/// #pragma blend off                    opaque: drawn before all else and with depth; "discard" leaves out a pixel
/// #pragma pass Mask off                begins a pass, here one that is off until a material enables it; code before the first pass is in all
///
/// vec4 paint() { return pixel(_MainTex, uv) * color; }
/// </code>
/// <c>paint</c> returns the colour multiplied by its opacity; with an opacity of 0 the colour is added to the picture behind.
/// It can read <c>uv</c>, <c>color</c> (already multiplied by its opacity) and <c>mode</c>, the two numbers of each vertex; for models also
/// <c>normal</c>, which points out of their surface. If the pixels of a texture aren't colours, <c>blended(get, _MainTex)</c> calls the
/// function <c>get</c> for the four texels around <c>uv</c> and blends the results; if the texture is shown at a smaller size, it does so
/// for four points spread over the pixel.
/// An optional <c>vec3 place(vec3 position)</c> moves vertices; it stands in <c>#ifdef VERTEX</c>, with <c>paint</c> in the <c>#else</c>.
/// For sprites it can read <c>stance</c>: the world x of the sprite's own right, which is negative if the sprite is turned round, and the
/// height of the vertex above the pivot. Positions are relative to the camera, which is at <c>_CameraPosition</c>. Uniforms of any other
/// name are global values, see <see cref="SetGlobal(string, Vector4)"/>.
/// </summary>
public sealed partial class Shader : Asset
{
    /// <summary>How many numbers a vertex can carry. Shaders with more values work too, but each of their materials is drawn alone.</summary>
    private const int PackedValues = 8;

    private static readonly Dictionary<string, Shader> _builtIn = [];

    /// <summary>Replaces passes that don't compile, by a colour that nobody overlooks.</summary>
    private static readonly Shader _broken = new("Broken", "vec4 paint() { return vec4(1.0, 0.0, 1.0, 1.0); }");

    private static readonly string[] _usages = ["value _Glow 0.5", "texture _MaskTex black", "keyword SOFT", "queue 3000", "blend off", "pass Mask off"];

    private readonly Dictionary<ProgramForm, ShaderProgram> _programs = [];

    public Shader(string name, string source)
    {
        Name = name;
        Read(source);
        Merges = PackValues();
    }

    /// <summary>The default for sprites, widgets, particles, lines and trails.</summary>
    public static Shader Sprite { get; } = BuiltIn("Sprite");

    /// <summary>The default for meshes.</summary>
    public static Shader Solid { get; } = BuiltIn("Solid");

    internal sealed record Value(string Name, int Size, Vector4 Default)
    {
        /// <summary>The index of its first number among the eight that a vertex carries.</summary>
        public int Offset;
    }

    internal sealed record TextureSlot(string Name, Texture Default);

    internal sealed record Pass(string Name, string Code, bool Solid, bool Off, bool IsBroken = false);

    internal List<Value> Values { get; } = [];
    internal List<TextureSlot> Textures { get; } = [];
    internal List<string> Keywords { get; } = [];
    internal List<Pass> Passes { get; } = [];

    /// <summary>Whether materials that differ only in their values can be drawn together.</summary>
    internal bool Merges { get; }

    /// <summary>Whether the vertices carry the values of their material.</summary>
    internal bool HasPackedValues => Merges && (Values.Count > 0 || HasStance);

    /// <summary>The first thing in its source that isn't valid. The game draws with the rest of it.</summary>
    internal TemplateException? Mistake { get; private set; }

    /// <summary>Whether quads can be drawn with it: it is blended, and uses neither normals nor light maps, which only meshes have.</summary>
    internal bool IsFlat { get; private set; } = true;

    /// <summary>Whether its vertices contain the stance of their sprite, in the place of the paint mode.</summary>
    internal bool HasStance { get; private set; }

    public int RenderQueue { get; private set; } = 3000;

    /// <summary>Finds one of the engine's own shaders; null when there is none of this name.</summary>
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

    /// <summary>The text of a file in the engine's folder Graphics/Shaders; null when there is none of this name.</summary>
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
        if (!Passes[form.Pass].IsBroken)
        {
            try
            {
                return _programs[form] = new ShaderProgram(this, form);
            }
            catch (InvalidOperationException error) when (this != _broken)
            {
                Log.Error($"Shader {Name}: {error.Message}");
                Passes[form.Pass] = Passes[form.Pass] with { IsBroken = true };
            }
        }
        return _programs[form] = _broken.Program(form with { Pass = 0, Keywords = 0 });
    }

    private static Shader BuiltIn(string name) => Find(name) ?? throw new InvalidOperationException($"The engine lacks its shader {name}");

    private void Read(string source)
    {
        var shared = new List<string>();
        var solid = false;
        var passes = new List<(string Name, int Line, List<string> Code, bool Solid, bool Off)>();
        foreach (var (index, line) in WithoutComments(source).Split('\n').Index())
        {
            var words = line.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
            var declaration = words is ["#pragma", .. var rest] ? rest : null;
            (passes.Count == 0 ? shared : passes[^1].Code).Add(declaration is null ? line : "");
            if (declaration is null)
                continue;
            switch (declaration)
            {
                case ["value", var name, .. var texts] when ValueText.Numbers(string.Join(' ', texts)) is { Length: >= 1 and <= 4 } numbers:
                    var size = numbers.Length;
                    Array.Resize(ref numbers, 4);
                    Values.Add(new(name, size, new(numbers)));
                    break;
                case ["texture", var name, .. [] or ["white"] or ["black"]]:
                    Textures.Add(new(name, declaration[^1] == "black" ? Texture.Black : Texture.White));
                    break;
                case ["keyword", var name]:
                    Keywords.Add(name);
                    break;
                case ["queue", var text] when int.TryParse(text, CultureInfo.InvariantCulture, out var queue):
                    RenderQueue = queue;
                    break;
                case ["blend", "on" or "off"]:
                    if (passes.Count == 0)
                        solid = declaration[1] == "off";
                    else
                        passes[^1] = passes[^1] with { Solid = declaration[1] == "off" };
                    break;
                case ["pass", var name, .. [] or ["off"]]:
                    passes.Add((name, index + 1, [], solid, declaration.Length == 3));
                    break;
                default:
                    Mistake ??= new(Name, index + 1, $"\"{line.Trim()}\" isn't a valid line of a shader. {Usage(declaration)}");
                    break;
            }
        }
        if (passes.Count == 0)
            passes.Add(("Main", 1, [], solid, false));
        foreach (var pass in passes)
        {
            // With #line, the errors of the graphics card name the lines of the file.
            var code = string.Join('\n', ["#line 1", .. shared, $"#line {pass.Line + 1}", .. pass.Code]);
            var words = Word().Matches(code).Select(static word => word.Value).ToHashSet();
            if (!words.Contains("paint"))
                Mistake ??= new(Name, pass.Line, $"the pass {pass.Name} has no function \"vec4 paint()\"");
            IsFlat &= !pass.Solid && !words.Contains("normal") && !words.Contains("lightMap");
            HasStance |= words.Contains("stance");
            Passes.Add(new(pass.Name, code, pass.Solid, pass.Off));
        }
    }

    /// <summary>How to write a #pragma line: the kind that was meant, or else all kinds.</summary>
    private static string Usage(string[] declaration) => declaration is [var kind, ..] && _usages.FirstOrDefault(usage => usage.Split(' ')[0] == kind) is { } meant
        ? $"Write it like this: #pragma {meant}"
        : $"There are: {string.Join(", ", _usages.Select(static usage => usage.Split(' ')[0]))}";

    /// <summary>The source with each comment as a space; all lines keep their numbers.</summary>
    private static string WithoutComments(string source) =>
        Comment().Replace(source, static comment => " " + new string('\n', comment.Value.Count(static letter => letter == '\n')));

    [GeneratedRegex(@"//.*|/\*[\s\S]*?\*/")]
    private static partial Regex Comment();

    [GeneratedRegex(@"\w+")]
    private static partial Regex Word();

    private bool PackValues()
    {
        // The widest first, so that no value is split between the two vectors.
        var used = 0;
        foreach (var value in Values.OrderByDescending(value => value.Size))
        {
            if (used / 4 != (used + value.Size - 1) / 4)
                used = (used + 3) / 4 * 4;
            value.Offset = used;
            used += value.Size;
        }
        return used <= PackedValues && Textures.Count <= 2;
    }
}
