using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>A light as scenes describe it. It has no effect, since pictures already contain their light; it only keeps its values.</summary>
public sealed class Light : Component
{
    public Color Color { get; set; } = Color.White;
    public float Intensity { get; set; } = 1;
}
