/*
 * Checks the web pages behind the buttons, a link given at the start, and the records of clicks.
 * The page test goes from the sign-in card to the settings in one visit and hands each web page to
 * its local Look, which must leave the page closed again. The test of the records needs two visits
 * on the same folder, because the log of the first arrives only during the second.
 */
namespace Zvk.Tests.Journeys;

/// <summary>Web pages, links from outside, and the records of what players do.</summary>
public sealed class PageTests : IDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void Pages_for_rules_accounts_and_news_open_from_their_buttons()
    {
        using var visit = new Visit(_data, "1280x720");
        visit.Do("""
            wait Login/Card/Enter
            click Login/Card/Rules
            wait Rules/Card/Close
            """);
        // The rules have a window of their own and aren't a web page, so they are read here and
        // not by Look.
        Assert.StartsWith("Keep the light on.", visit.Read("Rules", "Card/View/Text"));
        visit.Do("click Rules/Card/Close\nwait Login/Card/Forgot\nstep 20");
        visit.Picture("login-links");
        visit.Do("click Login/Card/Forgot");
        Look("The harbour office cannot read passwords", "forgot");

        visit.Do($"{TownTests.SignIn}\nclick City/Corner/Settings\nwait Settings/Card/Account\nstep 20");
        visit.Picture("settings");
        visit.Do("click Settings/Card/Account");
        Look("Your name stays in the book", "account");
        visit.Do("wait Settings/Card/Notices\nclick Settings/Card/Notices");
        Look("All twenty-four lamps", "notice");
        visit.Do("wait Settings/Card/Rules\nclick Settings/Card/Rules\nwait Rules/Card/Close\nclick Rules/Card/Close");
        visit.Leave();

        // Checks the page, loads it again with the toolbar and takes its picture before the
        // message is sent, so the message isn't in the picture.
        void Look(string words, string picture)
        {
            visit.Do("wait Page/View/Parts/Part 1");
            Assert.StartsWith(words, visit.Ask("""CS.World.Find("Page"):Child("View/Parts/Part 1"):Get(CS.Label).text"""));
            visit.Do("step 60\nclick BrowserToolbar/Bar/Again\nwait Page/View/Parts/Part 1\nstep 5");
            visit.Picture($"page-{picture}");
            // A message that comes meanwhile, such as before maintenance, lies above the page.
            visit.Ask("""CS.GameEvent.Instance:Broadcast("ShowMessageOK", "Back soon")""");
            // The message must be closed first. Clicking its OK while the page is open shows that
            // the page doesn't cover it, and the click on Close that the toolbar still works
            // afterwards.
            visit.Do("wait Message/Card/OK\nstep 20\nclick Message/Card/OK\nstep 20\nclick BrowserToolbar/Bar/Close");
        }
    }

    [Fact]
    public void A_link_from_outside_opens_its_window_once_the_player_is_in_the_town()
    {
        File.WriteAllText(Path.Combine(_data, "settings.json"), """{ "host": { "answers": { "OnCheckDolmenStatus": "1" } } }""");
        // The link is JSON, given as an argument of the program. The steps below only enter the
        // name and wait, so the window must open without a click.
        using var visit = new Visit(_data, more: ["--link", """{"window": "News"}"""]);
        visit.Do($"{TownTests.EnterName}\nwait Hint\nwait News/Card/Close");
        visit.Leave();
    }

    [Fact]
    public void What_players_press_is_recorded_and_sent_at_the_next_start()
    {
        // The first visit has to be over before the second starts on its folder, hence the block.
        using (var first = new Visit(_data))
        {
            first.Do(TownTests.SignIn);
            first.Do("step 60\nclick City/Ways/Bag\nwait Bag/Card/Close");
            first.Leave();
        }
        // Asked between the visits: it proves that the file found later was sent by the second
        // one.
        Assert.Empty(Sent());

        using var second = new Visit(_data);
        second.Do("wait City/Ways/Bag\nstep 60");
        // Fails unless there is exactly one file, and then reads it. The lines must name the town
        // and the bag that was clicked there.
        var lines = File.ReadAllText(Assert.Single(Sent()));
        Assert.Contains("|City|Bag,", lines);
        Assert.Contains("Click|", lines);
        second.Leave();

        // Before anything is sent the folder may not exist, and GetFiles would throw. That case
        // gives an empty list.
        string[] Sent() => Directory.Exists(Path.Combine(_data, "Buckets", "logs", "client-data")) ? Directory.GetFiles(Path.Combine(_data, "Buckets", "logs", "client-data"), "*.log", SearchOption.AllDirectories) : [];
    }
}
