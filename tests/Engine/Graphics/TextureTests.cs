/*
 * Checks how pictures are decoded, scaled, read back and released, and how image filters on a
 * camera change what was drawn. The tests make their pictures in code, so that the expected colour
 * can be worked out, and look at single pixels, [160, 90] being the middle of a Screenshot.
 * Filters run in the order in which they were added, and one takes the output of the one before.
 * The nested Turned changes colours in a way that shows how often it ran; Changed throws until it
 * has a material.
 */
using System.Buffers.Binary;
using System.Numerics;
using System.Runtime.CompilerServices;
using SkiaSharp;
using Zvk.Engine.Assets;
using Zvk.Engine.Graphics;

namespace Zvk.Tests.Engine.Graphics;

public class TextureTests : DrawingTest
{
    [Theory]
    [InlineData(0.13f)]
    [InlineData(0.5f)]
    [InlineData(0.77f)]
    [InlineData(1)]
    [InlineData(3.7f)]
    public void A_picture_with_transparent_parts_has_no_dark_seam_at_any_scale(float scale)
    {
        // White on white must be invisible, whatever colour the file has in its transparent pixels.
        using var bitmap = new SKBitmap(new SKImageInfo(64, 64, SKColorType.Rgba8888, SKAlphaType.Unpremul));
        for (var y = 0; y < 64; y++)
        {
            for (var x = 0; x < 64; x++)
            {
                // The disc is opaque up to 23.5 from the centre and fades to nothing at 24.5, so
                // its edge has partly transparent pixels next to dark green ones with alpha 0.
                var inside = Math.Clamp(24.5f - Vector2.Distance(new(x, y), new(31.5f)), 0, 1);
                bitmap.SetPixel(x, y, inside == 0 ? new SKColor(0, 60, 0, 0) : new SKColor(255, 255, 255, (byte)(inside * 255)));
            }
        }
        using var file = bitmap.Encode(SKEncodedImageFormat.Png, 100);
        var camera = Camera();
        camera.Background = Color.White;
        var picture = new SceneObject("Round").Add<SpriteRenderer>();
        picture.Sprite = new Sprite(Texture.Decode(file.ToArray(), smallerCopies: true)!);
        picture.Transform.LocalScale = new(scale);
        picture.Transform.LocalEuler = new(0, 0, 17);

        var shown = Screenshot(camera);

        // Dark colour mixed in from the transparent pixels would pull green below 255; two steps
        // are left for rounding.
        Assert.True(shown.Pixels.Min(pixel => pixel.G) >= 253, "there is a dark seam");
        picture.Color = new(1, 0, 0);
        // White on white would also pass if nothing were drawn, so a red tint proves that the
        // picture is there.
        Assert.Equal(new Color32(255, 0, 0), Screenshot(camera)[160, 90]);
    }

    /// <summary>An even chequer, so that each smaller copy has one colour. Its sides are no powers of two, and that must not matter.</summary>
    [Theory]
    [InlineData(0.45f)]
    [InlineData(0.2f)]
    [InlineData(0.06f)]
    public void A_packed_picture_that_is_shown_small_has_the_average_of_its_colours(float scale)
    {
        var chequer = new Picture(202, 118);
        // Column plus row decides the colour. As a row has an even 202 pixels, i % 2 alone would
        // give stripes.
        for (var i = 0; i < chequer.Pixels.Length; i++)
            chequer.Pixels[i] = (i % 202 + i / 202) % 2 == 0 ? new(200, 100, 0) : new(100, 0, 200);
        var bundle = Bundle.Open(new BundleFile(AssetKind.Texture, "chequer", "Chequer", [], TextureFile.Write(chequer, smallerCopies: true)).Write())!;
        var camera = Camera();
        var picture = new SceneObject("Chequer").Add<SpriteRenderer>();
        picture.Sprite = ((Texture)bundle.Take()!).Sprite;
        picture.Transform.LocalScale = new(scale);

        // The pixel is read before the bundle takes its texture away. The expected mean is (200 +
        // 100) / 2 = 150, (100 + 0) / 2 = 50 and (0 + 200) / 2 = 100.
        var seen = Screenshot(camera)[160, 90];
        bundle.Unload(withAssets: true);
        Assert.Equal(new Color32(150, 50, 100), seen);
    }

    [Fact]
    public void A_thin_line_stays_dark_when_its_picture_is_shown_a_little_smaller()
    {
        var picture = new Picture(65, 65);
        for (var i = 0; i < picture.Pixels.Length; i++)
            picture.Pixels[i] = i % 65 == 32 ? new(0, 0, 0) : new(255, 255, 255);
        var line = new SceneObject("Line").Add<SpriteRenderer>();
        line.Sprite = new Texture(picture, smallerCopies: true).Sprite;
        line.Transform.LocalScale = new(2 / 3f);
        // The middle of a pixel.
        line.Transform.Position = new(0.005f, 0, 0);
        // A half-size copy would have mixed the black column with a white neighbour, so full black
        // needs the full-size picture.
        Assert.Equal(new Color32(0, 0, 0), Screenshot(Camera())[160, 90]);
    }

    [Fact]
    public void Pixels_can_be_read_from_the_screen_and_saved_upright_as_png_and_jpg()
    {
        var camera = Camera(64, 32);
        Square(new(1, 0, 0), 0, 0.1f, pixels: 10);
        var read = new Texture(20, 20, "Read");
        var before = RenderTexture.Active;

        camera.Render();
        RenderTexture.Active = camera.TargetTexture;
        // The pixels come from the active render texture, which is shared state and therefore put
        // back below. Columns 22 to 41 are taken, so column 10 of the result is column 32, the
        // middle of the 64.
        read.ReadPixels(22, 12, 20, 20);
        RenderTexture.Active = before;

        var decoded = Picture.Decode(read.Picture!.EncodePng())!;
        Assert.Equal(new Color32(255, 0, 0), decoded[10, 14]);
        Assert.Equal(new Color32(0, 0, 0), decoded[10, 2]);
        var photo = Picture.Decode(read.Picture.EncodeJpg(95))!;
        Assert.InRange(photo[10, 14].R, 230, 255);
        Assert.Null(Picture.Decode("no picture"u8));
        // 65536 * 65537 is 2^32 + 65536, which unchecked 32-bit arithmetic would wrap to a mere
        // 65536.
        Assert.Throws<OverflowException>(() => read.ReadPixels(0, 0, 65536, 65537));
    }

    [Fact]
    public void A_picture_with_another_colour_profile_keeps_its_look()
    {
        using var bitmap = new SKBitmap(new SKImageInfo(1, 1, SKColorType.Rgba8888, SKAlphaType.Opaque, SKColorSpace.CreateRgb(SKColorSpaceTransferFn.Srgb, SKColorSpaceXyz.DisplayP3)));
        bitmap.Erase(new SKColor(200, 50, 50));
        using var file = bitmap.Encode(SKEncodedImageFormat.Png, 100);
        Assert.InRange(Picture.Decode(file.AsSpan())![0, 0].R, 199, 201);
    }

    [Fact]
    public void A_small_picture_file_that_claims_a_huge_size_is_refused()
    {
        var file = new Picture(1, 1).EncodePng();
        // Width and height in the file's head, 16 bits each of 32, then its checksum.
        (file[18], file[22]) = (0x75, 0x75);
        // 0x75 in the third byte makes each side 117 * 256 + 1 = 29953. The checksum covers type
        // and data of the head, 4 + 13 bytes from 12 on. It has to be right again, or the file
        // could be refused for that instead of its size.
        BinaryPrimitives.WriteUInt32BigEndian(file.AsSpan(29), System.IO.Hashing.Crc32.HashToUInt32(file.AsSpan(12, 17)));
        Assert.Null(Picture.Decode(file));
    }

    /// <summary>Drivers end the process over such a size, which nothing can catch.</summary>
    [Theory]
    [InlineData(int.MaxValue, 1080)]
    [InlineData(1, int.MaxValue)]
    public void Textures_that_are_too_large_for_the_graphics_card_are_refused(int width, int height)
    {
        Assert.Throws<ArgumentException>(() => new RenderTexture(width, height));
        Assert.Throws<ArgumentException>(() => new Texture(width, height, "too large"));
    }

    [Fact]
    public void Textures_and_renderers_are_released_when_they_are_no_longer_drawn()
    {
        var camera = Camera();
        var (texture, renderer) = DrawOnce(camera);
        // Destroyed renderers are only removed now and then, after 300 pictures at the latest.
        for (var i = 0; i < 400; i++)
            camera.Render();
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
        Assert.Equal((false, false), (texture.IsAlive, renderer.IsAlive));
    }

    /// <summary>
    /// Only weak references leave this method. If it were inlined, its locals would live in the
    /// caller's frame and could keep the objects alive through the collection.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private (WeakReference Texture, WeakReference Renderer) DrawOnce(Camera camera)
    {
        var square = Square(Color.White, 0, 0);
        var texture = new Texture(64, 64, "Once");
        square.Sprite = new Sprite(texture);
        Screenshot(camera);
        square.Owner.DestroyNow();
        return (new(texture), new(square));
    }

    [Fact]
    public void The_filters_of_a_camera_change_its_picture_one_after_the_other()
    {
        var camera = Camera();
        Square(new(1, 0, 0), 0, 0);
        var first = camera.Add<Turned>();
        var second = camera.Add<Turned>();
        // Red becomes green, then blue.
        AssertColor(new(0, 0, 1), Screenshot(camera), 0, 0);

        second.Enabled = false;
        AssertColor(new(0, 1, 0), Screenshot(camera), 0, 0);

        first.Enabled = false;
        AssertColor(new(1, 0, 0), Screenshot(camera), 0, 0);
    }

    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 0.25f)]
    public void Filters_see_colours_brighter_than_1_if_the_camera_keeps_them(bool hdr, float shown)
    {
        var camera = Camera();
        camera.Hdr = hdr;
        // With hdr the filter reads 4 and gives 4 / 4 = 1; otherwise the target holds at most 1
        // and the result is 1 / 4.
        Square(Color.White, 0, 0).SharedMaterial = new(new Shader("Bright", "uniform vec4 _Brightest; vec4 paint() { return vec4(min(4.0, _Brightest.x)); }"));
        camera.Add<Changed>().Material = new(new Shader("Quarter", "vec4 paint() { return pixel(_MainTex, uv) / 4.0; }"));
        AssertColor(new(shown, shown, shown), Screenshot(camera), 0, 0);
    }

    [Fact]
    public void A_filter_also_changes_what_earlier_cameras_drew()
    {
        var first = Camera();
        first.Background = new(1, 0, 0);
        first.Render();
        var second = new SceneObject("Second").Add<Camera>();
        (second.TargetTexture, second.Clear) = (first.TargetTexture, ClearKind.Depth);
        // Clearing only the depth left the red of the first camera in the shared target, and one
        // turn makes it green.
        second.Add<Turned>();
        AssertColor(new(0, 1, 0), Screenshot(second), 0, 0);
    }

    [Fact]
    public void A_filter_that_fails_is_left_out_and_leaves_nothing_behind()
    {
        var camera = Camera();
        Square(new(1, 0, 0), 0, 0);
        camera.Add<Changed>();
        camera.Add<Turned>();
        // Green means exactly one turn: the failing filter is passed over and the next one gets
        // the picture unchanged.
        AssertColor(new(0, 1, 0), Screenshot(camera), 0, 0);
        // The count is taken after the first picture, which may still have to make textures. Later
        // ones must find theirs released even though the filter throws.
        var made = Gpu.TexturesMade;
        for (var i = 0; i < 5; i++)
            camera.Render();
        Assert.Equal(made, Gpu.TexturesMade);
    }

    [Fact]
    public void Filters_can_read_how_far_away_things_are()
    {
        var camera = Camera();
        camera.DepthTextureMode = DepthTextureMode.Depth;
        var box = new SceneObject("Box").Add<MeshRenderer>();
        (box.Mesh, box.SharedMaterial) = (Mesh.Quad, new(Shader.Solid));
        box.Transform.Position = camera.Transform.Position + new Vector3(0, 0, (camera.Near + camera.Far) / 2);
        camera.Add<Changed>().Material = new(new Shader("Depth", "uniform sampler2D _DepthTex; vec4 paint() { return vec4(vec3(texture(_DepthTex, uv).r), 1.0); }"));
        var shown = Screenshot(camera);
        // Depth grows evenly in an orthographic camera, so halfway between near and far is 0.5, or
        // about 127.5 of 255. The corner, where nothing was drawn, keeps the farthest value.
        Assert.InRange(shown[shown.Width / 2, shown.Height / 2].R, 126, 129);
        Assert.Equal(255, shown[2, 2].R);
    }

    [Fact]
    public void Temporary_textures_are_used_again()
    {
        var made = RenderTexture.Acquire(100, 50);
        RenderTexture.Release(made);
        // The first texture is free at this point, yet a request that differs in its third
        // argument must not get it.
        Assert.NotSame(made, RenderTexture.Acquire(100, 50, 24));
        Assert.Same(made, RenderTexture.Acquire(100, 50));
    }

    /// <summary>A filter that throws without a material.</summary>
    private sealed class Changed : ImageFilter
    {
        public Material? Material;

        /// <summary>
        /// A missing material throws while the arguments are evaluated, so Copy is not reached and
        /// the destination stays untouched.
        /// </summary>
        protected override void OnRenderImage(RenderTexture source, RenderTexture? destination) =>
            RenderTexture.Copy(source, destination, Material ?? throw new InvalidOperationException("no material"));
    }

    private sealed class Turned : ImageFilter
    {
        /// <summary>
        /// The order brga hands red to green, green to blue and blue to red. The field is static,
        /// so two filters on one camera share the shader.
        /// </summary>
        private static readonly Material _material = new(new Shader("Turned", "vec4 paint() { return pixel(_MainTex, uv).brga; }"));

        protected override void OnRenderImage(RenderTexture source, RenderTexture? destination) =>
            RenderTexture.Copy(source, destination, _material);
    }
}
