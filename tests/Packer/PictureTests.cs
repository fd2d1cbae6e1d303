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

        Assert.Equal((4, 2), (book.Width, book.Height));
        Assert.Equal([new(255, 0, 0), new(0, 255, 0), default(Color32)], [book[1, 0], book[2, 1], book[2, 0]]);
    }

    /// <summary>Otherwise a drawing from somebody else could bring pictures from the author's disk into the game.</summary>
    [Fact]
    public void A_drawing_shows_nothing_of_other_files()
    {
        using var game = new SmallGame();
        game.Write("Private.svg", """<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"><rect id="a" width="1" height="1"/></svg>""");
        var address = new Uri(Path.Combine(game.Sources, "Private.svg"));
        game.Write("Gift.svg", $"""<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="1" height="1"><use xlink:href="{address}#a"/></svg>""");
        Assert.Equal(default, Pictures.Read(Path.Combine(game.Sources, "Gift.svg"))[0, 0]);
    }
}
