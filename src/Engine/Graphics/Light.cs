using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>A lamp as a scene describes it. Pictures bring their light with them, so nothing is lit by it: it keeps what it was told.</summary>
public sealed class Light : Component
{
    public Color Color { get; set; } = Color.White;
    public float Intensity { get; set; } = 1;
}
