/*
 * Checks the shape of lines and the life of trails by looking at single points of a rendered
 * picture. The line is drawn from fixed positions in one go, while the trails need frames to run
 * between the movements of their objects. Points lie just inside or outside an expected edge, so
 * widths, steps and asserts depend on each other.
 */
using Zvk.Engine.Frame;
using Zvk.Engine.Graphics;

namespace Zvk.Tests.Engine.Graphics;

public class LineTests : DrawingTest
{
    private static readonly Color _teal = new(0, 0.5f, 0.5f);

    [Fact]
    public void A_line_keeps_its_width_through_a_bend_and_follows_its_object()
    {
        var camera = Camera();
        var line = new SceneObject("Line").Add<LineRenderer>();
        line.InWorld = false;
        line.Width = 0.2f;
        line.Colors = new(_teal);
        line.Positions = [new(-1, 0, 0), new(0, 0, 0), new(0, 0.8f, 0)];
        // The bend now lies at (0.3, -0.4). Half the width is 0.1, so the flat part covers y -0.5
        // to -0.3 and the upright part x 0.2 to 0.4.
        line.Transform.Position = new(0.3f, -0.4f, 0);

        var picture = Screenshot(camera);

        AssertColor(_teal, picture, -0.4f, -0.32f);
        AssertColor(Color.Black, picture, -0.4f, -0.28f);
        AssertColor(_teal, picture, 0.22f, 0.1f);
        AssertColor(Color.Black, picture, 0.18f, 0.1f);
        // Close to the outer corner at (0.4, -0.5). Only a pointed bend reaches this far; a
        // rounded or cut one would leave it black.
        AssertColor(_teal, picture, 0.38f, -0.48f);
    }

    [Fact]
    public void A_trail_follows_its_object_and_fades_towards_its_end()
    {
        var camera = Camera();
        var trail = new SceneObject("Trail").Add<TrailRenderer>();
        trail.Width = 0.4f;
        // A single key keeps the full width along the whole trail, so that only the fading is
        // measured.
        trail.WidthAlong = new(new Zvk.Engine.Animation.KeyFrame(0, 1));
        trail.Begin(0.6f);
        for (var i = 0; i <= 18; i++)
        {
            trail.Transform.Position = new(-1.5f + i * 0.15f, 0, 0);
            Frames(1);
        }

        var picture = Screenshot(camera);

        var end = trail.Transform.Position.X;
        AssertColor(new(0.95f, 0.95f, 0.95f), picture, end - 0.1f, 0, 20);
        // Nine steps back the trail must be half faded, so its 0.6 seconds have to last for about
        // 18 frames.
        AssertColor(new(0.5f, 0.5f, 0.5f), picture, end - 0.15f * 9, 0, 20);
        // This is x -1.575, just beyond the start at -1.5.
        AssertColor(Color.Black, picture, end - 0.15f * 18.5f, 0);

        trail.End(fadeOut: Clock.FixedStep * 3);
        Frames(3);
        AssertColor(Color.Black, Screenshot(camera), end - 0.1f, 0);
    }

    [Fact]
    public void A_trail_does_not_lead_to_where_its_object_was_before_it_was_hidden()
    {
        var camera = Camera();
        var trail = new SceneObject("Trail").Add<TrailRenderer>();
        trail.Transform.Position = new(-1, 0, 0);
        Frames(2);
        trail.Owner.Active = false;
        trail.Transform.Position = new(1, 0, 0);
        trail.Owner.Active = true;
        Frames(2);
        // A trail joined across the jump from -1 to 1 would colour this point.
        AssertColor(Color.Black, Screenshot(camera), 0.9f, 0);
    }
}
