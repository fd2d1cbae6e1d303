/*
 * Stores a mesh as raw memory, so the order of lists in Write and Read and the layout of their
 * element types must stay the same. Bone lists come last and are left out when there are no
 * weights; Read recognises them by the bytes that remain.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using Zvk.Engine.Assets;

namespace Zvk.Engine.Graphics;

/// <summary>Reads and writes meshes in bundles: all lists one after the other, each behind its length. Those of bones may be missing.</summary>
public static class MeshFile
{
    public static byte[] Write(Mesh mesh)
    {
        var writer = new ByteWriter();
        Put(writer, mesh.Vertices);
        Put(writer, mesh.Uvs);
        Put(writer, mesh.LightUvs);
        Put(writer, mesh.Normals);
        Put(writer, mesh.Colors);
        Put(writer, mesh.Triangles);
        if (mesh.BoneWeights.Length > 0)
        {
            Put(writer, mesh.BoneWeights);
            Put(writer, mesh.BindPoses);
        }
        return writer.ToArray();
    }

    internal static Finish? Read(BundleFile file)
    {
        var reader = new ByteReader(file.Payload.Span);
        var mesh = new Mesh
        {
            Name = file.AssetName,
            Vertices = Take<Vector3>(ref reader),
            Uvs = Take<Vector2>(ref reader),
            LightUvs = Take<Vector2>(ref reader),
            Normals = Take<Vector3>(ref reader),
            Colors = Take<Color32>(ref reader),
            Triangles = Take<int>(ref reader),
        };
        if (reader.Left > 0)
            (mesh.BoneWeights, mesh.BindPoses) = (Take<BoneWeights>(ref reader), Take<Matrix4x4>(ref reader));
        // Rejects damaged data before anything is drawn from it: seven indices, or index 4 with
        // four vertices, give null instead of a mesh.
        var isValid = !reader.Failed && mesh.Triangles.Length % 3 == 0 && mesh.HasValidTriangles && (mesh.BoneWeights.Length == 0 || mesh.HasBones);
        return isValid ? () => mesh : null;
    }

    /// <summary>
    /// The length counts elements, not bytes; an empty list still writes its 0, which keeps the
    /// following lists in place.
    /// </summary>
    private static void Put<T>(ByteWriter writer, T[] values) where T : unmanaged
    {
        writer.Int32(values.Length);
        writer.Bytes(MemoryMarshal.AsBytes(values.AsSpan()));
    }

    private static unsafe T[] Take<T>(ref ByteReader reader) where T : unmanaged
    {
        var count = reader.Count(reader.UInt32(), sizeof(T));
        // Copied, so the mesh doesn't depend on the bundle's memory.
        return MemoryMarshal.Cast<byte, T>(reader.Take((uint)(count * sizeof(T)))).ToArray();
    }
}
