using System.Numerics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

public enum FogMode
{
    /// <summary>Increases evenly from no fog at the start to full fog at the end.</summary>
    Linear,

    /// <summary>Increases exponentially with distance and density.</summary>
    Exponential,
    ExponentialSquared,
}

/// <summary>
/// The surroundings of a scene: ambient light, fog, the sky, and light maps. If several are active, the one that was enabled last counts.
/// Shaders read <c>_AmbientLight</c>, <c>_FogColor</c> and <c>_Fog</c>: the mode (0 for none), then density, or start and end.
/// </summary>
public sealed class Surroundings : Component
{
    private static readonly List<Surroundings> _all = [];

    public Color AmbientLight { get; set; } = Color.White;
    public float AmbientIntensity { get; set; } = 1;

    public bool Fog { get; set; }
    public FogMode FogMode { get; set; }
    public float FogDensity { get; set; } = 0.01f;
    public float FogStart { get; set; }
    public float FogEnd { get; set; } = 300;
    public Color FogColor { get; set; } = new(0.5f, 0.5f, 0.5f);

    /// <summary>
    /// Drawn by cameras with <see cref="ClearKind.Sky"/>. In its shader <c>normal</c> is the direction from the camera in the world, not of
    /// length 1.
    /// </summary>
    public Material? Sky { get; set; }

    /// <summary>Renderers refer to them by index.</summary>
    public Texture?[] LightMaps { get; set; } = [];

    public static Surroundings? Current => _all.Count > 0 ? _all[^1] : null;

    protected override void OnEnabled() => _all.Add(this);

    protected override void OnDisabled() => _all.Remove(this);

    /// <summary>Sets the global values of the current surroundings for all shaders. Call it before a camera draws.</summary>
    internal static void SetGlobals()
    {
        var (light, fog, color) = (Vector4.One, Vector4.Zero, Vector4.Zero);
        if (Current is { } current)
        {
            light = new(Values(current.AmbientLight) * current.AmbientIntensity, 1);
            color = new(Values(current.FogColor), 1);
            if (current.Fog)
                fog = current.FogMode == FogMode.Linear ? new(1, current.FogStart, current.FogEnd, 0) : new(1 + (int)current.FogMode, current.FogDensity, 0, 0);
        }
        Globals.Set("_AmbientLight", light);
        Globals.Set("_FogColor", color);
        Globals.Set("_Fog", fog);
    }

    /// <summary>Transparent when there is no such light map.</summary>
    internal static Texture LightMap(int index) =>
        Current is { } current && (uint)index < current.LightMaps.Length && current.LightMaps[index] is { } map ? map : Texture.Black;

    private static Vector3 Values(Color color) => new(color.R, color.G, color.B);
}
