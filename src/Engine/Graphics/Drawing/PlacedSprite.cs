using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.Intrinsics;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>
/// The prepared vertices of a sprite in the world, updated only when something about it has changed. All are in one array, so drawing ten
/// thousand takes little longer than writing their vertices (13 ns each; reading them from their objects took 60).
/// </summary>
internal struct PlacedSprite
{
    /// <summary>
    /// The vectors from the position to the first vertex, and along two edges. The fourth number is the horizontal texture coordinate, or its
    /// change.
    /// </summary>
    private Vector128<float> _corner;
    private Vector128<float> _up;
    private Vector128<float> _right;

    private Vector3 _position;
    private float _lowV;
    private float _highV;
    private Color32 _color;

    public Texture Texture;
    public Material Material;
    public int MaterialVersion;
    public int Pass;

    /// <summary>Prepares the sprite. Returns the centre and the radius of a sphere around all its vertices.</summary>
    public Vector128<float> Place(SpriteRenderer renderer, Sprite sprite, Material material)
    {
        ref readonly var world = ref renderer.Transform.WorldRef;
        var (low, high) = renderer.Corners(sprite);
        var right = new Vector3(world.M11, world.M12, world.M13);
        var up = new Vector3(world.M21, world.M22, world.M23);
        var corner = right * low.X + up * low.Y;
        right *= high.X - low.X;
        up *= high.Y - low.Y;
        _position = world.Translation;

        var lowUv = sprite.LowUv * material.MainTextureScale + material.MainTextureOffset;
        var highUv = sprite.HighUv * material.MainTextureScale + material.MainTextureOffset;
        _corner = Vector128.Create(corner.X, corner.Y, corner.Z, lowUv.X);
        _up = Vector128.Create(up.X, up.Y, up.Z, 0);
        _right = Vector128.Create(right.X, right.Y, right.Z, highUv.X - lowUv.X);
        (_lowV, _highV) = (lowUv.Y, highUv.Y);
        var color = renderer.Color * material.Color;
        _color = color with { A = color.A * renderer.SeenOpacity };
        Texture = sprite.Texture;

        var farthest = Math.Max(
            Math.Max(corner.LengthSquared(), (corner + right).LengthSquared()),
            Math.Max((corner + up).LengthSquared(), (corner + up + right).LengthSquared()));
        return new Vector4(_position, MathF.Sqrt(farthest)).AsVector128();
    }

    /// <summary>Writes four vertices in the layout of <see cref="QuadVertex"/>, relative to the camera.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public readonly unsafe void Write(byte* target, int stride, Vector3 camera, QuadSlots slots)
    {
        var low = (_position - camera).AsVector128() + _corner;
        var high = low + _up;
        var color = Unsafe.BitCast<Color32, uint>(_color);
        var lowRest = Vector128.Create(BitConverter.SingleToUInt32Bits(_lowV), color, 0, Unsafe.BitCast<QuadSlots, uint>(slots));
        var highRest = lowRest.WithElement(0, BitConverter.SingleToUInt32Bits(_highV));
        Put(target, low, lowRest);
        Put(target + stride, high, highRest);
        Put(target + stride * 2, high + _right, highRest);
        Put(target + stride * 3, low + _right, lowRest);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static unsafe void Put(byte* target, Vector128<float> place, Vector128<uint> rest) =>
        Vector256.Create(place.AsUInt32(), rest).Store((uint*)target);
}
