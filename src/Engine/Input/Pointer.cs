using System.Numerics;

namespace Zvk.Engine.Input;

/// <summary>The first finger, or the mouse where no finger is down: for what cares for a press and not for the hand.</summary>
public static class Pointer
{
    public static Vector2 Position => Touches.Current is [var first, ..] ? first.Position : Mouse.Position;

    public static bool IsDown => Touches.Current is [{ Phase: < TouchPhase.Ended }, ..] || Mouse.IsDown();

    /// <summary>Went down in this frame.</summary>
    public static bool WasPressed => Touches.Current is [{ Phase: TouchPhase.Began }, ..] || Mouse.WasPressed();
}
