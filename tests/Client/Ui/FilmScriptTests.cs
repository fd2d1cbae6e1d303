/*
 * Plays a small film from a Lua script, which collects what the player's events tell it in one
 * string that is compared at the end.
 */
using Zvk.Client.Core.Scripts;
using Zvk.Engine.Films;
using Zvk.Engine.Frame;
using Zvk.Scripting;

namespace Zvk.Tests.Client.Ui;

public sealed class FilmScriptTests : GameTest
{
    private readonly LuaState _lua = new();

    public FilmScriptTests()
    {
        CustomGenConfig.Apply();
        GameLoop.Stepped = true;
    }

    public override void Dispose()
    {
        // The flag is static, so it would otherwise stay set for later tests.
        GameLoop.Stepped = false;
        _lua.Dispose();
        base.Dispose();
    }

    [Fact]
    public void A_script_can_play_a_film_and_is_told_when_it_ends()
    {
        _lua.Globals.Set("film", Film.Read("film", SmallFilm.Make(4)));
        // The first Play comes before a film is set and must report NoFilm. The error in the
        // Prepared handler must be logged without keeping the film from its end.
        _lua.Run("""
            heard = ""
            player = CS.SceneObject("Film"):Add(CS.VideoPlayer)
            player:add_Prepared(function(it) heard = heard .. it.Width .. " wide " error "a mistake" end)
            player:add_RoundEnded(function(it) heard = heard .. "over at " .. it.Time .. " " end)
            player:add_Happened(function(it, event, why)
              if event == CS.VideoEvent.Failed then heard = heard .. (why == CS.VideoError.NoFilm and "no film " or "?") end
            end)
            player:Play()
            player.Film = film
            player:Play()
            """);
        for (var i = 0; i < 8; i++)
            GameLoop.Frame(SmallFilm.Duration);
        // The pattern cuts a time after its first decimal, so 0.4001 becomes 0.4. The count that
        // gsub also returns is dropped, since another value follows it.
        Assert.Equal(["no film 64 wide over at 0.4 ", false], _lua.Run("return heard:gsub('(%d%.%d)%d+', '%1'), player.IsPlaying"));
        Assert.Contains(Logged, static line => line.Contains("a mistake", StringComparison.Ordinal));
    }
}
