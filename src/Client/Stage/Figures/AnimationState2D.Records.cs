/*
 * Fills an animation with frames, timing and hook points from another animation or from a record,
 * and writes its hook points back to a record. The two ResetData overloads that take such a source
 * pass the frames to the third, then match hook points to them by name. None of this updates the
 * frame count or the palette in use, so ManualStart has to run afterwards, before the animation
 * plays.
 */
using Zvk.Engine.Graphics;
using Zvk.Schema;

namespace Zvk.Client.Stage.Figures;

// Conversion to and from the records in which tools keep animations.
public sealed partial class AnimationState2D
{
    /// <summary>Copies everything from another animation, with its hook points.</summary>
    public void ResetData(AnimationState2D other)
    {
        other.InitRender();
        ResetData(other.mSpriteList, other.mAlphaList, other.spRender?.SharedMaterial, other.mDelay, other.spRender?.FlipX ?? false, other.spRender?.FlipY ?? false, other.mGroup, other.mAnchor, other.mScale);
        // Comes after the frames are replaced, because ResetHookData walks the new sprite list.
        for (var i = 0; i < Hooks.Length; i++)
            ResetHookData(other.Hooks[i], Hooks[i]);
    }

    public void ResetData(List<Sprite?> sprites, Texture?[] textures, Material? material, RoleAnimationsConfig.Types.Animation anim, int anchor, float scale)
    {
        ResetData(sprites, textures, material, anim.Delay, anim.FlipX, anim.FlipY, anim.Group, anchor, scale);
        var records = HookListsOf(anim);
        for (var i = 0; i < Hooks.Length; i++)
            ResetHookData(GetHookPointData(records[i]), Hooks[i]);
    }

    /// <summary>
    /// The sprite list is copied, but the texture array stays shared with the caller. Without a
    /// renderer the data is still stored, and only the flips, material and first frame are skipped.
    /// </summary>
    public void ResetData(List<Sprite?> sprites, Texture?[] textures, Material? material, float delay, bool flipX, bool flipY, string group, int anchor, float scale)
    {
        (mDelay, mGroup, mAnchor, mScale) = (delay, group, anchor, scale);
        (mSpriteList, mAlphaList) = ([.. sprites], textures);
        InitRender();
        if (spRender is null)
            return;
        (spRender.FlipX, spRender.FlipY) = (flipX, flipY);
        spRender.SharedMaterial = material;
        spRender.Sprite = mSpriteList.Count > 0 ? mSpriteList[0] : null;
    }

    /// <summary>
    /// Copies hook points to the frames with the same names. Each point is used only once, so frames may have been moved, doubled or
    /// dropped since the points were set.
    /// </summary>
    public void ResetHookData(List<HookPoint> source, List<HookPoint> target)
    {
        // The source must be a different list, or this would empty it too. An empty source leaves
        // no points, until InitHook adds one for each frame.
        target.Clear();
        if (source.Count == 0)
            return;
        var left = new List<HookPoint>(source);
        foreach (var sprite in mSpriteList)
        {
            var point = new HookPoint { name = sprite?.Name ?? "" };
            target.Add(point);
            // The first match wins: for frames A, B, A and two points named A, the first A gets
            // the first point, B keeps a default one, and the last A gets the second.
            if (left.Find(other => other.name == point.name) is not { } taken)
                continue;
            left.Remove(taken);
            (point.pos, point.rot) = (taken.pos, taken.rot);
        }
    }

    public void SetHookPointData(RoleAnimationsConfig.Types.Animation anim)
    {
        var records = HookListsOf(anim);
        for (var i = 0; i < Hooks.Length; i++)
            SetHookPoint(records[i], Hooks[i]);
    }

    public static List<HookPoint> GetHookPointData(IEnumerable<RoleAnimationsConfig.Types.HookPoint> records) =>
        [.. records.Select(static record => new HookPoint
        {
            name = record.Name,
            pos = new(record.PosX, record.PosY, record.PosZ),
            rot = new(record.RotX, record.RotY, record.RotZ, record.RotW),
        })];

    public static void SetHookPoint(IList<RoleAnimationsConfig.Types.HookPoint> records, List<HookPoint> points)
    {
        // Otherwise saving twice into one record would double its points.
        records.Clear();
        foreach (var point in points)
        {
            records.Add(new()
            {
                Name = point.name,
                PosX = point.pos.X,
                PosY = point.pos.Y,
                PosZ = point.pos.Z,
                RotX = point.rot.X,
                RotY = point.rot.Y,
                RotZ = point.rot.Z,
                RotW = point.rot.W,
            });
        }
    }

    /// <summary>
    /// The order must match that of Hooks, since both are indexed by hook number. SetHookPoint
    /// writes through these lists into the record.
    /// </summary>
    private static IList<RoleAnimationsConfig.Types.HookPoint>[] HookListsOf(RoleAnimationsConfig.Types.Animation anim) =>
        [anim.HookPointList1, anim.HookPointList2, anim.HookPointList3, anim.HookPointList4, anim.HookPointList5, anim.HookPointList6];
}
