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

    private readonly List<SceneObject> _attached = [];
    private float _timer = -1;
    private float _wait;
    private int _made;

    public Template? AttachTemplate { get; set; }
    public AttachType AttachType { get; set; }

    /// <summary>Seconds from one to the next; 0 for only one.</summary>
    public float RepeatTime { get; set; }

    /// <summary>How many in all; 0 goes on for ever.</summary>
    public int RepeatCount { get; set; }

    /// <summary>The attached effect moves with this object.</summary>
    public bool Follow { get; set; } = true;

    /// <summary>Passed on with the rest.</summary>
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
        var attached = template.Instantiate(Owner);
        if (!Follow)
            attached.SetParent(null);
        _attached.RemoveAll(static old => old.IsDestroyed);
        _attached.Add(attached);
        if (m_SortingLayer != "" || SetsOrder)
            EffectKit.SetSorting(attached, m_SortingLayer, m_SortingOrder);
        EffectKit.SetRenderQueue(attached, m_RenderQueue, m_SharedMaterial);
        EffectKit.SetRenderLayer(attached, m_RendLayer);
        EffectKit.SetAlpha(attached, Alpha);
        EffectKit.ScaleSpeed(attached, Speed);
        foreach (var system in attached.GetAllBelow<ParticleSystem>(includeInactive: true))
            system.SimulationSpeed *= Speed;
        return attached;
    }

    public override void Rewind()
    {
        foreach (var attached in _attached)
            attached.Destroy();
        _attached.Clear();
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
        foreach (var attached in _attached)
            attached.Destroy();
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
        if (RepeatTime > 0 && (RepeatCount == 0 || _made < RepeatCount))
            (_timer, _wait) = (0, RepeatTime);
        else
            Enabled = false;
    }
}
