using System.Runtime.CompilerServices;
using Zvk.Engine.Assets;
using Zvk.Engine.Audio;
using Zvk.Engine.Films;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Tests.Engine.Graphics;

namespace Zvk.Tests.Engine.Films;

/// <summary>In a stepped game, where film and game keep the same time.</summary>
public sealed class VideoPlayerTests : DrawingTest
{
    private const int Count = 12;

    private readonly Camera _camera;
    private readonly List<string> _heard = [];

    public VideoPlayerTests()
    {
        GameLoop.Stepped = true;
        _camera = Camera(SmallFilm.Width, SmallFilm.Height);
    }

    public override void Dispose()
    {
        GameLoop.Stepped = false;
        base.Dispose();
    }

    [Fact]
    public void Shows_each_picture_in_its_time_and_tells_of_the_end()
    {
        var player = Player(Read());
        player.Play();
        Assert.False(player.IsPrepared);
        Begin();
        for (var picture = 0; picture < Count; picture++)
        {
            AssertShows(picture);
            Assert.Equal(["Prepared"], _heard);
            Frames(1, SmallFilm.Duration);
        }
        Frames(3, SmallFilm.Duration);
        AssertShows(Count - 1);
        Assert.Equal(["Prepared", "RoundEnded"], _heard);
        Assert.Equal((false, player.Length), (player.IsPlaying, player.Time));

        player.Play();
        Frames(1, 0.25f);
        AssertShows(2);
    }

    [Fact]
    public void Goes_round_pauses_hurries_and_moves_to_any_moment()
    {
        var player = Player(Read());
        player.Loop = true;
        player.Play();
        Begin();
        Frames(Count + 1, SmallFilm.Duration);
        AssertShows(1);
        player.Time = 0.95f;
        Frames(1, 0.01f);
        AssertShows(9);
        player.Pause();
        Frames(5, SmallFilm.Duration);
        AssertShows(9);
        player.Time = 0.35f;
        Frames(1, SmallFilm.Duration);
        AssertShows(3);
        player.Speed = 2;
        player.Play();
        Frames(2, SmallFilm.Duration);
        AssertShows(7);

        foreach (var odd in (float[])[float.NaN, float.PositiveInfinity])
            (player.Time, player.Speed, player.Volume) = (odd, odd, odd);
        AssertShows(7);
        player.Time = 99;
        player.Time = -99;
        Frames(1, 0.01f);
        AssertShows(0);
        Assert.Equal(["Prepared", "RoundEnded"], _heard);
    }

    [Fact]
    public void A_game_that_waits_for_nobody_gets_the_right_picture_a_little_later()
    {
        GameLoop.Stepped = false;
        var player = Player(Read());
        player.Play();
        foreach (var (moment, picture) in new[] { (0.95f, 9), (0.35f, 3), (1.15f, 11) })
        {
            player.Time = moment;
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
    public void Of_a_film_that_is_cut_short_the_last_good_picture_stays(double part, int last)
    {
        var file = SmallFilm.Make(Count);
        var player = Player(Film.Read("cut", file.AsMemory(0, (int)(file.Length * part))));
        player.Loop = true;
        player.Play();
        Frames(Count + 3, SmallFilm.Duration);
        Assert.Equal(["Prepared", "Failed Damaged"], _heard);
        Assert.False(player.IsPlaying);
        AssertShows(last);
    }

    [Fact]
    public void Nothing_but_a_moving_webp_is_a_film()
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
    public void Whoever_tries_again_at_once_is_told_once_a_frame_that_there_is_no_film()
    {
        var player = Player(null);
        player.Happened += static (it, _, _) => it.Play();
        player.Play();
        Frames(3);
        Assert.Equal(["Failed NoFilm", "Failed NoFilm", "Failed NoFilm"], _heard);
    }

    [Fact]
    public void A_film_may_last_for_weeks()
    {
        var player = Player(Film.Read("long", SmallFilm.Make(200, 16000)));
        Assert.Equal(200 * 16000, player.Length);
        player.Time = 16000 * 3;
        Assert.Equal(16000 * 3, player.Time);
    }

    [Fact]
    public void It_plays_again_after_somebody_has_destroyed_its_sound_and_its_picture()
    {
        var player = Player(Read());
        player.Play();
        Begin();
        player.Get<AudioSource>()!.DestroyNow();
        player.Texture!.Destroy();
        player.Stop();
        player.Play();
        Begin();
        Frames(2, SmallFilm.Duration);
        AssertShows(2);
        Assert.True(player.IsPlaying);
    }

    /// <summary>Its thread holds the film as long as it runs.</summary>
    [Theory]
    [InlineData("destroyed")]
    [InlineData("disabled")]
    [InlineData("without its film")]
    public void Whoever_goes_while_it_decodes_leaves_nothing_behind(string way)
    {
        var film = Interrupt(way);
        for (var i = 0; i < 500 && film.IsAlive; i++)
        {
            Thread.Sleep(10);
            GC.Collect();
        }
        Assert.False(film.IsAlive);
        Shoot(_camera);
        Assert.Empty(Logged);
    }

    [Fact]
    public void Two_players_show_one_film_each_at_its_own_moment()
    {
        var film = Read();
        var (first, second) = (Player(film), Player(film, -1));
        first.Play();
        second.Play();
        second.Time = 0.55f;
        Begin();
        Frames(1, 0.2f);
        AssertShows(2);
        first.Transform.Position = new(0, 1, 0);
        second.Transform.Position = default;
        AssertShows(8);
    }

    [Fact]
    public void Whoever_throws_when_it_is_ready_stops_nobody()
    {
        var player = Player(Read());
        player.Prepared += static _ => throw new InvalidOperationException("no time");
        player.Play();
        Begin();
        Frames(2, SmallFilm.Duration);
        AssertShows(2);
        Assert.Contains("no time", Assert.Single(Logged), StringComparison.Ordinal);
    }

    /// <summary>To the middle of the first picture.</summary>
    private static void Begin()
    {
        Frames(1, SmallFilm.Duration);
        Frames(1, SmallFilm.Duration / 2);
    }

    [MethodImpl(MethodImplOptions.NoInlining)]
    private WeakReference Interrupt(string way)
    {
        var film = Read();
        var player = Player(film);
        player.Play();
        GameLoop.Stepped = false;
        Frames(2, SmallFilm.Duration);
        if (way == "destroyed")
            player.Owner.DestroyNow();
        else if (way == "disabled")
            player.Enabled = false;
        else
            film.Destroy();
        Frames(1);
        player.Film = null;
        player.Owner.DestroyNow();
        return new(film);
    }

    private static Film Read() => (Film)Bundle.Open(new BundleFile(AssetKind.Film, $"film{Guid.NewGuid()}", "Film", [], Film.Write(SmallFilm.Make(Count), default)).Write())!.Take()!;

    /// <summary>A screen as large as the camera sees, which shows the film once it is there.</summary>
    private VideoPlayer Player(Film? film, float y = 0)
    {
        var screen = new SceneObject("Screen").Add<SpriteRenderer>();
        screen.Transform.Position = new(0, y, 0);
        var player = screen.Add<VideoPlayer>();
        player.Film = film;
        player.Prepared += it => screen.Sprite = it.Texture!.Sprite;
        player.Happened += (_, type, error) => _heard.Add(error == VideoError.None ? $"{type}" : $"{type} {error}");
        return player;
    }

    private void AssertShows(int picture) => Assert.Equal(ColumnsOf(picture), Columns());

    /// <summary>Their colours as they are seen.</summary>
    private Color32[] Columns()
    {
        var shown = Shoot(_camera);
        return [.. Enumerable.Range(0, SmallFilm.Columns).Select(column => shown[column * 8 + 4, 16])];
    }

    private static Color32[] ColumnsOf(int picture) =>
        [.. Enumerable.Range(0, SmallFilm.Columns).Select(column => SmallFilm.ColorOf(picture, column)).Select(static color => new Color32(color.Red, color.Green, color.Blue))];
}
