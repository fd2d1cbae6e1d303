using System.Numerics;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;

namespace Zvk.Engine.Puppets;

/// <summary>Where a piece is in the drawing, and where it is on the page, in pixels from the page's lower left corner.</summary>
public readonly record struct PuppetPiece(FigureBox Drawn, Rect OnPage);

/// <summary>A figure that is posed while the game runs. Its pieces are packed side by side into one texture, the page.</summary>
public sealed class Puppet : Asset
{
    /// <param name="pieces">One for each piece of the figure.</param>
    public Puppet(string name, Figure figure, PuppetPiece[] pieces, Texture page)
    {
        Name = name;
        Figure = figure;
        Page = page;
        Pieces = pieces;
        Rest = new() { Name = "", Frames = 1, Keys = [.. figure.Parts.Select(static _ => Array.Empty<MoveKey>())], Shows = [] };
        Moves = Array.ConvertAll(figure.Moves, static move => move.Name);
        var size = new Vector2(page.Width, page.Height);
        Corners = Array.ConvertAll(pieces, piece => (new Vector2(piece.OnPage.X, piece.OnPage.Y) / size, new Vector2(piece.OnPage.Right, piece.OnPage.Top) / size));
    }

    public Figure Figure { get; }
    public Texture Page { get; }

    /// <summary>The names of its moves.</summary>
    public string[] Moves { get; }

    /// <summary>One for each piece of the figure.</summary>
    public PuppetPiece[] Pieces { get; }

    /// <summary>The texture coordinates of each piece's lower left and upper right corner.</summary>
    internal (Vector2 Low, Vector2 High)[] Corners { get; }

    /// <summary>A move that shows the figure as it was drawn.</summary>
    internal FigureMove Rest { get; }
}
