using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Particles;

public enum AttachType
{
    /// <summary>Attaches after the delay, then again as often as <see cref="EffectAttacher.RepeatCount"/> says.</summary>
    Timed = 0,

    /// <summary>Attaches only when <see cref="EffectAttacher.Attach"/> is called.</summary>
    Called,
}

/// <summary>
/// Adds another effect to this one after a delay, once or repeatedly, and passes its own render settings on to it.
/// </summary>
public sealed class EffectAttacher : EffectBehaviour
{
    /// <summary>A cartoon clip advances its time, instead of the frame.</summary>
    public bool m_Cartoon;

    /// <summary>For the attached effect. An empty layer leaves the effect's own, as does a render queue of −1.</summary>
    public string m_SortingLayer = "";

    public int m_SortingOrder;
    public bool m_SharedMaterial;
    public int m_RenderQueue = -1;
    public string m_RendLayer = "";

    // Attached effects are hidden when this one is, and used again the next time.
    private readonly List<EffectParts> _shown = [];
    private readonly Stack<EffectParts> _hidden = [];
    private float _timer = -1;
    private float _wait;
    private int _attachedCount;

    public Template? AttachTemplate { get; set; }
    public AttachType AttachType { get; set; }

    /// <summary>Seconds from one attached effect to the next.</summary>
    public float RepeatTime { get; set; }

    /// <summary>How many effects to attach in all. 0 means no end, or only one if <see cref="RepeatTime"/> is 0.</summary>
    public int RepeatCount { get; set; }

    /// <summary>The attached effect moves with this object.</summary>
    public bool Follow { get; set; } = true;

    /// <summary>The opacity that attached effects get at their start.</summary>
    internal float Alpha { get; set; } = 1;

    internal bool SetsOrder { get; set; }

    public void SetInCartoon() => m_Cartoon = true;

    public void UpdateInCartoon(float delta) => Run(delta);

    /// <summary>Attaches the effect now.</summary>
    public SceneObject? Attach()
    {
        if (AttachTemplate is not { } template)
        {
            Log.Warning("There is nothing to attach", this);
            return null;
        }
        var attached = TakeOrMake(template);
        if (!Follow)
            attached.Effect.SetParent(null);
        if (m_SortingLayer != "" || SetsOrder)
            attached.SetSorting(m_SortingLayer, m_SortingOrder);
        attached.SetRenderQueue(m_RenderQueue, m_SharedMaterial);
        attached.SetRenderLayer(m_RendLayer);
        attached.SetAlpha(Alpha);
        attached.ScaleSpeed(Speed);
        foreach (var system in attached.Systems)
            system.SimulationSpeed *= Speed;
        _shown.Add(attached);
        return attached.Effect;
    }

    public override void Rewind()
    {
        foreach (var attached in _shown)
        {
            if (attached.Effect.IsDestroyed)
                continue;
            attached.Effect.Active = false;
            _hidden.Push(attached);
        }
        _shown.Clear();
        _timer = -1;
        _attachedCount = 0;
        Enabled = true;
    }

    protected override void BaseDisabled()
    {
        // It disables itself after the last effect: the attached ones then stay. If its object is hidden, they are hidden too.
        if (!Owner.ActiveInHierarchy)
            Rewind();
    }

    protected override void OnDestroyed()
    {
        Rewind();
        foreach (var attached in _hidden)
            attached.Effect.Destroy();
    }

    private EffectParts TakeOrMake(Template template)
    {
        // An attacher that repeats without end would otherwise make more and more effects.
        if (_hidden.Count == 0 && _shown.FindIndex(static attached => attached.IsOver) is >= 0 and var index)
        {
            _hidden.Push(_shown[index]);
            _shown.RemoveAt(index);
        }
        while (_hidden.TryPop(out var attached))
        {
            // An effect that doesn't follow has no parent, and may have been destroyed with its scene.
            if (attached.Effect.IsDestroyed)
                continue;
            attached.Effect.SetParent(Owner, keepWorldPose: false);
            attached.Restore();
            attached.Replay();
            return attached;
        }
        var made = template.Instantiate(Owner);
        // Its parts remember its pose without what its curves add to it.
        made.Active = false;
        var parts = new EffectParts(made);
        parts.Replay();
        return parts;
    }

    protected override void Step(float seconds)
    {
        if (!m_Cartoon)
            Run(seconds);
    }

    private void Run(float seconds)
    {
        if (AttachTemplate is null || !Enabled || AttachType != AttachType.Timed)
            return;
        if (_timer < 0)
            (_timer, _wait) = (0, Delay);
        if (_timer < _wait)
            _timer += seconds;
        if (_timer < _wait)
            return;
        Attach();
        _attachedCount++;
        if (RepeatCount == 0 ? RepeatTime > 0 : _attachedCount < RepeatCount)
            (_timer, _wait) = (0, RepeatTime);
        else
            Enabled = false;
    }
}
