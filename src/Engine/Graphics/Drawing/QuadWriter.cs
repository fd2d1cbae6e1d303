using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics.Drawing;

/// <summary>
/// Writes quads into the stream, with positions relative to the camera, the values of their material, and the slots of their textures.
/// </summary>
internal static unsafe class QuadWriter
{
    /// <summary>Returns how many bytes it wrote.</summary>
    public static int Write(byte* target, bool packed, Renderer renderer, QuadBatch batch, Material material, Vector3 camera, QuadSlots slots)
    {
        var stride = packed ? QuadStream.PackedSize : QuadStream.PlainSize;
        var world = batch.InWorld ? Matrix4x4.Identity : renderer.Transform.World;
        // Relative to the camera before the vertices are transformed, so that they stay exact far from the origin.
        world.Translation -= camera;
        var tint = material.Color with { A = material.Color.A * renderer.SeenOpacity };
        var plain = tint == Color.White;
        var moved = material.MainTextureOffset != Vector2.Zero || material.MainTextureScale != Vector2.One;
        var next = target;
        foreach (ref readonly var source in batch.Corners)
        {
            var corner = source;
            corner.Position = Vector3.Transform(source.Position, world);
            if (!plain)
                corner.Color = (Color)corner.Color * tint;
            if (moved)
                corner.Uv = corner.Uv * material.MainTextureScale + material.MainTextureOffset;
            corner.Slots = slots;
            *(QuadVertex*)next = corner;
            next += stride;
        }
        if (packed)
            PutValues(target, batch.QuadCount * 4, material);
        return (int)(next - target);
    }

    /// <summary>
    /// Writes the stance of a sprite into the place of the paint mode: which way it faces, and the height of each vertex above the pivot.
    /// </summary>
    public static void PutStance(byte* target, int stride, SpriteRenderer renderer)
    {
        var (low, high) = renderer.Corners(renderer.Sprite!);
        var right = (Half)renderer.Transform.WorldRef.M11;
        for (var i = 0; i < 4; i++)
        {
            var corner = (QuadVertex*)(target + i * stride);
            corner->Mode = right;
            corner->Parameter = (Half)(i is 1 or 2 ? high : low).Y;
        }
    }

    /// <summary>Writes the material's values behind each vertex.</summary>
    public static void PutValues(byte* target, int count, Material material)
    {
        var values = material.Packed;
        for (var i = 0; i < count; i++)
            ((PackedVertex*)target)[i].Values = values;
    }
}
