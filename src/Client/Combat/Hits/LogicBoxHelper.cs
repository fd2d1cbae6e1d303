using Zvk.Schema;

namespace Zvk.Client.Combat.Hits;

/// <summary>Boxes of actions, and when they count.</summary>
public static class LogicBoxHelper
{
    /// <summary>An action without a box has one whose corners are both zero.</summary>
    public static bool HaveBox(LogicBoxProto? box) => box is { A: { } a, B: { } b } && (a.X != 0 || a.Y != 0 || b.X != 0 || b.Y != 0);

    /// <summary>When the last window of a box ends; 0 without any.</summary>
    public static float GetLastEndTick(LogicBoxProto? box) => Math.Max(0, box?.Range.Select(static range => range.End).DefaultIfEmpty().Max() ?? 0);
}
