/*
 * Shows effects from the pool, lets frames pass and checks when they are hidden, reused, cleared
 * or destroyed. Show asks the pool for the same temporary effect each time, so whether two calls
 * give the same object tells if it was reused. A return takes effect in a later frame, which is
 * why tests run frames after ReturnEffect. The last test covers sequences, which play one effect
 * after another as children of their owner.
 */
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Objects;
using Zvk.Client.Stage.Effects;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;

namespace Zvk.Tests.Client.Stage;

public sealed class EffectPoolTests : GameTest
{
    private const string Hit = "pole-hit";

    /// <summary>Seconds that the effect is shown: the last embers start after 0.04 and live for 0.8, and the pool adds 0.1.</summary>
    private const float Length = 0.94f;

    private readonly EffectPoolManager _pool;

    public EffectPoolTests()
    {
        AppFacade.Instance.StartUp(new SceneObject("managers"));
        AppFacade.Instance.AddManager<ResourceManager>();
        AppFacade.Instance.AddManager<EffectPoolManager>();
        _pool = EffectPoolManager.Instance!;
    }

    /// <summary>
    /// Speeds of 5 and -1 are not accepted: the effect plays at 1 instead, and a line is logged.
    /// </summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(2, 2)]
    [InlineData(5, 1)]
    [InlineData(-1, 1)]
    public void An_effect_returns_to_the_pool_when_it_has_been_played(float speed, float played)
    {
        var effect = Show(speed)!;
        Assert.Equal((Hit, true, played), (effect.Name, effect.Active, effect.GetBelow<ParticleSystem>()!.SimulationSpeed));
        Assert.Equal(played != speed, Logged.Count > 0);

        // With fixed steps of 1/30 s, a speed of 1 gives 0.94 * 30 = 28 whole steps and a speed of
        // 2 gives 14. One step earlier the effect must still be showing.
        var steps = (int)(Length / played / Clock.FixedStep);
        Frames(steps - 1);
        Assert.True(effect.Active);
        // The return is accepted, but the effect stays active until frames have run.
        Assert.True(_pool.ReturnEffect(effect, 0) && effect.Active);
        Frames(3);
        Assert.False(effect.Active);
        // It lies in the pool by now, so there is nothing left to return.
        Assert.False(_pool.ReturnEffect(effect, 0));
        Assert.Same(effect, Show());
    }

    [Fact]
    public void A_looping_effect_plays_until_it_is_returned_and_can_fade_out()
    {
        var effect = Show(loop: true)!;
        Frames(100);
        Assert.True(effect.Active);
        // The fade of 0.2 s takes 6 frames of 1/30 s. After 5 the effect is still there, after 8
        // it is gone.
        _pool.ReturnEffect(effect, 0.2f);
        Frames(5);
        Assert.True(effect.Active);
        Frames(3);
        Assert.False(effect.Active);
    }

    [Fact]
    public void A_registered_effect_can_be_shown_once_the_pool_has_loaded_it()
    {
        Assert.NotNull(_pool.AddEffect(Hit, 2, GameLogic.g_EFFECT_FRONT, 0, persistent: false));
        // The name is registered already, so the second call gives null.
        Assert.Null(_pool.AddEffect(Hit, 0, GameLogic.g_EFFECT_BEHIND, 0, persistent: true));
        _pool.AddEffect("no such effect", 0, GameLogic.g_EFFECT_FRONT, 0, persistent: false);
        // Being registered is not enough, the effect has to be loaded by one of the Init routines
        // first.
        Assert.Null(Show());

        var done = _pool.StartRoutine(_pool.InitPool(async: true, 0, 4));
        // Added while the first routine is running. The check at the end asks for it after the
        // second routine, which loads what is still waiting.
        _pool.AddEffect("heal", 0, GameLogic.g_EFFECT_FRONT, 0, persistent: false);
        Wait(() => done.IsDone);
        Assert.Equal(3, World.Find(Hit)!.Children.Count);
        Assert.Equal(GameLogic.g_EFFECT_FRONT, Show()!.GetBelow<Renderer>()!.SortingLayer);
        var later = _pool.StartRoutine(_pool.InitPoolInFight(async: true, 0.1f, 2));
        Wait(() => later.IsDone);
        Assert.NotNull(_pool.GetEffect("heal", null, default, Quaternion.Identity, Vector3.One, 1, false, "", 0, false));
    }

    [Fact]
    public void An_effect_that_finishes_loading_after_the_pool_was_cleared_is_dropped()
    {
        _pool.AddEffect(Hit, 1, GameLogic.g_EFFECT_FRONT, 0, persistent: false);
        var warm = _pool.StartRoutine(_pool.InitPool(async: true, 0, 0));
        // Clears the pool while the effect is still loading. The routine has to notice this when
        // the load ends, and leave neither the pool's own object for the effect nor a loose copy
        // in the world.
        _pool.ClearAllEffect();
        Wait(() => warm.IsDone);
        Assert.Null(World.Find(Hit));
        Assert.DoesNotContain(World.Roots, static root => root.Name.StartsWith(Hit, StringComparison.Ordinal));
        // The clearing does not block the name: the effect can be loaded afresh.
        Assert.NotNull(Show());
    }

    [Fact]
    public void An_effect_of_the_interface_gets_its_layers_also_without_a_callback()
    {
        ResourceManager.Instance!.GetUIEffectAsync("P_click_01_L", default, Quaternion.Identity, 0, "HUD");
        // There is no callback that hands over the effect, so it is found by its name once it has
        // appeared.
        Wait(static () => World.Find("P_click_01_L") is not null);
        var piece = World.Find("P_click_01_L")!.GetBelow<Renderer>()!;
        Assert.Equal((GameLogic.g_LayerUINormal, "HUD"), (Layers.NameOf(piece.Owner.Layer), piece.SortingLayer));
    }

    /// <summary>Layer, opacity and inactive parts are reset before an effect is used again.</summary>
    [Fact]
    public void A_reused_effect_looks_like_a_new_one()
    {
        var effect = Show(loop: true)!;
        var piece = effect.GetBelow<Renderer>()!;
        var (layer, order) = (piece.Owner.Layer, piece.SortingOrder);
        // From here on the layer, opacity, activity and parent are spoilt, so that anything the
        // pool forgets to reset shows up in the comparison below.
        GameUtility.SetRenderLayer(effect, GameLogic.g_LayerSceneFront);
        new EffectParts(effect).SetAlpha(0);
        piece.Owner.Active = false;
        effect.SetParent(new SceneObject("somebody"));
        _pool.ReturnEffect(effect, 0);
        Frames(1);

        Assert.Same(effect, Show());
        // The sorting order is not restored but goes up by one with the second showing.
        Assert.Equal((layer, 1, true, order + 1), (piece.Owner.Layer, piece.Opacity, piece.Owner.Active, piece.SortingOrder));
        // Destroyed from outside while in use. The pool must not hand out the dead object again.
        effect.DestroyNow();
        Frames(1);
        Assert.NotSame(effect, Show());
    }

    [Fact]
    public void Only_temporary_effects_that_are_not_in_use_are_cleared()
    {
        var shown = Show(loop: true)!;
        // An effect in use is not counted, so the clearing below can not take it away while it is
        // showing. Once returned it counts, and is destroyed.
        Assert.Equal(0, _pool.GetTemperoryEffectCount());
        _pool.ReturnEffect(shown, 0);
        Frames(1);
        Assert.Equal(1, _pool.GetTemperoryEffectCount());
        _pool.TryToClearTemperoryEffect();
        Assert.True(shown.IsDestroyed);
        Assert.NotNull(Show());
    }

    /// <summary>
    /// The second string lists what is seen every 0.3 s. With two steps of 0.5 s, the samples at
    /// 0.3, 0.6, 0.9 and 1.2 s give step 0, step 1 twice and then nothing.
    /// </summary>
    [Theory]
    [InlineData("0.5 0.5", "0 1 1 -")]
    [InlineData("", "-")]
    public void A_sequence_of_effects_shows_one_step_after_the_other(string durations, string steps)
    {
        var sequence = new SceneObject("Sequence").Add<EffectSequence>(made => made.m_EffectBundleArray =
            [.. durations.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(static seconds => new EffectBundle { m_duration = float.Parse(seconds) })]);
        Assert.Equal(sequence.m_EffectBundleArray.Sum(static step => step.m_duration), sequence.duration);

        sequence.Play(null);
        var (seen, step, shown) = (new List<string>(), -1, default(SceneObject));
        do
        {
            Frames(3, 0.1f);
            // This throws if two steps are shown at the same time, so the test also proves that a
            // step is gone before the next one appears.
            var current = sequence.Owner.Children.SingleOrDefault();
            // Steps are told apart by their objects: another child means that the next step has
            // begun.
            if (current != shown)
                (step, shown) = (step + 1, current);
            seen.Add(current is null ? "-" : $"{step}");
        }
        while (seen[^1] != "-");
        Assert.Equal(steps, string.Join(' ', seen));
    }

    private SceneObject? Show(float speed = 1, bool loop = false) =>
        _pool.GetEffect(Hit, null, Vector3.One, Quaternion.Identity, Vector3.One, speed, loop, GameLogic.g_EFFECT_FRONT, 0, persistent: false);
}
