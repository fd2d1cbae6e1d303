/*
 * Checks the arithmetic of a puppet's figure without engine or drawing: from a move and a frame,
 * Figure.Pose fills in where each part is and what each set shows. Tests build a move with Move
 * and Turned, run it through the Pose helper and read the two arrays that it fills. These are
 * reused, so a result must be read before the next call.
 */
using System.Numerics;
using Zvk.Engine.Puppets;

namespace Zvk.Tests.Engine.Puppets;

public class FigureTests
{
    /// <summary>
    /// Arm and Hand are indices into the parts, Eyes into the sets, and Open and Half into the
    /// choices of that set. None shows no choice at all.
    /// </summary>
    private const int Arm = 1, Hand = 2, Eyes = 0, Open = 0, Half = 1, None = -1;

    /// <summary>An arm that lies to the right, with a hand at its end.</summary>
    private readonly Figure _figure = new()
    {
        Parts = [new("figure", -1, new(0, 0)), new("arm", 0, new(10, 0)), new("hand", Arm, new(20, 0))],
        Pieces = [new(Hand), new(Arm)],
        Sets = [new("eyes", ["open", "half"], Open)],
        Moves = [],
        Rate = 15,
        Box = new(0, 0, 30, 30),
    };

    /// <summary>
    /// One entry for each part here, and below one for each set.
    /// </summary>
    private readonly PartPose[] _pose = new PartPose[3];
    private readonly int[] _shown = new int[1];

    [Fact]
    public void Parts_follow_their_parents_but_keep_their_own_scale()
    {
        Pose(Move(arm: [new(0, MoveEase.None, 90, new(0, 5), new(2, 1))], hand: [new(0, MoveEase.None, -30, new(3, 0), Vector2.One)]), 0);

        AssertNear(new(10, 5), _pose[Arm].Pivot);
        // The arm hangs down now and is twice as long: 20 below its pivot, and 3 more along it.
        AssertNear(new(10, 28), _pose[Hand].Pivot);
        // Angles add up along the chain: −30 on an arm at 90 gives 60.
        Assert.Equal((90, 60), (_pose[Arm].Angle, _pose[Hand].Angle));
        // The matrix takes a point as drawn to its place in the pose. This one is 20 from the
        // arm's pivot, which doubles to 40 below y = 5.
        AssertNear(new(10, 45), Vector2.Transform(new(30, 0), _pose[Arm].Matrix));
        // One unit along a hand at 60 degrees is (0.5, 0.866). The arm's scale of 2 would double
        // that if it were inherited.
        AssertNear(new(10 + 0.5f, 28 + 0.8660254f), Vector2.Transform(new(21, 0), _pose[Hand].Matrix));
    }

    /// <summary>
    /// Frame 3 is a quarter of the way from frame 2 to 6. Of 80 degrees, In gives t² = 1/16, Out
    /// gives 1 − 0.75² = 7/16 and Both gives 3t² − 2t³ = 5/32.
    /// </summary>
    [Theory]
    [InlineData(MoveEase.None, 20)]
    [InlineData(MoveEase.In, 5)]
    [InlineData(MoveEase.Out, 35)]
    [InlineData(MoveEase.Both, 12.5f)]
    public void The_ease_of_a_key_shapes_the_movement_to_the_next_key(MoveEase ease, float angle)
    {
        var move = Move(arm: [Turned(2, 0, ease), Turned(6, 80)]);
        Pose(move, 3);
        Assert.Equal(angle, _pose[Arm].Angle, 0.001f);
    }

    [Fact]
    public void A_part_keeps_its_pose_before_its_first_key_and_after_its_last()
    {
        var move = Move(arm: [Turned(2, 10), Turned(4, 30)]);
        Assert.Equal([10, 10, 20, 30, 30], new float[] { 0, 2, 3, 4, 7.5f }.Select(frame => { Pose(move, frame); return _pose[Arm].Angle; }));
        Assert.Equal(0, _pose[0].Angle);
    }

    [Fact]
    public void Each_round_of_a_looped_move_begins_as_the_figure_was_drawn()
    {
        var move = Move(loop: true, arm: [Turned(0, 0), Turned(4, 40), Turned(8, 0)], shows: [new(2, Eyes, Half), new(5, Eyes, None)]);
        // Frame 9 of a move of 8 frames is frame 1 again. The eyes are open there although the
        // round before ended with none, so the last choice must not carry over.
        Assert.Equal([(10, Open), (20, Half), (30, None), (10, Open)], new float[] { 1, 2, 5, 9 }.Select(frame => { Pose(move, frame); return ((int)_pose[Arm].Angle, _shown[Eyes]); }));
        // Uses what frame 9 left behind. A piece that belongs to no set is shown whatever the sets
        // say.
        Assert.True(Figure.Shows(new(Arm), _shown) && Figure.Shows(new(Arm, Eyes, Open), _shown) && !Figure.Shows(new(Arm, Eyes, Half), _shown));
    }

    private void Pose(FigureMove move, float frame)
    {
        // A pose is worked out without allocating, so that playing moves gives the garbage
        // collector no work. Anything that allocates must stay outside these two readings.
        var before = GC.GetAllocatedBytesForCurrentThread();
        _figure.Pose(move, frame, _pose, _shown);
        Assert.Equal(before, GC.GetAllocatedBytesForCurrentThread());
    }

    /// <summary>
    /// The keys are listed by part, so the empty first list is the figure itself.
    /// </summary>
    private static FigureMove Move(MoveKey[] arm, MoveKey[]? hand = null, ShowKey[]? shows = null, bool loop = false) =>
        new() { Name = "wave", Frames = 8, Loop = loop, Keys = [[], arm, hand ?? []], Shows = shows ?? [] };

    private static MoveKey Turned(int frame, float angle, MoveEase ease = MoveEase.None) => new(frame, ease, angle, Vector2.Zero, Vector2.One);

    private static void AssertNear(Vector2 expected, Vector2 actual) =>
        Assert.True(Vector2.Distance(expected, actual) < 0.001f, $"{actual} isn't {expected}");
}
