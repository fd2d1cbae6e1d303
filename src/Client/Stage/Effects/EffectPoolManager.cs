using System.Collections;
using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Client.Scene;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Effects;

/// <summary>
/// Pools effects. Register what a fight may show, then load it with <see cref="InitPool"/>: an effect that was never registered is loaded
/// in the middle of the fight, and one that was registered but not loaded isn't shown.
/// </summary>
public sealed class EffectPoolManager : SingletonBehaviour<EffectPoolManager>
{
    private const string Tag = "Effect";

    /// <summary>How much of the loading bar stands for the effects, in percent.</summary>
    private const float LoadingPercent = 55;

    private readonly Dictionary<string, EffectCache> _caches = [];
    private int _order;
    private bool _isLoading;

    /// <summary>
    /// Registers an effect without loading it. Returns null when the name is registered already: the first call decides how an effect is
    /// kept.
    /// </summary>
    /// <inheritdoc cref="EffectCache(SceneObject, string, int, string, int, bool)"/>
    public EffectCache? AddEffect(string? name, int count, string layer, int order, bool persistent)
    {
        if (string.IsNullOrEmpty(name) || _caches.ContainsKey(name))
            return null;
        return _caches[name] = new(new SceneObject(name, Owner), name, count, layer, order, persistent);
    }

    /// <summary>Plays an effect at a position in the world; null when there is nothing to show.</summary>
    /// <param name="trans">The actor or widget that the effect belongs to.</param>
    /// <param name="flipScale">A negative x mirrors it.</param>
    /// <param name="speed">Above 0 and below 5.</param>
    /// <param name="loop">Play it until it is returned.</param>
    public SceneObject? GetEffect(
        string? name, Transform? trans, Vector3 position, Quaternion quaternion, Vector3 flipScale, float speed, bool loop, string layer, int order, bool persistent)
    {
        if (speed is not (> 0 and < 5))
        {
            GameDebug.LogWarning(Tag, speed);
            speed = 1;
        }
        AddEffect(name, 0, layer, order, persistent)?.InitCache();
        if (name is null || !_caches.TryGetValue(name, out var cache))
        {
            GameDebug.LogWarning(Tag, name);
            return null;
        }
        if (cache.GetCache() is not { } data)
            return null;

        var effect = data.mObject;
        data.Parts.Restore();
        (effect.Transform.Position, effect.Transform.Rotation, effect.Transform.LocalScale) = (position, quaternion, flipScale);
        (data.mTime, data.mUsed) = (loop ? 0 : data.mDurationTime / speed, true);
        Start(data, speed, GetEffectOrder(layer, order));
        data.mSequence?.Play(trans);
        return effect;
    }

    /// <summary>
    /// Returns an effect to the pool, after <paramref name="fDelayTime"/> seconds in which it may fade. One that ends by itself plays to
    /// its end.
    /// </summary>
    public bool ReturnEffect(SceneObject? obj, float fDelayTime)
    {
        if (obj is null)
        {
            GameDebug.LogWarning(Tag, "run here?");
            return false;
        }
        if (_caches.TryGetValue(obj.Name, out var cache))
            return cache.ReturnCache(obj, fDelayTime);
        GameDebug.LogWarning(Tag, obj.Name);
        return false;
    }

    /// <summary>The sorting order for an effect. Where the order matters, each effect is drawn over the earlier ones.</summary>
    public int GetEffectOrder(string layer, int order) => layer switch
    {
        GameLogic.g_DEFAULT or GameLogic.g_HERO => order,
        GameLogic.g_SCREEN_EFFECT_BEHIND or GameLogic.g_SCREEN_EFFECT_FRONT or GameLogic.g_EFFECT_FRONT => ++_order,
        _ => GameLogic.IsJoyStickMode() ? 0 : ++_order,
    };

    /// <summary>Loads everything that is registered, behind the loading bar.</summary>
    /// <param name="delay">Seconds between two batches; 0 for a frame.</param>
    /// <param name="numOneFrame">How many effects are in a batch: 0 for all, −1 for one.</param>
    public IEnumerator InitPool(bool async, float delay, int numOneFrame)
    {
        var share = GameLoading.Instance?.GetLoadingPerDelay(LoadingPercent, _caches.Count) ?? 0;
        yield return Load([.. _caches.Values], async, delay, numOneFrame, () => GameLoading.Instance?.AddLoadingProgress(share));
        yield return null;
    }

    /// <summary>Loads what has been registered since, while the fight goes on.</summary>
    /// <inheritdoc cref="InitPool"/>
    public IEnumerator InitPoolInFight(bool async, float delay, int numOneFrame)
    {
        _isLoading = true;
        try
        {
            yield return Load([.. _caches.Values.Where(static cache => !cache.IsInit())], async, delay, numOneFrame, static () => { });
        }
        finally
        {
            _isLoading = false;
        }
    }

    /// <summary>How many effects are neither persistent nor in use.</summary>
    public int GetTemperoryEffectCount() => _isLoading ? 0 : _caches.Values.Count(static cache => cache.EnableClear());

    /// <summary>Removes the effects that are neither persistent nor in use, and unloads what they were made of.</summary>
    public void TryToClearTemperoryEffect()
    {
        if (_isLoading)
            return;
        foreach (var (name, cache) in _caches)
        {
            if (cache.ClearCache())
                _caches.Remove(name);
        }
        ResourceManager.Instance?.ReleaseTemporaryAssetBundle(unloadAsset: false);
    }

    public void ClearAllEffect()
    {
        _caches.Clear();
        for (var i = Owner.Children.Count - 1; i >= 0; i--)
            Owner.Children[i].DestroyNow();
    }

    protected override void DestroySingleton() => ClearAllEffect();

    protected override void OnLateFrame()
    {
        foreach (var cache in _caches.Values)
            cache.UpdateCache(GameTime.deltaTime);
    }

    private static void Start(EffectCache.CacheData data, float speed, int order)
    {
        data.Parts.ScaleSpeed(speed);
        foreach (var system in data.Parts.Systems)
        {
            system.SimulationSpeed = speed;
            if (data.mTime != 0 && system is { Loop: true, Prewarm: false })
                GameDebug.LogWarning(Tag, $"一次性播放的特效不应该勾选loop属性 {data.mObject.Name} -> {system.Name}");
        }
        data.Parts.SetSorting("", order);
        data.Parts.Replay();
    }

    /// <param name="loaded">Called for each effect, even if it couldn't be loaded.</param>
    private static IEnumerator Load(List<EffectCache> caches, bool async, float delay, int numOneFrame, Action loaded)
    {
        var left = caches.Count;
        for (var i = 0; i < caches.Count; i++)
        {
            if (async)
            {
                caches[i].InitCacheAsync(Finish);
            }
            else
            {
                caches[i].InitCache();
                Finish();
            }
            if (numOneFrame == -1 || (numOneFrame > 0 && (i + 1) % numOneFrame == 0))
                yield return delay == 0 ? null : new Seconds(delay);
        }
        while (left > 0)
            yield return null;

        void Finish()
        {
            left--;
            loaded();
        }
    }
}
