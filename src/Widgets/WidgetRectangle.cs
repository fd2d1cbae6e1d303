using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Physics;
using Zvk.Widgets.Events;

namespace Zvk.Widgets;

/// <summary>
/// Base of widgets and panels: an alpha that also counts for everything below, and four sides that can be anchored to other objects. After
/// changing an anchor directly, call <see cref="UpdateAnchors"/>.
/// </summary>
public abstract class WidgetRectangle : Component
{
    private static readonly List<WidgetRectangle> _anchored = [];
    private static int _pass;

    public AnchorSide leftAnchor = new();
    public AnchorSide rightAnchor = new() { relative = 1 };
    public AnchorSide bottomAnchor = new();
    public AnchorSide topAnchor = new() { relative = 1 };

    private WidgetRectangle? _above;
    private bool _aboveKnown;
    private bool _isListed;
    private int _lastPass;
    private long _lastState;

    /// <summary>Keeps a box collider on the same object as large as the rectangle.</summary>
    public bool autoResizeCollider
    {
        get;
        set
        {
            field = value;
            if (value)
                FitCollider();
        }
    }

    /// <summary>The alpha of this rectangle alone.</summary>
    public abstract float alpha { get; set; }

    /// <summary>The alpha that it is drawn with: its own times those of all rectangles above it.</summary>
    public float finalAlpha => alpha * (Above?.finalAlpha ?? 1);

    public bool isAnchored => leftAnchor.target.IsAlive() || rightAnchor.target.IsAlive() || bottomAnchor.target.IsAlive() || topAnchor.target.IsAlive();

    /// <summary>Lower left, upper left, upper right, lower right, in its own space.</summary>
    public Vector3[] localCorners => [new(Box.X, Box.Y, 0), new(Box.X, Box.Top, 0), new(Box.Right, Box.Top, 0), new(Box.Right, Box.Y, 0)];

    public Vector3[] worldCorners => Array.ConvertAll(localCorners, Transform.ToWorld);

    public Vector3 localCenter => new(Box.Centre, 0);
    public Vector3 worldCenter => Transform.ToWorld(localCenter);

    /// <summary>The rectangle in its local space.</summary>
    internal abstract Rect Box { get; }

    internal Bounds Bounds
    {
        get
        {
            var box = Box;
            return new(new(box.Centre, 0), new(box.Width / 2, box.Height / 2, 0));
        }
    }

    /// <summary>Changes whenever <see cref="Box"/> does.</summary>
    internal int BoxRevision { get; private set; }

    /// <summary>The nearest rectangle on an object above this one.</summary>
    internal WidgetRectangle? Above
    {
        get
        {
            if (!_aboveKnown)
            {
                _above = Owner.Parent?.GetAbove<WidgetRectangle>();
                _aboveKnown = true;
            }
            return _above;
        }
    }

    /// <summary>
    /// Makes the <see cref="BoxCollider2D"/> and the <see cref="BoxCollider"/> on the same object as large as the rectangle.
    /// </summary>
    public void FitCollider()
    {
        var box = Box;
        if (Owner?.Get<BoxCollider2D>() is { } flat)
            (flat.offset, flat.size) = (box.Centre, new(box.Width, box.Height));
        if (Owner?.Get<BoxCollider>() is { } collider)
            (collider.Centre, collider.Size) = (new(box.Centre, 0), new(box.Width, box.Height, 1));
    }

    /// <summary>Moves and sizes the rectangle, given in its parent's space.</summary>
    public abstract void SetRectangle(float x, float y, float width, float height);

    /// <summary>Anchors all four sides to an object, with an offset in units for each.</summary>
    public void SetAnchor(SceneObject? target, int left = 0, int bottom = 0, int right = 0, int top = 0)
    {
        leftAnchor.Set(target, 0, left);
        bottomAnchor.Set(target, 0, bottom);
        rightAnchor.Set(target, 1, right);
        topAnchor.Set(target, 1, top);
        UpdateAnchors();
    }

    /// <summary>Applies the anchors now, and from now on in each frame.</summary>
    public void UpdateAnchors()
    {
        if (isAnchored != _isListed && IsActive)
            SetListed(!_isListed);
        Follow();
    }

    /// <summary>Applies the anchors of all rectangles. Those that others are anchored to come first.</summary>
    internal static void UpdateAllAnchors()
    {
        _pass++;
        for (var i = 0; i < _anchored.Count; i++)
            _anchored[i].FollowInTurn();
    }

    protected override void BaseCreated()
    {
        ForgetAbove(Owner);
        if (autoResizeCollider)
            FitCollider();
    }

    protected override void BaseEnabled()
    {
        if (!isAnchored)
            return;
        SetListed(true);
        Follow();
    }

    protected override void BaseDisabled()
    {
        if (_isListed)
            SetListed(false);
    }

    protected override void BaseDestroyed() => ForgetAbove(Owner);

    protected override void BaseParentChanged() => _aboveKnown = false;

    /// <summary>To be called when <see cref="Box"/> has changed.</summary>
    private protected void MarkBoxChanged()
    {
        BoxRevision++;
        if (autoResizeCollider)
            FitCollider();
    }

    /// <summary>Marks the alpha of all widgets on and below an object as changed.</summary>
    private protected static void MarkAlphaChanged(SceneObject obj)
    {
        // Inactive widgets are rebuilt anyway when they become active.
        if (!obj.ActiveInHierarchy)
            return;
        for (var i = 0; i < obj.Components.Count; i++)
            (obj.Components[i] as Widget)?.MarkFaded();
        for (var i = 0; i < obj.Children.Count; i++)
            MarkAlphaChanged(obj.Children[i]);
    }

    private static void ForgetAbove(SceneObject obj)
    {
        foreach (var child in obj.Children)
        {
            foreach (var component in child.Components)
            {
                if (component is WidgetRectangle rectangle)
                    rectangle._aboveKnown = false;
            }
            ForgetAbove(child);
        }
    }

    private void SetListed(bool on)
    {
        _isListed = on;
        if (on)
            _anchored.Add(this);
        else
            _anchored.Remove(this);
    }

    private void FollowInTurn()
    {
        if (_lastPass == _pass)
            return;
        _lastPass = _pass;
        Above?.FollowInTurn();
        leftAnchor.rectangle?.FollowInTurn();
        rightAnchor.rectangle?.FollowInTurn();
        bottomAnchor.rectangle?.FollowInTurn();
        topAnchor.rectangle?.FollowInTurn();
        // Finding out that nothing has moved costs a tenth of applying the anchors.
        if (AnchorState() == _lastState)
            return;
        Follow();
        _lastState = AnchorState();
    }

    private long AnchorState()
    {
        long state = Transform.Revision + BoxRevision;
        foreach (var side in (ReadOnlySpan<AnchorSide>)[leftAnchor, rightAnchor, bottomAnchor, topAnchor])
        {
            if (side.target.IsAlive())
                state = state * 31 + side.target.Transform.Revision + (side.rectangle?.BoxRevision ?? 0) + side.absolute;
        }
        return state;
    }

    private void Follow()
    {
        if (!isAnchored)
            return;
        var (position, box) = (Transform.LocalPosition, Box);
        var (left, right) = Span(leftAnchor, rightAnchor, 0, position.X + box.X, box.Width);
        var (bottom, top) = Span(bottomAnchor, topAnchor, 1, position.Y + box.Y, box.Height);
        // Rounded to whole units, since the conversion through world space is not exact.
        (left, bottom) = (MathF.Round(left), MathF.Round(bottom));
        SetRectangle(left, bottom, MathF.Round(right) - left, MathF.Round(top) - bottom);
    }

    /// <summary>The positions of two opposite sides. If only one of them is anchored, the other one moves along.</summary>
    private (float Low, float High) Span(AnchorSide low, AnchorSide high, int axis, float from, float length)
    {
        var parent = Transform.Parent;
        return (low.target.IsAlive(), high.target.IsAlive()) switch
        {
            (true, true) => (low.Locate(parent, axis), high.Locate(parent, axis)),
            (true, false) => (low.Locate(parent, axis), low.Locate(parent, axis) + length),
            (false, true) => (high.Locate(parent, axis) - length, high.Locate(parent, axis)),
            _ => (from, from + length),
        };
    }
}
