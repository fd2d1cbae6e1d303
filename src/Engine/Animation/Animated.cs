using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Animation;

/// <summary>What goes on once a frame after all logic and before the late callbacks, which see its poses.</summary>
public abstract class Animated : Component
{
    private static readonly List<Animated> _all = [];

    /// <summary>Plays on by so many seconds of game time; 0 shows the pose of this moment.</summary>
    public abstract void Advance(float seconds);

    protected override void BaseEnabled() => _all.Add(this);

    protected override void BaseDisabled() => _all.Remove(this);

    internal static void AdvanceAll()
    {
        // A call that a clip makes may switch any of them off.
        for (var i = 0; i < _all.Count; i++)
        {
            var animated = _all[i];
            try
            {
                animated.Advance(Clock.Delta);
            }
            catch (Exception error)
            {
                Log.Exception(error, animated);
            }
            if (i >= _all.Count || _all[i] != animated)
                i--;
        }
    }
}
