/*
 * Plays whole stretches of the game with keys: signing in and up, shopping, reading, settings and
 * the talk in a cartoon. Press sends keys one after another, and the tests then ask which window
 * is on top or what a label says. Many tests count presses to reach a button, so they depend on
 * the order in which the game selects its buttons: one button more in between changes the count.
 * The last test leaves the keys aside and judges pictures by the size of their files.
 */
using Zvk.Schema;
using Zvk.Server;

namespace Zvk.Tests.Journeys;

/// <summary>Plays without a mouse, and looks at the pictures on the way into the town.</summary>
public sealed class KeyboardTests : IDisposable
{
    private readonly string _data = Directory.CreateTempSubdirectory("journey").FullName;

    public void Dispose() => Directory.Delete(_data, recursive: true);

    [Fact]
    public void A_player_can_sign_in_chat_and_quit_with_the_keyboard_alone()
    {
        using var visit = new Visit(_data, withCartoon: true);
        visit.Do("wait Login/Card/Enter\ntype keeper");
        // While a Chinese character is being composed, the arrow keys choose it.
        visit.Do("script CS.InputFeed.Compose('deng', 4)");
        // This Down must not leave the name field. If it did, the Tab below would start from
        // another place and the password would be typed into the wrong field.
        Press(visit, "Down");
        // An empty composition ends the composing, so that Tab moves on again.
        visit.Do("script CS.InputFeed.Compose('', 0)");
        Press(visit, "Tab");
        visit.Do("type lantern");
        Press(visit, "Enter");
        visit.Do("wait Clip1");
        // Skips one clip after another until the town exists. The limit makes the test fail if
        // that never happens.
        for (var clip = 0; visit.Ask("CS.World.Find('City') == nil") == "true"; clip++)
        {
            Assert.True(clip < 60, "the cartoon doesn't end");
            Press(visit, "Escape");
        }
        visit.Do("wait City/Talk/Chat");
        Press(visit, "Enter");
        visit.Do("type Good evening!");
        Press(visit, "Enter");
        visit.Do("type Ask_Quit");
        Press(visit, "Enter");
        visit.Do("step 30");
        // The line comes out exactly as it was typed, underscore included.
        Assert.Equal("Ask_Quit", visit.Read("City", "Talk/Chat/Text"));
        visit.Picture("chat-by-keyboard");

        // Escape first ends the typing, then closes the window, and then asks whether to quit.
        visit.Do("type One more thing");
        Press(visit, "Escape");
        Assert.Equal("Chat", visit.Ask("CS.UIWindowManager.Instance:WindowStackOnTop().Name"));
        Press(visit, "Escape");
        Assert.Equal("City", visit.Ask("CS.UIWindowManager.Instance:WindowStackOnTop().Name"));
        Press(visit, "Escape");
        visit.Do("wait Message/Card/Yes");
        // Both halves of the key press come in one script line, and only three frames follow,
        // where Press would let 32 go by.
        visit.Do("script CS.InputFeed.Press(CS.Key.Enter) CS.InputFeed.Release(CS.Key.Enter)\nstep 3");
        visit.Leave();
    }

    [Fact]
    public void Escape_closes_a_question_instead_of_asking_again()
    {
        using var visit = new Visit(_data);
        visit.Do($"{TownTests.SignIn}\nclick City/Quay\nstep 30");
        Press(visit, "Escape");
        visit.Do("wait Message/Card/Yes\nstep 60");
        // The question is open now, so this Escape must close it. The 60 frames after it leave
        // time for a second question to appear, which the check for nil would then find.
        Press(visit, "Escape");
        visit.Do("step 60");
        Assert.Equal("true", visit.Ask("CS.World.Find('Message') == nil"));
        visit.Leave();
    }

    [Fact]
    public void After_a_wrong_password_the_right_one_can_be_typed_at_once()
    {
        using var visit = new Visit(_data);
        visit.Do("wait Login/Card/Enter\ntype keeper");
        Press(visit, "Tab");
        // Two letters are swapped, so the server turns the player away and a message appears.
        visit.Do("type lantren");
        Press(visit, "Enter");
        visit.Do("wait Message/Card/OK\nstep 60");
        Press(visit, "Enter");
        // Types without Tab or a click. The town is reached only if the password field is selected
        // again and the wrong text doesn't stay in front of the new one.
        visit.Do("step 30\ntype lantern");
        Press(visit, "Enter");
        visit.Do("wait City/Ways/Bag");
    }

    [Fact]
    public void A_new_player_can_sign_up_and_go_shopping_with_the_keyboard_alone()
    {
        using var visit = new Visit(_data);
        visit.Do("wait Login/Card/Enter\nstep 60");
        // Four steps down from the button or field selected at the start, then Enter. The frames
        // between the later presses let each window open and choose its own first button.
        Press(visit, "Down", "Down", "Down", "Down", "Enter");
        visit.Do("step 60");
        Press(visit, "Enter");
        visit.Do("step 60");
        Press(visit, "Enter");
        visit.Do("wait City/Ways/Shop\nstep 60");
        // Five steps to the right lead from the town's first selection to the shop.
        Press(visit, "Right", "Right", "Right", "Right", "Right", "Enter");
        visit.Do("step 60");
        visit.Picture("shop-by-keyboard");
        Press(visit, "Enter");
        visit.Do("step 60");
        Press(visit, "Enter");
        visit.Do("step 90");
        // The shop is selected again: the map is two buttons further.
        Press(visit, "Escape");
        visit.Do("step 60");
        // The amount left after the purchase, with a comma for thousands. It changes with the
        // price of what was bought and with the coins a new player starts with.
        Assert.Equal("12,420", visit.Read("City", "Corner/Coins/Text"));
        Press(visit, "Right", "Right", "Enter");
        Assert.Equal("Map", visit.Ask("CS.UIWindowManager.Instance:WindowStackOnTop().Name"));
        visit.Leave();
    }

    [Fact]
    public void A_link_in_the_news_can_be_followed_with_the_keyboard()
    {
        using var visit = new Visit(_data);
        visit.Do($"{TownTests.SignIn}\nclick City/Ways/News\nwait News/Card/List/View/Items/Notice\nstep 60");
        // The two notices on the right come first. The link in the long one opens the map.
        Press(visit, "Tab", "Tab", "Tab", "Enter");
        Assert.Equal("Map", visit.Ask("CS.UIWindowManager.Instance:WindowStackOnTop().Name"));
        visit.Leave();
    }

    [Fact]
    public void A_long_letter_can_be_read_with_the_keyboard()
    {
        using var server = LoopbackServer.Start();
        // Replaces the server's mail with a single letter of 40 lines, long enough to need
        // scrolling.
        server.Answer("zvk/mail", static request => HttpReply.List(request, DbMail.Descriptor,
            [new DbMail { Id = 1, Content = string.Concat(Enumerable.Repeat("Another stair.<br/>", 40)) }]));
        using var visit = new Visit(_data, server: server.Address);
        visit.Do($"{TownTests.SignIn}\nclick City/Corner/Letters\nwait Letters/Card/List/Items/Row\nstep 30");
        Press(visit, "Down", "PageDown");
        // The offset falls below zero as the text moves up. The test asks for more than 50 units,
        // not for an exact distance.
        Assert.Equal("true", visit.Ask("CS.UIWindowManager.Instance:FindWindow('Letters').Owner:Child('Card/Page/Text'):Get(CS.Panel).clipOffset.Y < -50"));
    }

    /// <summary>
    /// The first text holds the keys that lead from the first clip to the second, the next one the
    /// keys pressed during the second. The first row uses the buttons only in the first clip, the
    /// other two rows also in the second.
    /// </summary>
    [Theory]
    [InlineData("Tab Tab Enter", "")]
    [InlineData("Escape", "Tab Enter Enter Down")]
    [InlineData("Escape", "Tab Enter Enter Tab Tab")]
    public void Enter_goes_on_with_the_talk_of_a_cartoon_after_its_buttons_were_used_by_keyboard(string skipScene, string pauseAndLeave)
    {
        using var visit = new Visit(_data, withCartoon: true);
        visit.Do($"{TownTests.EnterName}\nwait Clip1\nstep 60");
        Press(visit, skipScene.Split(' '));
        visit.Do("wait Clip2\nstep 300");
        // An empty text has to give no keys. A plain Split would give one empty key, and the
        // script would then name "CS.Key." with nothing behind it.
        Press(visit, pauseAndLeave.Split(' ', StringSplitOptions.RemoveEmptyEntries));
        // The keys before must not have moved the talk on. One Enter then brings the next
        // sentence, so it reaches the talk and not a button used earlier.
        Assert.StartsWith("A hundred and twelve.", Said());
        Press(visit, "Enter");
        Assert.Equal("How many are there?", Said());
        visit.Leave();

        string Said() => visit.Ask("""CS.World.Find("LabelTalk"):Get(CS.Label).text""");
    }

    [Fact]
    public void The_volume_of_the_music_can_be_changed_with_the_keyboard()
    {
        using var visit = new Visit(_data);
        visit.Do($"{TownTests.SignIn}\nclick City/Corner/Settings\nwait Settings/Card/Music\nstep 30");
        Press(visit, "Down", "Left");
        // Asks the stored preference, not the picture of the slider. Rounding down drops the rest:
        // 0.575 would give 57.
        Assert.Equal("57", visit.Ask("math.floor(CS.ConfigDataManager.Instance.Preferences.audioSetting.bgmVolume * 100)"));
        visit.Leave();
    }

    [Fact]
    public void The_language_can_be_chosen_with_the_keyboard()
    {
        using var visit = new Visit(_data);
        visit.Do("wait Login/Card/Enter\nstep 60");
        // Seven Tabs reach the language button. Enter opens the list and Escape leaves it without
        // a choice. The next Enter opens it again, which works only if the button is still
        // selected, and Down and Enter choose.
        Press(visit, "Tab", "Tab", "Tab", "Tab", "Tab", "Tab", "Tab", "Enter", "Escape", "Enter", "Down", "Enter");
        Assert.Equal("中文", visit.Read("Login", "Corner/Language/Text"));
        visit.Leave();
    }

    /// <summary>The file of a picture in one flat colour is much smaller than that of a real one.</summary>
    [Fact]
    public void Players_see_no_empty_picture_from_the_title_to_the_town()
    {
        using var visit = new Visit(_data);
        var pictures = 0;
        // Each step goes on from where the last one stopped, so the pictures are numbered 1 to 8
        // in the order a player sees them.
        foreach (var moment in (string[])["step", "step 15", "wait SceneLogin", "wait Login/Card/Enter", $"{TownTests.EnterName}\nstep 2", "wait SceneCity", "step 8", "wait City/Ways/Shop"])
        {
            visit.Do(moment);
            See("evening", ++pictures);
        }
        visit.Do("step 60\nclick City/Ways/Shop");
        // The first picture comes right after the click, the others three frames apart, while the
        // shop opens.
        for (var i = 1; i <= 6; i++)
        {
            See("opening", i);
            visit.Do("step 3");
        }
        visit.Leave();

        void See(string series, int number)
        {
            visit.Picture($"{series}-{number}");
            Assert.True(new FileInfo(Path.Combine(AppContext.BaseDirectory, "pictures", $"{series}-{number}.png")).Length > 60_000, $"{series}-{number}");
        }
    }

    /// <summary>
    /// Every key takes 32 frames: two held down and 30 to settle. Three keys therefore take 96, and
    /// the next is sent only when the one before has been released.
    /// </summary>
    private static void Press(Visit visit, params string[] keys) => Array.ForEach(keys, key => visit.Do($"script CS.InputFeed.Press(CS.Key.{key})\nstep 2\nscript CS.InputFeed.Release(CS.Key.{key})\nstep 30"));
}
