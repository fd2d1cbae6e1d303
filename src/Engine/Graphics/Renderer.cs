using Zvk.Engine.Graphics.Drawing;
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
    private bool _changed;
    private bool _moved;

    /// <summary>The name of a declared sorting layer.</summary>
    public string SortingLayer
    {
        get;
        set
        {
            field = value;
            MarkChanged();
        }
    } = "Default";

    /// <summary>The higher is drawn later within its sorting layer.</summary>
    public int SortingOrder
    {
        get;
        set
        {
            field = value;
            MarkChanged();
        }
    }

    /// <summary>What it is drawn with now. Setting one replaces an own copy.</summary>
    public Material? SharedMaterial
    {
        get => _material;
        set
        {
            _material = value;
            _own = false;
            MarkChanged();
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
                MarkChanged();
            }
            return _material!;
        }
        set => SharedMaterial = value;
    }

    /// <summary>The render queue of its material.</summary>
    public int RenderQueue => UsedMaterial.RenderQueue;

    /// <summary>A factor on the opacity of all it shows; materials and colours keep their own.</summary>
    public float Opacity
    {
        get;
        set
        {
            field = value;
            MarkChanged();
        }
    } = 1;

    /// <summary>Another such factor, for whoever fades the whole tree that it is part of: animations know only the first.</summary>
    [Momentary]
    public float Fade
    {
        get;
        set
        {
            field = value;
            MarkChanged();
        }
    } = 1;

    internal float SeenOpacity => Opacity * Fade;

    /// <summary>Widget panels are drawn before other renderers of the same render queue, so that effects lie on them.</summary>
    protected internal virtual bool ComesFirst => false;

    internal Material UsedMaterial => _material.Alive() ?? DefaultMaterial;

    /// <summary>The number of this renderer among all, −1 until it is enabled for the first time.</summary>
    internal int Place = -1;

    private protected virtual Material DefaultMaterial => Material.Default;

    /// <summary>Tells a camera what there is to draw. What is handed over must stay as it is until the camera is done.</summary>
    protected internal abstract void Draw(DrawList list);

    protected sealed override void BaseEnabled()
    {
        Renderers.Enter(this);
        Transform.TellMoves(this);
        MarkChanged();
    }

    protected sealed override void BaseDisabled()
    {
        Transform.ForgetMoves(this);
        Renderers.Leave(this);
    }

    /// <summary>All that was prepared for drawing is out of date: its material and its rank, too.</summary>
    internal void MarkChanged()
    {
        MarkMoved();
        _changed = true;
    }

    internal void Prepare(ref RendererSpot spot, ref PlacedSprite sprite)
    {
        _moved = false;
        spot.Layer = IsActive ? 1 << Transform.Layer : 0;
        if (spot.Layer == 0)
            return;
        PrepareSprite(ref spot, ref sprite, _changed);
        _changed = false;
    }

    private protected virtual void PrepareSprite(ref RendererSpot spot, ref PlacedSprite sprite, bool all) { }

    internal override void TellMoved() => MarkMoved();

    /// <summary>The prepared corners and colours are out of date, but nothing else.</summary>
    private protected void MarkMoved()
    {
        if (_moved || !IsActive)
            return;
        _moved = true;
        Renderers.Change(this);
    }
}
