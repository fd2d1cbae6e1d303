using System.Numerics;
using System.Runtime.CompilerServices;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>
/// One draw call: a mesh, or quads that follow each other in the draw order with the same shader and state. Together these can use up to
/// eight textures and sixteen clip areas.
/// </summary>
internal sealed class MergedDraw
{
    public const int MaximumTextures = 8;
    public const int MaximumClips = 16;

    private static int _lastNumber;

    private readonly Texture[] _textures = new Texture[MaximumTextures];
    private readonly Vector4[] _clips = new Vector4[MaximumClips * 3];
    private Renderer? _renderer;
    private Material _material = null!;
    private Shader _shader = null!;
    private Mesh? _mesh;
    private int _pass;
    private int _keywords;
    private int _mergeKey;
    private int _number;
    private int _textureCount;
    private int _clipCount;
    private int _offset;
    private int _quads;

    /// <summary>Whether its vertices carry the values of their materials.</summary>
    public bool Packed { get; private set; }

    /// <summary>Whether some of its quads have another paint mode than the normal one.</summary>
    public bool HasModes { get; set; }

    /// <summary>Whether its quads differ in nothing but their main texture.</summary>
    public bool HasTextureOnly => !Packed && _shader.Textures.Count == 0;

    /// <param name="renderer">Only needed for a mesh, which is drawn alone.</param>
    public void Begin(Renderer? renderer, Material material, int pass, Mesh? mesh, int offset)
    {
        _number = ++_lastNumber;
        _textureCount = _clipCount = 0;
        _renderer = renderer;
        _material = material;
        _shader = material.Shader;
        Packed = _shader.HasPackedValues;
        _keywords = material.Keywords;
        _mergeKey = material.MergeKey;
        _pass = pass;
        _mesh = mesh;
        _offset = offset;
        HasModes = false;
    }

    /// <summary>Ends the draw, given the offsets at which the next quads of both kinds would be written.</summary>
    public void End(int plain, int packed) =>
        _quads = Packed ? (packed - _offset) / (QuadStream.PackedSize * 4) : (plain - _offset) / (QuadStream.PlainSize * 4);

    /// <summary>Whether a texture already has a slot in this draw.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Holds(Texture texture, out QuadSlots slots)
    {
        slots = QuadSlots.Of(texture.Slot);
        return texture.SlotDraw == _number;
    }

    public bool Accepts(Material material, int pass) =>
        _mesh is null && _shader == material.Shader && _pass == pass && _keywords == material.Keywords && _mergeKey == material.MergeKey;

    /// <summary>Finds or adds slots for the textures and the clip area; false when the draw has no room for them.</summary>
    public bool TryPlace(Texture texture, Material material, ClipArea? clip, Vector3 camera, out QuadSlots slots)
    {
        slots = default;
        if (!Place(texture))
            return false;
        slots = QuadSlots.Of(texture.Slot);
        for (var i = 0; i < _shader.Textures.Count; i++)
        {
            var extra = material.TextureAt(i);
            if (!Place(extra))
                return false;
            slots = slots.WithTexture(i, extra.Slot);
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
        if (_mergeKey != 0)
            quads.SetValues(_material);
        stream.Draw(_offset, _quads, Packed);
    }

    /// <summary>Drops all references to what was drawn, which would else stay in memory.</summary>
    public void Clear()
    {
        Array.Clear(_textures);
        (_renderer, _mesh, _material, _shader) = (null, null, null!, null!);
    }

    private bool Place(Texture texture)
    {
        if (texture.SlotDraw == _number)
            return true;
        if (_textureCount == MaximumTextures)
            return false;
        texture.SlotDraw = _number;
        texture.Slot = (byte)_textureCount;
        _textures[_textureCount++] = texture;
        return true;
    }

    /// <summary>Finds or adds a slot for a clip area and those around it. Slots begin at 1; 0 stands for no area.</summary>
    private bool Place(ClipArea clip, Vector3 camera, int depth, out int area)
    {
        area = clip.Slot;
        if (clip.SlotDraw == _number)
            return true;
        var outer = 0;
        var rect = clip.Narrow(out var around);
        if (around is not null && depth < ClipArea.Depth && !Place(around, camera, depth + 1, out outer))
            return false;
        if (_clipCount == MaximumClips)
            return false;
        clip.Write(_clips.AsSpan(_clipCount * 3, 3), rect, camera, outer);
        clip.SlotDraw = _number;
        clip.Slot = area = ++_clipCount;
        return true;
    }
}
