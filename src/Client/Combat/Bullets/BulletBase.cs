using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Combat.Bullets;

/// <summary>Something that an actor sends out.</summary>
public sealed class BulletBase : Component
{
    public void ResetAnimationRotate(float val, bool init, Vector3 center) { }
}
