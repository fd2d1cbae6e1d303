namespace Zvk.Tests.Journeys;

/// <summary>The first stage, from the town and back, as somebody watches it and as somebody plays it.</summary>
public sealed class FightTests : IDisposable
{
    private const string ToTheMap = $"{TownTests.SignIn}\nclick City/Ways/Fight\nwait Map/Card/Quay/1\nstep 15\nclick Map/Card/Quay/1\nwait Stage/Card/Cards\nstep 15";

    /// <summary>The cards that can be touched now, by whose they are.</summary>
    private const string Cards = """
        function Cards() local names, lying = {}, CS.World.Find("Lying").Children for i = 0, #lying - 1 do local card = lying[i] if card.Active then names[#names + 1] = card.Name end end return table.concat(names, " ") end
        """;

    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void Whoever_lets_the_lamplighters_play_finds_the_reward_in_the_purse()
    {
        using var visit = new Visit(_data);
        visit.Do(ToTheMap);
        visit.Picture("stage");
        visit.Do("click Stage/Card/Cards\nwait FightRound/Corner/ByItself\nclick FightRound/Corner/ByItself\nclick FightRound/Corner/Faster");
        for (var seconds = 0; !IsOver(visit); seconds++)
        {
            Assert.True(seconds < 120, "the fight doesn't end");
            visit.Do("step 60");
        }
        visit.Do("step 90");
        visit.Picture("fight-won");
        visit.Do("click FightResult/Town\nwait City/Ways/Map\nstep 30");
        Assert.Equal("12,680", visit.Read("City", "Corner/Coins/Text"));
        visit.Leave();
    }

    [Fact]
    public void The_first_stage_is_won_by_touching_cards()
    {
        using var visit = new Visit(_data);
        visit.Do($"{ToTheMap}\nclick Stage/Card/Cards\nwait FightRound/Corner/Faster\nclick FightRound/Corner/Faster\nscript {Cards}");
        for (var turn = 0; !IsOver(visit); turn++)
        {
            Assert.True(turn < 150, "the fight doesn't end");
            visit.Do("step 60");
            if (visit.Read("FightRound", "Right/Tray/Kind") != "Your turn")
                continue;
            // Two alike, if there are any.
            var alike = visit.Ask("Cards()").Split(' ').GroupBy(static name => name).MaxBy(static cards => cards.Count())!;
            visit.Do($"click Lying/{alike.Key}\nstep 20");
            // With a full lamp it was a special, which goes alone.
            if (alike.Count() > 1 && visit.Read("FightRound", "Right/Tray/Kind") == "One card")
                visit.Do($"click Lying/{alike.Key}\nstep 20");
            visit.Picture("fight-chosen");
            // What still rises takes no touch: the next round tries again.
            if (visit.Ask("""CS.UIWindowManager.Instance:FindWindow("FightRound").Owner:Child("Right/Tray/Strike"):Get(CS.ImageButton).isEnabled""") == "true")
                visit.Do("click Tray/Strike");
        }
        visit.Do("step 90");
        Assert.Equal("The lamps stay on", visit.Read("FightResult", "Card/Title"));
        visit.Leave();
    }

    [Fact]
    public void A_fight_with_the_pad_waits_for_whoever_turns_to_another_program()
    {
        using var visit = new Visit(_data);
        visit.Do($"{ToTheMap}\nclick Stage/Card/Pad\nwait FightMain/Corner/Pause\nstep 120\nfocus lost\nwait FightPause/Card/GoOn");
        var clock = visit.Read("FightMain", "Time/Clock/Left");
        visit.Do("step 120\nfocus back\nstep 60");
        visit.Picture("fight-paused");
        Assert.Equal(clock, visit.Read("FightMain", "Time/Clock/Left"));
        visit.Do("click FightPause/Card/GoOn\nstep 120");
        Assert.NotEqual(clock, visit.Read("FightMain", "Time/Clock/Left"));
        visit.Leave();
    }

    private static bool IsOver(Visit visit) => visit.Ask("""CS.World.Find("FightResult") ~= nil""") == "true";
}
