using System.Numerics;
using Zvk.Client.Core.Logging;
using Zvk.Engine.Objects;
using Zvk.Engine.Physics;
using Zvk.Schema;

namespace Zvk.Client.Combat.Hits;

/// <summary>Questions about the boxes of actions and their time windows.</summary>
public static class LogicBoxHelper
{
    /// <summary>
    /// The index of the first window that is open at a time, in seconds; −1 when there is none. A window without an end stays open.
    /// </summary>
    public static int IsValid(LogicBoxProto? box, float time)
    {
        if (box is null or { A: null, B: null })
            return -1;
        for (var i = 0; i < box.Range.Count; i++)
        {
            if (box.Range[i].Start <= time && (time < box.Range[i].End || box.Range[i].End <= 0))
                return i;
        }
        return -1;
    }

    /// <summary>When the last window of a box ends, in seconds; 0 without any.</summary>
    public static float GetLastEndTick(LogicBoxProto? box)
    {
        var last = 0f;
        for (var i = 0; i < GetTickRangeCount(box); i++)
            last = Math.Max(last, box!.Range[i].End);
        return last;
    }

    public static int GetTickRangeCount(LogicBoxProto? box) => box?.Range.Count ?? 0;

    /// <summary>Whether the box has a size. An action without a box has one whose corners are both zero.</summary>
    public static bool HaveBox(LogicBoxProto? box) => box is { A: { } a, B: { } b } && (a.X != 0 || a.Y != 0 || b.X != 0 || b.Y != 0);

    /// <summary>
    /// Gives a collider the size and the centre of a box. Its depth reaches into the picture, whichever way the object faces.
    /// </summary>
    /// <param name="reach">Begin and end of the box in depth, in hundredths; zero for <paramref name="depth"/> units around its centre.</param>
    internal static void Fit(BoxCollider collider, Vector2 size, Vector2 middle, Vector2 reach, float depth)
    {
        var centre = new Vector3(middle, 0);
        collider.Size = new(size, GameDefine.GetColliderWidth(depth, reach, ref centre));
        var facing = collider.Transform.Rotation;
        if (facing.Near(GameDefine.LEFT))
            centre.Z = -centre.Z;
        else if (!facing.Near(GameDefine.RIGHT))
            GameDebug.LogWarning("GamePlay", facing);
        collider.Centre = centre;
    }
}
