/*
 * Tests the shadow below an actor by reading the renderers that it changes, without drawing. The
 * constructor builds a root with one child for each drawn kind and gives the actor to InitShadow.
 * Create then sets the kind and colour and returns the renderer that became active, on which the
 * tests check opacity, place and shader values. The last test concerns a separate component, a
 * grid that lies on top of colliders.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Tests.Client.Stage;

public sealed class ActorShadowTests : GameTest
{
    /// <summary>
    /// Declares the values that the tests read back from the material; the colour that it paints
    /// plays no part here.
    /// </summary>
    private static readonly Shader _shader = new("shadow", "#pragma value _Direction 0 0 0 0\n#pragma value _SpriteHeight 0\n#pragma value _PaletteIndex 0\nvec4 paint() { return color; }");

    private readonly SceneObject _actor = new("actor");
    private readonly ActorShadow _shadow = new();

    /// <summary>
    /// The three children must have their names and materials before InitShadow, because Create and
    /// Shown find them by name and the shadow writes to their materials.
    /// </summary>
    public ActorShadowTests()
    {
        var root = new SceneObject("ActorShadow", _actor);
        foreach (var kind in (string[])["Black", "Real", "Reflect"])
            new SceneObject(kind, root).Add<SpriteRenderer>().SharedMaterial = new(_shader);
        _shadow.InitShadow(_actor.Transform);
    }

    /// <summary>
    /// Joins the names of the active kinds. Two at once would give "Black Real" and fail the
    /// comparison, so the tests also notice a kind that should have been hidden.
    /// </summary>
    private string Shown => string.Join(' ', _actor.Children[0].Children.Where(static kind => kind.Active).Select(static kind => kind.Name));

    [Theory]
    [InlineData(ActorShadowType.AST_None, "")]
    [InlineData(ActorShadowType.AST_Shadow, "Real")]
    [InlineData(ActorShadowType.AST_Reflect, "Reflect")]
    [InlineData(ActorShadowType.AST_Black, "Black")]
    public void Each_kind_of_shadow_shows_its_own_object(ActorShadowType type, string shown)
    {
        Create(type);
        Assert.Equal(shown, Shown);
        // With AST_None no shadow is active, and both this call and ClearShadow must accept that.
        _shadow.UpdateShadowPosition(0);
        _shadow.ClearShadow();
        Assert.Equal("", Shown);
    }

    /// <summary>
    /// The opacity starts at the 0.6 that Create sets and falls with height towards 0.05: at 1.5 it
    /// is halfway, (0.6 + 0.05) / 2 = 0.325. The actor's own alpha is multiplied in, so high up
    /// with alpha 0.5 there remains 0.05 × 0.5 = 0.025.
    /// </summary>
    [Theory]
    [InlineData(0, 1, 0.6f)]
    [InlineData(1.5f, 1, 0.325f)]
    [InlineData(9, 0.5f, 0.025f)]
    public void The_higher_an_actor_the_fainter_its_shadow(float height, float alpha, float seen)
    {
        var renderer = Create(ActorShadowType.AST_Black)!;
        _actor.Transform.Position = new(2, height, 1);
        _shadow.SetShadowAlpha(alpha);
        _shadow.UpdateShadowPosition(0);
        Assert.Equal(seen, renderer.Color.A, 1e-5);
        // The shadow takes X and Z from the actor but stays at 0.07 above the ground, however high
        // the actor is.
        Assert.True(renderer.Transform.Position.Near(new(2, 0.07f, 1)));
    }

    [Fact]
    public void A_shadow_leans_away_from_the_middle_of_the_stage_whichever_way_the_actor_faces()
    {
        var renderer = Create(ActorShadowType.AST_Shadow)!;
        _actor.Transform.Position = new(15, 0, 0);
        _actor.Transform.LocalScale = new(2);
        _shadow.UpdateShadowPosition(50);
        Assert.Equal(0.5f, renderer.Material.GetVector("_Direction").X);
        Assert.True(renderer.Transform.Position.Near(new(15, 0.3f, 2)));
        _actor.Transform.Rotation = GameDefine.LEFT;
        _shadow.UpdateShadowPosition(50);
        // The shadow is below the actor and turns with it, so the sign has to change for the
        // shadow to lean the same way on the stage.
        Assert.Equal(-0.5f, renderer.Material.GetVector("_Direction").X);
        Assert.Empty(Logged);
    }

    [Fact]
    public void A_reflection_has_the_look_and_height_of_its_actor()
    {
        var renderer = Create(ActorShadowType.AST_Reflect)!;
        // The sprite is assigned before the two updates because the reflection's height depends on
        // it; the palette row comes from the argument of RefreshShadowAvatar.
        renderer.Sprite = new(Texture.White, new(0, 0, 4, 256), default);
        _shadow.UpdateShadowTexture();
        _shadow.RefreshShadowAvatar(3);
        Assert.Equal(2.66f, renderer.Material.GetFloat("_SpriteHeight"), 1e-5);
        Assert.Equal(3, renderer.Material.GetFloat("_PaletteIndex"));
        Assert.True(_shadow.NeedRenderTexture());
    }

    [Fact]
    public void A_grid_on_the_ground_follows_the_steps_below_it()
    {
        // The box reaches from 0.5 to 1.5 in X with its top at 1, so of the columns at -1, 0 and 1
        // just the last stands on it. The grid floats 0.5 above what is below: 0.5 over the ground
        // and 1 + 0.5 = 1.5 over the box.
        new SceneObject("step").Add<BoxCollider>(box =>
        {
            box.Centre = new(1, 0.5f, 0);
            box.Size = new(1, 1, 10);
        });
        var net = new SceneObject("net").Add<MeshRenderer>();
        net.Add<GroundGridShadow>();
        Frames(2);
        var mesh = net.Mesh!;
        Assert.Equal([new(-1, 0.5f, 1), new(0, 0.5f, 1), new(1, 1.5f, 1)], mesh.Vertices[..3]);
        // Three by three points make four squares of two triangles, so 4 × 2 × 3 = 24 indices.
        // Point 3 begins the second row, and its (0.5, 0) shows that U grows from row to row.
        Assert.Equal((9, 24, new Vector2(0.5f, 0)), (mesh.Vertices.Length, mesh.Triangles.Length, mesh.Uvs[3]));
    }

    /// <summary>
    /// Returns null for a kind that shows nothing. The parameters must be set before CreateShadow,
    /// and the alpha of 0.6 is the starting value of the test for height.
    /// </summary>
    private SpriteRenderer? Create(ActorShadowType type)
    {
        _shadow.SetShadowParam(type, Color.Black with { A = 0.6f }, ambient: true, default);
        _shadow.CreateShadow();
        return Shown == "" ? null : _actor.Child("ActorShadow/" + Shown)!.Get<SpriteRenderer>();
    }
}
