/*
 * Builds whole scenes from GalleryArt and checks chosen points, draw calls and allocations, while
 * the kept pictures can be looked at. Stage gives a camera of 960 by 540 pixels, Harbour adds the
 * town and the quay to it, and Show, Board and Embers place single sprites, meshes and particles.
 * Most checks rest on 100 pixels to a unit with the origin in the middle, so positions in the
 * helpers and in the asserts have to change together.
 */
using System.Numerics;
using Zvk.Engine.Animation;
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;
using Zvk.Engine.Particles;

namespace Zvk.Tests.Engine.Graphics;

/// <summary>Scenes to look at: run with ZVK_PICTURES=folder.</summary>
public class GalleryTests : DrawingTest
{
    private const int Width = 960;
    private const int Height = 540;

    [Fact]
    public void Sprites_meshes_lines_trails_and_particles_share_one_order()
    {
        var camera = Harbour();

        // A rope in front of the house but behind the lamplighter, who stands behind the posts of the quay.
        var rope = new SceneObject("Rope").Add<LineRenderer>();
        (rope.Width, rope.Colors, rope.SortingOrder) = (0.06f, new(GalleryArt.Paper), 2);
        // 24 pieces of 0.4 units span the whole view from -4.8 to 4.8. The sine lets the rope sag
        // from -0.2 at its ends to -0.55 in the middle.
        for (var i = 0; i <= 24; i++)
            rope.Positions.Add(new(-4.8f + i * 0.4f, -0.2f - 0.35f * MathF.Sin(i / 24f * MathF.PI), 0));
        Show(GalleryArt.Figure, -0.6f, -1.7f, 3);
        var embers = Embers(new(0, 0.6f, 0), 4);
        var moth = Show(GalleryArt.Moth, 1, 1, 6);
        var trail = moth.Add<TrailRenderer>();
        (trail.Width, trail.SortingOrder, trail.Colors) = (0.3f, 5, new(GalleryArt.Lamp, GalleryArt.Ember with { A = 0.6f }, GalleryArt.Plum with { A = 0 }));
        for (var i = 0; i < 30; i++)
        {
            // One frame follows each step, so the trail can take up the curve on the way instead
            // of one straight jump.
            moth.Transform.Position = new(-3.6f + i * 0.2f, 1.5f + MathF.Sin(i * 0.25f) * 0.5f, 0);
            Frames(1);
        }

        var picture = Screenshot(camera);

        AssertColor(GalleryArt.Paper, picture, -1.8f, rope.Positions[8].Y - 0.01f, 8);
        // Her coat hides the rope, the quay hides her boots, the rope hides the house.
        AssertColor(GalleryArt.Glass, picture, -0.6f, rope.Positions[11].Y - 0.15f, 8);
        // The wall is 1.2 high around -2.2, so its top is at -1.6 and this point lies two pixels
        // below it. It also misses the post that ends at x -0.66.
        AssertColor(GalleryArt.Teal, picture, -0.58f, -1.62f, 8);
        AssertColor(GalleryArt.Paper, picture, -3.2f, rope.Positions[4].Y, 8);
        Assert.True(embers.ParticleCount > 10);
    }

    [Fact]
    public void A_turned_wall_can_show_the_picture_of_another_camera()
    {
        var harbour = Harbour();
        Show(GalleryArt.Figure, -0.6f, -1.6f, 3);
        // Puts the harbour before the room within a frame, so that the wall shows the harbour's
        // picture of the same frame.
        harbour.Depth = -1;

        var room = new SceneObject("Room camera").Add<Camera>();
        // The height of 25000 keeps room and harbour out of each other's view. At a distance of
        // 5.8 an angle of 50° shows 2 * 5.8 * tan 25° = 5.4 units, so at the middle of the wall
        // 100 pixels are still one unit, as AssertColor expects.
        room.Transform.Position = new(0, 25000, -5.8f);
        room.FieldOfView = 50;
        room.Background = GalleryArt.Plum;
        room.TargetTexture = new RenderTexture(Width, Height);
        var frame = Board(new(0.06f, 25000, 0.02f), new(5.5f, 3.2f, 1), GalleryArt.Teal, Texture.White);
        // 5.2 by 2.925 has the same 16:9 shape as the harbour's texture, so the picture is not
        // stretched. The slightly larger board behind it serves as its frame.
        var canvas = Board(new(0, 25000, 0), new(5.2f, 2.925f, 1), Color.White, harbour.TargetTexture!);
        frame.Transform.LocalEuler = canvas.Transform.LocalEuler = new(0, 35, 0);

        Frames(1);
        var picture = Keep(room.TargetTexture.Read());

        AssertColor(GalleryArt.Plum, picture, -4.6f, 2.5f);
        // The middle of the wall shows the middle of the harbour; turned by +35° its right side is nearer.
        var film = harbour.TargetTexture!.Read();
        AssertColor(film[Width / 2, Height / 2], picture, 0, 0, 12);
        // The upper corners of the quad in its own space. The left one is about 7.3 away and the
        // right one about 4.3, which puts the right one some 80 pixels higher on the screen; the
        // check asks for 30.
        var left = room.WorldToScreen(canvas.Transform.ToWorld(new(-0.5f, 0.5f, 0)));
        var right = room.WorldToScreen(canvas.Transform.ToWorld(new(0.5f, 0.5f, 0)));
        Assert.True(right.Y > left.Y + 30);
        // Compares a point just inside the upper left corner in both pictures. Row 0 is the
        // bottom, so Height - 6 is near the top. Subtracting half the size and dividing by 100
        // turns screen pixels into the units that AssertColor takes. The sky's top band is 46
        // pixels high, so the slight shrinking of the picture does not matter.
        AssertColor(film[5, Height - 6], picture, (left.X + 5 - Width / 2) / 100, (left.Y - 6 - Height / 2) / 100, 12);
    }

    [Fact]
    public void Figures_can_turn_round_or_be_mirrored_and_throw_shadows()
    {
        var camera = Stage();
        camera.Background = new(0.71f, 0.4f, 0.35f);
        camera.Transform.Position = new(0, 5, -10);
        camera.Transform.LocalEuler = new(25, 0, 0);
        var floor = Board(new(0, 0, -2.5f), new(12, 10, 1), GalleryArt.Paper, Texture.White);
        // Lays the quad flat. Its 10 units of height become depth, from z -7.5 to 2.5, which
        // leaves floor before and behind the figures at z 0.
        floor.Transform.LocalEuler = new(90, 0, 0);
        // Standing as made, turned half round, and mirrored by a negative size.
        var poses = new[] { (-2.4f, new Vector3(0, 0, 0), 1f), (0, new Vector3(0, 180, 0), 1), (2.4f, new Vector3(0, 0, 0), -1) };
        foreach (var (x, turn, side) in poses)
        {
            var figure = Show(GalleryArt.Figure, x, 0, 1);
            figure.Transform.LocalEuler = turn;
            figure.Transform.LocalScale = new(side, 1, 1);
            // As a child of the figure the shadow takes over its turn and its mirroring. The turn
            // is why the sign of the angle below has to change: half a turn would otherwise lay
            // the shadow towards the viewer.
            var shadow = new SceneObject("Shadow", figure).Add<SpriteRenderer>();
            shadow.Sprite = GalleryArt.Figure;
            shadow.Color = GalleryArt.Teal with { A = 0.45f };
            // Flat on the floor, away from the viewer on either side.
            shadow.Transform.LocalEuler = new(turn.Y > 0 ? -90 : 90, 0, 0);
            shadow.Transform.LocalScale = new(1, 0.9f, 1);
            // Lifts the shadow a little, so that it does not share its depth with the solid floor.
            shadow.Transform.LocalPosition = new(0, 0.02f, 0);
        }

        var picture = Screenshot(camera);

        foreach (var (x, turn, side) in poses)
        {
            // Both half a turn and a negative width move the lantern to the left of the figure.
            // The check on the other side would catch a figure that was left as it was made.
            var facing = turn.Y > 0 || side < 0 ? -1 : 1;
            // The lantern hangs before the face, 58 pixels from the middle and 180 up.
            var lantern = camera.WorldToScreen(new(x + 0.58f * facing, 1.8f, 0));
            var behind = camera.WorldToScreen(new(x - 0.58f * facing, 1.8f, 0));
            Assert.True(Near(picture, lantern, new(1, 0.863f, 0.596f)), $"no lantern at {x}");
            Assert.False(Near(picture, behind, new(1, 0.863f, 0.596f)));
            // The coat's shadow lies a little behind the boots.
            var shade = camera.WorldToScreen(new(x, 0, 0.65f));
            Assert.False(Near(picture, shade, GalleryArt.Paper), $"no shadow at {x}");
        }
    }

    [Fact]
    public void Ten_thousand_particles_are_drawn_in_one_call()
    {
        var camera = Stage();
        camera.Background = GalleryArt.Teal;
        var swarm = new SceneObject("Swarm").Add<ParticleSystem>(system =>
        {
            system.Count = 10_000;
            system.Duration = 4;
            system.StartLifetime = 4;
            system.Loop = system.Prewarm = true;
            system.Sprite = GalleryArt.Glow;
            system.Light = true;
            system.StartSize = new(0.05f, 0.12f);
            // Seven arms that curl as they slow down.
            system.Direction = new(0, 360 * 7);
            system.StartSpeed = new(1.6f, 2);
            system.Drag = 0.6f;
            system.Area = new(0.5f, 0.5f, 0);
            system.SizeOverLife = new(new KeyFrame(0, 0.2f), new KeyFrame(0.4f, 1), new KeyFrame(1, 0.4f));
            system.ColorOverLife = new(GalleryArt.Lamp, GalleryArt.Ember, GalleryArt.Plum, GalleryArt.Glass with { A = 0 });
        });

        // Read after the scene is built, so that the difference holds only the drawing of this one
        // picture.
        var calls = Gpu.DrawCalls;
        var picture = Screenshot(camera);

        Assert.InRange(swarm.ParticleCount, 9_990, 10_000);
        Assert.Equal(1, Gpu.DrawCalls - calls);
        // Teal has a red value of 18, so pixels above 60 are ones that particles have brightened.
        // Between a twentieth and half of the picture must be lit: neither a lump in the middle
        // nor a full screen.
        var lit = picture.Pixels.Count(pixel => pixel.R > 60);
        Assert.InRange(lit, Width * Height / 20, Width * Height / 2);
        AssertColor(GalleryArt.Teal, picture, 4.6f, 2.6f, 4);
    }

    [Fact]
    public void A_steady_scene_makes_no_garbage_no_texture_and_no_shader()
    {
        Harbour().TargetTexture = null;
        Embers(default, 4);
        var moth = Show(GalleryArt.Moth, 0, 0, 6);
        moth.Add<TrailRenderer>();
        var rope = moth.Add<LineRenderer>();
        rope.Positions = [new(-1, 0, 0), new(1, 0, 0)];
        var time = 0f;
        void Frame()
        {
            // Arguments are worked out from left to right, so the cosine already sees the time
            // that was raised in the sine.
            moth.Transform.Position = new(MathF.Sin(time += 0.1f) * 2, MathF.Cos(time), 0);
            GameLoop.Frame(Clock.FixedStep);
        }
        // Warms up first, so that what is made once, such as compiled methods, shaders and buffers
        // that grow, is not counted below.
        for (var i = 0; i < 200; i++)
            Frame();
        var before = (Gpu.TexturesMade, Gpu.ShadersMade);
        // Counts this thread only. The 200 bytes allowed later are for all 200 frames together, so
        // even one small object per frame would fail.
        var bytes = GC.GetAllocatedBytesForCurrentThread();

        for (var i = 0; i < 200; i++)
            Frame();

        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - bytes, 0, 200);
        Assert.Equal(before, (Gpu.TexturesMade, Gpu.ShadersMade));
    }

    /// <summary>
    /// Cuts the position down to a whole pixel and adds up the differences of red, green and blue.
    /// The sum must stay below 0.1, about 25 steps of 255; alpha is not looked at.
    /// </summary>
    private static bool Near(Picture picture, Vector3 at, Color color)
    {
        Color seen = picture[(int)at.X, (int)at.Y];
        return MathF.Abs(seen.R - color.R) + MathF.Abs(seen.G - color.G) + MathF.Abs(seen.B - color.B) < 0.1f;
    }

    private static Camera Stage()
    {
        var camera = Camera(Width, Height);
        camera.Far = 100;
        return camera;
    }

    /// <summary>The quay at dusk: sky, three houses, a solid wall in front.</summary>
    private static Camera Harbour()
    {
        var camera = Stage();
        Show(GalleryArt.Dusk, 0, 0, 0).Transform.Position = new(0, 0, 5);
        // The houses stand at x -3.4, -1.5 and 0.4. Only the middle one has i % 2 = 1 and is 15%
        // taller; it grows upwards, as its pivot is at the bottom.
        for (var i = 0; i < 3; i++)
            Show(GalleryArt.House, -3.4f + i * 1.9f, -1.7f, 1).Transform.LocalScale = new(1, 1 + i % 2 * 0.15f, 1);
        // Solid, so it hides what stands behind it, whatever the order says.
        Board(new(0, -2.2f, -1), new(9.6f, 1.2f, 1), GalleryArt.Teal, Texture.White);
        // Posts from x -4 to 4, nearer to the camera than the wall. Their tops at -1.15 stand out
        // above its edge at -1.6.
        for (var i = 0; i < 6; i++)
            Board(new(-4 + i * 1.6f, -1.5f, -1.5f), new(0.28f, 0.7f, 1), GalleryArt.Plum, Texture.White);
        return camera;
    }

    /// <summary>
    /// The position is that of the sprite's pivot: the feet of a figure or house, but the middle of
    /// the moth. The owner is returned so that callers can move it or add further renderers.
    /// </summary>
    private static SceneObject Show(Sprite sprite, float x, float y, int order)
    {
        var renderer = new SceneObject("Picture").Add<SpriteRenderer>();
        renderer.Sprite = sprite;
        renderer.SortingOrder = order;
        renderer.Transform.Position = new(x, y, 0);
        return renderer.Owner;
    }

    private static MeshRenderer Board(Vector3 position, Vector3 size, Color color, Texture texture)
    {
        var board = new SceneObject("Board").Add<MeshRenderer>();
        board.Mesh = Mesh.Quad;
        board.Material.Color = color;
        board.Material.MainTexture = texture;
        board.Transform.Position = position;
        board.Transform.LocalScale = size;
        return board;
    }

    private static ParticleSystem Embers(Vector3 position, int order)
    {
        var embers = new SceneObject("Embers").Add<ParticleSystem>(system =>
        {
            (system.Count, system.Duration, system.Loop, system.Prewarm) = (40, 2, true, true);
            (system.StartLifetime, system.StartSpeed, system.Direction) = (new(1, 2.5f), new(0.3f, 1), new(60, 120));
            (system.StartSize, system.Area, system.Gravity) = (new(0.1f, 0.3f), new(0.5f, 0.2f, 0), -0.3f);
            (system.Sprite, system.Light) = (GalleryArt.Glow, true);
            system.ColorOverLife = new(GalleryArt.Lamp, GalleryArt.Ember, GalleryArt.Ember with { A = 0 });
        });
        embers.Transform.Position = position;
        // Adding the particle system brings its renderer along on the same object, and the sorting
        // order belongs to that renderer.
        embers.Get<ParticleRenderer>()!.SortingOrder = order;
        return embers;
    }
}
