/*
 * Reads small drawings with Pictures.Read and checks the pixels that come out, and that nothing is
 * fetched from elsewhere. Each test writes its files into a SmallGame, whose temporary folder is
 * deleted when the test ends, and then reads one of them by its full path.
 */
using System.Net;
using System.Net.Sockets;
using Zvk.Engine.Graphics;
using Zvk.Packer;

namespace Zvk.Tests.Packer;

public sealed class PictureTests
{
    [Theory]
    [InlineData("", "display=\"none\"")]
    [InlineData("style=\"display:none\"", "style=\"display:inline\"")]
    public void The_frames_of_a_flip_book_lie_side_by_side_whichever_its_drawing_shows(string first, string second)
    {
        using var game = new SmallGame();
        game.Write("Book.svg", $"""
            <svg xmlns="http://www.w3.org/2000/svg" width="2" height="2">
              <g id="frame-0" {first}><rect width="2" height="2" fill="#F00"/></g>
              <g id="frame-1" {second}><rect width="2" height="1" fill="#0F0"/></g>
            </svg>
            """);

        var book = Pictures.Read(Path.Combine(game.Sources, "Book.svg"));

        // Two frames of 2 by 2 make a picture of 4 by 2: the first takes columns 0 and 1, the
        // second 2 and 3.
        Assert.Equal((4, 2), (book.Width, book.Height));
        // The second index counts from the bottom: the green bar fills the upper half of its
        // frame, so [2, 1] is green and [2, 0] stays empty.
        Assert.Equal([new(255, 0, 0), new(0, 255, 0), default(Color32)], [book[1, 0], book[2, 1], book[2, 0]]);
    }

    /// <summary>Otherwise a drawing from somebody else could bring pictures from the author's disk into the game.</summary>
    [Theory]
    [InlineData("""<use xlink:href="{0}.svg#a"/>""")]
    [InlineData("""<style>@import url("{0}.css");</style><rect width="1" height="1" fill="none"/>""")]
    public void A_drawing_shows_nothing_of_other_files(string content)
    {
        using var game = new SmallGame();
        game.Write("Private.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"><rect id="a" width="1" height="1"/></svg>""");
        game.Write("Private.css", "rect { fill: red; }");
        var drawing = string.Format(content, new Uri(Path.Combine(game.Sources, "Private")));
        game.Write("Gift.svg", $"""<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="1" height="1">{drawing}</svg>""");
        // The borrowed rectangle would paint this pixel black, the borrowed style red.
        Assert.Equal(default, Pictures.Read(Path.Combine(game.Sources, "Gift.svg"))[0, 0]);
    }

    [Fact]
    public void A_drawing_asks_no_server()
    {
        // Port 0 lets the system pick a free port, which LocalEndpoint tells only after Start.
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        using var game = new SmallGame();
        game.Write("Gift.svg", $"""<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"><set href="http://{server.LocalEndpoint}/a.svg#a" attributeName="x"/></svg>""");
        Pictures.Read(Path.Combine(game.Sources, "Gift.svg"));
        // A connection would wait in the queue, since the test accepts none, and Pending would see
        // it.
        Assert.False(server.Pending());
    }
}
