using Zvk.Engine.Animation;
using Zvk.Engine.Assets;
using Zvk.Engine.Input;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;

namespace Zvk.Engine.Frame;

/// <summary>
/// Runs the steps of a frame, always in the same order. What isn't part of the engine runs in the phases; the program adds it to them
/// at its start.
/// </summary>
public static class GameLoop
{
    /// <summary>Window and input events, before the clocks advance.</summary>
    public static Phase Events { get; } = new();

    /// <summary>After all logic and before drawing: widgets rebuild what changed.</summary>
    public static Phase Prepare { get; } = new();

    public static Phase Draw { get; } = new();

    /// <summary>Shows the finished picture on the screen.</summary>
    public static Phase Present { get; } = new();

    /// <summary>
    /// In a stepped game each frame first waits, for 5 real seconds at most, until the background work of earlier frames is done, so that
    /// the same input gives the same game.
    /// </summary>
    public static bool Stepped { get; set; }

    /// <param name="seconds">Real time since the last frame.</param>
    /// <param name="isDrawn">False to let time pass without drawing: the old picture stays.</param>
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

        World.DestroyDue();
        Prepare.Run();
        if (isDrawn)
            Draw.Run();

        Routines.Resume(endOfFrame: true);
        World.DestroyDue();
        if (isDrawn)
            Present.Run();
    }

    /// <summary>Draws the scene again for a screenshot. It isn't shown, and no time passes.</summary>
    public static void Redraw() => Draw.Run();
}
