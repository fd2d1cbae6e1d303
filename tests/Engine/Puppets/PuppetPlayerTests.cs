/*
 * Plays a small puppet in a scene and checks its drawing, its speech and the end of its moves. The
 * constructor builds it from a painted page and a figure with two moves: "jump", which can be
 * held, and "wait", which loops. Tests set Move, Mouth and IsSpeaking, let frames pass and then
 * look at IsAnimating or at the colour of single points in a screenshot.
 */
using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Puppets;
using Zvk.Tests.Engine.Graphics;

namespace Zvk.Tests.Engine.Puppets;

/// <summary>The puppet here is a white body that stands on its lower edge, with a mouth that is green while it is open.</summary>
public sealed class PuppetPlayerTests : DrawingTest
{
    private readonly PuppetPlayer _player;

    public PuppetPlayerTests()
    {
        var page = new Texture(40, 20, "page");
        // The left 20 columns of the page become white for the body, the right 20 green for the
        // mouth.
        for (var i = 0; i < page.Picture!.Pixels.Length; i++)
            page.Picture.Pixels[i] = i % 40 < 20 ? Color32.White : new(0, 255, 0, 255);
        var figure = new Figure
        {
            Parts = [new("figure", -1, new(100, 200)), new("body", 0, new(100, 200))],
            Sets = [new("mouth", ["rest", "a"], 0)],
            Pieces = [new(1), new(1, 0, 1)],
            Moves =
            [
                Move("jump", 4, loop: false, hold: 2, new(0, MoveEase.None, 0, default, Vector2.One), new(2, MoveEase.None, 0, new(0, -50), Vector2.One), new(4, MoveEase.None, 0, default, Vector2.One)),
                Move("wait", 4, loop: true, hold: -1),
            ],
            Rate = 10,
            Box = new(0, 0, 200, 200),
        };
        _player = new SceneObject("Puppet").Add<PuppetPlayer>();
        // Each piece has its place in the figure, then its place on the page. The latter keeps one
        // pixel away from the edges, so that filtering doesn't mix in the other colour.
        _player.Puppet = new("crane", figure, [new(new(80, 160, 120, 200), new(1, 1, 18, 18)), new(new(95, 165, 105, 175), new(21, 1, 18, 18))], page);
    }

    [Fact]
    public void A_puppet_stands_on_its_pivot_and_can_open_its_mouth()
    {
        var camera = Camera();
        var picture = Screenshot(camera);
        AssertColor(Color.White, picture, 0, 0.3f);
        AssertColor(Color.Black, picture, 0, -0.1f);

        // The mouth covers the heights 0.25 to 0.35 at 100 figure units to one, so the point at
        // 0.3 turns from white to green.
        _player.Mouth = "a";
        // A colour of 0.5 leaves the picture as it is.
        _player.Color = new(0.35f, 0.5f, 0.35f);
        picture = Screenshot(camera);
        AssertColor(new(0, 1, 0), picture, 0, 0.3f);
        // Beside the mouth, on the body: the colour counts twice, so white times 0.35 is 0.7.
        AssertColor(new(0.7f, 1, 0.7f), picture, 0.15f, 0.1f);
    }

    [Fact]
    public void A_move_that_can_be_held_stands_still_while_the_puppet_speaks()
    {
        var camera = Camera();
        _player.IsSpeaking = true;
        _player.Move = "jump";
        // Two seconds are five times the length of the jump, yet it is still held at its top,
        // where the body covers 0.5 to 0.9.
        Frames(20, 0.1f);
        Assert.True(_player.IsAnimating);
        AssertColor(Color.White, Screenshot(camera), 0, 0.85f);

        _player.IsSpeaking = false;
        // Two more frames lead from the held frame 2 to the end at 4, and the body is back below
        // 0.4.
        Frames(2, 0.1f);
        Assert.False(_player.IsAnimating);
        AssertColor(Color.Black, Screenshot(camera), 0, 0.85f);
    }

    [Fact]
    public void A_looped_move_goes_on_until_the_puppet_has_spoken()
    {
        _player.Move = "wait";
        Frames(20, 0.1f);
        Assert.True(_player.IsAnimating);
        _player.IsSpeaking = true;
        // The end of speech stops the loop at once, without a frame in between.
        _player.IsSpeaking = false;
        Assert.False(_player.IsAnimating);
        _player.Move = "wait";
        Assert.True(_player.IsAnimating);
        _player.Move = "fly";
        // Setting an unknown move twice must warn only once. It also ends the move that was
        // playing and leaves the name empty.
        _player.Move = "fly";
        Assert.Equal(("", false), (_player.Move, _player.IsAnimating));
        Assert.Equal("Warning: The puppet has no move fly: there are jump, wait", Assert.Single(Logged));
    }

    /// <summary>
    /// The first list of keys is for the figure, which doesn't move, the second for the body.
    /// </summary>
    private static FigureMove Move(string name, int frames, bool loop, int hold, params MoveKey[] keys) =>
        new() { Name = name, Frames = frames, Loop = loop, Hold = hold, Keys = [[], keys], Shows = [] };
}
