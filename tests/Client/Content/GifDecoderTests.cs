using Zvk.Client.Content;
using Zvk.Engine.Graphics;

namespace Zvk.Tests.Client.Content;

/// <summary>A picture of 3 x 2 pixels, with an image of 2 x 1 in its lower right corner: one pixel red, one clear.</summary>
public sealed class GifDecoderTests
{
    private static readonly byte[] _gif =
    [
        .. "GIF89a"u8, 3, 0, 2, 0, 0x81, 2, 0,
        255, 0, 0, 0, 255, 0, 0, 0, 255, 9, 9, 9,
        0x21, 0xF9, 4, 1, 0, 0, 1, 0,
        0x2C, 1, 0, 1, 0, 2, 0, 1, 0, 0, 2, 2, 0x44, 0x0A, 0,
        0x3B,
    ];

    [Fact]
    public void The_first_image_of_a_gif_is_drawn_on_its_background()
    {
        var picture = GifDecoder.DecodeFirst(_gif)!.Picture!;
        var (blue, red) = (new Color32(0, 0, 255), new Color32(255, 0, 0));
        Assert.Equal((3, 2), (picture.Width, picture.Height));
        // Row 0 is the lowest.
        Assert.Equal([blue, red, default, blue, blue, blue], picture.Pixels);
    }

    [Fact]
    public void A_pixel_of_a_gif_without_a_colour_shows_the_background()
    {
        // The palette has two colours, the first of which is the background. The pixel asks for a fourth colour.
        byte[] gif = [.. _gif[..10], 0x80, 0, 0, .. _gif[13..19], .. _gif[33..45], 0xC4, 0x0A, 0, 0x3B];
        Assert.All(GifDecoder.DecodeFirst(gif)!.Picture!.Pixels, static pixel => Assert.Equal(new(255, 0, 0), pixel));
    }

    [Fact]
    public void A_file_that_is_no_gif_or_is_cut_short_is_refused()
    {
        Assert.Null(GifDecoder.DecodeFirst(new Picture(2, 2).EncodePng()));
        Assert.Null(GifDecoder.DecodeFirst([.. _gif[..25], 0x3B]));
        for (var length = 0; length < 38; length++)
            Assert.Null(GifDecoder.DecodeFirst(_gif[..length]));
    }
}
