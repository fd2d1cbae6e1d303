using System.Numerics;

namespace Zvk.Engine.Particles;

/// <summary>The initial values of a particle, and its age, from which its current values are calculated.</summary>
internal struct Particle
{
    public float Age;
    public float Life;
    public Vector3 Origin;
    public Vector3 Velocity;
    public float Size;

    /// <summary>In degrees; <see cref="Spin"/> is in degrees per second.</summary>
    public float Rotation;
    public float Spin;
}
