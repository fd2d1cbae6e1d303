using System.Numerics;

namespace Zvk.Engine.Particles;

/// <summary>How a particle began; the rest follows from its age.</summary>
internal struct Particle
{
    public float Age;
    public float Life;
    public Vector3 Origin;
    public Vector3 Velocity;
    public float Size;

    /// <summary>Degrees, and degrees a second.</summary>
    public float Rotation;
    public float Spin;
}
