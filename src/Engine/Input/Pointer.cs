using System.Numerics;

namespace Zvk.Engine.Input;

/// <summary>The first finger, or the mouse if no finger is down: for code that treats both alike.</summary>
public static class Pointer
{
    public static Vector2 Position => Touches.Current is [var first, ..] ? first.Position : Mouse.Position;

    public static bool IsDown => Touches.Current is [{ Phase: < TouchPhase.Ended }, ..] || Mouse.IsDown();

    public static bool WasPressed => Touches.Current is [{ Phase: TouchPhase.Began }, ..] || Mouse.WasPressed();
}
