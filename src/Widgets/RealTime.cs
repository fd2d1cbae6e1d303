using Zvk.Engine.Frame;

namespace Zvk.Widgets;

/// <summary>Real time, for what must move while the game is paused. A long frame counts as a tenth of a second.</summary>
public static class RealTime
{
    public static float time => Clock.UnscaledTime;
    public static float deltaTime => Math.Min(Clock.UnscaledDelta, 0.1f);
}
