using System.Numerics;
using Zvk.Client.Combat;
using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Objects;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;
using Zvk.Engine.Templates;

namespace Zvk.Client.Stage.Effects;

/// <summary>
/// The pool of one effect. Its instances are copies of the first child of the effect's template. They have the name of the effect, which
/// <see cref="EffectPoolManager"/> needs to take them back.
/// </summary>
/// <param name="holder">The parent of idle instances.</param>
/// <param name="count">How many instances are made as soon as the template is loaded.</param>
/// <param name="layer">The sorting layer. "Default" is for effects of the interface.</param>
/// <param name="persistent">Keep the effect until all effects are cleared.</param>
public sealed class EffectCache(SceneObject holder, string name, int count, string layer, int order, bool persistent)
{
    /// <summary>One instance, and when it returns to the pool.</summary>
    public sealed class CacheData(SceneObject effect)
    {
        public SceneObject mObject => Parts.Effect;

        /// <summary>Seconds until the effect ends by itself; 0 for one that plays until it is returned.</summary>
        public float mTime;

        /// <summary>The instance is in use: it hasn't been returned to the pool.</summary>
        public bool mUsed;

        /// <summary>Seconds for which the effect may still fade after it was returned.</summary>
        public float mDelayTime;

        /// <summary>The length of the effect in seconds, with a little more for its last frame.</summary>
        public float mDurationTime { get; } = GameUtility.GetEffectDuration(effect) + LastFrameSeconds;

        public EffectSequence? mSequence { get; } = effect.Get<EffectSequence>();

        internal EffectParts Parts { get; } = new(effect);
    }

    private const string Tag = "Effect";
    private const float LastFrameSeconds = 0.1f;

    private readonly List<CacheData> _inUse = [];
    private Pool<CacheData>? _pool;
    private SceneObject? _template;

    public bool IsInit() => _template is not null;

    public void InitCache()
    {
        if (IsInit() || ResourceManager.Instance is not { } resources)
            return;
        InitImpl(layer == GameLogic.g_DEFAULT
            ? resources.GetUIEffect(name, Vector3.Zero, Quaternion.Identity, order, "")
            : resources.GetShowEffect(name, Vector3.Zero, Quaternion.Identity));
    }

    /// <summary>Loads the template in the background. The callback is called even when that fails.</summary>
    public void InitCacheAsync(Action callback)
    {
        if (IsInit() || holder.IsDestroyed || ResourceManager.Instance is not { } resources)
            callback();
        else if (layer == GameLogic.g_DEFAULT)
            resources.GetUIEffectAsync(name, Vector3.Zero, Quaternion.Identity, order, "", Finish);
        else
            resources.GetShowEffectAsync(name, Vector3.Zero, Quaternion.Identity, Finish);

        void Finish(SceneObject? template)
        {
            InitImpl(template);
            callback();
        }
    }

    /// <summary>Takes an instance from the pool. Null when the effect isn't loaded, or has nothing to copy.</summary>
    public CacheData? GetCache()
    {
        if (_pool is null)
            return null;
        var data = _pool.Take();
        _inUse.Add(data);
        return data;
    }

    /// <summary>
    /// Returns an instance to the pool, after <paramref name="fDelayTime"/> seconds in which it may fade. False when it isn't in use.
    /// </summary>
    public bool ReturnCache(SceneObject obj, float fDelayTime)
    {
        for (var i = _inUse.Count - 1; i >= 0; i--)
        {
            var data = _inUse[i];
            if (data.mObject != obj)
                continue;
            (data.mUsed, data.mDelayTime) = (false, fDelayTime);
            obj.SetParent(holder);
            data.Parts.Stop();
            return true;
        }
        GameDebug.LogWarning(Tag, obj.Name, obj);
        return false;
    }

    /// <summary>Whether the cache can be cleared: it isn't persistent, and no instance is in use.</summary>
    public bool EnableClear() => !persistent && _inUse.Count == 0;

    public bool ClearCache()
    {
        if (!EnableClear())
            return false;
        holder.DestroyNow();
        return true;
    }

    /// <summary>Puts instances back into the pool that have ended or were returned.</summary>
    public void UpdateCache(float delta)
    {
        for (var i = _inUse.Count - 1; i >= 0; i--)
        {
            if (!IsOver(_inUse[i], delta))
                continue;
            Recycle(_inUse[i]);
            _inUse.RemoveAt(i);
        }
    }

    /// <summary>
    /// Whether an instance can go back into the pool. One that ends by itself plays to its end, even when it was returned before.
    /// </summary>
    private static bool IsOver(CacheData data, float delta)
    {
        if (data.mTime != 0)
            return (data.mTime = Math.Max(0, data.mTime - delta)) == 0;
        return !data.mUsed && (data.mDelayTime -= delta) < 0;
    }

    private void Recycle(CacheData data)
    {
        // It may have been destroyed together with its parent.
        if (data.mObject.IsDestroyed)
        {
            _pool!.Drop(data);
            return;
        }
        data.mObject.Active = false;
        GameUtility.InitLocalPosition(data.mObject.Transform, holder.Transform);
        _pool!.Give(data);
    }

    private void InitImpl(SceneObject? template)
    {
        if (template is null)
            return;
        if (holder.IsDestroyed || IsInit())
        {
            // The cache was cleared or loaded while this template was loading.
            template.DestroyNow();
            return;
        }
        _template = template;
        GameUtility.InitLocalPosition(template.Transform, holder.Transform);
        GameUtility.SetRenderSorting(template, layer, order);
        template.Active = false;
        if (template.Children.Count == 0)
        {
            GameDebug.LogWarning(Tag, $"特效模板里没有特效，请特效同学检查 {name}", template);
            return;
        }
        _pool = new(Make);
        _pool.Fill(count);
    }

    private CacheData Make()
    {
        var effect = _template!.Children[0].Clone(holder);
        effect.Name = name;
        effect.Active = false;
        effect.Transform.LocalPose = Pose.Origin;
        var data = new CacheData(effect);
        data.Parts.PrepareReplay();
        return data;
    }
}
