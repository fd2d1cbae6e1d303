using System.Globalization;
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Combat.Hits;
using Zvk.Client.Core.Logging;
using Zvk.Client.Stage.Figures;
using Zvk.Engine.Objects;

namespace Zvk.Client.Content;

// Animation sets. Each is loaded once, as an object far out of view that all actors share.
public sealed partial class ResourceManager
{
    private const string RoleFolder = "Animation/Role/";

    // In the order of loading. While their number is limited, a new set takes the entry of the one it replaces.
    private readonly List<(string Path, RoleResInfo Info)> _roleAnimations = [];
    private readonly Dictionary<string, SceneObject> _addedAnimations = [];

    /// <summary>
    /// Gives an actor the animations of its actions: from its role's set, or from the set that an action names. Actions that name a
    /// number of seconds instead get a transparent frame. Call <see cref="ActorAnimation2D.InitAnimation2D"/> next.
    /// </summary>
    public ActorAnimation2D AddActorAnimation2D(Transform animObj, string roleRes, List<ActionLogicData> actionList)
    {
        var transparent = GetRuntimeAnimTable("Animation/Common/transparent");
        var role = roleRes == "" ? null : GetRuntimeAnimTable(RoleFolder + roleRes);
        var set = animObj.Owner.Add<ActorAnimation2D>();
        foreach (var action in actionList)
        {
            var isTimed = float.TryParse(action.animate, CultureInfo.InvariantCulture, out var seconds);
            var delay = isTimed ? action.hitDataList.Aggregate(seconds, static (longest, hit) => Math.Max(longest, LogicBoxHelper.GetLastEndTick(hit.HitBox))) : 0;
            var source = isTimed ? transparent : action.aniXml == roleRes ? role : GetRuntimeAddAnimTable(RoleFolder + action.aniXml);
            var name = $"{action.aniXml}_{action.animate}";
            if (source is null)
                GameDebug.LogWarning("Resource", "找不到资源 " + action.name);
            else if (delay != 0)
                set.AddAnimation(source, action, delay, 1);
            else if (source.Child(name) is { } animation)
                set.AddAnimation(animation, action, 0, 1);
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
    /// Gets the set of a role and counts the request. While the number of sets is limited, a new one replaces the one with the fewest
    /// requests.
    /// </summary>
    public SceneObject? GetRuntimeAnimTable(string animResName)
    {
        if (_roleAnimations.Find(role => role.Path == animResName).Info is { } loaded)
        {
            loaded.mRefCount++;
            return loaded.mResObj;
        }
        if (GetAnimObject(animResName) is not { } holder)
            return null;
        var role = (animResName, new RoleResInfo { mRefCount = 1, mResObj = holder });
        if (GameDefine.g_HoldRoleCount <= 0 || _roleAnimations.Count < GameDefine.g_HoldRoleCount)
        {
            _roleAnimations.Add(role);
            return holder;
        }
        var leastUsed = _roleAnimations.FindLastIndex(other => other.Info.mRefCount == _roleAnimations.Min(each => each.Info.mRefCount));
        _roleAnimations[leastUsed].Info.mResObj!.DestroyNow();
        _roleAnimations[leastUsed] = role;
        return holder;
    }

    /// <summary>Gets a set that belongs to no role. Such sets are neither counted nor limited.</summary>
    public SceneObject? GetRuntimeAddAnimTable(string animResName)
    {
        if (_addedAnimations.TryGetValue(animResName, out var loaded))
            return loaded;
        if (GetAnimObject(animResName) is not { } holder)
            return null;
        return _addedAnimations[animResName] = holder;
    }

    public SceneObject? GetAnimObject(string animResName)
    {
        var holder = InstantiateTemplate(animResName, GameDefine.g_InfinitePos, Quaternion.Identity);
        if (holder is null)
            return null;
        holder.SetParent(Owner);
        holder.Transform.LocalPosition = new(0, 100000, 0);
        return holder;
    }

    /// <summary>Destroys all sets. Those of roles stay while their number is limited.</summary>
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
        foreach (var holder in _addedAnimations.Values)
            holder.DestroyNow();
        _addedAnimations.Clear();
    }
}
