/*
 * Checks which of two overlapping things ends up visible. For sprites one test goes through the
 * sorting rules and lets the weaker rules argue for the wrong square; for solid meshes another
 * compares depth alone. Green is the colour that must win in the first test.
 */
using Zvk.Engine.Graphics;

namespace Zvk.Tests.Engine.Graphics;

public class OrderTests : DrawingTest
{
    private static readonly Color _red = new(1, 0, 0);
    private static readonly Color _green = new(0, 1, 0);
    private static readonly Color _blue = new(0, 0, 1);

    [Theory]
    [InlineData("layer")]
    [InlineData("order")]
    [InlineData("queue")]
    [InlineData("distance")]
    [InlineData("age")]
    public void Sprites_are_ordered_by_layer_order_queue_distance_and_age_in_this_sequence(string rule)
    {
        // Later names lie above earlier ones. The base class declares the plain list again when
        // the test is over.
        SortingLayers.Declare("Default", "Front");
        var camera = Camera();
        // The tested rule puts the green square above, although each rule that is set up after it would put the red one there.
        var (below, above) = rule == "age" ? (Square(_red, 0, 0), Square(_green, 0, 0)) : Swap(Square(_green, 0, 0), Square(_red, 0, 0));
        if (rule == "layer")
        {
            above.SortingLayer = "Front";
            below.SortingOrder = int.MaxValue;
        }
        if (rule == "order")
        {
            // The two lowest orders must still be told apart; as floats they would be equal.
            above.SortingOrder = int.MinValue + 1;
            below.SortingOrder = int.MinValue;
            below.Material.RenderQueue = 4000;
        }
        if (rule == "queue")
        {
            above.Material.RenderQueue = 3001;
            // Red comes nearer to the camera at z -10, so distance alone would put it on top.
            below.Transform.Position = new(0, 0, -1);
        }
        if (rule == "distance")
            below.Transform.Position = new(0, 0, 1);

        AssertColor(_green, Screenshot(camera), 0, 0);
    }

    [Fact]
    public void Solid_meshes_hide_only_what_lies_behind_them()
    {
        var camera = Camera();
        // Red lies behind the wall at z 0 and blue before it. The wall is 1 high, so the point at
        // y 0.8 stays black.
        Square(_red, -0.5f, 0, 1);
        Square(_blue, 0.5f, 0, -1);
        var mesh = new SceneObject("Wall").Add<MeshRenderer>();
        mesh.Mesh = Mesh.Quad;
        mesh.Material.Color = _green;
        mesh.Transform.LocalScale = new(3, 1, 1);

        var picture = Screenshot(camera);

        AssertColor(_green, picture, -0.5f, 0);
        AssertColor(_blue, picture, 0.5f, 0);
        AssertColor(Color.Black, picture, 0, 0.8f);
    }

    private static (SpriteRenderer, SpriteRenderer) Swap(SpriteRenderer above, SpriteRenderer below) => (below, above);
}
