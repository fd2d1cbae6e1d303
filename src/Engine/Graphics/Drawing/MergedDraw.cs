using System.Numerics;
using System.Runtime.CompilerServices;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>Neighbours in the draw order that share shader and state, up to eight textures and sixteen clip areas among them.</summary>
internal sealed class MergedDraw
{
    public const int MaximumTextures = 8;
    public const int MaximumClips = 16;

    private static int _lastStamp;

    private readonly Texture[] _textures = new Texture[MaximumTextures];
    private readonly Vector4[] _clips = new Vector4[MaximumClips * 3];
    private Renderer? _renderer;
    private Material _material = null!;
    private Shader _shader = null!;
    private Mesh? _mesh;
    private int _pass;
    private int _keywords;
    private int _solitude;
    private int _stamp;
    private int _textureCount;
    private int _clipCount;
    private int _offset;
    private int _quads;

    /// <summary>Its vertices carry the values of their materials.</summary>
    public bool Packed { get; private set; }

    /// <summary>Some of its quads want another paint mode than the normal one.</summary>
    public bool HasModes { get; set; }

    /// <summary>Nothing but the main texture tells its quads apart.</summary>
    public bool HasTextureOnly => !Packed && _shader.Textures.Count == 0;

    /// <summary>A mesh is drawn alone, and needs its renderer.</summary>
    public void Begin(Renderer? renderer, Material material, int pass, Mesh? mesh, int offset)
    {
        _stamp = ++_lastStamp;
        _textureCount = _clipCount = 0;
        _renderer = renderer;
        _material = material;
        _shader = material.Shader;
        Packed = _shader.HasPackedValues;
        _keywords = material.Keywords;
        _solitude = material.Solitude;
        _pass = pass;
        _mesh = mesh;
        _offset = offset;
        HasModes = false;
    }

    /// <summary>Told where the next quads of both kinds would go.</summary>
    public void End(int plain, int packed) =>
        _quads = Packed ? (packed - _offset) / (QuadStream.PackedSize * 4) : (plain - _offset) / (QuadStream.PlainSize * 4);

    /// <summary>Whether a texture has its place already.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Holds(Texture texture, out QuadSlots slots)
    {
        slots = QuadSlots.Of(texture.Slot);
        return texture.SlotStamp == _stamp;
    }

    public bool Accepts(Material material, int pass) =>
        _mesh is null && _shader == material.Shader && _pass == pass && _keywords == material.Keywords && _solitude == material.Solitude;

    /// <summary>Finds or makes places for the textures and the clip area; when they don't fit, the draw is full.</summary>
    public bool TryPlace(Texture texture, Material material, ClipArea? clip, Vector3 camera, out QuadSlots slots)
    {
        slots = default;
        if (!Place(texture))
            return false;
        slots = QuadSlots.Of(texture.Slot);
        for (var i = 0; i < _shader.Textures.Count; i++)
        {
            var own = material.TextureAt(i);
            if (!Place(own))
                return false;
            slots = slots.WithTexture(i, own.Slot);
        }
        if (clip is null)
            return true;
        var fits = Place(clip, camera, 1, out var area);
        slots = slots.WithClip(area);
        return fits;
    }

    public void Draw(in Matrix4x4 viewProjection, Vector3 camera, QuadStream stream)
    {
        var solid = _shader.Passes[_pass].Solid;
        Gpu.Blend(!solid);
        Gpu.Depth(true, solid);
        if (_mesh is not null)
        {
            var program = _shader.Program(new(ProgramKind.Mesh, _pass, _keywords));
            program.Use(viewProjection, camera);
            var world = _renderer!.Transform.World;
            world.Translation -= camera;
            program.SetMaterial(_material, _material.MainTexture, world, _renderer.SeenOpacity);
            if (_renderer is MeshRenderer { LightMapIndex: var map, LightMapArea: var area })
                program.SetLight(map, area);
            _mesh.Draw();
            return;
        }
        var quads = _shader.Program(new(ProgramKind.Quads, _pass, _keywords, _textureCount > 1, _clipCount > 0, HasModes));
        for (var i = 0; i < _textureCount; i++)
            Gpu.Bind(i, _textures[i].Handle);
        quads.Use(viewProjection, camera);
        if (_clipCount > 0)
            quads.SetClips(_clips.AsSpan(0, _clipCount * 3));
        if (_solitude != 0)
            quads.SetValues(_material);
        stream.Draw(_offset, _quads, Packed);
    }

    /// <summary>Lets go of what it drew, or all of it would live on for having been seen once.</summary>
    public void Clear()
    {
        Array.Clear(_textures);
        (_renderer, _mesh, _material, _shader) = (null, null, null!, null!);
    }

    private bool Place(Texture texture)
    {
        if (texture.SlotStamp == _stamp)
            return true;
        if (_textureCount == MaximumTextures)
            return false;
        texture.SlotStamp = _stamp;
        texture.Slot = (byte)_textureCount;
        _textures[_textureCount++] = texture;
        return true;
    }

    /// <summary>Numbers begin at 1; 0 stands for no area.</summary>
    private bool Place(ClipArea clip, Vector3 camera, int depth, out int area)
    {
        area = clip.Slot;
        if (clip.SlotStamp == _stamp)
            return true;
        var outer = 0;
        var rect = clip.Narrow(out var around);
        if (around is not null && depth < ClipArea.Depth && !Place(around, camera, depth + 1, out outer))
            return false;
        if (_clipCount == MaximumClips)
            return false;
        clip.Write(_clips.AsSpan(_clipCount * 3, 3), rect, camera, outer);
        clip.SlotStamp = _stamp;
        clip.Slot = area = ++_clipCount;
        return true;
    }
}
