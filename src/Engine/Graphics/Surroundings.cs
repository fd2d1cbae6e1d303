using System.Numerics;
using Zvk.Engine.Graphics.Drawing;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

public enum FogMode
{
    /// <summary>From nothing at the start to everything at the end.</summary>
    Linear,

    /// <summary>Thicker with distance, as its density says.</summary>
    Exponential,
    ExponentialSquared,
}

/// <summary>
/// What lies around everything in a scene: the light that comes from all sides, fog, the sky, and light maps. The active one
/// that was enabled last counts, and all of it ends with its object. Shaders read <c>_AmbientLight</c>, <c>_FogColor</c> and
/// <c>_Fog</c>: the mode (0 for none), then density, or start and end.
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
    /// Drawn by cameras that clear to it. In its shader <c>normal</c> is the direction from the camera in the world, not of length 1.
    /// </summary>
    public Material? Sky { get; set; }

    /// <summary>Renderers name theirs by its place here.</summary>
    public Texture?[] LightMaps { get; set; } = [];

    public static Surroundings? Current => _all.Count > 0 ? _all[^1] : null;

    protected override void OnEnabled() => _all.Add(this);

    protected override void OnDisabled() => _all.Remove(this);

    /// <summary>Hands the present ones to all shaders. Call it before a camera draws.</summary>
    internal static void Tell()
    {
        var (light, fog, color) = (Vector4.One, Vector4.Zero, Vector4.Zero);
        if (Current is { } here)
        {
            light = new(Values(here.AmbientLight) * here.AmbientIntensity, 1);
            color = new(Values(here.FogColor), 1);
            if (here.Fog)
                fog = here.FogMode == FogMode.Linear ? new(1, here.FogStart, here.FogEnd, 0) : new(1 + (int)here.FogMode, here.FogDensity, 0, 0);
        }
        Globals.Set("_AmbientLight", light);
        Globals.Set("_FogColor", color);
        Globals.Set("_Fog", fog);
    }

    /// <summary>Clear where there is none.</summary>
    internal static Texture LightMap(int index) =>
        Current is { } here && (uint)index < here.LightMaps.Length && here.LightMaps[index] is { } map ? map : Texture.Black;

    private static Vector3 Values(Color color) => new(color.R, color.G, color.B);
}
