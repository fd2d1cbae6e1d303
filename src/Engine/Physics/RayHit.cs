/*
 * Carries one collider hit by Space.RayAll, with distance in world units.
 */
using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Physics;

public readonly record struct RayHit(Collider Collider, Vector3 Point, float Distance)
{
    public SceneObject Object => Collider.Owner;
}
