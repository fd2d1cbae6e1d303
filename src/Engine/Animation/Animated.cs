using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Platform;

namespace Zvk.Engine.Animation;

/// <summary>
/// Base of components that animate something once a frame, after all logic and before the late callbacks, which see the new poses.
/// </summary>
public abstract class Animated : Component
{
    private static readonly List<Animated> _all = [];

    /// <summary>Advances the animation by this many seconds of game time; 0 only applies the current pose.</summary>
    public abstract void Advance(float seconds);

    protected override void BaseEnabled() => _all.Add(this);

    protected override void BaseDisabled() => _all.Remove(this);

    internal static void AdvanceAll()
    {
        // Events of a clip may disable any of them, which takes them off the list.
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
