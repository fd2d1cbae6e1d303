/*
 * Runs components that change over time for a number of frames and compares what they show: the
 * text of a counter, the fill of a bar, the order in which a sequence plays its entries, and the
 * points of a line. The constructor starts the application facade and adds the task manager before
 * the body of a test runs. Results are read after Frames, since the components move on from frame
 * to frame.
 */
using System.Numerics;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Scripts;
using Zvk.Client.Core.Tasks;
using Zvk.Client.Ui.Hud;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Motion;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Client.Ui;

/// <summary>Counters, bars, sequences of tweens, and lines that link objects.</summary>
public sealed class NumberWidgetTests : GameTest
{
    public NumberWidgetTests()
    {
        AppFacade.Instance.StartUp(new SceneObject("Game"));
        AppFacade.Instance.AddManager<TaskManager>();
    }

    /// <summary>
    /// The step is the distance divided by JumpCnt in whole numbers, but at least 1: 95 / 10 gives
    /// 9, and 3 / 10 gives 1. The first step shows before any frame has run. From 0 to 95 the
    /// counter overshoots to 99 and is then set to the exact end. With a JumpCnt of 0 it also goes
    /// up by 1.
    /// </summary>
    [Theory]
    [InlineData(0, 95, 10, "9 18 27 36 45 54 63 72 81 90 99 95")]
    [InlineData(0, 3, 10, "1 2 3")]
    [InlineData(4, 6, 0, "5 6")]
    [InlineData(7, 7, 10, "7")]
    public void A_counter_runs_up_in_few_steps(int start, int end, int steps, string expected)
    {
        var label = Make<Label>();
        var counter = label.Add<UINumberInc>();
        counter.JumpCnt = steps;
        counter.BeginNumberInc(start, end);
        var shown = new List<string> { label.text };
        for (var i = 0; i < 20; i++)
        {
            Frames(1);
            if (shown[^1] != label.text)
                shown.Add(label.text);
        }
        Assert.Equal(expected, string.Join(' ', shown));
    }

    [Fact]
    public void A_bar_can_fill_several_times_and_shows_its_level_as_a_number()
    {
        var bar = Make<SpriteWidget>();
        var tween = bar.Owner.Add<TweenFillAmountUnlimited>(tween => (tween.from, tween.to, tween.curve, tween.duration) = (0, 2.5f, null, 1));
        var number = bar.Add<UIFillNumber>();
        (number.label, number.sprite, number.factor) = (Make<Label>(), bar, 10);
        // The bar keeps only the fraction of the value, so 1.25 fills it to 0.25 and 2 leaves it
        // empty, as does a negative value. The number is the percentage cut down to tens: 37 shows
        // as 30 and 25 as 20.
        foreach (var (value, fill, text) in new[] { (0.37f, 0.37f, "30"), (1.25f, 0.25f, "20"), (2f, 0f, "0"), (-0.25f, 0f, "0") })
        {
            // A running tween would overwrite the value that is set by hand.
            tween.Enabled = false;
            tween.value = value;
            Frames(1);
            Assert.Equal(fill, bar.fillAmount, 0.001f);
            Assert.Equal(text, number.label.text);
        }
        tween.Begin();
        Frames(40);
        // The tween has reached its end, 2.5, by now: two full bars and a half.
        Assert.Equal(0.5f, bar.fillAmount, 0.001f);
    }

    [Fact]
    public void A_sequence_plays_tweens_and_routines_one_after_the_other()
    {
        var played = new List<string>();
        var sequence = new TweenManager();
        var tween = Make<TweenAlpha>();
        (tween.Enabled, tween.duration) = (false, 0.1f);
        tween.onFinished.Add(() => played.Add("tween"));
        sequence.AddPlay(tween);
        sequence.AddTimeInterval(0.2f, 0);
        sequence.AddRoutine(Tell());
        AppFacade.Instance.AddManager<LuaManager>();
        var lua = LuaManager.Instance!.Env!;
        lua.Globals.Set("sequence", sequence);
        lua.Globals.Set("tell", (Action<string>)played.Add);
        // The wrapped coroutine yields true on its first call and tells only on the second, so
        // "script" is heard only if the sequence calls the function again.
        lua.Run("""
            sequence:AddRoutine(coroutine.wrap(function()
              coroutine.yield(true)
              tell "script"
            end))
            """);
        sequence.AddPlay(null);
        sequence.AddPlay(tween, 9);
        // Neither the null nor the tween added with 9 leaves an entry. The four are the tween, the
        // pause, Tell and the Lua function.
        Assert.Equal(4, sequence.playList.Count);
        sequence.Start();
        Frames(5);
        Assert.False(tween.Enabled);
        Frames(10);
        Assert.Equal(["tween", "routine", "script"], played);

        // An iterator runs nothing until it is first advanced, so "routine" is recorded when the
        // sequence gets to it and not when Tell is called.
        System.Collections.IEnumerator Tell()
        {
            played.Add("routine");
            yield return null;
        }
    }

    [Fact]
    public void A_line_links_objects_by_a_detour_an_arc_or_directly()
    {
        var (first, second) = (new SceneObject("First").Transform, new SceneObject("Second").Transform);
        second.LocalPosition = new(100, 40, 0);
        var link = Make<LinkLine>();
        var line = link.Add<LineRenderer>();
        (link.m_targets, link.SmoothSens) = ([first, second], 5);
        Frames(1);
        Assert.Equal(81, line.VertexCount);
        Assert.Equal((Vector3.Zero, new(100, 40, 0)), (line.Positions[0], line.Positions[80]));
        // The curve reaches out beyond the second point.
        Assert.InRange(line.Positions.Max(point => point.X), 150, 165);

        // There is no ellipse through points that lie above each other, so the line stays as it is.
        link.SetPathsAsOval(Vector3.Zero, new(0, 40, 0));
        Frames(1);
        Assert.Equal(new(100, 40, 0), line.Positions[80]);
        link.SetPathsAsOval(Vector3.Zero, new(60, -40, 0));
        // Without targets the next frame leaves the points of the oval in place instead of linking
        // First and Second again.
        link.m_targets = [];
        Frames(1);
        Assert.Equal(101, line.VertexCount);
        // One sum covers both axes, as a NaN or an infinity in X or Y makes it non-finite.
        Assert.All(line.Positions, point => Assert.True(float.IsFinite(point.X + point.Y)));

        link.m_useFixedTransform = true;
        link.m_targets = [first, second, first];
        Frames(1);
        Assert.Equal(Vector3.Zero, line.Positions[60]);
    }
}
