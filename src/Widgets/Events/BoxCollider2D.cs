using System.Numerics;

namespace Zvk.Widgets.Events;

/// <summary>A rectangle on an object that the mouse and fingers can touch. The game's physics ignore it.</summary>
public sealed class BoxCollider2D : Component
{
    /// <summary>The centre of the rectangle in the object's local space.</summary>
    public Vector2 offset;

    public Vector2 size = Vector2.One;

    private static readonly List<BoxCollider2D> _all = [];

    public static IReadOnlyList<BoxCollider2D> All => _all;

    protected override void OnEnabled() => _all.Add(this);

    protected override void OnDisabled() => _all.Remove(this);
}
