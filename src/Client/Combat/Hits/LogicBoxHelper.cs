using Zvk.Schema;

namespace Zvk.Client.Combat.Hits;

/// <summary>Boxes of actions, and when they count.</summary>
public static class LogicBoxHelper
{
    /// <summary>An action without a box has one whose corners are both zero.</summary>
    public static bool HaveBox(LogicBoxProto? box) => box is { A: { } a, B: { } b } && (a.X != 0 || a.Y != 0 || b.X != 0 || b.Y != 0);
}
