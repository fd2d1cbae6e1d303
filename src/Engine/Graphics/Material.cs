using System.Numerics;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>
/// A shader with its values and textures. To change the look of one object only, change its renderer's own copy
/// (<see cref="Renderer.Material"/>): such copies are still drawn together.
/// Names that the shader does not declare are ignored.
/// </summary>
public sealed class Material : Asset
{
    private const string MainTextureName = "_MainTex";
    private const string ColorName = "_Color";

    /// <summary>Scale, then offset of the main texture.</summary>
    private const string MainTextureAreaName = "_MainTex_ST";

    private Vector4[] _values = [];
    private Texture?[] _textures = [];
    private ShaderProgram?[]? _picturePrograms;
    private int _passesOff;
    private int? _queue;

    public Material(Shader shader)
    {
        Shader = shader;
        Name = shader.Name;
    }

    public Material(Material other)
    {
        Shader = other.Shader;
        CopyFrom(other);
    }

    /// <summary>The material of sprites, widgets, particles, lines and trails that have no other.</summary>
    public static Material Default { get; } = new(Shader.Sprite) { Name = "Default" };

    /// <summary>Changes with everything that vertices are prepared from: all but the values and the additional textures.</summary>
    internal int Version
    {
        get;
        private set
        {
            field = value;
            Changes++;
        }
    }

    /// <summary>Counts the changes of all materials' <see cref="Version"/>.</summary>
    internal static int Changes { get; private set; }

    public Shader Shader
    {
        get;
        set
        {
            // Without a shader it would stop the drawing of everything else.
            field = value ?? throw new ArgumentNullException(nameof(value));
            Version++;
            _values = [.. value.Values.Select(value => value.Default)];
            _textures = new Texture?[value.Textures.Count];
            Keywords = 0;
            _passesOff = 0;
            for (var i = 0; i < value.Passes.Count; i++)
                _passesOff |= value.Passes[i].Off ? 1 << i : 0;
            Packed = default;
            for (var i = 0; i < _values.Length; i++)
                Pack(i);
        }
    }

    /// <summary>Everything drawn is multiplied by it. As a value it is called "_Color".</summary>
    public Color Color
    {
        get;
        set
        {
            field = value;
            Version++;
        }
    } = Color.White;

    /// <summary>As a value it is called "_MainTex". Sprites use their own texture instead.</summary>
    public Texture? MainTexture { get; set; }

    public Vector2 MainTextureOffset
    {
        get;
        set
        {
            field = value;
            Version++;
        }
    }

    public Vector2 MainTextureScale
    {
        get;
        set
        {
            field = value;
            Version++;
        }
    } = Vector2.One;

    /// <summary>The shader's until it is set.</summary>
    public int RenderQueue
    {
        get => _queue ?? Shader.RenderQueue;
        set
        {
            _queue = value;
            Version++;
        }
    }

    internal int Keywords
    {
        get;
        private set
        {
            field = value;
            _picturePrograms = null;
        }
    }

    /// <summary>The values in the form in which vertices carry them: eight half floats.</summary>
    internal PackedValues Packed { get; private set; }

    /// <summary>Materials can share a draw only if their keys are equal. The key is 0, or unique if the shader doesn't allow merging.</summary>
    internal int MergeKey => Shader.Merges ? 0 : InstanceId;

    public void CopyFrom(Material other)
    {
        if (Shader != other.Shader)
            Shader = other.Shader;
        Name = other.Name;
        other._values.CopyTo(_values, 0);
        other._textures.CopyTo(_textures, 0);
        Color = other.Color;
        MainTexture = other.MainTexture;
        MainTextureOffset = other.MainTextureOffset;
        MainTextureScale = other.MainTextureScale;
        Keywords = other.Keywords;
        Packed = other.Packed;
        _passesOff = other._passesOff;
        _queue = other._queue;
        Version++;
    }

    protected override void OnDestroyed() => Version++;

    public float GetFloat(string name) => GetVector(name).X;

    public void SetFloat(string name, float value) => SetVector(name, new(value, 0, 0, 0));

    public Color GetColor(string name)
    {
        var value = GetVector(name);
        return new(value.X, value.Y, value.Z, value.W);
    }

    public void SetColor(string name, Color value) => SetVector(name, new(value.R, value.G, value.B, value.A));

    public Vector4 GetVector(string name)
    {
        if (name == ColorName)
            return new(Color.R, Color.G, Color.B, Color.A);
        if (name == MainTextureAreaName)
            return new(MainTextureScale.X, MainTextureScale.Y, MainTextureOffset.X, MainTextureOffset.Y);
        return ValueIndex(name) is >= 0 and var index ? _values[index] : default;
    }

    public void SetVector(string name, Vector4 value)
    {
        if (name == ColorName)
        {
            Color = new(value.X, value.Y, value.Z, value.W);
        }
        else if (name == MainTextureAreaName)
        {
            (MainTextureScale, MainTextureOffset) = (new(value.X, value.Y), new(value.Z, value.W));
        }
        else if (ValueIndex(name) is >= 0 and var index && _values[index] != value)
        {
            _values[index] = value;
            Pack(index);
        }
    }

    public Texture? GetTexture(string name)
    {
        if (name == MainTextureName)
            return MainTexture;
        return TextureIndex(name) is >= 0 and var index ? _textures[index] : null;
    }

    public void SetTexture(string name, Texture? texture)
    {
        if (name == MainTextureName)
            MainTexture = texture;
        else if (TextureIndex(name) is >= 0 and var index)
            _textures[index] = texture;
    }

    public void SetKeyword(string name, bool on)
    {
        if (Shader.Keywords.IndexOf(name) is >= 0 and var index)
            Keywords = on ? Keywords | 1 << index : Keywords & ~(1 << index);
    }

    public void EnableKeyword(string name) => SetKeyword(name, true);

    public void SetPass(string name, bool on)
    {
        // A loop, since a search by lambda allocates, and fights call this whenever an action begins.
        for (var i = 0; i < Shader.Passes.Count; i++)
        {
            if (Shader.Passes[i].Name != name || HasPass(i) == on)
                continue;
            _passesOff = on ? _passesOff & ~(1 << i) : _passesOff | 1 << i;
            Version++;
            return;
        }
    }

    public bool IsPassEnabled(string name) => Shader.Passes.FindIndex(pass => pass.Name == name) is >= 0 and var index && HasPass(index);

    /// <summary>The number of the only pass that is on, −1 when there are several or none.</summary>
    internal int OnlyPass
    {
        get
        {
            var on = ~_passesOff & (1 << Shader.Passes.Count) - 1;
            return BitOperations.PopCount((uint)on) == 1 ? BitOperations.TrailingZeroCount(on) : -1;
        }
    }

    internal bool HasPass(int index) => (_passesOff >> index & 1) == 0;

    /// <summary>The program that draws a pass over a whole picture. It is remembered, since filters have many passes.</summary>
    internal ShaderProgram PictureProgram(int pass) =>
        (_picturePrograms ??= new ShaderProgram?[Shader.Passes.Count])[pass] ??= Shader.Program(new(ProgramKind.FullPicture, pass, Keywords));

    internal Vector4 ValueAt(int index) => _values[index];

    internal Texture TextureAt(int index) => _textures[index] ?? Shader.Textures[index].Default;

    private int ValueIndex(string name)
    {
        var values = Shader.Values;
        for (var i = 0; i < values.Count; i++)
        {
            if (values[i].Name == name)
                return i;
        }
        return -1;
    }

    private int TextureIndex(string name)
    {
        var textures = Shader.Textures;
        for (var i = 0; i < textures.Count; i++)
        {
            if (textures[i].Name == name)
                return i;
        }
        return -1;
    }

    private void Pack(int index)
    {
        if (!Shader.HasPackedValues)
            return;
        var (packed, value) = (Packed, Shader.Values[index]);
        for (var part = 0; part < value.Size; part++)
            packed[value.Offset + part] = (Half)_values[index][part];
        Packed = packed;
    }
}
