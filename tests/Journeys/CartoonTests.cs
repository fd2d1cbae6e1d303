namespace Zvk.Tests.Journeys;

/// <summary>Plays the cartoon that new players see, from the first clip to the town.</summary>
public sealed class CartoonTests : IDisposable
{
    private const string Tap = "click Template/BtnSkipTalk";
    private const string NextScene = "click RIGHT/BtnSkipLarge";

    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void New_players_see_the_cartoon_from_the_lighthouse_to_the_town()
    {
        using var visit = new Visit(_data, withCartoon: true);
        visit.Do(TownTests.EnterName);
        visit.Do("wait Clip1\nstep 120");
        visit.Picture("cartoon-1");
        visit.Do($"{NextScene}\nwait Clip2\nstep 100");
        Assert.Equal("A hundred and twelve. A hundred and thirteen.", Said());

        // Paused in the middle of a word, everything stands still.
        visit.Do("click Cartoon/Corner/Pause\nstep 10");
        visit.Picture("cartoon-paused");
        var paused = visit.Ask(Moment);
        visit.Do("step 30");
        Assert.Equal(paused, visit.Ask(Moment));
        visit.Do("click Cartoon/Corner/Pause\nstep 20");
        Assert.NotEqual(paused, visit.Ask(Moment));
        visit.Picture("cartoon-2");

        // The first tap only completes the line. Then it waits for another tap.
        visit.Do($"{Tap}\nstep 20");
        Assert.Equal(("true", "A hundred and twelve. A hundred and thirteen."), (visit.Ask(Waits), Said()));
        visit.Do($"{Tap}\nstep 5");
        Assert.Equal("How many are there?", Said());
        for (var taps = 0; visit.Ask("""CS.World.Find("Clip3") == nil""") == "true"; taps++)
        {
            Assert.True(taps < 20, "the talk doesn't end");
            visit.Do($"{Tap}\nstep 20");
        }

        foreach (var (clip, moment) in new[] { (3, 70), (4, 90), (5, 150), (6, 110), (7, 95), (8, 150) })
        {
            visit.Do($"wait Clip{clip}\nstep {moment}");
            visit.Picture($"cartoon-{clip}");
            visit.Do(NextScene);
        }
        visit.Do("wait City/Ways/Map\nclick City/Ways/Map\nwait Map/Card/Breakwater/View/Cartoon\nstep 12");
        visit.Picture("map");
        // A cartoon that begins while another plays takes its place.
        visit.Do($"click Map/Card/Breakwater/View/Cartoon\nwait Clip1\nstep 60\n{NextScene}\nwait Clip2\nscript require('Town/cartoon').Show(1)");
        visit.Do("wait Clip1\nscript CS.CartoonManager.Instance:StopCartoon()\nwait City/Ways/Map");
        visit.Leave();
        using var next = new Visit(_data, withCartoon: true);
        next.Do("wait City/Ways/Map");
        // A cartoon can also lead to a fight. If the server refuses that one, as it does for a stage that is still locked, the town follows.
        foreach (var (stage, after) in new[] { (4, "Message/Card/OK\nclick Message/Card/OK\nwait City/Ways/Map"), (1, "FightRound/Hand") })
        {
            next.Do($"""
                script local cartoon, stages = require "Town/cartoon", require "Town/stages" cartoon.Show(1, function() stages.Go({stage}, false, cartoon.EnterTown) end)
                wait Clip1
                script CS.CartoonManager.Instance:StopCartoon()
                wait {after}
                """);
        }

        string Said() => visit.Ask("""CS.World.Find("LabelTalk"):Get(CS.Label).text""");
    }

    /// <summary>The state of the mouth and of the timeline, as one text.</summary>
    private const string Moment = """CS.World.Find("mira"):Get(CS.EmoteSequencePlayer).Player.Mouth .. CS.World.Find("Place").Transform.LocalPosition.Y""";

    private const string Waits = """CS.World.Find("Stage"):Get(CS.EmoteActor).IsWaiting""";
}
