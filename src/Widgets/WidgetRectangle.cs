using System.Numerics;
using Zvk.Engine.Graphics;
using Zvk.Engine.Physics;
using Zvk.Widgets.Events;

namespace Zvk.Widgets;

/// <summary>
/// What widgets and panels share: an alpha that counts for all below, and four sides that may follow other objects.
/// After changing an anchor by hand call <see cref="UpdateAnchors"/>.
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
    private bool _listed;
    private int _lastPass;
    private long _followed;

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

    /// <summary>Its own part of <see cref="finalAlpha"/>.</summary>
    public abstract float alpha { get; set; }

    /// <summary>What it is drawn with: its own alpha times those of all rectangles above it.</summary>
    public float finalAlpha => alpha * (Above?.finalAlpha ?? 1);

    public bool isAnchored => leftAnchor.target.IsAlive() || rightAnchor.target.IsAlive() || bottomAnchor.target.IsAlive() || topAnchor.target.IsAlive();

    /// <summary>Lower left, upper left, upper right, lower right, in its own space.</summary>
    public Vector3[] localCorners => [new(Box.X, Box.Y, 0), new(Box.X, Box.Top, 0), new(Box.Right, Box.Top, 0), new(Box.Right, Box.Y, 0)];

    public Vector3[] worldCorners => Array.ConvertAll(localCorners, Transform.ToWorld);

    public Vector3 localCenter => new(Box.Centre, 0);
    public Vector3 worldCenter => Transform.ToWorld(localCenter);

    /// <summary>The rectangle in its own space.</summary>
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

    /// <summary>Makes the flat box and the box in space on the same object as large as the rectangle, where there are such.</summary>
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

    /// <summary>Follows an object on all four sides, with that much distance to each.</summary>
    public void SetAnchor(SceneObject? target, int left = 0, int bottom = 0, int right = 0, int top = 0)
    {
        leftAnchor.Set(target, 0, left);
        bottomAnchor.Set(target, 0, bottom);
        rightAnchor.Set(target, 1, right);
        topAnchor.Set(target, 1, top);
        UpdateAnchors();
    }

    /// <summary>Brings the sides to what they follow now, and from here on each frame.</summary>
    public void UpdateAnchors()
    {
        if (isAnchored != _listed && IsActive)
            List(!_listed);
        Follow();
    }

    /// <summary>Places all anchored rectangles, those that others follow first.</summary>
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
        List(true);
        Follow();
    }

    protected override void BaseDisabled()
    {
        if (_listed)
            List(false);
    }

    protected override void BaseDestroyed() => ForgetAbove(Owner);

    protected override void BaseParentChanged() => _aboveKnown = false;

    /// <summary><see cref="Box"/> has changed.</summary>
    private protected void TakeBox()
    {
        BoxRevision++;
        if (autoResizeCollider)
            FitCollider();
    }

    /// <summary>The alpha of something here or above has changed.</summary>
    private protected static void TellAlpha(SceneObject place)
    {
        // What is away is drawn anew anyway when it comes back.
        if (!place.ActiveInHierarchy)
            return;
        for (var i = 0; i < place.Components.Count; i++)
            (place.Components[i] as Widget)?.MarkFaded();
        for (var i = 0; i < place.Children.Count; i++)
            TellAlpha(place.Children[i]);
    }

    private static void ForgetAbove(SceneObject place)
    {
        foreach (var child in place.Children)
        {
            foreach (var component in child.Components)
            {
                if (component is WidgetRectangle rectangle)
                    rectangle._aboveKnown = false;
            }
            ForgetAbove(child);
        }
    }

    private void List(bool on)
    {
        _listed = on;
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
        // Finding out that nothing moved costs a tenth of following.
        if (State() == _followed)
            return;
        Follow();
        _followed = State();
    }

    private long State()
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
        // Whole units, whatever the way through the world has done to them.
        (left, bottom) = (MathF.Round(left), MathF.Round(bottom));
        SetRectangle(left, bottom, MathF.Round(right) - left, MathF.Round(top) - bottom);
    }

    /// <summary>Both sides where both follow something; else the one moves the other along.</summary>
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
