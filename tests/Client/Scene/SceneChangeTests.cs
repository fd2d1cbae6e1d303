/*
 * Tests how one scene gives way to the next: through the empty SceneNoman, with or without a reset
 * of the managers, with fades and with a loading screen. Time passes only through Frames, Wait and
 * Open, so the tests can state in which frame each step happens. ResetGame goes further than
 * ChangeLevel: it first takes down the managers, then ends in ScenePatch. SceneSlow writes down
 * the calls it gets, which shows the order of loading and updating.
 */
using System.Collections;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Time;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using static Zvk.Client.Scene.GameGlobal;

namespace Zvk.Tests.Client.Scene;

public class SceneChangeTests : SceneTest
{
    /// <summary>
    /// The frames that the empty scene takes, and in which of them the managers are removed and added; 0 if they are left alone.
    /// </summary>
    [Theory]
    [InlineData(ResetLevel.None, false, 2, 0, 0)]
    [InlineData(ResetLevel.None, true, 5, 0, 0)]
    [InlineData(ResetLevel.Instance, false, 3, 0, 0)]
    [InlineData(ResetLevel.Instance, true, 6, 1, 4)]
    [InlineData(ResetLevel.Data, false, 3, 0, 0)]
    [InlineData(ResetLevel.Data, true, 6, 0, 0)]
    [InlineData(ResetLevel.All, false, 4, 0, 0)]
    [InlineData(ResetLevel.All, true, 7, 1, 4)]
    public void The_empty_scene_between_two_others_takes_one_step_a_frame(ResetLevel level, bool garbageCollect, int frames, int removed, int added)
    {
        Open<SceneBalance>();
        // The event manager stands for all of them: its Instance is null between removal and
        // return, and this old reference tells whether it was replaced.
        var bus = GameEvent.Instance;
        Game.ChangeLevel("SceneCartoon", level, garbageCollect);

        var (removedIn, addedIn) = (0, 0);
        for (var frame = 1; frame <= frames; frame++)
        {
            // The frames add up: two at least, one more for Instance or Data, two more for All,
            // and three more for the garbage collection. So All with collection takes 2 + 2 + 3 =
            // 7. Managers are replaced only when the level includes them and garbage is collected.
            Frames(1);
            Assert.Equal("SceneNoman", Scenes.Current);
            if (GameEvent.Instance is null && removedIn == 0)
                removedIn = frame;
            if (GameEvent.Instance is not null && removedIn > 0 && addedIn == 0)
                addedIn = frame;
        }
        Frames(1);

        Assert.Equal("SceneCartoon", Scenes.Current);
        Assert.Equal((removed, added), (removedIn, addedIn));
        Assert.Equal(removed == 0, bus.IsAlive());
        Assert.True(SceneBalance.Instance is null);
    }

    [Fact]
    public void All_managers_are_made_in_their_order()
    {
        // Managers are children of the game's object in the order they were made, so the names of
        // the children give that order. A new manager must be added to this list at its place, and
        // to the count of frames in the reset test below.
        Open<SceneBalance>();
        Assert.Equal(
            "GameDebug Loom ResourceManager UIBaseProcess LuaManager GameEvent XlsxDataManager DataBindingManager ConfigDataManager " +
            "SoundManager GameLoading CommandManager EmoteManager UIWindowManager EffectPoolManager CartoonManager BrannockManager " +
            "LocaleManager TaskManager IAPManager DanmukuManager ActivityManager TutorialManager UnforcedTutorialManager " +
            "NativeInterface PlatformManager UILogDataReporter",
            string.Join(' ', Game.Owner.Children.Select(manager => manager.Name.Replace("(Singleton)_", ""))));
    }

    [Fact]
    public void A_reset_of_the_game_waits_for_every_manager_and_ignores_a_second_one()
    {
        Open<SceneBalance>();
        var bus = GameEvent.Instance;
        Game.ResetGame();
        // One frame for each of the 27 managers. The input stays locked all the while, and the
        // repeated calls must not start the count again.
        for (var i = 0; i < 27; i++)
        {
            Assert.Equal(8, Game.GetData("LockInputFlags"));
            Game.ResetGame();
            Frames(1);
        }
        Assert.Equal(0, Game.GetData("LockInputFlags"));

        // One frame after the input is unlocked, then the seven of the empty scene.
        for (var i = 0; i < 1 + 7; i++)
        {
            Frames(1);
            Game.ResetGame();
        }
        // The next frame opens the target, as after any stay in the empty scene.
        Frames(1);
        Assert.Equal("ScenePatch", Scenes.Current);
        Assert.False(bus.IsAlive());

        var patch = ScenePatch.Instance;
        // Had one of the repeated calls been kept for later, a second reset would replace the
        // patch scene within these frames.
        Frames(20);
        Assert.Same(patch, ScenePatch.Instance);
        Assert.DoesNotContain(Logged, static line => line.Contains("-Warning|") || line.Contains("-Error|"));
    }

    [Fact]
    public void Resetting_the_game_again_and_again_uses_no_more_memory()
    {
        Open<SceneBalance>();
        (long Small, long All) afterTwo = default;
        for (var i = 1; i <= 20; i++)
        {
            Game.ResetGame();
            // A reset reaches ScenePatch after 27 + 1 + 7 + 1 = 36 frames, so 60 let it finish
            // before the next one.
            Frames(60);
            // After the first start the schema is loaded in the background.
            BackgroundWork.Wait(TimeSpan.FromSeconds(20));
            // The second round is the measure, since the first also loads what stays in memory for
            // good. After it, small objects may grow by 2 % and the total by 50 MB.
            if (i == 2)
                afterTwo = InUse();
        }
        var (small, all) = InUse();
        Assert.InRange(small, 0, afterTwo.Small * 1.02);
        Assert.InRange(all, 0, afterTwo.All + 50_000_000);
    }

    /// <summary>
    /// The memory in use: without large arrays, and in all. Some large arrays are shared buffers of the system, with up to 8 MB each, which come
    /// and go by themselves.
    /// </summary>
    private static (long Small, long All) InUse()
    {
        // Finalizers can set more objects free, so collecting and waiting are repeated, and a last
        // collection clears what they left.
        for (var i = 0; i < 3; i++)
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
        }
        GC.Collect();
        // The first three entries are the generations 0 to 2; large and pinned objects come after
        // them and are left out. Size less fragmentation is what living objects take up.
        var generations = GC.GetGCMemoryInfo(GCKind.FullBlocking).GenerationInfo[..3].ToArray();
        var small = generations.Sum(static generation => generation.SizeAfterBytes - generation.FragmentationAfterBytes);
        return (small, GC.GetTotalMemory(forceFullCollection: false));
    }

    [Fact]
    public void Of_several_scenes_asked_for_during_a_change_the_last_one_opens()
    {
        Open<SceneBalance>();
        Game.ChangeLevel("SceneCartoon");
        Frames(2);
        // The change to the cartoon is already running and is carried through. Of the later wishes
        // only the last valid one is kept: SceneBalance takes the place of ScenePatch, while the
        // unknown name is logged and displaces nothing.
        Game.ChangeLevel("ScenePatch");
        Game.ChangeLevel("SceneBalance");
        Game.ChangeLevel("Nowhere");
        // The scene of the cartoon first has to finish what it loads in the background.
        Wait(static () => Scenes.Current == "SceneCartoon");
        Wait(static () => Scenes.Current == "SceneBalance");
        Frames(20);
        Assert.Equal("SceneBalance", Scenes.Current);
        Assert.Contains("\"Nowhere\"", Assert.Single(Logged));
    }

    [Fact]
    public void A_scene_fades_to_black_at_its_end_if_its_table_row_says_so()
    {
        Open<SceneBalance>();
        // These frames bring the scene past its start, which would otherwise interfere with the
        // fade at its end.
        Frames(5);
        Configure(new() { SceneName = nameof(SceneBalance), FadeWhenExit = true });
        Game.ChangeLevel("SceneCartoon");
        // Without a fade SceneNoman would be open after the first frame. Here the old scene stays
        // until the cover is complete, so at the change it is active with the value 1.
        Frames(2);
        Assert.Equal("SceneBalance", Scenes.Current);
        Wait(static () => Scenes.Current == "SceneNoman");
        Assert.Equal((true, 1), (UIBaseProcess.Instance!.mGameFade!.Active, UIBaseProcess.Instance.m_fadeTween!.value));
    }

    /// <summary>The start of the scene hides the cover that its end has just begun to fade in, so the fade never ends.</summary>
    [Fact]
    public void A_scene_that_fades_at_its_end_can_be_left_before_it_has_started()
    {
        Open<SceneBalance>();
        Configure(new() { SceneName = nameof(SceneBalance), FadeWhenExit = true });
        // The scene is opened again with the new row in place, and left after a single frame.
        Open<SceneBalance>();
        Game.ChangeLevel("SceneCartoon");
        Wait(static () => Scenes.Current == "SceneCartoon");
    }

    [Fact]
    public void No_scene_can_be_opened_while_the_game_starts_over()
    {
        Open<SceneBalance>();
        Game.ResetGame();
        // A reset needs about 36 frames, so 60 are enough. In each of them a scene is asked for,
        // also right before ScenePatch opens.
        for (var i = 0; i < 60 && Scenes.Current != "ScenePatch"; i++)
        {
            Game.ChangeLevel("SceneCartoon");
            Frames(1);
        }
        // A wish that was only postponed would open the cartoon now.
        Frames(5);
        Assert.Equal("ScenePatch", Scenes.Current);
    }

    [Fact]
    public void Old_data_bindings_end_with_each_reset()
    {
        Open<SceneBalance>();
        Game.ChangeLevel("SceneCartoon", ResetLevel.All);
        Frames(10);
        Game.ChangeLevel("SceneBalance", ResetLevel.All, garbageCollect: false, fade: false);
        Frames(10);
        // Starts the scene's loading once more by hand. Bindings left from before the two resets
        // would react to it as well and leave something in the log.
        GameLoading.Instance!.SceneInit(SceneBalance.Instance!);
        Assert.Empty(Logged);
        Assert.Equal(60, Application.FrameRate);
    }

    private sealed class SceneSlow : SceneBase<SceneSlow>
    {
        /// <summary>
        /// Static, because each load makes a new scene object and the tests read the list from
        /// outside. It therefore also outlives a test, and has to be cleared before use.
        /// </summary>
        public static readonly List<string> Trace = [];

        public override void Enter() => Trace.Add("enter");

        public override IEnumerator Init()
        {
            Trace.Add("init");
            yield return null;
        }

        public override void Exit() => Trace.Add("exit");
        public override void Tick(float delta) => Trace.Add("tick");
        public override void LateTick(float delta) => Trace.Add("late tick");
        public override void LogicTick(float delta) => Trace.Add("logic tick");
        protected override void OnLoadingStart(string stageName) => Trace.Add($"loading {stageName}");
        protected override void OnLoadingEnd() => Trace.Add("loaded");

        /// <summary>
        /// Adds its share of the progress in two equal parts with a frame between them, so the
        /// loading screen has to stay open for more than one frame.
        /// </summary>
        protected override IEnumerator OnDataComplete()
        {
            Trace.Add("data");
            var share = GameLoading.Instance!.GetLoadingPerDelay(55, 2);
            GameLoading.Instance.AddLoadingProgress(share);
            yield return null;
            GameLoading.Instance.AddLoadingProgress(share);
        }
    }

    [Fact]
    public void A_scene_is_loaded_completely_before_it_is_updated()
    {
        Add<SceneSlow>();
        Open<SceneBalance>();
        Configure(new() { SceneName = "SceneSlow", DetailLoading = true, FixedFrameRate = 45 });
        GameLoading.Instance!.StageName = "Harbour";
        var progress = new List<float>();
        Game.RegisterGameEventAuto("LoadingDetailProgress", progress.Add);
        SceneSlow.Trace.Clear();

        Open<SceneSlow>();
        // One frame after opening, loading has only begun: Init has run up to its yield and no
        // update has come yet.
        Assert.Equal(["enter", "loading Harbour", "init"], SceneSlow.Trace);
        Frames(60);
        // Loading ends after that frame's turn for Tick but before LateTick, so the first update
        // is a lone late tick. Full rounds follow, in the order logic tick, tick, late tick.
        Assert.Equal(["data", "loaded", "late tick", "logic tick", "tick", "late tick"], SceneSlow.Trace.Skip(3).Take(6));
        // The bar moves by at most 0.03 at a time, even when a larger share is added at once. It
        // never goes back, and it ends at 1.
        Assert.Equal([0.03f, 0.06f, 0.09f], progress.Take(3));
        Assert.Equal(1, progress[^1]);
        Assert.All(progress.Zip(progress.Skip(1)), pair => Assert.InRange(pair.Second - pair.First, 0, 0.0301f));
        Assert.Equal(45, Application.FrameRate);

        GameTime.timeScale = 0;
        // One frame lets the stopped time take effect before the list is cleared. After that no
        // updates arrive, but Exit is still called when the scene is left.
        Frames(1);
        SceneSlow.Trace.Clear();
        Frames(2);
        Assert.Empty(SceneSlow.Trace);
        Open<SceneBalance>();
        Assert.Equal(["exit"], SceneSlow.Trace);
    }

    [Fact]
    public void The_end_of_one_loading_screen_does_not_end_the_next()
    {
        Add<SceneSlow>();
        Open<SceneBalance>();
        Configure(new() { SceneName = "SceneSlow", DetailLoading = true });
        var loading = GameLoading.Instance!;
        Open<SceneSlow>();
        loading.NotifyLoadingComplete();
        // Runs frames until a share of the progress is given out again, then begins a second
        // loading by hand. What the first one left to do gets ten frames to end the second by
        // mistake.
        while (loading.GetLoadingPerDelay(100, 1) == 0)
            Frames(1);
        loading.SceneAwake(SceneSlow.Instance!);
        Frames(10);
        Assert.True(loading.IsDetailLoading());
    }

    [Fact]
    public void Leaving_a_scene_while_it_loads_does_not_delay_the_next_one()
    {
        Add<SceneSlow>();
        Open<SceneBalance>();
        Configure(new() { SceneName = "SceneSlow", DetailLoading = true });
        Open<SceneSlow>();
        Assert.True(GameLoading.Instance!.IsDetailLoading());
        // SceneSlow is left after its first frame, in the middle of loading. The next scene must
        // close the loading screen at once and not wait for the rest.
        Open<SceneBalance>();
        Assert.False(GameLoading.Instance.IsDetailLoading());
    }

    [Fact]
    public void A_scene_opens_even_if_its_windows_do_not_exist()
    {
        Open<SceneBalance>();
        // The list of windows holds one unknown name and two blank entries. The blanks are passed
        // over: the last line of the log is still the one about "Lost". The value is removed once
        // it has been used.
        Game.SetData("SceneContext/SceneCartoon", "Lost, ,");
        Open<SceneCartoon>();
        var ended = false;
        Game.RegisterGameEventAuto("LoadingQuickEnd", () => ended = true);
        Frames(5);
        Assert.True(ended);
        Assert.Null(Game.GetData("SceneContext/SceneCartoon"));
        Assert.Contains("\"Lost\"", Logged[^1]);
    }
}
