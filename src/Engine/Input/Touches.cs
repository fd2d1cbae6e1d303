using System.Numerics;

namespace Zvk.Engine.Input;

public enum TouchPhase
{
    Began,
    Moved,
    Stationary,
    Ended,
    Cancelled,
}

/// <summary>
/// The state of a finger in this frame, in physical pixels from the lower left corner of the window. The pressure is 1 if it isn't measured.
/// </summary>
public readonly record struct Touch(int Id, TouchPhase Phase, Vector2 Position, Vector2 Delta, float Pressure);

/// <summary>
/// The fingers on the screen, in the order in which they touched it. One that was lifted or cancelled is still listed in that frame.
/// </summary>
public static class Touches
{
    private static readonly List<Touch> _touches = [];

    public static IReadOnlyList<Touch> Current => _touches;

    public static bool TryGet(int id, out Touch touch)
    {
        var index = _touches.FindIndex(other => other.Id == id);
        touch = index < 0 ? default : _touches[index];
        return index >= 0;
    }

    internal static void NextFrame()
    {
        for (var i = _touches.Count - 1; i >= 0; i--)
        {
            if (_touches[i].Phase >= TouchPhase.Ended)
                _touches.RemoveAt(i);
            else
                _touches[i] = _touches[i] with { Phase = TouchPhase.Stationary, Delta = Vector2.Zero };
        }
    }

    /// <summary>
    /// Applies a change; false when the finger touched the screen or was lifted in this frame, so that the change must wait for the next.
    /// </summary>
    internal static bool Change(int id, TouchPhase phase, Vector2 position, float pressure)
    {
        var index = _touches.FindIndex(touch => touch.Id == id);
        if (index < 0)
        {
            if (phase == TouchPhase.Began)
                _touches.Add(new(id, phase, position, Vector2.Zero, pressure));
            return true;
        }
        var touch = _touches[index];
        if (touch.Phase is not (TouchPhase.Moved or TouchPhase.Stationary))
            return false;
        // If a touch begins a second time, the event that ended it before was lost: it goes on.
        if (phase == TouchPhase.Began)
            phase = TouchPhase.Moved;
        _touches[index] = new(id, phase, position, touch.Delta + position - touch.Position, pressure);
        return true;
    }

    internal static void Clear() => _touches.Clear();
}
