/*
 * Paints the gallery's pictures as vector shapes with SkiaSharp and turns them into sprites. Each
 * sprite property runs Draw once, when the class is initialised; Draw hands a canvas to the
 * lambda, which fills shapes through Path, and then copies the pixels into a texture. Shapes are
 * given in pixels with y pointing down, and later ones cover earlier ones. GalleryTests checks
 * colours at places that follow from these shapes, so moving a shape can break a test there.
 */
using System.Runtime.InteropServices;
using SkiaSharp;
using Zvk.Engine.Graphics;

namespace Zvk.Tests.Engine.Graphics;

/// <summary>A few pictures of the harbour town, so that the gallery is worth looking at.</summary>
internal static class GalleryArt
{
    /// <summary>
    /// Teal, Plum, Ember and Glass have the same hex values as shapes below, so a test can name the
    /// colour that it expects, such as Glass for the coat.
    /// </summary>
    public static readonly Color Teal = Hex("12343B"), Plum = Hex("5B3758"), Ember = Hex("F2913D"), Paper = Hex("F6E7CB"), Glass = Hex("7FB7BE"), Lamp = Hex("FFF6DF");

    /// <summary>A lamplighter with her pole, facing right; 160 by 220.</summary>
    public static Sprite Figure { get; } = Draw(160, 220, new(0.5f, 0), canvas =>
    {
        Path(canvas, "1E1A2B", "M62 216 L60 150 L74 150 L76 216 Z M86 216 L84 150 L98 150 L102 216 Z");
        Path(canvas, "7FB7BE", "M44 164 L60 92 L96 92 L118 164 Z");
        Path(canvas, "F2913D", "M58 92 C66 84 92 84 98 92 L96 106 L60 106 Z");
        // Two half circles of radius 24, from x 56 to 104 and back, make a full circle around (80,
        // 66), since a single arc cannot end where it starts.
        Path(canvas, "F0C39B", "M56 66 A24 24 0 1 0 104 66 A24 24 0 1 0 56 66 Z");
        Path(canvas, "5B3758", "M50 70 C46 34 100 26 108 56 C92 58 74 56 66 74 C64 92 50 92 50 70 Z");
        Path(canvas, "1E1A2B", "M90 64 A3 4 0 1 0 96 64 A3 4 0 1 0 90 64 Z");
        Path(canvas, "7A4B2A", "M108 216 L132 20 L137 21 L113 216 Z");
        Path(canvas, "12343B", "M122 14 L154 14 L154 22 L122 22 Z M126 56 L150 56 L150 62 L126 62 Z");
        // The middle of the light is at about (138, 39): 58 right of the pivot at x 80 and 220 -
        // 39 = 181 above the feet. The test of turned figures looks for this colour there.
        Path(canvas, "FFDC98", "M126 22 L150 22 L154 40 L150 56 L126 56 L122 40 Z");
        Path(canvas, "F0C39B", "M92 110 L118 118 L116 128 L88 122 Z");
    });

    /// <summary>A narrow house with lit windows; 180 by 260.</summary>
    public static Sprite House { get; } = Draw(180, 260, new(0.5f, 0), canvas =>
    {
        Path(canvas, "4A2C49", "M20 260 L20 90 L90 20 L160 90 L160 260 Z");
        Path(canvas, "12343B", "M8 96 L90 12 L172 96 L158 104 L90 36 L22 104 Z");
        Path(canvas, "FFDC98", "M48 120 L78 120 L78 156 L48 156 Z M104 120 L134 120 L134 156 L104 156 Z M104 186 L134 186 L134 222 L104 222 Z");
        Path(canvas, "2A1B2E", "M46 186 L78 186 L78 260 L46 260 Z");
    });

    /// <summary>A moth from above; 120 by 90.</summary>
    public static Sprite Moth { get; } = Draw(120, 90, new(0.5f), canvas =>
    {
        Path(canvas, "83557D", "M58 44 C30 0 0 4 6 34 C10 52 34 58 58 50 Z M62 44 C90 0 120 4 114 34 C110 52 86 58 62 50 Z");
        Path(canvas, "5B3758", "M58 50 C36 54 22 66 30 82 C42 88 56 70 60 54 Z M62 50 C84 54 98 66 90 82 C78 88 64 70 60 54 Z");
        Path(canvas, "F2913D", "M24 28 A8 8 0 1 0 40 28 A8 8 0 1 0 24 28 Z M80 28 A8 8 0 1 0 96 28 A8 8 0 1 0 80 28 Z");
        Path(canvas, "F6E7CB", "M54 34 C56 28 64 28 66 34 L64 74 L56 74 Z");
    });

    /// <summary>A soft round light; 64 by 64.</summary>
    public static Sprite Glow { get; } = Draw(64, 64, new(0.5f), canvas =>
    {
        // Alpha falls from full to 90 at 35% of the radius, about 11 pixels out, and to nothing at
        // 32, so the corners stay clear. The light is white so that a particle's own colour tints
        // it.
        using var shader = SKShader.CreateRadialGradient(new(32, 32), 32, [SKColors.White, SKColors.White.WithAlpha(90), SKColors.Transparent], [0, 0.35f, 1], SKShaderTileMode.Clamp);
        using var paint = new SKPaint { Shader = shader };
        canvas.DrawRect(0, 0, 64, 64, paint);
    });

    /// <summary>The evening sky over the sea; 960 by 540.</summary>
    public static Sprite Dusk { get; } = Draw(960, 540, new(0.5f), canvas =>
    {
        string[] bands = ["3B2747", "5B3758", "83557D", "B5655A", "D87C45", "F2913D", "FFB868"];
        // Each band reaches down to the bottom and the next one covers all but its top 46 pixels.
        // Seven bands end at 7 * 46 = 322, where the sea begins.
        for (var i = 0; i < bands.Length; i++)
            Path(canvas, bands[i], $"M0 {i * 46} L960 {i * 46} L960 540 L0 540 Z");
        Path(canvas, "FFDC98", "M650 322 A70 70 0 0 1 790 322 Z");
        Path(canvas, "1F5560", "M0 322 L960 322 L960 540 L0 540 Z");
        // The sun's reflection: each stripe lies 15 pixels lower and is 9 shorter on either side,
        // so the top edge shrinks from 140 pixels to 32.
        for (var i = 0; i < 7; i++)
            Path(canvas, "F2913D", $"M{650 + i * 9} {332 + i * 15} L{790 - i * 9} {332 + i * 15} L{786 - i * 9} {337 + i * 15} L{654 + i * 9} {337 + i * 15} Z");
    });

    private static Sprite Draw(int width, int height, System.Numerics.Vector2 pivot, Action<SKCanvas> draw)
    {
        using var bitmap = new SKBitmap(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul));
        // The canvas is disposed before the pixels are read below.
        using (var canvas = new SKCanvas(bitmap))
            draw(canvas);
        var picture = new Picture(width, height);
        // Reads four bytes as one Color32, which fits because the bitmap is made as Rgba8888 in
        // that order of channels.
        var pixels = MemoryMarshal.Cast<byte, Color32>(bitmap.GetPixelSpan());
        // Skia's first row is the top one, while a Picture's first row is the bottom one, so the
        // rows are copied in reverse. With a height of 220, row 0 comes from row 219.
        for (var y = 0; y < height; y++)
            pixels.Slice((height - 1 - y) * width, width).CopyTo(picture.Pixels.AsSpan(y * width));
        return new Sprite(new Texture(picture, smallerCopies: true), new(0, 0, width, height), pivot);
    }

    private static void Path(SKCanvas canvas, string color, string data)
    {
        // Smoothed edges mix colours, so a test should look well inside a shape.
        using var paint = new SKPaint { Color = SKColor.Parse(color), IsAntialias = true };
        using var path = SKPath.ParseSvgPathData(data);
        canvas.DrawPath(path, paint);
    }

    /// <summary>
    /// A text that cannot be parsed gives the default colour and no error.
    /// </summary>
    private static Color Hex(string text) => Color.TryParse(text, out var color) ? color : default;
}
