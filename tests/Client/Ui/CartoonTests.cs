/*
 * Plays cartoons through CartoonManager and checks their order, fades, subtitles, scenes and
 * pauses. The constructor starts the managers, fills the table of cartoons and caches the overlay;
 * Define then adds clips and the cartoon that lists them, which has to happen before Play. Time
 * moves only through Frames, mostly in steps of 0.1 s, and the static properties look up the
 * current clip, subtitle and cover anew at each use. The field _ends counts the calls that report
 * an end.
 */
using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Client.Tables;
using Zvk.Client.Ui.Cartoons;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Schema;
using Zvk.Tests.Client.Content;
using Zvk.Widgets.Labels;
using Zvk.Widgets.Sprites;

namespace Zvk.Tests.Client.Ui;

/// <summary>Cartoons of short clips, with a simple overlay for subtitles and fades.</summary>
public class CartoonTests : GameTest
{
    private readonly CartoonManager _cartoons;
    private int _ends;

    public CartoonTests()
    {
        var facade = AppFacade.Instance;
        facade.StartUp(new SceneObject("Game"));
        facade.AddManager<ResourceManager>();
        facade.AddManager<GameEvent>();
        facade.AddManager<LocaleManager>();
        facade.AddManager<XlsxDataManager>();
        facade.AddManager<CartoonManager>();
        _cartoons = CartoonManager.Instance!;
        // Cartoon 1 gets its clips from Define. Nothing is cached for Lost, so cartoon 2 is known
        // to the table but cannot be loaded.
        XlsxDataManager.Data!.CartoonConfig.Fill(new CartoonConfig { Id = 1, Res = "Climb" }, new CartoonConfig { Id = 2, Res = "Lost" });
        Put("CartoonTemplate", """
            CartoonTemplate
              [Panel]
              WindowSize
                Template
                  [Panel]
                  LabelPanel
                    [Panel]
                    Label
                      [Label]
                    FadeBlack
                      [SpriteWidget]
                        alpha: 0
                  RIGHT
                    BtnSkipLarge
            """);
        // Whatever the setup logs is dropped, so that tests read only messages of their own.
        Logged.Clear();
    }

    private static CartoonClip Clip => World.FindComponent<CartoonClip>()!;
    private static string Said => World.Find("Label")!.Get<Label>()!.text;
    private static float Cover => World.Find("FadeBlack")!.Get<SpriteWidget>()!.alpha;

    [Fact]
    public void The_clips_of_a_cartoon_follow_each_other_and_fade_only_at_both_ends()
    {
        Define(Enumerable.Repeat("m_Time: 0.5", 3));
        Assert.True(Play());
        // A cartoon that plays already refuses another. The 100 would show in the count at the end
        // if the refused callback were ever called.
        Assert.False(_cartoons.PlayCartoon(1, () => _ends += 100));
        // The fades are named after the black cover: m_FadeOut clears it at the start of a clip,
        // and m_FadeIn brings it back at the end. The templates turn both off, so the manager has
        // set these values.
        Assert.Equal((true, false), (Clip.m_FadeOut, Clip.m_FadeIn));
        Assert.Equal(1, Cover);

        // The first clip is covered for 0.4 s, then it is shown for a second, which is the shortest time for any clip.
        Frames(12, 0.1f);
        Assert.Equal("Clip1", Clip.Name);
        Frames(2, 0.1f);
        Assert.Equal(("Clip2", false, false), (Clip.Name, Clip.m_FadeOut, Clip.m_FadeIn));
        Frames(11, 0.1f);
        Assert.Equal(("Clip3", false, true), (Clip.Name, Clip.m_FadeOut, Clip.m_FadeIn));
        // The third clip starts at about 2.4 s and is shown until 3.4 s. At 3.6 s the cover is on
        // its way back, and by 4 s the cartoon is over and has called back once.
        Frames(11, 0.1f);
        Assert.InRange(Cover, 0.2f, 1);
        Frames(4, 0.1f);
        Assert.Equal((false, 1), (_cartoons.IsCartoonPlay(), _ends));
    }

    [Fact]
    public void Subtitles_due_together_come_one_a_frame_and_an_empty_one_lets_the_last_fade()
    {
        // The second tag has three parts between commas, and the label shows the middle one.
        Define(["""
            m_Time: 3
            m_InfoList:
              - startTime: 0.5
                textTag: First
              - startTime: 0.5
                textTag: mira,Second,Third
              - startTime: 1
            """]);
        Play();
        Frames(4, 0.1f);
        Assert.Equal("", Said);
        Frames(4, 0.1f);
        Assert.Equal("First", Said);
        // Both subtitles have the same start time, yet the second needs one more frame, so the
        // first is not skipped.
        Frames(1, 0.1f);
        Assert.Equal("Second", Said);
        // By now the entry without a tag is due. It does not empty the label, which keeps its text
        // while it fades.
        Frames(6, 0.1f);
        Assert.Equal("Second", Said);
    }

    [Fact]
    public void All_objects_of_a_clips_scene_are_active_and_seen_by_its_own_camera()
    {
        Put("Scene", """
            Scene
              Camera
                [Camera]
                  Enabled: no
              BG
                at: 1 1 1
              Later
                active: no
                [SpriteRenderer]
            """);
        // The template has its camera disabled and Later inactive, so the checks below hold only
        // if playing switches both on.
        Define(["m_EffectTemplate: Scene"]);
        Play();
        var scene = World.Find("Scene")!;
        Assert.Equal("ParticleBack", Layers.NameOf(scene.Layer));
        Assert.Equal(new(4.45f, 2.01f, 1), scene.Child("BG")!.Transform.LocalScale);
        Assert.True(scene.Child("Camera")!.Get<Camera>()!.Enabled);
        Assert.Equal(9009, scene.Child("Later")!.Get<SpriteRenderer>()!.SortingOrder);
        Assert.True(scene.Child("Later")!.Active);
    }

    [Fact]
    public void Stopping_a_cartoon_ends_its_pause()
    {
        Define(["m_Time: 3"]);
        Assert.True(_cartoons.SetCartoonPauseState());
        Play();
        Frames(6, 0.1f);
        // Only this call meets a running cartoon, and it stops the time of the whole game.
        // Stopping the cartoon must therefore set the scale back to 1, or the game would stand
        // still.
        Assert.True(_cartoons.SetCartoonPauseState());
        Assert.Equal(0, GameTime.timeScale);
        // With action false the callback is left out, so _ends stays 0. The default calls it, as
        // the next test shows.
        _cartoons.StopCartoon(action: false);
        Assert.Equal((1, 0, false), (GameTime.timeScale, _ends, _cartoons.IsCartoonPlay()));
    }

    [Fact]
    public void A_missing_cartoon_does_not_play()
    {
        // Id 3 is not in the table, while id 2 is but has no template. Neither may call back or
        // keep the next cartoon from playing, so the count ends at 1.
        Assert.False(_cartoons.PlayCartoon(3, () => _ends++));
        Assert.Contains("no cartoon id 3", Logged[^1]);
        Assert.False(_cartoons.PlayCartoon(2, () => _ends++));
        Define(["m_Time: 1"]);
        Assert.True(Play());
        _cartoons.StopCartoon();
        Assert.Equal(1, _ends);
    }

    private bool Play() => _cartoons.PlayCartoon(1, () => _ends++, fadeStart: false);

    /// <summary>Defines a cartoon of clips with these members. The templates of the clips turn both fades off.</summary>
    private static void Define(IEnumerable<string> clips)
    {
        // Select runs only when it is read, so ToArray makes sure that each clip is cached once,
        // and before the cartoon that names it.
        var names = clips.Select(static (members, i) =>
        {
            Put($"Clip{i + 1}", $"""
                Clip{i + 1}
                  [CartoonClip]
                    m_FadeOut: no
                    m_FadeIn: no
                    {members.Replace("\n", "\n    ")}
                """);
            return $"Clip{i + 1}";
        }).ToArray();
        // Inserted text is not indented by itself, so the spaces after the line break put each
        // name at the depth of the first list entry.
        Put("Movie/Climb", $"""
            Climb
              [CartoonProcess]
                m_ClipList:
                  - {string.Join("\n      - ", names)}
            """);
    }

    /// <summary>
    /// Caches a template under the key where the manager looks for it, so no file is needed. The
    /// key is in lower case: Movie/Climb lies at assetbundle/effect/cartoon/movie/climb. Names
    /// inside a template, such as Clip1, are looked up through the manager in turn.
    /// </summary>
    private static void Put(string path, string text) => ResourceManager.Instance!.CacheResource($"assetbundle/effect/cartoon/{path.ToLowerInvariant()}", null,
        new Template(TemplateText.Parse(path, text, static _ => null), path, static (name, _) => ResourceManager.Instance!.GetResourceByType<Template>($"Effect/Cartoon/{name}")));
}
