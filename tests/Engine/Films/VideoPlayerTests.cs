/*
 * Plays a small film of coloured columns on a sprite and reads the colours back from screenshots
 * to tell which picture is shown. Player builds the screen and records the player's events in a
 * shared list, Begin brings the film to the middle of its first picture, and AssertShows compares
 * the columns. The constructor makes the game stepped, so that one call of Frames moves the film
 * by an exact time. Tests that need decoding to run beside the game switch this off themselves,
 * and Dispose resets it for the tests that follow.
 */
using System.Runtime.CompilerServices;
using Zvk.Engine.Assets;
using Zvk.Engine.Audio;
using Zvk.Engine.Films;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Tests.Engine.Graphics;

namespace Zvk.Tests.Engine.Films;

/// <summary>Plays films in a stepped game, where film and game always have the same time.</summary>
public sealed class VideoPlayerTests : DrawingTest
{
    /// <summary>
    /// The times in these tests fit pictures of 0.1 s: a film of 12 lasts 1.2 s, and 0.95 s lies in
    /// picture 9.
    /// </summary>
    private const int Count = 12;

    private readonly Camera _camera;
    private readonly List<string> _heard = [];

    public VideoPlayerTests()
    {
        // The setting is static and would outlive the test, so Dispose has to take it back.
        GameLoop.Stepped = true;
        _camera = Camera(SmallFilm.Width, SmallFilm.Height);
    }

    public override void Dispose()
    {
        GameLoop.Stepped = false;
        base.Dispose();
    }

    [Fact]
    public void A_film_shows_each_picture_at_its_time_and_reports_its_end()
    {
        var player = Player(Read());
        player.Play();
        Assert.False(player.IsPrepared);
        Begin();
        // Begin stops in the middle of a picture and each step is one whole picture long. The
        // checks thus stay half a picture away from a change, where rounding can't matter.
        for (var picture = 0; picture < Count; picture++)
        {
            AssertShows(picture);
            Assert.Equal(["Prepared"], _heard);
            Frames(1, SmallFilm.Duration);
        }
        // Goes well past the end: the last picture stays, the time stops at the length, and the
        // end is reported once, not in each frame.
        Frames(3, SmallFilm.Duration);
        AssertShows(Count - 1);
        Assert.Equal(["Prepared", "RoundEnded"], _heard);
        Assert.Equal((false, player.Length), (player.IsPlaying, player.Time));

        // Playing after the end starts from the beginning. The film is still prepared, so the
        // whole 0.25 s count and lead to picture 2.
        player.Play();
        Frames(1, 0.25f);
        AssertShows(2);
    }

    [Fact]
    public void A_film_can_loop_pause_play_faster_and_jump_to_any_time()
    {
        var player = Player(Read());
        player.Loop = true;
        player.Play();
        Begin();
        // 13 steps from the middle of picture 0 pass the end once and stop in the middle of
        // picture 1.
        Frames(Count + 1, SmallFilm.Duration);
        AssertShows(1);
        player.Time = 0.95f;
        Frames(1, 0.01f);
        AssertShows(9);
        player.Pause();
        Frames(5, SmallFilm.Duration);
        AssertShows(9);
        // A jump must show its picture even during a pause, but the frame must not add its time:
        // 0.35 s stays in picture 3, while 0.45 s would show picture 4.
        player.Time = 0.35f;
        Frames(1, SmallFilm.Duration);
        AssertShows(3);
        player.Speed = 2;
        player.Play();
        // Two frames at double speed add 0.4 s to 0.35 s, which is in picture 7.
        Frames(2, SmallFilm.Duration);
        AssertShows(7);

        // Values that aren't finite have to be ignored. If one were stored, every later sum with
        // the time would be spoilt too.
        foreach (var odd in (float[])[float.NaN, float.PositiveInfinity])
            (player.Time, player.Speed, player.Volume) = (odd, odd, odd);
        AssertShows(7);
        player.Time = 99;
        // The time is limited, not wrapped: in a loop of 1.2 s, -99 would wrap to 0.6 s and show
        // picture 6. These jumps also must not report the end of a round.
        player.Time = -99;
        Frames(1, 0.01f);
        AssertShows(0);
        Assert.Equal(["Prepared", "RoundEnded"], _heard);
    }

    [Fact]
    public void In_a_game_that_is_not_stepped_the_right_picture_comes_a_little_later()
    {
        GameLoop.Stepped = false;
        var player = Player(Read());
        player.Play();
        foreach (var (moment, picture) in new[] { (0.95f, 9), (0.35f, 3), (1.15f, 11) })
        {
            player.Time = moment;
            // Frames of no length keep the film at the chosen moment while the loop waits up to 5
            // s of real time for the decoder.
            for (var i = 0; i < 1000 && !Columns().SequenceEqual(ColumnsOf(picture)); i++)
            {
                Thread.Sleep(5);
                Frames(1, 0);
            }
            AssertShows(picture);
        }
    }

    [Theory]
    [InlineData(0.5, 4)]
    [InlineData(0.97, 10)]
    public void A_film_that_is_cut_short_ends_with_its_last_good_picture(double part, int last)
    {
        var file = SmallFilm.Make(Count);
        var player = Player(Film.Read("cut", file.AsMemory(0, (int)(file.Length * part))));
        // The film loops, yet damage must stop it instead of starting another round. That is why
        // no RoundEnded is expected.
        player.Loop = true;
        player.Play();
        Frames(Count + 3, SmallFilm.Duration);
        Assert.Equal(["Prepared", "Failed Damaged"], _heard);
        Assert.False(player.IsPlaying);
        AssertShows(last);
    }

    [Fact]
    public void Only_an_animated_webp_file_is_a_film()
    {
        var file = SmallFilm.Make(Count);
        Assert.Null(Film.Read("still", SmallFilm.Make(1)));
        Assert.Null(Film.Read("text", "Lanternport"u8.ToArray()));
        Assert.Null(Film.Read("nothing", default));
        Assert.Null(Film.Read("head", file.AsMemory(0, 40)));

        var player = Player(null);
        player.Play();
        Frames(2);
        Assert.Equal(["Failed NoFilm"], _heard);
        Assert.False(player.IsPlaying);
    }

    [Fact]
    public void Playing_again_and_again_without_a_film_fails_only_once_a_frame()
    {
        var player = Player(null);
        // Calls Play from within the report of the failure. If Play reported the next failure at
        // once, the two would call each other without end. It waits for the next frame, so three
        // frames give three reports.
        player.Happened += static (failed, _, _) => failed.Play();
        player.Play();
        Frames(3);
        Assert.Equal(["Failed NoFilm", "Failed NoFilm", "Failed NoFilm"], _heard);
    }

    [Fact]
    public void A_film_may_last_for_weeks()
    {
        // 3,200,000 s are about 37 days. In milliseconds that exceeds a signed 32-bit number,
        // while a single picture of 16,000,000 ms still fits the 24 bits that WebP has for it.
        var player = Player(Film.Read("long", SmallFilm.Make(200, 16000)));
        Assert.Equal(200 * 16000, player.Length);
        player.Time = 16000 * 3;
        Assert.Equal(16000 * 3, player.Time);
    }

    [Fact]
    public void A_film_plays_again_after_its_sound_and_its_picture_were_destroyed()
    {
        var player = Player(Read());
        player.Play();
        Begin();
        // Both objects belong to the player but can be destroyed from outside. Playing again has
        // to make new ones instead of using the dead ones.
        player.Get<AudioSource>()!.DestroyNow();
        player.Texture!.Destroy();
        player.Stop();
        player.Play();
        Begin();
        Frames(2, SmallFilm.Duration);
        AssertShows(2);
        Assert.True(player.IsPlaying);
    }

    /// <summary>The thread that decodes a film holds it in memory as long as it runs.</summary>
    [Theory]
    [InlineData("destroyed")]
    [InlineData("disabled")]
    [InlineData("without its film")]
    public void A_player_that_ends_while_its_film_is_decoded_leaves_nothing_in_memory(string ending)
    {
        var film = Interrupt(ending);
        // The decoding thread may need a moment to notice the end, so collection is tried for up
        // to about 5 s.
        for (var i = 0; i < 500 && film.IsAlive; i++)
        {
            Thread.Sleep(10);
            GC.Collect();
        }
        Assert.False(film.IsAlive);
        Screenshot(_camera);
        Assert.Empty(Logged);
    }

    [Fact]
    public void Two_players_can_show_the_same_film_at_different_times()
    {
        var film = Read();
        var (first, second) = (Player(film), Player(film, -1));
        first.Play();
        second.Play();
        // The second player starts lower, outside the view. Begin adds 0.05 s and the next frame
        // 0.2 s, so the films reach 0.25 s and 0.8 s: pictures 2 and 8. Swapping the screens then
        // needs no further frame.
        second.Time = 0.55f;
        Begin();
        Frames(1, 0.2f);
        AssertShows(2);
        first.Transform.Position = new(0, 1, 0);
        second.Transform.Position = default;
        AssertShows(8);
    }

    [Fact]
    public void An_exception_in_a_callback_does_not_stop_the_film()
    {
        var player = Player(Read());
        // This handler runs after the one added in Player, so the sprite is already set when it
        // throws.
        player.Prepared += static _ => throw new InvalidOperationException("no time");
        player.Play();
        Begin();
        Frames(2, SmallFilm.Duration);
        AssertShows(2);
        Assert.Contains("no time", Assert.Single(Logged), StringComparison.Ordinal);
    }

    /// <summary>Runs until the middle of the first picture.</summary>
    private static void Begin()
    {
        Frames(1, SmallFilm.Duration);
        Frames(1, SmallFilm.Duration / 2);
    }

    /// <summary>
    /// Must not be inlined: the film would then be a local of the test itself, which could keep it
    /// alive and make the wait for its collection fail.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private WeakReference Interrupt(string ending)
    {
        var film = Read();
        var player = Player(film);
        player.Play();
        GameLoop.Stepped = false;
        Frames(2, SmallFilm.Duration);
        if (ending == "destroyed")
            player.Owner.DestroyNow();
        else if (ending == "disabled")
            player.Enabled = false;
        else
            film.Destroy();
        Frames(1);
        // The player's own reference goes too, so that only a decoder still running could hold the
        // film.
        player.Film = null;
        player.Owner.DestroyNow();
        return new(film);
    }

    /// <summary>
    /// Sends the film through a whole bundle, as a game would. These bundles are not unloaded, so
    /// each gets a name of its own.
    /// </summary>
    private static Film Read() => (Film)Bundle.Open(new BundleFile(AssetKind.Film, $"film{Guid.NewGuid()}", "Film", [], Film.Write(SmallFilm.Make(Count), default)).Write())!.Take()!;

    /// <summary>Adds a screen that fills the view of the camera, and shows the film once it is ready.</summary>
    private VideoPlayer Player(Film? film, float y = 0)
    {
        // The sprite is set only in Prepared, because the texture exists from then on. Errors are
        // added to the name of the event, as in "Failed NoFilm", so one list shows both order and
        // cause.
        var screen = new SceneObject("Screen").Add<SpriteRenderer>();
        screen.Transform.Position = new(0, y, 0);
        var player = screen.Add<VideoPlayer>();
        player.Film = film;
        player.Prepared += prepared => screen.Sprite = prepared.Texture!.Sprite;
        player.Happened += (_, type, error) => _heard.Add(error == VideoError.None ? $"{type}" : $"{type} {error}");
        return player;
    }

    private void AssertShows(int picture) => Assert.Equal(ColumnsOf(picture), Columns());

    /// <summary>The colours of the columns, as the camera sees them.</summary>
    private Color32[] Columns()
    {
        // The camera's picture is as large as the film. Each column is 8 pixels wide and is read
        // at its middle, at x = 4, 12 and so on, away from blended edges.
        var shown = Screenshot(_camera);
        return [.. Enumerable.Range(0, SmallFilm.Columns).Select(column => shown[column * 8 + 4, 16])];
    }

    private static Color32[] ColumnsOf(int picture) =>
        [.. Enumerable.Range(0, SmallFilm.Columns).Select(column => SmallFilm.ColorOf(picture, column)).Select(static color => new Color32(color.Red, color.Green, color.Blue))];
}
