using System.Numerics;

namespace Zvk.Widgets.Events;

/// <summary>A flat area of an object that fingers and the mouse can touch. The physics of the game know nothing of it.</summary>
public sealed class BoxCollider2D : Component
{
    /// <summary>The middle of the area in the object's own space.</summary>
    public Vector2 offset;

    public Vector2 size = Vector2.One;

    private static readonly List<BoxCollider2D> _all = [];

    public static IReadOnlyList<BoxCollider2D> All => _all;

    protected override void OnEnabled() => _all.Add(this);

    protected override void OnDisabled() => _all.Remove(this);
}
