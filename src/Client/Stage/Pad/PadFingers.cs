using Zvk.Engine.Input;

namespace Zvk.Client.Stage.Pad;

/// <summary>The fingers on the screen. When there are none, the mouse counts as one while its button is down.</summary>
internal static class PadFingers
{
    private const int MouseId = 1;

    private static readonly Touch[] _mouse = new Touch[1];

    public static IReadOnlyList<Touch> Current
    {
        get
        {
            if (Touches.Current.Count > 0)
                return Touches.Current;
            if (!Mouse.IsDown() && !Mouse.WasReleased())
                return [];
            var phase = Mouse.WasPressed() ? TouchPhase.Began : Mouse.WasReleased() ? TouchPhase.Ended : Mouse.Delta == default ? TouchPhase.Stationary : TouchPhase.Moved;
            _mouse[0] = new(MouseId, phase, Mouse.Position, Mouse.Delta, Pressure: 1);
            return _mouse;
        }
    }
}
