/*
 * Checks skinned drawing by looking at single points of pictures from a camera. The constructor
 * builds a strip whose bones are children of its object; the tests then turn, move or destroy
 * bones, or spoil the mesh, and take a new Screenshot. AssertShown tells a straight strip from a
 * bent one. Strip makes a fresh mesh per call, so spoiling one leaves the next whole.
 */
using System.Numerics;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;

namespace Zvk.Tests.Engine.Graphics;

/// <summary>A strip from −1 to 1 with a bone for each half. "Root" stands at its left end, "Tip" in its middle.</summary>
public class SkinnedMeshTests : DrawingTest
{
    private readonly SceneObject _strip;
    private readonly Transform _root;
    private readonly Transform _tip;
    private readonly SkinnedMeshRenderer _renderer;

    public SkinnedMeshTests()
    {
        _strip = new("Strip");
        _root = new SceneObject("Root", _strip).Transform;
        _root.LocalPosition = new(-1, 0, 0);
        _tip = new SceneObject("Tip", _root.Owner).Transform;
        _tip.LocalPosition = new(1, 0, 0);
        _renderer = _strip.Add<SkinnedMeshRenderer>(renderer => (renderer.Mesh, renderer.Bones, renderer.RootBone) = (Strip(), [_root, _tip], _root));
    }

    [Fact]
    public void A_mesh_bends_with_its_bones()
    {
        var camera = Camera();
        AssertShown(Screenshot(camera), right: true, above: false);
        _tip.LocalEuler = new(0, 0, 90);
        AssertShown(Screenshot(camera), right: false, above: true);
        // The whole figure goes along with its object.
        _strip.Transform.Position = new(0, -0.5f, 0);
        // The upright half now spans -0.5 to 0.5. Were the object's move added once more to bones
        // that already follow it as children, that half would end at 0 and this point would be
        // black.
        AssertColor(Color.White, Screenshot(camera), 0, 0.4f);
    }

    [Fact]
    public void Where_a_bone_is_missing_the_mesh_follows_the_root_bone()
    {
        var camera = Camera();
        _tip.LocalEuler = new(0, 0, 90);
        Screenshot(camera);
        _tip.Owner.DestroyNow();
        AssertShown(Screenshot(camera), right: true, above: false);
        _root.LocalEuler = new(0, 0, 30);
        // This point lies 1.5 along the strip from the root at -1, in the half that the tip held.
        // The turn by 30 degrees lifts it to 1.5 * sin 30° = 0.75.
        AssertColor(Color.White, Screenshot(camera), -1 + 1.5f * MathF.Cos(MathF.PI / 6), 0.75f);
        _root.Owner.DestroyNow();
        foreach (var bones in (List<Transform?>?[])[[null], null])
        {
            _renderer.Bones = bones!;
            AssertShown(Screenshot(camera), right: true, above: false);
        }
        Assert.Empty(Logged);
    }

    [Fact]
    public void The_places_of_the_bones_decide_whether_a_mesh_is_seen_and_what_it_covers()
    {
        var camera = Camera();
        // Its object is far out of the picture, and nearer than the square.
        _strip.Transform.Position = new(50, 0, -5);
        _root.Position = new(-1, 0, 5);
        var blended = new Material(Shader.Sprite);
        _renderer.SharedMaterial = blended;
        Square(new(1, 0, 0), 0.5f, 0).SharedMaterial = blended;
        var shown = Screenshot(camera);
        // The bones put the strip at depth 5, behind the square. Sorting by the object's own -5
        // would draw it last and turn this point white.
        AssertColor(new(1, 0, 0), shown, 0.5f, 0);
        AssertColor(Color.White, shown, 0.9f, 0);
        _root.Position = new(-1, 0, -1);
        AssertColor(Color.White, Screenshot(camera), 0.5f, 0);
    }

    [Fact]
    public void Bones_are_read_as_they_were_packed_and_a_mesh_with_an_unknown_bone_is_refused()
    {
        var mesh = Strip();
        var bundle = Open(mesh)!;
        var read = (Mesh)bundle.Take()!;
        bundle.Unload(withAssets: false);
        Assert.Equal(mesh.BoneWeights, read.BoneWeights);
        Assert.Equal(mesh.BindPoses, read.BindPoses);
        // The weights name bones 0 and 1, so a single bind pose leaves index 1 without a partner.
        mesh.BindPoses = [Matrix4x4.Identity];
        Assert.Null(Open(mesh));

        static Bundle? Open(Mesh mesh) => Bundle.Open(new BundleFile(AssetKind.Mesh, "mesh", "Mesh", [], MeshFile.Write(mesh)).Write());
    }

    [Fact]
    public void Wrong_mesh_data_from_a_script_spoils_nothing_but_the_mesh()
    {
        var camera = Camera();
        Square(new(1, 0, 0), 0, 0.5f);
        foreach (var spoil in (Action<Mesh>[])
        [
            static mesh => mesh.Uvs = null!,
            static mesh => mesh.Colors = null!,
            static mesh => mesh.Triangles = null!,
            static mesh => mesh.Triangles = [.. mesh.Triangles, 0, 1, -1],
            static mesh => mesh.Triangles = [.. mesh.Triangles, 0, 1, mesh.Vertices.Length],
        ])
        {
            var mesh = _renderer.Mesh = Strip();
            spoil(mesh);
            var shown = Screenshot(camera);
            AssertColor(new(1, 0, 0), shown, 0, 0.5f);
            // Null uvs or colours keep the 12 indices and the strip stays white; null triangles or
            // a bad index must draw nothing here. Length is read after null was set, so the
            // property has to return an array.
            AssertColor(mesh.Triangles.Length == Strip().Triangles.Length ? Color.White : Color.Black, shown, -0.7f, 0);
        }
    }

    /// <summary>
    /// The bind poses undo the places of the bones at rest: the root at -1 needs a shift by 1, the
    /// tip at 0 none. The middle vertices are held half and half, so the strip bends there without
    /// tearing.
    /// </summary>
    private static Mesh Strip() => new()
    {
        Vertices = [new(-1, -0.1f, 0), new(-1, 0.1f, 0), new(0, -0.1f, 0), new(0, 0.1f, 0), new(1, -0.1f, 0), new(1, 0.1f, 0)],
        Triangles = [0, 1, 2, 2, 1, 3, 2, 3, 4, 4, 3, 5],
        BoneWeights = [Held(1), Held(1), Held(0.5f), Held(0.5f), Held(0), Held(0)],
        BindPoses = [Matrix4x4.CreateTranslation(1, 0, 0), Matrix4x4.Identity],
    };

    private static BoneWeights Held(float byRoot) => new(0, 1, 0, 0, new(byRoot, 1 - byRoot, 0, 0));

    private static void AssertShown(Picture picture, bool right, bool above)
    {
        AssertColor(Color.White, picture, -0.7f, 0);
        AssertColor(right ? Color.White : Color.Black, picture, 0.7f, 0);
        AssertColor(above ? Color.White : Color.Black, picture, 0, 0.7f);
    }
}
