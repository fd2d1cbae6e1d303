/*
 * Feeds comments to DanmukuManager and checks which of them fly, in which lane and for how long.
 * The constructor builds a UIDanmuku with one carrier, runs it for a frame and only then fills the
 * pool. Comments wait in the manager until StartDanmuRoutine or ResumeDanmuRoutine sends a batch,
 * each on a free carrier in a free lane. DanmuPoolReady holds one number for each lane, where 0
 * means free, and tests overwrite it to open or block lanes.
 */
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Tasks;
using Zvk.Client.Ui.Hud;
using Zvk.Engine.Objects;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Motion;

namespace Zvk.Tests.Client.Ui;

/// <summary>Comments that fly across a screen 1920 units wide. Labels have no font here, so they keep their width of 100.</summary>
public sealed class CommentTests : GameTest
{
    private const float Step = 0.04f;

    private readonly DanmukuManager _comments;
    private readonly UIDanmuku _view;

    public CommentTests()
    {
        AppFacade.Instance.StartUp(new SceneObject("Game"));
        AppFacade.Instance.AddManager<TaskManager>();
        AppFacade.Instance.AddManager<DanmukuManager>();
        _comments = DanmukuManager.Instance!;
        _view = Make<UIDanmuku>();
        // The carrier is inactive from the start, because Flying takes each active child for a
        // comment in flight.
        var carrier = new SceneObject(UIDanmuku.CarrierName, _view.Owner) { Active = false };
        carrier.Add<Label>();
        carrier.Add<TweenPosition>(tween => tween.Enabled = false);
        _view.Execute();
        Frames(1, Step);
        _comments.InitDanmuPool(_view.Owner);
    }

    private string[] Flying => [.. _view.Owner.Children.Where(child => child.Active).Select(child => child.Get<Label>()!.text)];

    [Fact]
    public void Important_comments_fly_first_and_each_batch_waits_for_its_call()
    {
        foreach (var text in (ReadOnlySpan<string>)["a", "b", "c", "d", "e", "f"])
            _comments.InputDanmu(text, isVip: false);
        _comments.InputDanmu("x", isVip: true);
        _comments.InputDanmu("y", isVip: true);
        _comments.StartDanmuRoutine();
        Frames(20, Step);
        // Of the important comments the newest comes first, while the others keep their order. The
        // batch ends after seven, so f has to wait for the next call.
        Assert.Equal(["y", "x", "a", "b", "c", "d", "e"], Flying);
        // One of eight lanes is free, which shortens the pause a little.
        Assert.Equal(2 - 2 * 0.7 / 8, _view.BatchIntervalInUse, 0.001);
        _comments.ResumeDanmuRoutine();
        Frames(20, Step);
        Assert.Contains("f", Flying);
    }

    /// <summary>
    /// Nine letters take 4 and twenty take 10. Equal ends of AccelerateRange fix the factor at
    /// 1.25, so one speed-up turns 10 into 8, and it is used up by that.
    /// </summary>
    [Theory]
    [InlineData("short", 0, 5)]
    [InlineData("nine long", 0, 4)]
    [InlineData("twenty letters long.", 0, 10)]
    [InlineData("twenty letters long.", 1, 8)]
    public void The_longer_a_comment_the_longer_its_lane_is_taken(string text, int speedUps, int taken)
    {
        (_view.SpeedUpCnt, _view.AccelerateRange) = (speedUps, new(1.25f, 1.25f));
        _comments.InputDanmu(text, isVip: false);
        _comments.StartDanmuRoutine();
        Assert.Equal([taken, 0, 0, 0, 0, 0, 0, 0], _comments.DanmuPoolReady!);
        Assert.Equal(0, _view.SpeedUpCnt);
    }

    [Fact]
    public void A_comment_flies_across_a_free_lane_and_its_carrier_is_used_again()
    {
        _view.SelfRange = new(1, 1);
        // Only the third lane is free, so the comment must start two lanes down: −190 − 2 × 43 =
        // −276.
        _comments.DanmuPoolReady = [1, 1, 0];
        _comments.InputDanmu("hello", isVip: false);
        _comments.StartDanmuRoutine();
        var (carrier, tween) = (_view.Owner.Children[0].Transform, _view.Owner.Children[0].Get<TweenPosition>()!);
        // Half the screen and half the label, 960 + 50, put the comment just outside the right
        // edge.
        Assert.Equal(new(1010, -190 - 2 * (28 + 15), 0), carrier.LocalPosition);
        Assert.Equal((-1010, 0.2f, 2020 / 210f), (tween.to.X, tween.delay, tween.duration));
        // The flight ends after 0.2 + 2020 / 210, about 9.8 s, and 270 steps make 10.8 s.
        Frames(270, Step);
        Assert.Empty(Flying);
        Assert.Equal(1, _view.SpeedUpCnt);

        // There are as many comments as carriers, so they can all fly only if the carrier that has
        // landed is used again. The 35 steps last 1.4 s, too short for any to land.
        _view.BatchSize = _view.Owner.Children.Count;
        _comments.DanmuPoolReady = [.. new int[_view.BatchSize]];
        for (var i = 0; i < _view.BatchSize; i++)
            _comments.InputDanmu($"{i}", isVip: false);
        _comments.ResumeDanmuRoutine();
        Frames(35, Step);
        Assert.Equal(_view.BatchSize, Flying.Length);
    }

    [Fact]
    public void Comments_wait_while_there_are_no_lanes_but_are_dropped_while_all_are_taken()
    {
        _comments.DanmuPoolReady = null;
        _comments.InputDanmu("waits", isVip: false);
        _comments.StartDanmuRoutine();
        Frames(3, Step);
        Assert.Empty(Flying);
        _comments.DanmuPoolReady = [5];
        _comments.InputDanmu("flies", isVip: false);
        // The only lane is taken in this frame, which drops the older comment. The lane is free in
        // the next, so the other one flies.
        Frames(1, Step);
        _comments.DanmuPoolReady = [0];
        Frames(1, Step);
        Assert.Equal(["flies"], Flying);
    }

    [Fact]
    public void Comments_that_fly_already_survive_a_stop_and_return_to_the_pool_once()
    {
        _comments.InputDanmu("flies on", isVip: false);
        _comments.StartDanmuRoutine();
        _comments.InputDanmu("forgotten", isVip: false);
        _comments.StopDanmuRoutine();
        // Filling the pool twice while a carrier is in flight must not put that carrier back.
        // Otherwise a new comment would take it over and "flies on" would vanish.
        _comments.InitDanmuPool(_view.Owner);
        _comments.DanmuPoolReady = [0, 0];
        _view.BatchSize = 60;
        _comments.InitDanmuPool(_view.Owner);
        _comments.StartDanmuRoutine();
        for (var i = 0; i < 40; i++)
        {
            _comments.InputDanmu($"new {i}", isVip: false);
            // The lanes are freed in each round, so that only the number of carriers limits the
            // comments.
            _comments.DanmuPoolReady = [0, 0];
            Frames(1, Step);
        }
        // One of the thirty carriers was still flying, so there was room for 29 more comments.
        Assert.Equal(["flies on", .. Enumerable.Range(0, 29).Select(i => $"new {i}")], Flying);
    }

    [Fact]
    public void When_too_many_comments_wait_the_oldest_are_dropped()
    {
        _view.BatchSize = 100;
        _comments.InitDanmuPool(_view.Owner);
        for (var i = 0; i < 40; i++)
            _comments.InputDanmu($"{i}", isVip: false);
        // Forty free lanes and a batch of 100 leave the queue and the carriers as the only limits.
        // Comments 0 to 8 are dropped, 9 to 38 take the thirty carriers, and 39 finds none.
        _comments.DanmuPoolReady = [.. new int[40]];
        _comments.StartDanmuRoutine();
        Frames(35, Step);
        Assert.Equal(Enumerable.Range(9, 30).Select(i => $"{i}"), Flying);
    }

    [Fact]
    public void An_object_that_can_show_no_comments_is_named_in_the_log()
    {
        _comments.InitDanmuPool(new SceneObject("Wall"));
        Assert.Contains(Logged, text => text.Contains("Initialize failed!\n") && text.Contains("Wall"));
        // An object without a carrier's label and tween is refused with false instead of an
        // exception.
        Assert.False(_view.StartDanmu(new SceneObject("Bare"), "hello", speedUp: false, 21, 0));
    }
}
