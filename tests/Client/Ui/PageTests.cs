/*
 * Follows web pages through the game: messages of a page are split into pairs and sent on as
 * events, HTML is read into parts, and those parts are shown in a sheet with links that can be
 * clicked. The first tests call the parser and the margin code directly. The others open the town
 * with OpenTown, which has to come before any use of SceneCity.Instance. Pages and notices come
 * from servers inside the test, so those tests wait for a condition instead of counting frames.
 */
using Zvk.Client.Content;
using Zvk.Client.Net.Rest;
using Zvk.Client.Scene;
using Zvk.Client.Ui.Pages;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Server;
using Zvk.Tests.Client.Net;
using Zvk.Tests.Client.Scene;
using Zvk.Widgets.Controls;
using Zvk.Widgets.Events;

namespace Zvk.Tests.Client.Ui;

public sealed class PageTests : SceneTest
{
    /// <summary>A web view that only remembers its margins.</summary>
    private sealed class TestView : WebView
    {
        public (int Left, int Top, int Right, int Bottom) Margins;

        public override bool CanGoBack => false;
        public override bool CanGoForward => false;
        public override void GoBack() { }
        public override void GoForward() { }
        public override void SetMargins(int left, int top, int right, int bottom) => Margins = (left, top, right, bottom);
        public override void SetVisibility(bool visible) { }
        protected override void Open(string url) { }
    }

    private sealed class TestScene : SceneBase<TestScene>
    {
        /// <summary>
        /// Each read goes through CreateWebView and so adds another view, which is why the test
        /// reads it once.
        /// </summary>
        public TestView Browser => (TestView)CreateWebView();

        protected override WebView CreateWebView()
        {
            var view = Owner.Add<TestView>();
            // The view is not margined by itself: the inherited method works out the margins from
            // the screen and hands them to SetMargins, where TestView keeps them.
            AdjustWebViewMargin(view);
            return view;
        }
    }

    /// <summary>
    /// Filled by the callbacks of a test. xUnit makes a new instance for each test case, so it
    /// starts empty.
    /// </summary>
    private readonly List<string> _heard = [];

    /// <summary>
    /// A name runs up to the next "=" and its value up to the next "&amp;". That is why "b=x=y"
    /// gives b the value "x=y", and "a&amp;b=1" gives a single name "a&amp;b". A name without "="
    /// at the end is dropped, the last of two equal names wins, and a message without "?" has no
    /// pairs.
    /// </summary>
    [Theory]
    [InlineData("hide", "")]
    [InlineData("signup-success?a=1&b=x=y", "a:1 b:x=y")]
    [InlineData("event?event=A&event=B", "event:B")]
    [InlineData("x?a&b=1", "a&b:1")]
    [InlineData("x?a=1&b", "a:1")]
    public void A_message_of_a_web_page_is_split_into_names_and_values(string message, string pairs)
    {
        var dictionary = new Dictionary<string, string>();
        WebView.GetCallbackParamDict(message, dictionary);
        Assert.Equal(pairs, string.Join(' ', dictionary.Select(pair => $"{pair.Key}:{pair.Value}")));
    }

    /// <summary>
    /// The page area is 16:9, as wide as the screen and centred in height, and the toolbar takes a
    /// ninth of it. At 2048 x 1536 the area is 1152 high, so 192 stay free at the top, and at the
    /// bottom 192 + 128 = 320. At 1930 x 1080 it is 1085.6 high, which gives -2.8 and 117.8, both
    /// cut towards zero. The much wider 2400 x 1080 has no negative margin: its toolbar is a ninth
    /// of the height, 120.
    /// </summary>
    [Theory]
    [InlineData(1280, 720, 0, 80)]
    [InlineData(2400, 1080, 0, 120)]
    [InlineData(2048, 1536, 192, 320)]
    [InlineData(1922, 1080, 0, 119)]
    [InlineData(1930, 1080, -2, 117)]
    public void Web_pages_end_above_the_toolbar(int width, int height, int top, int bottom)
    {
        Screen.Resize(width, height);
        Add<TestScene>();
        Open<TestScene>();
        Assert.Equal((0, top, 0, bottom), TestScene.Instance!.Browser.Margins);
    }

    [Fact]
    public void A_web_page_is_shown_as_texts_and_links()
    {
        var page = Page.Read("""
            <html><head><title>The quay</title><style>p { color: red }</style></head>
            <body><h1>Lamps</h1><p>All <b>twenty-four</b>,<br> several of them
            <mark>on</mark> purpose<sup>1</sup>. <a href="zvk:hide">Close</a> &amp; more</p><table><tr><td>Bread<td>25<tr><td>Tea<td>3</table><p>The cat<img src="quay.png">The quay</p><script>alert()</script><a>no link</a></body></html>
            """);
        Assert.Equal("The quay", page.Title);
        // Style and script leave no text, line breaks in the source count as spaces and only a br
        // starts a new line. A link with an address is a part of its own, so the text after it
        // begins another, while an anchor without one is plain text. Cells of a row are joined by
        // two no-break spaces and a space, even where their end tags are missing, and a picture
        // splits the paragraph around it.
        Assert.Equal([new("Lamps"), new("All twenty-four,\nseveral of them on purpose1."), new("Close", "zvk:hide"), new("& more"), new("Bread\u00A0\u00A0 25"), new("Tea\u00A0\u00A0 3"), new("The cat"), new("The quay"), new("no link")], page.Parts);
    }

    /// <summary>
    /// The "|" stands between two parts. A single paragraph in a cell does not break up its row,
    /// but a second one, or one after plain text, starts a new part. Media and input elements split
    /// the text around them. Inside a link, headings and paragraphs are run together, and the title
    /// of a drawing is left out.
    /// </summary>
    [Theory]
    // Tables of a word processor have a paragraph and elements of its own in each cell.
    [InlineData("<table><tr><td><!-- Food --><p>Bread<o:p></o:p></p></td> <td><p>25<o:p></o:p></p></td></tr></table>", "Bread\u00A0\u00A0 25")]
    [InlineData("<table><tr><td><p>One</p><p>Two</p></td></tr></table>", "One|Two")]
    [InlineData("<table><tr><td>Bread<p>Still warm</p></td></tr></table>", "Bread|Still warm")]
    [InlineData("The lamps<video src='lamps.mp4'></video>The cat", "The lamps|The cat")]
    [InlineData("Bread<input type='radio'>Tea", "Bread|Tea")]
    [InlineData("<a href='lamps'><svg><title>Icon</title></svg><h3>All\n lamps</h3><p>are lit</p></a>", "All lamps are lit")]
    public void Pages_of_other_programs_keep_their_words_together(string html, string parts) =>
        Assert.Equal(parts, string.Join('|', Page.Read(html).Parts.Select(static part => part.Text)));

    /// <summary>
    /// "hide" and "bind-success" have event names of their own, while "event" takes the name from
    /// its pair called event and passes on all pairs, that one included. Without such a pair
    /// nothing is raised.
    /// </summary>
    [Theory]
    [InlineData("hide", "OnWebViewBack")]
    [InlineData("event?event=Bread&id=3", "Bread event:Bread id:3")]
    [InlineData("event?id=3", "")]
    [InlineData("bind-success?entry=x", "OnBindEntrySuccess entry:x")]
    [InlineData("gm-enter-game", "")]
    public void A_message_of_a_web_page_becomes_an_event_in_the_town(string message, string heard)
    {
        OpenTown();
        // The handler writes down the event's name and then the pairs of its dictionaries, so an
        // event without pairs leaves just the name.
        foreach (var name in (string[])["OnWebViewBack", "Bread", "OnBindEntrySuccess"])
            SceneCity.Instance!.RegisterGameEvent(name, arguments => _heard.Add(string.Join(' ', [name, .. arguments.SelectMany(argument => (Dictionary<string, string>)argument!).Select(pair => $"{pair.Key}:{pair.Value}")])));

        var pairs = new Dictionary<string, string>();
        WebView.GetCallbackParamDict(message, pairs);
        SceneCity.Instance!.BrowserEventDispatch(message.Split('?')[0], pairs);

        Assert.Equal(heard, string.Join(' ', _heard));
        Frames(1);
        // Only the "event" messages leave a web view in the world. After the others it is gone one
        // frame later.
        Assert.Equal(message.StartsWith("event"), World.FindComponent<WebView>() is not null);
    }

    [Fact]
    public void The_town_sends_the_parameters_that_tool_and_notice_servers_expect()
    {
        using var server = new RawServer(RawServer.Ok("[]"));
        OpenTown();
        // This address has no slash at its end and the one of the notice server has one. Both
        // requests must come out with exactly one slash there.
        BrannockManager.Instance!.ConfigWorldId(12).GmServerUrl = "http://127.0.0.1:1/gm";
        ConfigDataManager.Instance!.CurrentDynamicConfig = new() { NotifyDataServerUrls = { server.Url + "/" } };
        var town = SceneCity.Instance!;

        town.OnOpenGmToolKit("7", "key", 1002, "me");
        // The world in this address is the 1002 passed in, not the configured 12, which the notice
        // request uses. The version may change, so the text before and after it is checked
        // separately.
        Assert.StartsWith("http://127.0.0.1:1/gm/?openId=7&authToken=key&worldId=1002&playerId=me&platform=1&channel=lanternport&gameversion=", World.FindComponent<WebView>()!.LastTimeLoadUrl);
        Assert.EndsWith(".0&app=zvk_mobile", World.FindComponent<WebView>()!.LastTimeLoadUrl);

        town.FetchNotifyData(_heard.Add!, () => _heard.Add("failed"));
        // Both callbacks add to the list, so a failure ends the wait too and then shows up as
        // "failed" in the comparison.
        Wait(() => _heard.Count > 0);
        Assert.Equal(["[]"], _heard);
        Assert.Matches(@"^GET /notifynew/gamegetnotice/\?world=12&channel=lanternport&version=.*\.0&platform=1&lang=(en|zh) ", server.Requests[0]);
    }

    [Fact]
    public void Relative_links_start_from_the_address_that_a_page_was_redirected_to()
    {
        using var server = LoopbackServer.Start();
        server.Faults.Add("news", Fault.Redirect, 302, $"{server.Address}/paper/today");
        server.Answer("paper/today", static _ => HttpReply.Text("<a href='yesterday'>Yesterday</a>", "text/html"));
        // The long delay keeps the next page on its way, so the old sheet is still there to be
        // looked at.
        server.Faults.Add("paper/yesterday", Fault.Delay, 60_000);
        OpenTown();
        SceneCity.Instance!.OpenRawUrl($"{server.Address}/news", 0);
        Wait(static () => World.FindComponent<PageSheet>() is not null);
        World.FindComponent<PageSheet>()!.list.Owner.Child("Part 1")!.Get<Button>()!.onClick.Run();
        // The third request is the one of the link. Resolved against the first address it would
        // ask for "yesterday", without "paper/".
        Wait(() => server.Requests.Count > 2);
        Assert.Equal("paper/yesterday", server.Requests[^1].Route);
        // The old page shows that the next one is on its way.
        Wait(static () => World.FindComponent<PageSheet>()!.view.alpha < 1);
    }

    [Fact]
    public void A_link_to_a_missing_page_uncovers_the_text_that_says_so_until_the_player_goes_back()
    {
        using var server = LoopbackServer.Start();
        server.Answer("news", static _ => HttpReply.Text("<a href='missing'>More</a>", "text/html"));
        server.Faults.Add("missing", Fault.Status, 503);
        OpenTown();
        SceneCity.Instance!.OpenRawUrl($"{server.Address}/news", 0);
        Wait(static () => World.FindComponent<PageSheet>() is not null);
        World.FindComponent<PageSheet>()!.list.Owner.Child("Part 1")!.Get<Button>()!.onClick.Run();
        // The sheet is taken away once the 503 has arrived, which leaves the web view below it in
        // sight. Going back brings the sheet up again at once, without another wait.
        Wait(static () => World.FindComponent<PageSheet>() is null);
        World.FindComponent<WebView>()!.GoBack();
        Assert.NotNull(World.FindComponent<PageSheet>());
    }

    [Fact]
    public void A_long_web_page_scrolls_by_keyboard()
    {
        using var server = LoopbackServer.Start();
        server.Answer("rules", static _ => HttpReply.Text(string.Concat(Enumerable.Repeat("<p>Keep the light on.", 60)), "text/html"));
        OpenTown();
        SceneCity.Instance!.OpenRawUrl($"{server.Address}/rules", 0);
        Wait(static () => World.FindComponent<PageSheet>() is not null);
        var view = World.FindComponent<PageSheet>()!.view;
        Frames(5);
        var before = view.clipOffset.Y;
        // Calls the handler for keys directly, as if no widget had used the key. The offset falls
        // as the view moves down the page.
        EventCamera.leftOver!(Key.PageDown);
        Frames(30);
        Assert.True(view.clipOffset.Y < before);
    }

    /// <summary>
    /// Comes first in each test of the town, since these use SceneCity.Instance without a check for
    /// null.
    /// </summary>
    private static void OpenTown()
    {
        Add<SceneCity>();
        Open<SceneCity>();
        Frames(2);
    }
}
