/*
 * Checks what the packer makes of a model with a skin, by building one with SharpGLTF, saving it
 * among the sources of a small game and packing it. The constructor lays out the nodes; a test may
 * then change bones, shares, names or animations before Save adds the mesh and the skin. Open
 * loads the result, and vertices are compared with positions worked out from the SharpGLTF model,
 * with z mirrored. Save uses the fields as they are at that moment, and runs once in a test
 * because the helpers take the first mesh and the first skin.
 */
using System.Numerics;
using System.Runtime.InteropServices;
using SharpGLTF.Memory;
using SharpGLTF.Schema2;
using SharpGLTF.Validation;
using Zvk.Engine.Animation;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Asset = Zvk.Engine.Assets.Asset;
using Mesh = Zvk.Engine.Graphics.Mesh;

namespace Zvk.Tests.Packer;

/// <summary>An eel of two bones, made here as modelling programs would: with a pose of its own at rest, and all kinds of curves.</summary>
public sealed class ModelFigureTests : IDisposable
{
    private static readonly Vector3[] _places = [new(0, 0, 0), new(0, 1, 0), new(1, 1, 0.5f)];

    private readonly SmallGame _game = new();
    private readonly ModelRoot _model = ModelRoot.CreateModel();
    private readonly Node _neck;
    private readonly Node _head;

    /// <summary>
    /// Whole numbers kept as floats until Bones() turns them into bytes. Row by row they belong to
    /// the places above and the shares below: vertex 1 hangs a quarter on the neck (0) and three
    /// quarters on the head (1).
    /// </summary>
    private Vector4[] _bones = [new(0, 0, 0, 0), new(0, 1, 0, 0), new(1, 0, 0, 0)];
    private Vector4[] _shares = [new(1, 0, 0, 0), new(0.25f, 0.75f, 0, 0), new(1, 0, 0, 0)];

    public ModelFigureTests()
    {
        var scene = _model.UseScene("Sea");
        var deep = scene.CreateNode("Deep");
        deep.LocalTransform = Matrix4x4.CreateRotationY(0.4f) * Matrix4x4.CreateTranslation(0, 3, 1);
        _neck = deep.CreateNode("eel:neck");
        _neck.LocalTransform = Matrix4x4.CreateScale(2) * Matrix4x4.CreateRotationX(0.3f) * Matrix4x4.CreateTranslation(1, 0, 2);
        // Both bones have the same name, so a name alone can't tell them apart; their paths can.
        _head = _neck.CreateNode("eel:neck");
        _head.LocalTransform = Matrix4x4.CreateTranslation(0, 1, 0.5f);
    }

    public void Dispose()
    {
        // The tests don't destroy the eels they instantiate, so they are cleared from the World
        // here.
        World.Clear();
        _game.Dispose();
    }

    [Fact]
    public void A_model_with_bones_moves_as_in_the_modelling_program()
    {
        var wave = _model.CreateAnimation("Armature|Wave");
        // A negated quaternion is the same rotation, but its dot product with the identity is
        // about -0.56: blending the numbers as they stand would turn the long way round.
        wave.CreateRotationChannel(_neck, new Dictionary<float, Quaternion> { [0] = Quaternion.Identity, [1] = -Quaternion.CreateFromYawPitchRoll(1, 2, 0.5f), [2] = Quaternion.Identity });
        // Each key holds an incoming tangent, a value and an outgoing tangent, so this curve is
        // cubic.
        wave.CreateTranslationChannel(_head, new Dictionary<float, (Vector3, Vector3, Vector3)> { [0] = (default, default, Vector3.UnitZ), [2] = (-Vector3.UnitX, Vector3.One, default) });
        // A stepped curve: the scale stays at one until 1.5 and then jumps, between the samples at
        // 1.4 and 1.7 below.
        wave.CreateScaleChannel(_head, new Dictionary<float, Vector3> { [0] = Vector3.One, [1.5f] = new(2, 1, 3) }, linear: false);
        _model.CreateAnimation("Dive").CreateTranslationChannel(_neck, new Dictionary<float, Vector3> { [0] = Vector3.UnitZ });
        var hat = _head.CreateNode("Hat");
        Save("Models/eel.glb", wearing: hat);
        _game.Write("Window/Pool/Pool.template", "Pool\n  Eel < Models/eel\n    [SkinnedMeshRenderer]\n      SortingOrder: 7");
        Assert.Empty(_game.Pack());

        var eel = ((Template)Open("window/pool/pool")).Instantiate().Child("Eel")!;
        var (renderer, clips) = (eel.Get<SkinnedMeshRenderer>()!, eel.Get<ClipAnimation>()!);
        Assert.Equal((7, WrapMode.Loop, WrapMode.Once), (renderer.SortingOrder, clips["Armature_Wave"]!.Wrap, clips["Dive"]!.Wrap));
        // The skin has only two joints; the third bone is there for the hat, whose vertices are
        // read through a bone too.
        Assert.Equal(("eel_neck", 3), (renderer.RootBone!.Name, renderer.Bones.Count));
        foreach (var time in (float[])[0, 0.3f, 1, 1.4f, 1.7f])
        {
            clips["Armature_Wave"]!.Time = time;
            clips.Sample();
            for (var vertex = 0; vertex < _shares.Length; vertex++)
            {
                // The hat's three vertices come first in the packed mesh and the body's after
                // them, so the body's vertex 1 is number 4.
                AssertMirrored(PositionOf(vertex, (int)_bones[vertex].X, _head.GetWorldMatrix(wave, time), _neck.GetWorldMatrix(wave, time)), PositionOf(renderer, _shares.Length + vertex));
                // A mesh without bones of its own moves with its node.
                AssertMirrored(Vector3.Transform(_places[vertex], hat.GetWorldMatrix(wave, time)), PositionOf(renderer, vertex));
            }
        }

        // The other animation doesn't move the head: it returns to its place at rest.
        clips.Play("Dive");
        clips.Sample();
        AssertMirrored(_head.LocalTransform.Translation, eel.Child("Bones/Deep/eel_neck/eel_neck")!.Transform.LocalPosition);
    }

    [Fact]
    public void A_vertex_follows_its_four_strongest_bones_and_their_weights_add_up_to_one()
    {
        // Save writes these bones for both sets, so vertex 0 has six shares on two bones. The four
        // largest, 0.4, 0.3, 0.2 and 0.15, add up to 1.05 and are divided by it; shares of the
        // same bone aren't merged.
        _bones = [new(0, 1, 0, 1), new(0, 0, 0, 0), new(1, 0, 0, 0)];
        _shares = [new(0.1f, 0.2f, 0.3f, 0), new(1, 0, 0, 0), new(0.5f, 0, 0, 0)];
        Save("eel.glb", [new(0.05f, 0.4f, 0.15f, 0), default, default]);
        Assert.Empty(_game.Pack());
        var weights = ((Mesh)Open("eelmesh")).BoneWeights;
        Assert.Equal(new Vector4(0.4f, 0.3f, 0.2f, 0.15f) / 1.05f, weights[0].Shares, static (a, b) => (a - b).Length() < 1e-5f);
        Assert.Equal((new(1, 0, 0, 0), new(1, 0, 0, 0)), (weights[1].Shares, weights[2].Shares));
        Assert.Equal((0, 1), (weights[1].First, weights[2].First));
    }

    [Theory]
    [InlineData(5, 0, "Sea", "without compression (Accessor[1] JOINTS_0[2]: Is out of bounds)")]
    [InlineData(1, 0.7f, "Sea", "skewed")]
    [InlineData(1, 0, "Air", "another scene")]
    public void A_broken_model_is_reported_once_with_its_file(int bone, float skew, string scene, string message)
    {
        // Save puts the body into the default scene, so with "Air" the body lies there while its
        // bones stay in "Sea".
        _model.DefaultScene = _model.UseScene(scene);
        // With 0.7 the first two rows aren't at right angles, so no mixture of moving, turning and
        // scaling gives this matrix. With 0 it is the identity.
        _neck.LocalMatrix = new(1, skew, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1);
        _game.Write("Window/Pool/Pool.template", "Pool\n  Eel < Pond/eel");
        // The skin has bones 0 and 1, so 5 is out of bounds. The message numbers accessors in the
        // order Save creates them: places 0, bones 1.
        _bones[2] = new(bone, 0, 0, 0);
        Save("Pond/eel.glb");
        var mistake = Assert.Single(_game.Pack());
        Assert.EndsWith("eel.glb", mistake.File, StringComparison.Ordinal);
        Assert.Contains(message, mistake.Message, StringComparison.Ordinal);
    }

    [Theory]
    [InlineData("..", ".")]
    [InlineData(" neck ", "head. ")]
    public void Clips_find_their_bones_whatever_both_are_called(string neck, string clip)
    {
        var path = $"Odd{neck.Length}/eel";
        (_neck.Name, _head.Name) = (neck, clip);
        _model.CreateAnimation("nothing moves");
        _model.CreateAnimation(clip).CreateTranslationChannel(_neck, new Dictionary<float, Vector3> { [0] = Vector3.UnitZ });
        _model.CreateAnimation(neck).CreateRotationChannel(_neck, new Dictionary<float, Quaternion> { [0] = Quaternion.Identity, [1e9f] = Quaternion.CreateFromYawPitchRoll(2, 0, 0) });
        Save(path + ".glb");
        Assert.Empty(_game.Pack());
        var eel = ((Template)Open(path.ToLowerInvariant())).Instantiate();
        var clips = eel.Get<ClipAnimation>()!;
        // Three animations went in, but the one without channels becomes no clip.
        Assert.Equal(2, clips.States.Count);
        clips.Play(clips.States[0].Name);
        clips.Sample();
        // The neck rests at (1, 0, 2), so it gets here only if the clip has found it.
        Assert.Equal(-Vector3.UnitZ, eel.Get<SkinnedMeshRenderer>()!.Bones[0]!.LocalPosition);
    }

    private static void AssertMirrored(Vector3 there, Vector3 here) => Assert.Equal(there with { Z = -there.Z }, here, static (a, b) => (a - b).Length() < 0.02f);

    private void Save(string path, Vector4[]? more = null, Node? wearing = null)
    {
        var part = _model.CreateMesh("eel").CreatePrimitive();
        part.SetVertexAccessor("POSITION", Accessor(_places, DimensionType.VEC3));
        part.SetVertexAccessor("JOINTS_0", Bones());
        part.SetVertexAccessor("WEIGHTS_0", Accessor(_shares, DimensionType.VEC4));
        if (more is not null)
        {
            part.SetVertexAccessor("JOINTS_1", Bones());
            part.SetVertexAccessor("WEIGHTS_1", Accessor(more, DimensionType.VEC4));
        }
        var skin = _model.CreateSkin();
        // These aren't the inverses of the bones' places at rest, so bind poses worked out from
        // the nodes would fail the comparison.
        skin.BindJoints([(_neck, Matrix4x4.CreateTranslation(0.5f, 0, 0)), (_head, Matrix4x4.CreateRotationZ(1))]);
        var body = _model.DefaultScene.CreateNode("Body");
        (body.Mesh, body.Skin) = (_model.LogicalMeshes[0], skin);
        wearing?.Mesh = body.Mesh;
        _game.Write(path, "");
        // The writer doesn't check the model, so that broken ones get as far as the packer.
        _model.SaveGLB(Path.Combine(_game.Sources, path), new WriteSettings { Validation = ValidationMode.Skip });
    }

    /// <summary>
    /// Copies the raw memory of the values, so the dimension must fit T: VEC3 for Vector3, VEC4 for
    /// Vector4.
    /// </summary>
    private Accessor Accessor<T>(T[] values, DimensionType dimension) where T : unmanaged
    {
        var accessor = _model.CreateAccessor();
        accessor.SetVertexData(_model.UseBufferView(MemoryMarshal.AsBytes(values.AsSpan()).ToArray()), 0, values.Length, new AttributeFormat(dimension, EncodingType.FLOAT, false));
        return accessor;
    }

    private Accessor Bones()
    {
        var accessor = _model.CreateAccessor();
        var bytes = _bones.SelectMany(static vertex => new[] { (byte)vertex.X, (byte)vertex.Y, (byte)vertex.Z, (byte)vertex.W }).ToArray();
        accessor.SetVertexData(_model.UseBufferView(bytes), 0, _bones.Length, new AttributeFormat(DimensionType.VEC4, EncodingType.UNSIGNED_BYTE, false));
        return accessor;
    }

    /// <summary>The position of a vertex according to the model file.</summary>
    private Vector3 PositionOf(int vertex, int first, Matrix4x4 head, Matrix4x4 neck)
    {
        var skin = _model.LogicalSkins[0];
        // Vectors are rows, so the bind matrix works first and the bone's world matrix after it.
        // The order is that of BindJoints: neck, head.
        var matrices = new[] { skin.InverseBindMatrices[0] * neck, skin.InverseBindMatrices[1] * head };
        // The second share is put on bone 1 without looking at _bones, which holds while vertex 1
        // is the only one with a second share.
        return Vector3.Transform(_places[vertex], matrices[first]) * _shares[vertex].X + Vector3.Transform(_places[vertex], matrices[1]) * _shares[vertex].Y;
    }

    private static Vector3 PositionOf(SkinnedMeshRenderer renderer, int vertex)
    {
        var (mesh, weights) = (renderer.Mesh!, renderer.Mesh!.BoneWeights[vertex]);
        return At(weights.First) * weights.Shares.X + At(weights.Second) * weights.Shares.Y;

        Vector3 At(int bone) => Vector3.Transform(mesh.Vertices[vertex], mesh.BindPoses[bone] * renderer.Bones[bone]!.World);
    }

    private Asset Open(string path)
    {
        var open = new Dictionary<string, Asset>();
        // Opened bundles are kept, so assets that refer to the same name get the same object. Each
        // call of Open starts again with none.
        Bundle.Resolve = name => open.TryGetValue(name, out var known) ? known : open[name] = Bundle.Open(Path.Combine(_game.Output, "Patch", name))!.Take()!;
        return Bundle.Resolve("assetbundle/" + path)!;
    }
}
