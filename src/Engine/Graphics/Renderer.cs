using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Something that cameras see. Within a camera solid meshes come first; all else is drawn by sorting layer, sorting
/// order, render queue, far before near, oldest first.
/// </summary>
public abstract class Renderer : Component
{
    private Material? _material;
    private bool _own;
    private string _sortingLayer = "Default";
    private int _layersVersion;
    private int _rank;

    /// <summary>The name of a declared sorting layer.</summary>
    public string SortingLayer
    {
        get => _sortingLayer;
        set
        {
            _sortingLayer = value;
            _layersVersion = 0;
        }
    }

    /// <summary>The higher is drawn later within its sorting layer.</summary>
    public int SortingOrder { get; set; }

    /// <summary>What it is drawn with now. Setting one replaces an own copy.</summary>
    public Material? SharedMaterial
    {
        get => _material;
        set
        {
            _material = value;
            _own = false;
        }
    }

    /// <summary>The renderer's own copy, made on first access: changes to it touch no other object.</summary>
    [Momentary]
    public Material Material
    {
        get
        {
            if (!_own)
            {
                _material = new Material(UsedMaterial);
                _own = true;
            }
            return _material!;
        }
        set => SharedMaterial = value;
    }

    /// <summary>The box around it in the world.</summary>
    public abstract Bounds Bounds { get; }

    /// <summary>Widget panels are drawn before other renderers of the same render queue, so that effects lie on them.</summary>
    protected internal virtual bool ComesFirst => false;

    internal Material UsedMaterial => _material.Alive() ?? DefaultMaterial;

    internal int SortingRank
    {
        get
        {
            if (_layersVersion != SortingLayers.Version)
            {
                _layersVersion = SortingLayers.Version;
                _rank = SortingLayers.Rank(_sortingLayer);
            }
            return _rank;
        }
    }

    private protected virtual Material DefaultMaterial => Material.Default;

    /// <summary>Tells a camera what there is to draw. What is handed over must stay as it is until the camera is done.</summary>
    protected internal abstract void Draw(DrawList list);

    /// <inheritdoc/>
    /// <remarks>An override calls the base.</remarks>
    protected override void OnEnabled() => Renderers.Add(this);

    /// <inheritdoc/>
    /// <remarks>An override calls the base.</remarks>
    protected override void OnDisabled() => Renderers.Remove(this);
}
