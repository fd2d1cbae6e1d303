namespace Zvk.Tests.Journeys;

/// <summary>The pages where things move by themselves, to be looked at.</summary>
public sealed class GalleryTests : IDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void Numbers_run_comments_fly_and_cards_are_played()
    {
        using var visit = new Visit(_data, "1280x720", more: ["--window", "Gallery"]);
        visit.Do("wait Gallery/Card/Numbers\nclick Gallery/Card/Numbers\nstep 45");
        Assert.Equal("12480", visit.Read("Gallery", "Card/Pages/Numbers/Coins/Count"));
        visit.Do("click Gallery/Card/Pages/Numbers/Tabs/Kite\nstep 5");
        visit.Picture("gallery-numbers");

        const string Page = "Gallery/Card/Pages/InMotion";
        visit.Do($"click Gallery/Card/InMotion\nstep 40\nclick {Page}/Write/Own\ntype Good evening, everyone\nclick {Page}/Write/Send\nstep 60\nstep 60");
        visit.Do($"""script P = CS.UIWindowManager.Instance:FindWindow("Gallery").Owner:Child("Card/Pages/InMotion") function Count(path) local n = 0 for i = 0, #P:Child(path).Children - 1 do n = n + (P:Child(path).Children[i].Active and 1 or 0) end return n end""");
        Assert.InRange(int.Parse(visit.Ask("""Count("Comments/View")""")), 5, 30);
        Assert.Equal("5", visit.Ask("""Count("Hand")"""));
        visit.Do($"click {Page}/Hand/PlayingCard\nstep 30");
        visit.Picture("gallery-motion");
        visit.Do($"click {Page}/Buttons/Play\nstep 5");
        Assert.Equal("4", visit.Ask("""Count("Hand")"""));
        visit.Leave();
    }

    [Fact]
    public void Sparks_lie_on_the_card_of_a_window_also_when_it_opens_again_higher()
    {
        using var visit = new Visit(_data, more: ["--window", "Gallery"]);
        visit.Do("""
            wait Gallery/Card/Numbers
            script Sparks = CS.SceneObject("Sparks") Sparks:SetParent(CS.UIWindowManager.Instance:FindWindow("Gallery").Owner:Child("Card")) Sparks.Transform.LocalScale = CS.Vector3(1, 1, 1)
            script Sparks:Add(CS.DrawCallBreaker) Sparks:Add(CS.EffectGenerator).m_EffectName = "Lanterns"
            step 60
            """);
        visit.Picture("sparks");
        var before = Place();

        visit.Do("""
            script CS.UIWindowManager.Instance:RecycleWindow("Gallery")
            step 30
            script CS.UIWindowManager.Instance:AcquireWindow("Gallery")
            step 60
            """);
        visit.Picture("sparks-again");
        var after = Place();
        Assert.NotEqual(before.Panel, after.Panel);
        Assert.Equal((before.Panel, after.Panel), (before.Sparks, after.Sparks));
        visit.Leave();

        (string Panel, string Sparks) Place() => (
            visit.Ask("Sparks:GetAbove(CS.Panel).sortingOrder"),
            visit.Ask("Sparks:GetBelow(CS.ParticleRenderer).SortingOrder"));
    }
}
