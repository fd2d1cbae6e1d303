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
}
