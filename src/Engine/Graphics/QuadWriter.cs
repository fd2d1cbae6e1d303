/*
 * Turns a sprite or a batch of quads into vertices at an address that the caller provides. Both
 * Write methods place corners relative to the camera and apply the material's colour and its main
 * texture's scale and offset. If the stride is the packed size, PutValues then fills in the
 * material's values behind each vertex.
 */
using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>Puts quads into the stream: places relative to the camera, values of the material, slots of the textures.</summary>
internal static unsafe class QuadWriter
{
    /// <summary>
    /// The target needs room for four strides. Corners go round the quad: low left, high left, high
    /// right, low right.
    /// </summary>
    public static void Write(byte* target, int stride, SpriteRenderer renderer, Sprite sprite, Material material, Vector3 camera, uint slots)
    {
        ref readonly var world = ref renderer.Transform.WorldRef;
        var (low, high) = renderer.Corners(sprite);
        // The matrix rows are the object's axes with rotation and scale, so two multiplications
        // per corner replace a full transform.
        var right = new Vector3(world.M11, world.M12, world.M13);
        var up = new Vector3(world.M21, world.M22, world.M23);
        var origin = world.Translation - camera;
        var corner = new QuadVertex(default, default, renderer.Color * material.Color) { Slots = slots };
        var (lowUv, highUv) = Area(sprite.LowUv, sprite.HighUv, material);
        Put(target, corner, origin + right * low.X + up * low.Y, lowUv);
        Put(target + stride, corner, origin + right * low.X + up * high.Y, new(lowUv.X, highUv.Y));
        Put(target + stride * 2, corner, origin + right * high.X + up * high.Y, highUv);
        Put(target + stride * 3, corner, origin + right * high.X + up * low.Y, new(highUv.X, lowUv.Y));
        if (stride == QuadStream.PackedSize)
            PutValues(target, 4, material);
    }

    /// <summary>
    /// Writes one stride per corner of the batch, so the target needs room for QuadCount * 4 of
    /// them.
    /// </summary>
    public static void Write(byte* target, int stride, Renderer renderer, QuadBatch batch, Material material, Vector3 camera, uint slots)
    {
        var world = batch.InWorld ? Matrix4x4.Identity : renderer.Transform.World;
        world.Translation -= camera;
        var plain = material.Color == Color.White;
        var moved = material.MainTextureOffset != Vector2.Zero || material.MainTextureScale != Vector2.One;
        var at = target;
        foreach (ref readonly var source in batch.Corners)
        {
            // Works on a copy, because the batch keeps its vertices for later frames.
            var corner = source;
            // The translation last: it is small only after the camera's place was taken off.
            corner.Position = Vector3.Transform(source.Position, world);
            if (!plain)
                corner.Color = (Color)corner.Color * material.Color;
            if (moved)
                corner.Uv = corner.Uv * material.MainTextureScale + material.MainTextureOffset;
            corner.Slots = slots;
            *(QuadVertex*)at = corner;
            at += stride;
        }
        if (stride == QuadStream.PackedSize)
            PutValues(target, batch.QuadCount * 4, material);
    }

    /// <summary>
    /// With scale 0.5 and offset 0.25, the area from 0 to 1 becomes 0.25 to 0.75.
    /// </summary>
    private static (Vector2, Vector2) Area(Vector2 low, Vector2 high, Material material) =>
        (low * material.MainTextureScale + material.MainTextureOffset, high * material.MainTextureScale + material.MainTextureOffset);

    /// <summary>
    /// The corner is passed by value, so the caller's one stays a template for the next call.
    /// </summary>
    private static void Put(byte* target, QuadVertex corner, Vector3 position, Vector2 uv)
    {
        corner.Position = position;
        corner.Uv = uv;
        *(QuadVertex*)target = corner;
    }

    /// <summary>
    /// Expects packed vertices: the values of vertex i start PlainSize bytes after its beginning,
    /// so the corners already written stay intact.
    /// </summary>
    private static void PutValues(byte* target, int count, Material material)
    {
        var values = material.Packed;
        for (var i = 0; i < count; i++)
            *(PackedValues*)(target + i * QuadStream.PackedSize + QuadStream.PlainSize) = values;
    }
}
