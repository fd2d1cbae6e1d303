using System.Numerics;

namespace Zvk.Engine.Objects;

/// <summary>
/// Draws something after a goal that moves, as a spring would that never swings past it. The caller keeps the velocity from
/// one call to the next. When no time passes, nothing moves.
/// </summary>
public static class Follow
{
    /// <param name="seconds">About how long the way takes; 0 is there at once.</param>
    public static Vector3 Toward(Vector3 from, Vector3 goal, ref Vector3 velocity, float seconds, float delta)
    {
        if (delta <= 0)
            return from;
        if (seconds <= 0)
        {
            velocity = Vector3.Zero;
            return goal;
        }
        var pull = 2 / seconds;
        var fade = MathF.Exp(-pull * delta);
        var away = from - goal;
        var change = (velocity + pull * away) * delta;
        velocity = (velocity - pull * change) * fade;
        return goal + (away + change) * fade;
    }
}
