/*
 * Checks what the packer makes of a drawn figure that is an actor: its frames and palettes, the
 * mistakes it can hold, and the palette that its looks share. The constructor writes the crane's
 * sources into a small game and points the static Bundle.Resolve at Open. A test adds files and
 * calls Pack, then reads the mistakes or instantiates templates from the opened bundles. Dispose
 * resets the static state before it disposes of the game.
 */
using System.Runtime.InteropServices;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;
using Zvk.Packer;
using Zvk.Packer.Figures;

namespace Zvk.Tests.Packer;

/// <summary>Packs the crane of <see cref="FigureTests"/> as an actor of a game.</summary>
public sealed class FigureRoleTests : IDisposable
{
    private readonly SmallGame _game = new();
    /// <summary>
    /// What Open has opened: a second request for a name finds it here, and Dispose unloads it.
    /// </summary>
    private readonly List<Bundle> _open = [];

    public FigureRoleTests()
    {
        Write("Dependencies/Material/SpritePalette.material", "shader: Sprite");
        // The stride lets the speed of the action set the frame time of "stand". Without one,
        // "drop" keeps to the rate of 15 frames a second.
        Write("Animation/Role/crane.moves.json", FigureTests.Moves.Replace("\"loop\": true", "\"loop\": true, \"stride\": 400", StringComparison.Ordinal));
        Write("Animation/Role/crane.1.look", """{"keep": ["hand"], "#FF0000": "#00FF00"}""");
        Write("Animation/Role/crane.svg", FigureTests.Drawing.Replace("#F00", "#FF0000", StringComparison.Ordinal));
        Bundle.Resolve = Open;
    }

    public void Dispose()
    {
        Bundle.Resolve = static _ => null;
        _open.ForEach(static bundle => bundle.Unload(withAssets: true));
        World.Clear();
        _game.Dispose();
    }

    [Fact]
    public void Each_move_of_a_figure_becomes_an_object_with_frames_palettes_and_hook_points()
    {
        // A speed of 350 counts as 3.5 units of the world a second, so each of the 8 frames of
        // "stand" lasts 2.8 / 3.5 / 8 = 0.1 seconds.
        Write("Data/LogicProto/crane.json", """{"action": [{"name": "stand", "speed": {"x": 350}}]}""");
        Write("Paint.material", "shader: Sprite\n_MainTex: Animation/Role/craneFrames\n");
        Write("Sign.template", "Sign\n  [SpriteRenderer]\n    Sprite: Animation/Role/craneFrames/drop_2\n    SharedMaterial: Paint\n");
        Assert.Empty(Pack());

        var crane = ((Template)Open("assetbundle/animation/role/crane")!).Instantiate();
        Assert.Equal(["crane_stand", "crane_drop"], crane.Children.Select(static move => move.Name));
        var (stand, drop) = (crane.Children[0].Get<AnimationState2D>()!, crane.Children[1].Get<AnimationState2D>()!);
        Assert.Equal((WrapMode2D.Loop, WrapMode2D.Once, 8, 4), (stand.mMode, drop.mMode, stand.mSpriteList.Count, drop.mSpriteList.Count));
        // 400 units of the drawing are 2.8 of the world: 0.8 seconds at this speed.
        Assert.Equal((0.1f, 1 / 15f), (stand.mDelay, drop.mDelay));
        Assert.Same(stand.mSpriteList[0]!.Texture, drop.mSpriteList[3]!.Texture);
        Assert.Equal((256, 2), (stand.mAlphaList[0]!.Width, stand.mAlphaList[0]!.Height));

        // The figure stands at the point 300, 560 of its drawing, and is packed at 0.7 of its size.
        var frame = drop.mSpriteList[2]!;
        // In frame 2 the hand reaches furthest left, to x = -7, so the pivot lies 300 + 7 from the
        // edge of the trimmed frame. Two more pixels are allowed for a rim.
        Assert.InRange(frame.Pivot.X * frame.Rect.Width, 307 * 0.7f, 307 * 0.7f + 2);
        var sign = ((Template)Open("assetbundle/sign")!).Instantiate().Get<SpriteRenderer>()!;
        Assert.Equal((frame, stand.mAlphaList[0]), (sign.Sprite, sign.SharedMaterial?.GetTexture("_MainTex")));
    }

    [Fact]
    public void An_action_that_shows_a_missing_move_is_a_mistake()
    {
        Write("Data/LogicProto/crane.json", "{\"action\": [{\"name\": \"stand\"},\n{\"name\": \"blink\", \"animate\": \"stnd\"}]}");
        var mistake = Assert.Single(Pack());
        Assert.Equal((2, "there is no move \"stnd\" in crane.moves.json"), (mistake.Line, mistake.Message));
    }

    [Theory]
    [InlineData("""{"#00FF00": "#0000FF"}""", "nothing of the figure is #00FF00")]
    [InlineData("""{"#FF0000": "blue"}""", "\"blue\" is no colour")]
    [InlineData("""{"keep": ["foot"]}""", "no part \"foot\"")]
    public void Mistakes_in_a_look_are_reported_with_their_line(string look, string message)
    {
        Write("Animation/Role/crane.1.look", "// By night\n" + look);
        var mistake = Assert.Single(Pack());
        Assert.Equal(("crane.1.look", 2), (Path.GetFileName(mistake.File), mistake.Line));
        Assert.Contains(message, mistake.Message, StringComparison.Ordinal);
    }

    [Fact]
    public void A_template_that_names_a_missing_frame_is_a_mistake()
    {
        // Frames count from 0, so the four of "drop" end at drop_3.
        Write("Sign.template", "Sign\n  [SpriteRenderer]\n    Sprite: Animation/Role/craneFrames/drop_4\n");
        Assert.Equal(3, Assert.Single(Pack()).Line);
    }

    /// <summary>Soft edges whose colours run in opposite directions in two looks: far more of them than the palette has entries.</summary>
    [Fact]
    public void Colours_stay_right_in_all_looks_at_once()
    {
        // A sample is one pixel as red, green, blue and alpha in both looks. With alpha 10 and mix
        // 5 it is 5 5 0 10 and 0 5 5 10.
        var samples = new List<(byte[] Color, int Count)>();
        for (var alpha = 0; alpha < 256; alpha += 5)
        {
            for (var mix = 0; mix <= alpha; mix += 5)
                samples.Add(([(byte)mix, (byte)(alpha - mix), 0, (byte)alpha, 0, (byte)mix, (byte)(alpha - mix), (byte)alpha], mix == 0 ? 500 : 1));
        }
        var cut = new ColorCut(2, samples);
        var palette = cut.Palette;
        Assert.Equal(default, palette[0, 0]);
        foreach (var (color, count) in samples)
        {
            // One number has to serve both looks. Solid pixels, from alpha 128 up, get numbers
            // from FirstSolid on; frequent colours may be off by 3, rare ones by 16.
            var number = cut.Find(color);
            Assert.Equal(color[3] >= 128, number >= ColorCut.FirstSolid);
            byte[] found = [.. MemoryMarshal.AsBytes<Color32>([palette[number, 0], palette[number, 1]])];
            Assert.True(color.Zip(found).All(pair => Math.Abs(pair.First - pair.Second) <= (count > 1 ? 3 : 16)), $"{string.Join(' ', color)} became {string.Join(' ', found)}");
        }
    }

    private Asset? Open(string name)
    {
        if (_open.Find(bundle => bundle.Name == name) is { } known)
            return known.Take();
        var bundle = Bundle.Open(Path.Combine(_game.Output, "Patch", name))!;
        // Noted before its asset is taken, so a request for the same name in the meantime finds
        // this bundle.
        _open.Add(bundle);
        return bundle.Take();
    }

    private IReadOnlyList<Mistake> Pack() => _game.Pack();

    private void Write(string path, string content) => _game.Write(path, content);
}
