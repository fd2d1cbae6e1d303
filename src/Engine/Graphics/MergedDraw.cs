/*
 * Gathers consecutive quads into one draw call, or carries a single mesh. Begin takes the state
 * from the first material; for each further item, Accepts compares that state and TryPlace finds
 * room for its textures and clip area, returning the slot numbers packed into one integer. End
 * then turns stream positions into a quad count, which Draw needs. Textures and clip areas
 * remember their own slot together with the stamp of the draw that gave it, so places are found
 * without a search.
 */
using System.Numerics;
using System.Runtime.CompilerServices;

namespace Zvk.Engine.Graphics;

/// <summary>Neighbours in the draw order that share shader and state, up to eight textures and sixteen clip areas among them.</summary>
internal sealed class MergedDraw
{
    public const int MaximumClips = 16;

    /// <summary>
    /// Shared by all draws, because a texture has room for one stamp only. Placing it in a newer
    /// draw overwrites its place in an older one, so places are sought only in the draw begun last.
    /// </summary>
    private static int _lastStamp;

    private readonly Texture[] _textures = new Texture[QuadStream.Slots];
    /// <summary>
    /// Three vectors for each area; area 2 begins at index 3.
    /// </summary>
    private readonly Vector4[] _clips = new Vector4[MaximumClips * 3];
    private int _stamp;
    private int _textureCount;
    private int _clipCount;

    public Mesh? Mesh { get; private set; }
    public int Pass { get; private set; }

    /// <summary>Some of its quads want another paint mode than the normal one.</summary>
    public bool HasModes { get; set; }

    private int _offset;
    private int _quads;

    private Renderer? _renderer;
    private Material _material = null!;
    private Shader _shader = null!;
    private int _keywords;
    private int _solitude;

    public bool Packed { get; private set; }

    /// <summary>
    /// The new stamp makes all earlier places invalid at once, so the arrays need no clearing. The
    /// first material's textures are not placed here; that takes a call of TryPlace.
    /// </summary>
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
        Pass = pass;
        Mesh = mesh;
        _offset = offset;
        HasModes = false;
    }

    /// <summary>Told where the next quads of both kinds would go.</summary>
    public void End(int plain, int packed) =>
        _quads = Packed ? (packed - _offset) / (QuadStream.PackedSize * 4) : (plain - _offset) / (QuadStream.PlainSize * 4);

    /// <summary>Nothing but the main texture tells its quads apart.</summary>
    public bool HasTextureOnly => !Packed && _shader.Textures.Count == 0;

    /// <summary>Whether a texture has its place already.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public bool Holds(Texture texture, out uint slots)
    {
        // Means something only when the result is true, and covers the main texture alone: no
        // further textures and no clip area.
        slots = texture.Slot;
        return texture.SlotStamp == _stamp;
    }

    /// <summary>
    /// A mesh is never joined by anything. Solitude must match because Draw sets values from the
    /// first material only.
    /// </summary>
    public bool Accepts(Material material, int pass) =>
        Mesh is null && _shader == material.Shader && Pass == pass && _keywords == material.Keywords && _solitude == material.Solitude;

    /// <summary>Finds or makes places for the textures and the clip area; false when they don't fit any more.</summary>
    public bool TryPlace(Texture texture, Material material, ClipArea? clip, Vector3 camera, out uint slots)
    {
        // The main texture takes the lowest byte, further ones the next bytes, and the clip area
        // the top byte, which leaves room for two further textures. Main texture in slot 2,
        // another in slot 5 and area 3 give 0x03000502.
        slots = 0;
        var (textures, clips) = (_textureCount, _clipCount);
        if (Place(texture, ref slots, 0))
        {
            var fits = true;
            for (var i = 0; fits && i < _shader.Textures.Count; i++)
                fits = Place(material.TextureAt(i), ref slots, (i + 1) * 8);
            if (fits && (clip is null || Place(clip, camera, out var area, 1) && Note(area, ref slots)))
                return true;
        }
        // What was placed for this one alone goes again.
        for (var i = textures; i < _textureCount; i++)
            _textures[i].SlotStamp = 0;
        (_textureCount, _clipCount) = (textures, clips);
        return false;
    }

    public void Draw(in Matrix4x4 viewProjection, Vector3 camera, QuadStream stream)
    {
        var solid = _shader.Passes[Pass].Solid;
        Gpu.Blend(!solid);
        Gpu.Depth(true, solid);
        if (Mesh is not null)
        {
            var program = _shader.Program(new(ProgramKind.Mesh, Pass, _keywords));
            program.Use(viewProjection, camera);
            // Moved relative to the camera, as clip areas are when written.
            var world = _renderer!.Transform.World;
            world.Translation -= camera;
            program.SetMaterial(_material, _material.MainTexture, world, _renderer.Opacity);
            Mesh.Draw();
            return;
        }
        var quads = _shader.Program(new(ProgramKind.Quads, Pass, _keywords, _textureCount > 1, _clipCount > 0, HasModes));
        // The unit must equal the slot number that the quads carry.
        for (var i = 0; i < _textureCount; i++)
            Gpu.Bind(i, _textures[i].Handle);
        quads.Use(viewProjection, camera);
        if (_clipCount > 0)
            quads.SetClips(_clips.AsSpan(0, _clipCount * 3));
        if (_solitude != 0)
            quads.SetValues(_material);
        stream.Draw(_offset, _quads, Packed);
    }

    /// <summary>
    /// Always true, so that it can follow Place within a condition.
    /// </summary>
    private static bool Note(int area, ref uint slots)
    {
        slots |= (uint)area << 24;
        return true;
    }

    private bool Place(Texture texture, ref uint slots, int shift)
    {
        if (texture.SlotStamp != _stamp)
        {
            if (_textureCount == QuadStream.Slots)
                return false;
            texture.SlotStamp = _stamp;
            texture.Slot = (byte)_textureCount;
            _textures[_textureCount++] = texture;
        }
        slots |= (uint)texture.Slot << shift;
        return true;
    }

    /// <summary>Numbers begin at 1; 0 stands for no area.</summary>
    private bool Place(ClipArea clip, Vector3 camera, out int area, int depth)
    {
        area = clip.Slot;
        if (clip.SlotStamp == _stamp && area <= _clipCount)
            return true;
        // The outer area goes first, since its number is written into the inner one's entry.
        // Beyond the depth limit it stays 0, as if there were none.
        var outer = 0;
        if (clip.Outer is not null && depth < ClipArea.Depth && !Place(clip.Outer, camera, out outer, depth + 1))
            return false;
        // Checked after the outer areas, which may have taken the last place.
        if (_clipCount == MaximumClips)
            return false;
        clip.Write(_clips.AsSpan(_clipCount * 3, 3), camera, outer);
        clip.SlotStamp = _stamp;
        clip.Slot = area = ++_clipCount;
        return true;
    }
}
