/*
 * Plays through the pages, the links and the records that surround the game. The page test opens
 * one page after another, and its local Look checks, reloads and closes each. The other two depend
 * on the data folder: one writes settings into it before the visit starts, the other runs two
 * visits on it in turn and looks for the log files that the second one sends.
 */
namespace Zvk.Tests.Journeys;

/// <summary>Everything around the game: pages, rules, links from outside, and what its makers hear of the players.</summary>
public sealed class HarbourOfficeTests : IDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void Every_page_has_a_button()
    {
        using var visit = new Visit(_data, "1280x720");
        visit.Do("""
            wait Login/Card/Enter
            click Login/Card/Rules
            wait Message/Card/OK
            """);
        Assert.StartsWith("Keep the light on.", visit.Read("Message", "Card/Text"));
        visit.Do("click Message/Card/OK\nwait Login/Card/Forgot\nstep 20");
        visit.Picture("login-links");
        visit.Do("click Login/Card/Forgot");
        Look("The harbour office cannot read passwords", "forgot");

        visit.Do($"{TownTests.SignIn}\nclick City/Corner/Settings\nwait Settings/Card/Account\nstep 20");
        visit.Picture("settings");
        visit.Do("click Settings/Card/Account");
        Look("Your name stays in the book", "account");
        visit.Do("wait Settings/Card/Notices\nclick Settings/Card/Notices");
        Look("All twenty-four lamps", "notice");
        visit.Do("wait Settings/Card/Rules\nclick Settings/Card/Rules\nwait Message/Card/OK\nclick Message/Card/OK");
        visit.Leave();

        // Expects a page that is already opening. After checking the first words it presses Again
        // and waits for the same part once more, so reloading is tested too. It closes the page,
        // since the steps that follow click what lies below.
        void Look(string words, string picture)
        {
            visit.Do("wait Page/View/Parts/Part 1");
            Assert.StartsWith(words, visit.Ask("""CS.World.Find("Page"):Child("View/Parts/Part 1"):Get(CS.Label).text"""));
            visit.Do("step 60\nclick BrowserToolbar/Bar/Again\nwait Page/View/Parts/Part 1\nstep 5");
            visit.Picture($"page-{picture}");
            visit.Do("click BrowserToolbar/Bar/Close");
        }
    }

    [Fact]
    public void What_the_host_knows_reaches_the_town()
    {
        // Has to be written before the visit is made, so that the game finds it when it starts.
        File.WriteAllText(Path.Combine(_data, "settings.json"), """{ "host": { "answers": { "OnCheckDolmenStatus": "1" } } }""");
        using var visit = new Visit(_data, more: ["--link", """{"window": "News"}"""]);
        // Nothing here clicks News: the window can only come from the link given at the start.
        visit.Do($"{TownTests.EnterName}\nwait Hint\nwait News/Card/Close");
        visit.Leave();
    }

    [Fact]
    public void What_players_press_is_written_down_and_sent_with_the_next_visit()
    {
        // The block ends the first visit before the second one opens the same folder.
        using (var first = new Visit(_data))
        {
            first.Do(TownTests.SignIn);
            first.Do("click City/Ways/Bag\nwait Bag/Card/Close\nstep 700");
            first.Leave();
        }
        // Even after 700 frames in the bag and an orderly end, nothing has been sent yet.
        Assert.Empty(Sent());

        using var second = new Visit(_data);
        // The second visit doesn't sign in and still waits for the town, because it starts with
        // the folder of the first.
        second.Do("wait City/Ways/Bag\nstep 60");
        // Single fails for no file as well as for several, so exactly one log must have arrived.
        var lines = File.ReadAllText(Assert.Single(Sent()));
        Assert.Contains("|City|Bag,", lines);
        Assert.Contains("Click|", lines);
        second.Leave();

        // GetFiles throws if the folder doesn't exist, so a folder that isn't there yet counts as
        // no files.
        string[] Sent() => Directory.Exists(Path.Combine(_data, "Buckets", "logs", "client-data")) ? Directory.GetFiles(Path.Combine(_data, "Buckets", "logs", "client-data"), "*.log", SearchOption.AllDirectories) : [];
    }
}
