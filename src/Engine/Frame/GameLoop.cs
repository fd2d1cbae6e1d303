using Zvk.Engine.Animation;
using Zvk.Engine.Assets;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Engine.Frame;

/// <summary>
/// One frame after the other, always in the same order. What lies above the engine has its place in the phases; the program
/// fills them when it is put together.
/// </summary>
public static class GameLoop
{
    /// <summary>Window and input events, before the clocks move.</summary>
    public static Phase Events { get; } = new();

    /// <summary>All logic is over: widgets refill what changed.</summary>
    public static Phase Prepare { get; } = new();

    public static Phase Draw { get; } = new();

    /// <summary>The finished picture goes to the screen.</summary>
    public static Phase Present { get; } = new();

    /// <summary>
    /// A stepped game first waits for the work begun in earlier frames, at most 5 real seconds, so that the same input
    /// gives the same game.
    /// </summary>
    public static bool Stepped { get; set; }

    /// <param name="seconds">Since the last one.</param>
    /// <param name="isDrawn">Else the picture stays as it was: for whoever only wants time to pass.</param>
    public static void Frame(float seconds, bool isDrawn = true)
    {
        if (Stepped)
            BackgroundWork.Wait(TimeSpan.FromSeconds(5));

        Scenes.ApplyPending();
        Events.Run();
        Phase.Guard(AssetLoad.Advance);
        InputFeed.NextFrame();
        Clock.NextFrame(seconds);

        World.RunStarts();
        while (Clock.BeginStep())
        {
            World.RunStarts();
            World.RunFixedSteps();
            Phase.Guard(Space.ReportContacts);
            Clock.EndStep();
        }

        World.RunStarts();
        World.RunFrames();
        Routines.Resume(endOfFrame: false);

        Phase.Guard(Animated.AdvanceAll);
        World.RunLateFrames();

        World.DestroyLeaving();
        Prepare.Run();
        if (isDrawn)
            Draw.Run();

        Routines.Resume(endOfFrame: true);
        World.DestroyLeaving();
        if (isDrawn)
            Present.Run();
    }

    /// <summary>Draws the scene again as it stands, for a picture of it. Nothing is shown and no time passes.</summary>
    public static void Redraw() => Draw.Run();
}
