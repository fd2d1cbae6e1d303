/*
 * Checks what Surroundings give to drawing, namely sky, ambient light and light maps, and how
 * meshes and textures come back from a packed bundle. The drawing tests build a scene with
 * Surround and Square and compare points of a Screenshot with colours worked out from small
 * shaders. The bundle tests write an asset to bytes and open these again; a mesh with a wrong
 * index must give null.
 */
using System.Numerics;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;

namespace Zvk.Tests.Engine.Graphics;

public class SurroundingsTests : DrawingTest
{
    /// <summary>
    /// The alpha of the light map fades out the ambient light: at 1 the map's colour replaces it,
    /// at 0 it stays in full. The test that uses this text puts the declaration of the uniform in
    /// front.
    /// </summary>
    private const string Lit = """
        vec4 paint()
        {
            vec4 light = lightMap;
            return vec4(color.rgb * _AmbientLight.rgb * (1.0 - light.a) + light.rgb, 1.0);
        }
        """;

    [Fact]
    public void The_sky_stays_in_place_when_the_camera_moves_and_shifts_when_it_turns()
    {
        var camera = Camera();
        (camera.Orthographic, camera.FieldOfView, camera.Clear) = (false, 90, ClearKind.Sky);
        Surround().Sky = new(new Shader("Sky", "vec4 paint() { return vec4(normal.x > 0.0 ? 1.0 : 0.0, normal.y > 0.0 ? 1.0 : 0.0, 0.0, 1.0); }"));
        camera.Transform.Position = new(500, -30, 80);

        var ahead = Screenshot(camera);
        camera.Transform.LocalEuler = new(0, 80, 0);
        var aside = Screenshot(camera);

        AssertColor(new(1, 1, 0), ahead, 0.5f, 0.5f);
        AssertColor(new(0, 0, 0), ahead, -0.5f, -0.5f);
        // After a turn by 80 degrees even the left of the picture looks toward positive x, so red
        // appears where it was black before.
        AssertColor(new(1, 0, 0), aside, -0.5f, -0.5f);
    }

    [Fact]
    public void Each_renderer_shows_its_part_of_a_light_map_as_long_as_the_surroundings_exist()
    {
        var map = new Texture(2, 1, "Map") { Filter = TextureFilter.Nearest };
        (map.Picture![0, 0], map.Picture[1, 0]) = (new(0, 0, 255), new(0, 255, 0));
        var surroundings = Surround();
        (surroundings.LightMaps, surroundings.AmbientLight, surroundings.AmbientIntensity) = ([null, map], new(1, 0.5f, 0.5f), 0.5f);
        var material = new Material(new Shader("Lit", "uniform vec4 _AmbientLight;\n" + Lit));
        var plain = Square(material, -1);
        var whole = Square(material, 0);
        var part = Square(material, 1);
        whole.LightMapIndex = part.LightMapIndex = 1;
        // Scale 0.5 and offset 0.5 across pick the right half of the map. The point at 0.8 is 0.3
        // into this square, and 0.3 * 0.5 + 0.5 = 0.65 falls on green, where the whole map would
        // show blue.
        part.LightMapArea = new(0.5f, 1, 0.5f, 0);
        var camera = Camera();

        var lit = Screenshot(camera);
        surroundings.Owner.DestroyNow();
        var bare = Screenshot(camera);

        // Without a light map, ambient colour times intensity remains: (1, 0.5, 0.5) * 0.5.
        AssertColor(new(0.5f, 0.25f, 0.25f), lit, -1, 0);
        AssertColor(new(0, 0, 1), lit, -0.2f, 0);
        AssertColor(new(0, 1, 0), lit, 0.2f, 0);
        AssertColor(new(0, 1, 0), lit, 0.8f, 0);
        // With the surroundings gone, the light map is no longer used and the ambient light is
        // plain white.
        AssertColor(new(1, 1, 1), bare, 0.8f, 0);
        Assert.Equal(-1, plain.LightMapIndex);
    }

    [Fact]
    public void A_mesh_is_read_as_it_was_packed_and_a_damaged_one_is_refused()
    {
        var mesh = new Mesh
        {
            Vertices = [new(-0.5f, -0.5f, 0), new(0, 0.5f, 0), new(0.5f, -0.5f, 0)],
            LightUvs = [Vector2.Zero, Vector2.UnitY, Vector2.One],
            Triangles = [0, 1, 2],
        };

        var bundle = Open(mesh)!;
        var read = (Mesh)bundle.Take()!;
        bundle.Unload(withAssets: false);
        // Index 3 is one past the last of three vertices. The change comes after the packing, so
        // what was read must still have the old triangles.
        mesh.Triangles = [0, 1, 3];

        Assert.Equal(mesh.Vertices, read.Vertices);
        Assert.Equal(mesh.LightUvs, read.LightUvs);
        Assert.Equal([0, 1, 2], read.Triangles);
        Assert.Null(Open(mesh));

        static Bundle? Open(Mesh mesh) => Bundle.Open(new BundleFile(AssetKind.Mesh, "mesh", "Mesh", [], MeshFile.Write(mesh)).Write());
    }

    [Theory]
    [InlineData(TextureWrap.Repeat, 1, 1)]
    [InlineData(TextureWrap.RepeatAcross, 1, 0)]
    [InlineData(TextureWrap.Clamp, 0, 0)]
    public void Textures_from_bundles_repeat_as_they_were_packed_and_have_smaller_copies(TextureWrap wrap, float across, float above)
    {
        // Red in its left and in its lower half: where the picture is repeated, it begins with red again.
        var picture = new Picture(64, 64);
        for (var i = 0; i < 64 * 64; i++)
            picture.Pixels[i] = i % 64 < 32 || i / 64 < 32 ? new(255, 0, 0) : new(0, 0, 255);
        var bundle = Bundle.Open(new BundleFile(AssetKind.Texture, "wrapped", "Wrapped", [], TextureFile.Write(picture, TextureFilter.Smooth, wrap, smallerCopies: true)).Write())!;
        var material = new Material(Shader.Solid) { MainTexture = (Texture)bundle.Take()!, MainTextureScale = new(1.5f, 1.5f) };
        bundle.Unload(withAssets: false);
        Square(material, 0);

        var shown = Screenshot(Camera());

        // At 1.4 of the picture's width and 0.9 of its height, and the other way round.
        AssertColor(new(across, 0, 1 - across), shown, 0.43f, 0.1f);
        // Here 1.4 lies upward. Repeating gives 0.4, in the red lower half, while clamping stays
        // at the top edge, where 0.9 across is blue.
        AssertColor(new(above, 0, 1 - above), shown, 0.1f, 0.43f);
    }

    private static Surroundings Surround() => new SceneObject("Surroundings").Add<Surroundings>();

    private static MeshRenderer Square(Material material, float x)
    {
        var renderer = new SceneObject("Square").Add<MeshRenderer>();
        (renderer.Mesh, renderer.SharedMaterial) = (Mesh.Quad, material);
        renderer.Transform.Position = new(x, 0, 0);
        return renderer;
    }
}
