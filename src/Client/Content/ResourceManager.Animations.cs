using System.Globalization;
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;

namespace Zvk.Client.Content;

// Animation sets: one loaded object for each, far out of view, shared by every actor that uses it.
public sealed partial class ResourceManager
{
    private const string RoleFolder = "Animation/Role/";

    // In the order of their arrival; a new one takes the place of the one that had to go.
    private readonly List<(string Path, RoleResInfo Info)> _roleAnimations = [];
    private readonly Dictionary<string, SceneObject> _addedAnimations = [];

    /// <summary>
    /// Gives an actor the animations of its actions: those of its role, of the set that an action names, or a clear frame for
    /// actions that only last some seconds. Call <see cref="ActorAnimation2D.InitAnimation2D"/> next.
    /// </summary>
    public ActorAnimation2D AddActorAnimation2D(Transform animObj, string roleRes, List<ActionLogicData> actionList)
    {
        var transparent = GetRuntimeAnimTable("Animation/Common/transparent");
        var role = roleRes == "" ? null : GetRuntimeAnimTable(RoleFolder + roleRes);
        var set = animObj.Owner.Add<ActorAnimation2D>();
        foreach (var action in actionList)
        {
            var lasts = float.TryParse(action.animate, CultureInfo.InvariantCulture, out var seconds);
            var delay = lasts ? action.hitDataList.Aggregate(seconds, static (longest, hit) => Math.Max(longest, LogicBoxHelper.GetLastEndTick(hit.HitBox))) : 0;
            var source = lasts ? transparent : action.aniXml == roleRes ? role : GetRuntimeAddAnimTable(RoleFolder + action.aniXml);
            var name = $"{action.aniXml}_{action.animate}";
            if (source is null)
                GameDebug.LogWarning("Resource", "找不到资源 " + action.name);
            else if (delay != 0)
                set.AddAnimation(source, action, delay, 1);
            else if (source.Child(name) is { } own)
                set.AddAnimation(own, action, 0, 1);
            else
                GameDebug.LogWarning("Resource", $"logic表里面多余配置了 {name} 动画, 快删掉.");
        }
        return set;
    }

    public void AddActorAnimation3D(Transform animObj, string actor)
    {
        var set = animObj.Owner.Add<ActorAnimation3D>();
        var path = $"Animation/Monster/{actor}/Model/{actor}_base";
        if (GetRuntimeAnimTable(path) is { } model)
            set.InitAnimation3D(model, actor, 1);
        else
            GameDebug.LogWarning("Resource", path);
    }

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
