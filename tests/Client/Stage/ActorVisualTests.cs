/*
 * Tests how an actor's tint, opacity, drawing order and palette reach its sprite renderer. The
 * tests pass time to UpdateActorColor themselves, so no frames run and the moments are exact.
 * Results are read from the renderer and its material, which the visual and the avatar classes
 * write to.
 */
using Zvk.Client.Combat;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Tests.Client.Stage;

public sealed class ActorVisualTests : GameTest
{
    private static readonly Shader _shader = new("figure", "#pragma value _AddColor 0 0 0 0\n#pragma value _PaletteIndex 0\nvec4 paint() { return color; }");

    private readonly SpriteRenderer _render = new SceneObject("actor").Add<SpriteRenderer>();
    private readonly ActorVisual _visual = new();

    public ActorVisualTests()
    {
        _render.SharedMaterial = new(_shader);
        _visual.InitAnimTrans(_render.Transform);
    }

    private Color Tint => _render.Material.GetColor("_AddColor");

    [Fact]
    public void A_highlight_stays_or_fades_until_its_time_is_over()
    {
        // A default colour means the standard highlight colour, not a transparent one.
        _visual.HighLightActor(default, 0.2f, fade: false);
        Assert.Equal(GameDefine.g_HighLightColor2D, Tint);
        _visual.UpdateActorColor(0.3f);
        Assert.Equal(Color.Clear, Tint);
        _visual.HighLightActor(Color.White, 1, fade: true);
        _visual.UpdateActorColor(0.25f);
        // A fading highlight loses strength evenly: after 0.25 of 1 second, 0.75 of the colour is
        // left.
        Assert.Equal(Color.White * 0.75f, Tint);
    }

    [Fact]
    public void An_actor_who_falls_turns_white_and_stays_white()
    {
        // The return value is how long the change to white takes. The next update, 0.15, is half
        // of it.
        Assert.Equal(0.3f, _visual.NotifyActorDeadColor());
        _visual.UpdateActorColor(0.15f);
        Assert.Equal(4, Tint.R, 1e-5);
        _visual.UpdateActorColor(1);
        // A second update after the end must not clear the tint, as it would with an ordinary
        // highlight.
        _visual.UpdateActorColor(1);
        Assert.Equal(GameDefine.g_WhiteColor2D, Tint);
        _visual.HighLightActor(Color.White, 0.1f, fade: false);
        // A time equal to the highlight's length already counts as over. The clear tint also shows
        // that a later highlight ends the lasting white.
        _visual.UpdateActorColor(0.1f);
        Assert.Equal(Color.Clear, Tint);
    }

    [Fact]
    public void A_mask_colour_keeps_the_opacity_and_the_drawing_order_changes_only_if_enabled()
    {
        _visual.SetAlpha(0.2f);
        // The mask has channels from 0 to 255 and the renderer from 0 to 1. The mask's own alpha
        // of 255 is ignored in favour of 0.2, and a default mask below means white, not black.
        _visual.SetMaskColor(new(255, 0, 0, 255));
        Assert.Equal(new Color(1, 0, 0, 0.2f), _render.Color);
        _visual.SetMaskColor(default);
        Assert.Equal(Color.White with { A = 0.2f }, _render.Color);
        _visual.TryRenderOrder(5);
        Assert.Equal(0, _render.SortingOrder);
        _visual.SetOrderEnable(true);
        _visual.TryRenderOrder(5);
        Assert.Equal(5, _render.SortingOrder);
    }

    [Fact]
    public void Clothes_choose_the_row_of_the_palette()
    {
        var avatar = Make<ActorAvatarPalette2D>();
        avatar.AddSpriteRenderer(_render);
        Assert.True(avatar.ChangePart(0, 4, imediately: true));
        // Even with the immediate flag, the row waits for RebuildAvatar here, because
        // InitAvatarPalette2D hasn't been called yet.
        Assert.Equal(0, Look());
        avatar.RebuildAvatar();
        Assert.Equal(4, Look());

        avatar.InitAvatarPalette2D("mira");
        // The renderer is added again after InitAvatarPalette2D, and from then on ChangePart takes
        // effect without a rebuild.
        avatar.AddSpriteRenderer(_render);
        Assert.True(avatar.ChangePart(0, 5, imediately: true));
        // Choosing the row that is already worn returns false and logs nothing, as the exact list
        // of messages below shows.
        Assert.False(avatar.ChangePart(0, 5, imediately: true));
        avatar.BuildFromList([1, 2]);
        Assert.Equal(5, Look());
        // The || goes on to the next call only after a false, so three log entries prove that all
        // three calls ran and were refused: part 1, row -1, and part 0 of a model.
        Assert.False(avatar.ChangePart(1, 0, true) || avatar.ChangePart(0, -1, true) || Make<ActorAvatarModel3D>().ChangePart(0, 1, true));
        Assert.Equal(["1", "-1", "0"], LoggedOf("Actor"));

        float Look() => _render.Material.GetFloat("_PaletteIndex");
    }
}
