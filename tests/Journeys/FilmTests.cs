using Zvk.Engine.Graphics;

namespace Zvk.Tests.Journeys;

/// <summary>The film behind the login card.</summary>
public sealed class FilmTests
{
    /// <summary>A part of the picture, in pixels from the lower left: the sea below the sun, without the boat.</summary>
    private static readonly (int X, int Y, int Width, int Height) _sea = (195, 110, 110, 45);

    [Fact]
    public void The_film_behind_the_login_card_plays_and_is_the_same_in_every_game()
    {
        var (first, second) = (Look("film-first"), Look("film-second"));
        Assert.NotEqual(first[0], first[1]);
        Assert.Equal(first, second);
    }

    private static Color32[][] Look(string name)
    {
        var data = Directory.CreateTempSubdirectory("journey").FullName;
        using var visit = new Visit(data);
        visit.Do("wait Login/Card/Enter\nstep 100");
        visit.Picture($"{name}-1");
        visit.Do("skip 200\nstep 30");
        visit.Picture($"{name}-2");
        // Only the film can be seen: the quay behind it moves as well.
        Assert.Equal("true\t1\tfalse", visit.Ask("""
            (function(login) return login:Child("Film"):Get(CS.VideoPlayer).IsPlaying, login:Child("Film"):Get(CS.Widget).alpha, login:Child("Quay/Far").Active end)(CS.UIWindowManager.Instance:FindWindow("Login").Owner)
            """.Trim()));
        visit.Leave();
        Directory.Delete(data, recursive: true);
        return [Sea($"{name}-1"), Sea($"{name}-2")];
    }

    private static Color32[] Sea(string name)
    {
        var picture = Picture.Decode(File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "pictures", $"{name}.png")))!;
        return [.. Enumerable.Range(_sea.Y, _sea.Height).SelectMany(y => picture.Pixels.AsSpan(y * picture.Width + _sea.X, _sea.Width).ToArray())];
    }
}
