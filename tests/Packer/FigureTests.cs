/*
 * Checks how a drawing and its moves are read, painted as frames and packed as a puppet, and which
 * mistakes stop the reading. Drawing and Moves are a correct pair that FigureRoleTests uses too.
 * Read writes a pair into the test's folder and parses it; the mistake tests swap one piece of
 * text first and go through AssertMistake. The puppet test packs a whole game instead and compares
 * the result with what Read returns.
 */
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Puppets;
using Zvk.Packer;
using Zvk.Packer.Figures;

namespace Zvk.Tests.Packer;

public sealed class FigureTests : IDisposable
{
    /// <summary>
    /// The tests below expect mistakes at line numbers of this text, so a line added or removed
    /// here shifts them. The hand stands before the arm and is painted under it, yet it hangs on
    /// the arm by its pivot. The gradient has a single stop, which makes the hand evenly blue.
    /// </summary>
    internal const string Drawing = """
        <svg xmlns="http://www.w3.org/2000/svg" width="20" height="20" viewBox="0 0 20 20">
          <defs><linearGradient id="sea"><stop stop-color="#00F"/></linearGradient></defs>
          <g id="figure" stroke="none">
            <g id="hand"><rect x="14" y="8" width="4" height="4" fill="url(#sea)"/></g>
            <g id="arm">
              <rect x="4" y="8" width="12" height="4" fill="#F00"/>
              <g id="lamp-off"><rect x="4" y="8" width="2" height="4" fill="#000"/></g>
              <g id="lamp-on" display="none"><rect x="4" y="8" width="2" height="4" fill="#FF0"/></g>
            </g>
          </g>
          <g id="pivots" display="none">
            <circle id="pivot-figure" cx="10" cy="20"/>
            <circle id="pivot-hand" data-parent="arm" cx="15" cy="10"/>
            <circle id="pivot-arm" data-parent="figure" cx="5" cy="10"/>
          </g>
        </svg>
        """;

    /// <summary>
    /// Line numbers count here as well. The box is left, top, right and bottom in units of the
    /// drawing, and larger than the drawing because "drop" swings the arm out of it. "stand" loops,
    /// so its key at frame 8 has to repeat the one at frame 0.
    /// </summary>
    internal const string Moves = """
        {"figure": "crane.svg", "rate": 15, "box": [-10, 0, 20, 30], "moves": {
          "stand": {"frames": 8, "loop": true, "keys": [
            {"frame": 0, "parts": {"arm": {}}},
            {"frame": 4, "ease": "in", "parts": {"arm": {"angle": 9}}},
            {"frame": 8, "parts": {"arm": {}}}]},
          "drop": {"frames": 4, "hit": 2, "keys": [
            {"frame": 2, "show": {"lamp": "on"}, "parts": {"arm": {"angle": 90, "dx": -10, "scale": [1, 0.5]}}}]}}}
        """;

    private readonly string _folder = Directory.CreateTempSubdirectory("figure").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_frame_shows_the_parts_where_the_move_puts_them(bool isFromInkscape)
    {
        // The second case hides groups by a style and has an empty group with a meaningless id,
        // which must not count as a part.
        var drawing = isFromInkscape
            ? Drawing.Replace("display=\"none\"", "style=\"display:none\"", StringComparison.Ordinal).Replace("<g id=\"lamp-off\">", "<g id=\"g145\"/><g id=\"lamp-off\">", StringComparison.Ordinal)
            : Drawing;
        var source = Read(drawing, Moves);
        using var painter = new FigurePainter(source);
        var drop = source.Figure.Moves[1];
        Assert.Equal(("drop", 2, 4), (drop.Name, drop.Hit, drop.Frames));

        // The arm hangs from (-5, 10), half as thick; the hand lies below it and keeps its size.
        var picture = painter.Paint(drop, 2, scale: 2);
        // The box is 30 units wide and high, painted at 2 pixels a unit.
        Assert.Equal((60, 60), (picture.Width, picture.Height));
        var (red, blue, yellow, clear) = (new Color32(255, 0, 0, 255), new Color32(0, 0, 255, 255), new Color32(255, 255, 0, 255), default(Color32));
        // The arm's pivot moves from x = 5 to -5, and the quarter turn points the arm down, from y
        // = 9 to 21. Halved, it covers x from -6 to -4, so -3.5 is clear at y = 15. At y = 20 the
        // same x is blue, because the hand still covers -7 to -3. The last point is where the arm
        // hung before.
        Assert.Equal([yellow, red, clear, red, blue, blue, clear], new (float X, float Y)[] { (-5, 10), (-5, 15), (-3.5f, 15), (-5, 20), (-3.5f, 20), (-5, 22), (5, 10) }.Select(At));

        // Points are in units of the drawing, whose y runs down, while the rows of a picture count
        // from the bottom: (-5, 22) is column 10, row 15.
        Color32 At((float X, float Y) point) => picture[(int)((point.X + 10) * 2), picture.Height - 1 - (int)(point.Y * 2)];
    }

    [Fact]
    public void The_pieces_of_a_puppet_lie_side_by_side_on_one_texture()
    {
        var game = Directory.CreateDirectory(Path.Combine(_folder, "game/Puppets")).Parent!.FullName;
        File.WriteAllText(Path.Combine(game, "Puppets/crane.svg"), Drawing);
        File.WriteAllText(Path.Combine(game, "Puppets/crane.moves.json"), Moves);
        var packed = Path.Combine(_folder, "packed");
        Assert.Empty(new Game(game).Pack(packed));

        // The puppet's bundle asks for its page through the static hook, so the page is opened
        // first and the hook answers with it whatever the name. The old hook is put back once the
        // puppet is taken.
        var page = Bundle.Open(Bundles.PathOf(packed, "assetbundle/puppets/cranepage"))!;
        var resolve = Bundle.Resolve;
        Bundle.Resolve = _ => page.Take();
        var bundle = Bundle.Open(Bundles.PathOf(packed, "assetbundle/puppets/crane"))!;
        var puppet = (Puppet)bundle.Take()!;
        Bundle.Resolve = resolve;

        Assert.Equal(["stand", "drop"], puppet.Moves);
        var read = Read(Drawing, Moves).Figure;
        Assert.Equal(read.Parts, puppet.Figure.Parts);
        // Flattened, so that the keys are compared one by one and not as nested collections.
        Assert.Equal(read.Moves.SelectMany(static move => move.Keys).SelectMany(static keys => keys), puppet.Figure.Moves.SelectMany(static move => move.Keys).SelectMany(static keys => keys));
        // The hand, the arm, the dark lamp and the light one, each with a clear rim around it.
        Assert.Equal([new(10, 4, 22, 16), new(0, 4, 20, 16), new(0, 4, 10, 16), new(0, 4, 10, 16)], puppet.Pieces.Select(static piece => piece.Drawn));
        Color32[] colors = [new(0, 0, 255, 255), new(255, 0, 0, 255), new(0, 0, 0, 255), new(255, 255, 0, 255)];
        Assert.Equal(colors, puppet.Pieces.Select(piece => puppet.Page.Picture![(int)piece.OnPage.Centre.X, (int)piece.OnPage.Centre.Y]));
        // A corner lies in the rim, which is 4 units wide: the hand spans 14 to 18 in the drawing
        // and its piece 10 to 22.
        Assert.All(puppet.Pieces, piece => Assert.Equal(default, puppet.Page.Picture![(int)piece.OnPage.X, (int)piece.OnPage.Y]));
        bundle.Unload(withAssets: true);
        page.Unload(withAssets: true);
    }

    [Theory]
    [InlineData("""<g id="figure" """, """<g id="body" """, 1, "no group \"figure\"")]
    [InlineData("""<g id="hand">""", "<g>", 4, "a group with an id")]
    [InlineData("""<g id="hand">""", """<g id="arm">""", 5, "two parts arm")]
    [InlineData("""<circle id="pivot-hand" data-parent="arm" cx="15" cy="10"/>""", "", 4, "hand has no pivot")]
    [InlineData("pivot-hand", "pivot-hnad", 13, "pivot-hnad is the pivot of no part")]
    [InlineData("""data-parent="arm" """, "", 13, "data-parent")]
    [InlineData("""data-parent="arm" """, """data-parent="leg" """, 13, "hangs on leg")]
    [InlineData("""data-parent="figure" """, """data-parent="hand" """, 13, "hangs on itself")]
    [InlineData("cx=\"15\"", "cx=\"far\"", 13, "no number cx")]
    [InlineData("lamp-on", "glow", 8, "eyes-half")]
    [InlineData(""" display="none"><rect""", "><rect", 8, "lamp-on has to be hidden")]
    [InlineData("""<g id="lamp-off"><rect x="4" y="8" width="2" height="4" fill="#000"/></g>""", """<g><g id="lamp-off"/></g>""", 7, "another group")]
    [InlineData("<defs>", "<defs><text/>", 2, "paths")]
    [InlineData("</svg>", "</svgg>", 16, "svgg")]
    public void Mistakes_in_a_drawing_are_reported_with_their_line(string right, string wrong, int line, string message) =>
        AssertMistake("crane.svg", line, message, Drawing.Replace(right, wrong, StringComparison.Ordinal), Moves);

    /// <summary>
    /// Mistakes here belong to the moves file, even when the drawing that it names is missing. The
    /// bounds come from the move itself: "drop" has 4 frames, so a hit at 5 is refused, and "stand"
    /// has to have its last key at frame 8.
    /// </summary>
    [Theory]
    [InlineData("crane.svg", "crow.svg", 1, "no drawing \"crow.svg\"")]
    [InlineData("\"rate\": 15, ", "", 1, "\"rate\" is missing")]
    [InlineData("[-10, 0, 20, 30]", "[20, 0, -10, 30]", 1, "left, top, right, bottom")]
    [InlineData("\"frames\": 4", "\"frames\": 0", 6, "one frame or more")]
    [InlineData("\"hit\": 2", "\"hit\": 5", 6, "frame 5")]
    [InlineData("\"hit\": 2", "\"hti\": 2", 6, "\"hti\"")]
    [InlineData("\"frame\": 4", "\"frame\": 0", 4, "frame 0")]
    [InlineData("\"frame\": 8", "\"frame\": 7", 5, "last key has to be at frame 8")]
    [InlineData("\"frame\": 8, \"parts\": {\"arm\": {}}", "\"frame\": 8, \"parts\": {\"arm\": {\"dy\": 1}}", 5, "arm doesn't end as it begins")]
    [InlineData("\"ease\": \"in\"", "\"ease\": \"soft\"", 4, "no ease \"soft\"")]
    [InlineData("{\"arm\": {\"angle\": 9}}", "{\"leg\": {\"angle\": 9}}", 4, "no part leg")]
    [InlineData("\"angle\": 9}", "\"angel\": 9}", 4, "\"angel\"")]
    [InlineData("\"angle\": 9}", "\"angle\": \"9\"}", 4, "\"9\" is no number")]
    [InlineData("{\"lamp\": \"on\"}", "{\"eyes\": \"on\"}", 7, "no eyes-")]
    [InlineData("{\"lamp\": \"on\"}", "{\"lamp\": \"red\"}", 7, "off, on and none")]
    [InlineData("[1, 0.5]", "[1, 0.5, 1]", 7, "no number")]
    public void Mistakes_in_moves_are_reported_with_their_line(string right, string wrong, int line, string message) =>
        AssertMistake("crane.moves.json", line, message, Drawing, Moves.Replace(right, wrong, StringComparison.Ordinal));

    private void AssertMistake(string file, int line, string message, string drawing, string moves)
    {
        // Reading throws the first mistake, unlike Pack, which returns a list.
        var mistake = Assert.Throws<Mistake>(() => Read(drawing, moves));
        Assert.Equal((file, line), (Path.GetFileName(mistake.File), mistake.Line));
        Assert.Contains(message, mistake.Message, StringComparison.Ordinal);
    }

    private FigureSource Read(string drawing, string moves)
    {
        // The drawing gets this name whatever the moves say, so moves that ask for crow.svg find
        // nothing.
        File.WriteAllText(Path.Combine(_folder, "crane.svg"), drawing);
        var file = Path.Combine(_folder, "crane.moves.json");
        File.WriteAllText(file, moves);
        return FigureSource.Read(file);
    }
}
