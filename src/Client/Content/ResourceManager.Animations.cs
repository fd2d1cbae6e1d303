using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Engine.Objects;

namespace Zvk.Client.Content;

// Animation sets: one loaded object for each, far out of view, shared by every actor that uses it.
public sealed partial class ResourceManager
{
    // In the order of their arrival; a new one takes the place of the one that had to go.
    private readonly List<(string Path, RoleResInfo Info)> _roleAnimations = [];
    private readonly Dictionary<string, SceneObject> _addedAnimations = [];

    /// <summary>
    /// A role's set. Counts only grow, and while their number is limited the set that was asked for least goes.
    /// </summary>
    public SceneObject? GetRuntimeAnimTable(string animResName)
    {
        if (_roleAnimations.Find(known => known.Path == animResName).Info is { } known)
        {
            known.mRefCount++;
            return known.mResObj;
        }
        if (GetAnimObject(animResName) is not { } place)
            return null;
        var role = (animResName, new RoleResInfo { mRefCount = 1, mResObj = place });
        if (GameDefine.g_HoldRoleCount <= 0 || _roleAnimations.Count < GameDefine.g_HoldRoleCount)
        {
            _roleAnimations.Add(role);
            return place;
        }
        var least = _roleAnimations.FindLastIndex(known => known.Info.mRefCount == _roleAnimations.Min(other => other.Info.mRefCount));
        _roleAnimations[least].Info.mResObj!.DestroyNow();
        _roleAnimations[least] = role;
        return place;
    }

    /// <summary>A set that belongs to no role: neither counted nor limited.</summary>
    public SceneObject? GetRuntimeAddAnimTable(string animResName)
    {
        if (_addedAnimations.TryGetValue(animResName, out var known))
            return known;
        if (GetAnimObject(animResName) is not { } place)
            return null;
        return _addedAnimations[animResName] = place;
    }

    public SceneObject? GetAnimObject(string animResName)
    {
        var place = InstantiateTemplate(animResName, GameDefine.g_InfinitePos, Quaternion.Identity);
        if (place is null)
            return null;
        place.SetParent(Owner);
        place.Transform.LocalPosition = new(0, 100000, 0);
        return place;
    }

    /// <summary>Role sets stay while their number is limited.</summary>
    public void ClearRuntimeAnimTable()
    {
        ClearRuntimeAddAnimTable();
        if (GameDefine.g_HoldRoleCount > 0)
            return;
        foreach (var (_, role) in _roleAnimations)
            role.mResObj!.DestroyNow();
        _roleAnimations.Clear();
    }

    public void ClearRuntimeAddAnimTable()
    {
        foreach (var place in _addedAnimations.Values)
            place.DestroyNow();
        _addedAnimations.Clear();
    }
}
