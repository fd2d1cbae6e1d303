using System.Numerics;

namespace Zvk.Engine.Input;

/// <summary>Measures how the device, or a game pad, is held and shaken.</summary>
public static class Accelerometer
{
    /// <summary>
    /// The direction in which a loose object inside the device would fall, in units of gravity: (0, −1, 0) when the device stands upright and
    /// still, (0, 0, −1) when it lies on its back. Zero without a sensor.
    /// </summary>
    public static Vector3 Acceleration { get; internal set; }
}
