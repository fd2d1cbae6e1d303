using Zvk.Engine.Objects;
using Zvk.Engine.Platform;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Particles;

public enum AttachType
{
    /// <summary>After the delay, then again as often as it says.</summary>
    Timed = 0,

    /// <summary>Only when somebody calls <see cref="EffectAttacher.Attach"/>.</summary>
    Called,
}

/// <summary>
/// Adds another effect to this one after a delay, once or repeatedly, and passes its own render settings on to it.
/// </summary>
public sealed class EffectAttacher : EffectBehaviour
{
    /// <summary>A cartoon clip drives it, not the frame.</summary>
    public bool m_Cartoon;

    /// <summary>Empty leaves what the attached effect has, as a queue of −1 does.</summary>
    public string m_SortingLayer = "";

    public int m_SortingOrder;
    public bool m_SharedMaterial;
    public int m_RenderQueue = -1;
    public string m_RendLayer = "";

    // What was attached and hidden again serves the next time.
    private readonly List<EffectParts> _shown = [];
    private readonly Stack<EffectParts> _hidden = [];
    private float _timer = -1;
    private float _wait;
    private int _made;

    public Template? AttachTemplate { get; set; }
    public AttachType AttachType { get; set; }

    /// <summary>Seconds from one to the next.</summary>
    public float RepeatTime { get; set; }

    /// <summary>How many in all; 0 goes on for ever, or makes only one when there is no time between them.</summary>
    public int RepeatCount { get; set; }

    /// <summary>The attached effect moves with this object.</summary>
    public bool Follow { get; set; } = true;

    /// <summary>The opacity that attached effects begin with.</summary>
    internal float Alpha { get; set; } = 1;

    internal bool SetsOrder { get; set; }

    public void SetInCartoon() => m_Cartoon = true;

    public void UpdateInCartoon(float delta) => Run(delta);

    /// <summary>Makes the attachment now.</summary>
    public SceneObject? Attach()
    {
        if (AttachTemplate is not { } template)
        {
            Log.Warning("There is nothing to attach", this);
            return null;
        }
        var attached = Take(template);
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
        _made = 0;
        Enabled = true;
    }

    protected override void BaseDisabled()
    {
        // Switched off when it is through, it leaves its effects alone; hidden with its object, it takes them back.
        if (!Owner.ActiveInHierarchy)
            Rewind();
    }

    protected override void OnDestroyed()
    {
        Rewind();
        foreach (var attached in _hidden)
            attached.Effect.Destroy();
    }

    private EffectParts Take(Template template)
    {
        while (_hidden.TryPop(out var attached))
        {
            // One that doesn't follow lay free in a scene that may be gone.
            if (attached.Effect.IsDestroyed)
                continue;
            attached.Effect.SetParent(Owner, keepWorldPose: false);
            attached.Restore();
            attached.Replay();
            return attached;
        }
        return new(template.Instantiate(Owner));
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
        _made++;
        if (RepeatCount == 0 ? RepeatTime > 0 : _made < RepeatCount)
            (_timer, _wait) = (0, RepeatTime);
        else
            Enabled = false;
    }
}
