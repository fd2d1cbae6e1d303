/*
 * Draws a red square through a camera that carries one filter and checks single pixels of the
 * result. The constructor builds the scene, Add puts a filter with its shader on the camera, and
 * Screenshot renders once and reads the picture back. Each Screenshot is thus one rendered frame,
 * which matters to filters that build on the frame before. Where a test tries a second filter, it
 * destroys the first, so that their effects don't add up.
 */
using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Filters;
using Zvk.Client.Scene;
using Zvk.Engine.Graphics;
using Zvk.Tests.Client.Scene;

namespace Zvk.Tests.Client.Core;

/// <summary>A red square in the middle of the picture, drawn by a camera with one filter of the game.</summary>
public class FilterTests : SceneTest
{
    private const int Width = 320;
    private const int Height = 180;

    /// <summary>
    /// Field initialisers run before the base constructor, so the window is taken before the scene
    /// is set up, and Dispose leaves it after the scene is gone.
    /// </summary>
    private readonly Window _window = TestWindow.Take();
    private readonly Camera _camera;
    private readonly SpriteRenderer _square;

    public FilterTests()
    {
        Open<SceneBalance>();
        // An orthographic size is half the visible height: 0.9 units for 90 pixels, so 100 pixels
        // make one unit. The square reaches 40 pixels from the centre to each side, from 120 to
        // 200 across.
        _camera = Make<Camera>();
        _camera.Transform.Position = new(0, 500, -10);
        (_camera.Orthographic, _camera.OrthographicSize) = (true, Height / 200f);
        _camera.TargetTexture = new(Width, Height);
        _square = Make<SpriteRenderer>();
        _square.Transform.Position = new(0, 500, 0);
        (_square.Sprite, _square.Color) = (new Sprite(Texture.White, new(0, 0, 80, 80), new(0.5f)), new(1, 0, 0));
    }

    public override void Dispose()
    {
        base.Dispose();
        _window.Leave();
    }

    [Fact]
    public void The_filters_grayscale_and_inverse_change_colours_as_their_names_say()
    {
        var filter = Add<Grayscale>();
        // Pure red turns into 255 × 0.299, about 76, the usual weight of red in brightness.
        Assert.Equal(new Color32(76, 76, 76), Screenshot()[Width / 2, Height / 2]);
        filter.DestroyNow();
        Add<Inverse>();
        var shown = Screenshot();
        // Red becomes cyan, and the black background at the corner becomes white.
        Assert.Equal((new Color32(0, 255, 255), new Color32(255, 255, 255)), (shown[Width / 2, Height / 2], shown[5, 5]));
    }

    [Theory]
    [InlineData(EffectBase.EffectQuality.Quality_Low)]
    [InlineData(EffectBase.EffectQuality.Quality_High)]
    public void A_blur_has_soft_edges_without_steps(EffectBase.EffectQuality quality)
    {
        Add<GaussianBlur>("Blur", blur => (blur.m_blurIteration, blur.m_effectQuality) = (4, quality));
        var shown = Screenshot();
        // Red values from the centre to 79 pixels right of it, with the edge of the square
        // halfway.
        int[] edge = [.. Enumerable.Range(Width / 2, 80).Select(x => (int)shown[x, Height / 2].R)];
        Assert.Equal(edge.OrderDescending(), edge);
        // A hard edge would drop by 255 between two pixels. A largest drop from 5 to 60 shows that
        // the edge is spread out, yet without a visible step.
        Assert.InRange(edge.Zip(edge.Skip(1), static (a, b) => a - b).Max(), 5, 60);
        Assert.Equal(0, edge[^1]);
    }

    [Fact]
    public void With_bloom_only_colours_brighter_than_white_glow()
    {
        // The camera is in HDR only while the bloom is enabled, as the checks before and after
        // show.
        var bloom = Add<Bloom>("Blur", static bloom => (bloom.m_blurIteration, bloom.m_bloomThreshold) = (4, 0));
        Assert.True(_camera.Hdr);
        // This pixel lies six beyond the edge. A red square has no green, so green here can come
        // only from the glow of the brightened square below.
        Assert.Equal(0, Screenshot()[Width / 2 + 46, Height / 2].G);

        _square.SharedMaterial = ResourceManager.Instance!.GetMaterial("Effect/Hook/BreadLook");
        _square.Material.SetColor("_AddColor", new(4, 4, 4));
        var shown = Screenshot();
        Assert.InRange(shown[Width / 2 + 46, Height / 2].G, 20, 255);
        Assert.Equal(0, shown[5, 5].G);

        bloom.Enabled = false;
        Assert.False(_camera.Hdr);
        Assert.Equal(0, Screenshot()[Width / 2 + 46, Height / 2].G);
    }

    /// <summary>
    /// Each frame keeps half of the one before: 255 falls to about 128 and then to 64. Every
    /// screenshot moves the fading on, so their number and order matter.
    /// </summary>
    [Fact]
    public void With_motion_blur_an_object_that_disappears_fades_out()
    {
        Add<MotionBlur>();
        Assert.Equal(255, Screenshot()[Width / 2, Height / 2].R);
        _square.Enabled = false;
        Assert.InRange(Screenshot()[Width / 2, Height / 2].R, 126, 129);
        Assert.InRange(Screenshot()[Width / 2, Height / 2].R, 62, 66);
    }

    [Fact]
    public void Radial_blurs_keep_the_centre_sharp()
    {
        var rotating = Add<RadialRotateBlur>("RadialBlur");
        // Turning blurs the corner most visibly, so the pixel lies two inside both edges there.
        // Scaling pushes colour outwards, so the other pixel lies five beyond the right edge.
        Check(new(Width / 2 + 38, Height / 2 + 38));
        rotating.DestroyNow();
        Add<RadialScaleBlur>("RadialBlur");
        Check(new(Width / 2 + 45, Height / 2));

        void Check(Vector2 edge)
        {
            var shown = Screenshot();
            Assert.Equal(255, shown[Width / 2, Height / 2].R);
            Assert.InRange(shown[(int)edge.X, (int)edge.Y].R, 5, 250);
        }
    }

    [Fact]
    public void Antialiasing_smooths_slanting_edges_and_keeps_straight_ones()
    {
        Add<Antialiasing>();
        Assert.Equal((255, 0), Edge());
        // Turned by 20 degrees, the edge crosses pixels partly, so values between 255 and 0 are
        // expected.
        _square.Transform.LocalEuler = new(0, 0, 20);
        Assert.NotEqual((255, 0), Edge());

        (int Inside, int Outside) Edge()
        {
            var shown = Screenshot();
            // The first pixel right of the centre that is no longer fully red. Together with its
            // left neighbour it shows how sharp the edge is.
            var x = Enumerable.Range(Width / 2, 80).First(x => shown[x, Height / 2].R < 200);
            return (shown[x - 1, Height / 2].R, shown[x, Height / 2].R);
        }
    }

    [Fact]
    public void The_depth_filter_draws_near_objects_darker_than_far_ones()
    {
        var quad = Make<MeshRenderer>();
        (quad.Mesh, quad.SharedMaterial) = (Mesh.Quad, new(Shader.Solid));
        // The camera stands at -10, so the quad is 500 units away and is drawn at about half of
        // white. The square is nearer, but the expected value is that of the quad, so the sprite
        // leaves no depth. Where nothing is drawn, the result is white.
        quad.Transform.Position = new(0, 500, 490);
        Add<DepthBuffer>();
        var shown = Screenshot();
        Assert.InRange(shown[Width / 2, Height / 2].R, 126, 129);
        Assert.Equal(255, shown[5, 5].R);
    }

    /// <summary>
    /// At level 1 the sides are halved: 500.5 becomes 501 and 300.5 becomes 301. Level 0 keeps the
    /// size.
    /// </summary>
    [Theory]
    [InlineData(1, 501, 301)]
    [InlineData(0, 1001, 601)]
    public void The_size_of_a_reduced_picture_is_rounded_up(int level, int width, int height) =>
        Assert.Equal(new Vector2(width, height), EffectBase.DownSampleSize(new(1001, 601), level));

    /// <summary>
    /// Without a shader name, the name of the filter type is used. Filters that share a shader,
    /// such as GaussianBlur and Bloom, have to pass its name.
    /// </summary>
    private T Add<T>(string? shader = null, Action<T>? change = null) where T : EffectBase, new() => _camera.Owner.Add<T>(filter =>
    {
        filter.m_shader = ResourceManager.Instance!.GetResourceByType<Shader>($"Shader/Filters/{shader ?? typeof(T).Name}");
        change?.Invoke(filter);
    });

    private Picture Screenshot()
    {
        _camera.Render();
        return _camera.TargetTexture!.Read();
    }
}
