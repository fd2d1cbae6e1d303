using System.Collections;
using System.Numerics;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Task = Zvk.Client.Core.Tasks.Task;

namespace Zvk.Client.Combat;

// Effects of the interface.
public static partial class GameLogic
{
    /// <summary>
    /// Shows an effect over something of the interface, at a place in its space. One that doesn't loop goes by itself.
    /// </summary>
    /// <param name="dir">Degrees.</param>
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
        if (ResourceManager.Instance?.GetUIEffect(name, uiObj?.ToWorld(pos) ?? pos, Quaternion.Identity, order, "Default") is not { } effect)
            return null;
        effect.Transform.LocalEuler = dir;
        effect.Transform.LocalScale = new(scaleVal);
        GameUtility.InitParticleSpeed(effect, speed);
        if (!loop)
            DestroyAfter(effect, GameUtility.GetEffectDuration(effect, speed));
        if (setParent && uiObj is not null)
            effect.SetParent(uiObj.Owner);
        return effect;
    }

    /// <summary>Shows an effect at the place of something of the interface; <paramref name="once"/>: it goes by itself.</summary>
    public static SceneObject? CreateUIEffectOnce(string name, Transform? uiObj, bool once, bool setParent, int order)
    {
        if (ResourceManager.Instance?.GetUIEffect(name, uiObj?.Position ?? Vector3.Zero, Quaternion.Identity, order, "") is not { } effect)
            return null;
        if (once)
            DestroyAfter(effect, GameUtility.GetEffectDuration(effect));
        if (setParent && uiObj is not null)
            effect.SetParent(uiObj.Owner);
        return effect;
    }

    private static void DestroyAfter(SceneObject effect, float seconds)
    {
        _ = new Task(Steps());

        IEnumerator Steps()
        {
            yield return new Seconds(seconds);
            effect.Destroy();
        }
    }
}
