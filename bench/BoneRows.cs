/*
 * Compares the engine's skinned figures with a loop that bends the same vertices on the processor,
 * and checks what moving figures allocate. Fill builds a camera and the figures, which share one
 * mesh. Both sides turn the same root bones and render through the same camera, so they take turns
 * at being active: Draw switches the figures on, while Bare.Draw hides them, shows its own meshes,
 * and hides those again after rendering.
 */
using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Bench;

/// <summary>Moving figures with bones, against meshes that a plain loop bends.</summary>
public static class BoneRows
{
    private const int Figures = 20;
    private const int VertexCount = 1000;
    private const int Bones = 30;

    /// <summary>
    /// A roll of 0.01 radians around the z axis. Each side applies it once per figure and frame, so
    /// neither draws the same pose twice in a row.
    /// </summary>
    private static readonly Quaternion _turn = Quaternion.CreateFromYawPitchRoll(0, 0, 0.01f);

    public static readonly Row[] All =
    [
        new($"bones: {Figures} figures of {VertexCount:N0} vertices against a bare loop", 1.5, () =>
        {
            var (camera, figures) = Fill();
            var bare = new Bare(figures);
            var result = Result.Compare(() => Draw(camera, figures), () => bare.Draw(camera));
            World.Clear();
            return result;
        }),
        new("bones: bytes allocated by figures that move", 0, () =>
        {
            var (camera, figures) = Fill();
            var result = Result.Allocates(() => Draw(camera, figures));
            World.Clear();
            return result;
        }),
    ];

    private static void Draw(Camera camera, SkinnedMeshRenderer[] figures)
    {
        foreach (var figure in figures)
        {
            // Bare.Draw leaves the figures inactive, so they have to be switched on again here.
            figure.Owner.Active = true;
            figure.RootBone!.LocalRotation *= _turn;
        }
        camera.Render();
    }

    private static (Camera, SkinnedMeshRenderer[]) Fill()
    {
        DrawingRows.Start();
        World.Clear();
        var camera = new SceneObject("camera").Add<Camera>();
        camera.Orthographic = true;
        camera.Transform.LocalPosition = new(0, 0, -10);
        // The vertices form 10 columns and 100 rows. The index count is rounded down to whole
        // triangles, 1000 * 2 / 3 * 3 = 1998, and the indices wrap around after vertex 999. Each
        // vertex has four bones whose shares add up to 1: vertex 31 takes bones 1, 7, 3 and 0.
        // Bend relies on the bind poses being identity, as it uses the bones' world matrices
        // without them.
        var mesh = new Mesh
        {
            Vertices = [.. Enumerable.Range(0, VertexCount).Select(static i => new Vector3(i % 10 * 0.1f, i / 10 * 0.02f, 0))],
            Normals = [.. Enumerable.Repeat(-Vector3.UnitZ, VertexCount)],
            Uvs = new Vector2[VertexCount],
            Triangles = [.. Enumerable.Range(0, VertexCount * 2 / 3 * 3).Select(static i => i % VertexCount)],
            BoneWeights = [.. Enumerable.Range(0, VertexCount).Select(static i => new BoneWeights((ushort)(i % Bones), (ushort)(i * 7 % Bones), (ushort)(i * 3 % Bones), 0, new(0.4f, 0.3f, 0.2f, 0.1f)))],
            BindPoses = [.. Enumerable.Repeat(Matrix4x4.Identity, Bones)],
        };
        return (camera, [.. Enumerable.Range(0, Figures).Select(_ => Make(mesh))]);
    }

    private static SkinnedMeshRenderer Make(Mesh mesh)
    {
        var figure = new SceneObject("figure").Add<SkinnedMeshRenderer>();
        figure.Mesh = mesh;
        for (var i = 0; i < Bones; i++)
            figure.Bones.Add(new SceneObject("bone", i == 0 ? figure.Owner : figure.Bones[(i - 1) / 3]!.Owner).Transform);
        figure.RootBone = figure.Bones[0];
        return figure;
    }

    /// <summary>The least code that bends as many vertices, for meshes that are drawn in the same way.</summary>
    private sealed class Bare
    {
        private readonly SkinnedMeshRenderer[] _figures;
        private readonly MeshRenderer[] _renderers;

        public Bare(SkinnedMeshRenderer[] figures)
        {
            _figures = figures;
            _renderers = [.. figures.Select(static figure =>
            {
                var renderer = new SceneObject("bare") { Active = false }.Add<MeshRenderer>();
                var source = figure.Mesh!;
                // Bend overwrites vertices and normals, so each renderer gets its own copies. The
                // source has to stay as it was, because every frame bends from it anew.
                renderer.Mesh = new() { Vertices = [.. source.Vertices], Normals = [.. source.Normals], Uvs = source.Uvs, Triangles = source.Triangles };
                return renderer;
            })];
        }

        public void Draw(Camera camera)
        {
            for (var i = 0; i < _renderers.Length; i++)
            {
                _figures[i].Owner.Active = false;
                _renderers[i].Owner.Active = true;
                Bend(_figures[i], _renderers[i].Mesh!);
            }
            camera.Render();
            // Hidden again, or the next frame of the engine's figures would draw these meshes too.
            foreach (var renderer in _renderers)
                renderer.Owner.Active = false;
        }

        private static void Bend(SkinnedMeshRenderer figure, Mesh bent)
        {
            figure.RootBone!.LocalRotation *= _turn;
            Span<Matrix4x4> matrices = stackalloc Matrix4x4[Bones];
            // Reads each world matrix once per figure, after the root has turned, instead of four
            // times per vertex.
            for (var i = 0; i < Bones; i++)
                matrices[i] = figure.Bones[i]!.World;
            var source = figure.Mesh!;
            for (var i = 0; i < VertexCount; i++)
            {
                var weights = source.BoneWeights[i];
                var (position, normal) = (source.Vertices[i], source.Normals[i]);
                // Transforms the vertex by each of its four bones and adds the results by their
                // shares. Normals go through TransformNormal below, which leaves out the
                // translation.
                bent.Vertices[i] = Vector3.Transform(position, matrices[weights.First]) * weights.Shares.X
                    + Vector3.Transform(position, matrices[weights.Second]) * weights.Shares.Y
                    + Vector3.Transform(position, matrices[weights.Third]) * weights.Shares.Z + Vector3.Transform(position, matrices[weights.Fourth]) * weights.Shares.W;
                bent.Normals[i] = Vector3.TransformNormal(normal, matrices[weights.First]) * weights.Shares.X + Vector3.TransformNormal(normal, matrices[weights.Second]) * weights.Shares.Y
                    + Vector3.TransformNormal(normal, matrices[weights.Third]) * weights.Shares.Z + Vector3.TransformNormal(normal, matrices[weights.Fourth]) * weights.Shares.W;
            }
            // Comes after the loop, when both arrays hold the new pose.
            bent.Apply();
        }
    }
}
