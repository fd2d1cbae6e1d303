using System.Collections;
using System.Numerics;
using Zvk.Client.Combat.Actions;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Client.Stage.Effects;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Schema;
using Task = Zvk.Client.Core.Tasks.Task;

namespace Zvk.Client.Combat;

// Shows effects, pooled ones or new ones. Positions are in the local space of the object that an effect belongs to.
public static partial class GameLogic
{
    /// <summary>The value of <see cref="GameDefine.g_LoadEffectType"/> with which fights show no effects.</summary>
    private const int NoEffects = 99;

    /// <summary>Registers the effects of an action with the pool, which loads them later.</summary>
    /// <param name="allEffect">Include the effects of its hits.</param>
    public static void LoadLogicData(ActionLogicData? logicData, bool allEffect, bool persistent)
    {
        if (logicData is null)
        {
            GameDebug.LogWarning(Tag, "run here?");
            return;
        }
        if (allEffect)
            Add(logicData.hitEffects);
        Add(logicData.addEffects);

        void Add(IEnumerable<EffectObjectData> effects)
        {
            foreach (var effect in effects)
                EffectPoolManager.Instance?.AddEffect(effect.Name, 0, GetEffectSortingLayer((AddEffectBehindRoleOptionEnum)effect.BehindRole), 0, persistent);
        }
    }

    public static void AddUIEffectToPool(string name, int count, int order, bool persistent) =>
        EffectPoolManager.Instance?.AddEffect(name, count, g_DEFAULT, order, persistent);

    /// <summary>Shows an effect over a widget. Unless it loops, it is removed when it has been played.</summary>
    /// <param name="dir">The rotation in degrees.</param>
    /// <param name="speed">Above 0 and below 5.</param>
    public static SceneObject? CreateUIEffectFromPool(
        string name, Vector3 pos, Vector3 dir, Transform? uiObj, bool loop, int order, bool setParent, float scaleVal, float speed)
    {
        if (string.IsNullOrEmpty(name))
            return null;
        if (order == 0)
        {
            GameDebug.LogWarning(Tag, order);
            order = 1;
        }
        var effect = EffectPoolManager.Instance?.GetEffect(
            name, uiObj, uiObj?.ToWorld(pos) ?? pos, Angles.FromEuler(dir), new(scaleVal), speed, loop, g_DEFAULT, order, persistent: true);
        if (setParent && uiObj is not null)
            effect?.SetParent(uiObj.Owner);
        return effect;
    }

    /// <summary>Shows an effect of a fight, mirrored if its owner faces left. A <paramref name="scaleX"/> other than 1 replaces that.</summary>
    public static SceneObject? CreateFightEffectFromPool(
        string name, Vector3 pos, Vector3 dir, SceneObject obj, bool setParent, float scaleVal, float speed, bool loop, string layer, float scaleX, int order)
    {
        if (GameDefine.g_LoadEffectType == NoEffects || string.IsNullOrEmpty(name))
            return null;
        var scale = new Vector3(scaleVal, Math.Abs(scaleVal), Math.Abs(scaleVal));
        if (scaleX != 1)
        {
            scale.X *= scaleX;
        }
        else if (!obj.Transform.Rotation.Near(GameDefine.RIGHT))
        {
            scale.X = -scaleVal;
            dir.Z = -dir.Z;
        }
        var effect = EffectPoolManager.Instance?.GetEffect(
            name, obj.Transform, obj.Transform.ToWorld(pos), Angles.FromEuler(dir), scale, speed, loop, layer, order, persistent: false);
        if (setParent)
            effect?.SetParent(obj);
        return effect;
    }

    /// <param name="once">Destroy the effect when it has been played.</param>
    public static SceneObject? CreateUIEffectOnce(string name, Transform? uiObj, bool once, bool setParent, int order)
    {
        if (ResourceManager.Instance?.GetUIEffect(name, uiObj?.Position ?? Vector3.Zero, Quaternion.Identity, order, "") is not { } effect)
            return null;
        if (once)
            DestroyAfter(effect, speed: 1);
        if (setParent && uiObj is not null)
            effect.SetParent(uiObj.Owner);
        return effect;
    }

    public static SceneObject? CreateFightEffectOnce(string name, Vector3 pos, SceneObject obj, bool setParent, float speed)
    {
        if (string.IsNullOrEmpty(name) || ResourceManager.Instance?.GetShowEffect(name, obj.Transform.ToWorld(pos), obj.Transform.Rotation) is not { } effect)
            return null;
        DestroyAfter(effect, speed);
        if (setParent)
            effect.SetParent(obj);
        GameUtility.InitParticleSpeed(effect, speed);
        return effect;
    }

    /// <summary>Destroys an effect when it has been played.</summary>
    internal static void DestroyAfter(SceneObject effect, float speed)
    {
        _ = new Task(Steps());

        IEnumerator Steps()
        {
            yield return new Seconds(GameUtility.GetEffectDuration(effect, speed));
            effect.Destroy();
        }
    }
}
