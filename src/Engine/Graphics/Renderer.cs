using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Graphics;

/// <summary>
/// Base of everything that cameras draw. A camera draws opaque meshes first. All else is sorted by sorting layer, sorting order and render
/// queue, then far before near, then the oldest first.
/// </summary>
public abstract class Renderer : Component
{
    private Material? _material;
    private bool _hasOwnMaterial;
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

    /// <summary>Within its sorting layer, a renderer with a higher order is drawn later.</summary>
    public int SortingOrder
    {
        get;
        set
        {
            field = value;
            MarkChanged();
        }
    }

    /// <summary>The material that is used now. Setting it replaces the renderer's own copy, if it has one.</summary>
    public Material? SharedMaterial
    {
        get => _material;
        set
        {
            _material = value;
            _hasOwnMaterial = false;
            MarkChanged();
        }
    }

    /// <summary>The renderer's own copy, made on first access: changes to it touch no other object.</summary>
    [Momentary]
    public Material Material
    {
        get
        {
            if (!_hasOwnMaterial)
            {
                _material = new Material(UsedMaterial);
                _hasOwnMaterial = true;
                MarkChanged();
            }
            return _material!;
        }
        set => SharedMaterial = value;
    }

    public int RenderQueue => UsedMaterial.RenderQueue;

    /// <summary>Multiplies the opacity of all that the renderer draws.</summary>
    public float Opacity
    {
        get;
        set
        {
            field = value;
            MarkChanged();
        }
    } = 1;

    /// <summary>
    /// Multiplies the opacity as well: for code that fades a whole tree of objects. Animations only change <see cref="Opacity"/>.
    /// </summary>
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

    /// <summary>
    /// True for widget panels: they are drawn before other renderers of the same render queue, so that effects appear in front of them.
    /// </summary>
    protected internal virtual bool ComesFirst => false;

    internal Material UsedMaterial => _material.Alive() ?? DefaultMaterial;

    /// <summary>The index of this renderer in <see cref="Renderers"/>; −1 until it is enabled for the first time.</summary>
    internal int Index = -1;

    private protected virtual Material DefaultMaterial => Material.Default;

    /// <summary>Adds what there is to draw to a camera's list. It must not change until the camera has finished.</summary>
    protected internal abstract void Draw(DrawList list);

    protected sealed override void BaseEnabled()
    {
        Renderers.Enter(this);
        Transform.AddMoveListener(this);
        MarkChanged();
    }

    protected sealed override void BaseDisabled()
    {
        Transform.RemoveMoveListener(this);
        Renderers.Leave(this);
    }

    /// <summary>Marks all that was prepared for drawing as out of date, also the material and the sort key.</summary>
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

    /// <summary>Marks only the prepared vertices and colours as out of date.</summary>
    private protected void MarkMoved()
    {
        if (_moved || !IsActive)
            return;
        _moved = true;
        Renderers.Change(this);
    }
}
