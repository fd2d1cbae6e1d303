using System.Numerics;
using Zvk.Engine.Objects;

namespace Zvk.Engine.Graphics;

/// <summary>A part of a texture that can be shown in the scene. 100 pixels are one unit.</summary>
public sealed class Sprite : EngineObject
{
    public const float PixelsPerUnit = 100;

    /// <param name="rect">In pixels of the texture, from its lower left corner.</param>
    /// <param name="pivot">The point that is at the object's position: (0, 0) lower left, (1, 1) upper right; it may lie outside.</param>
    public Sprite(Texture texture, Rect rect, Vector2 pivot, string name = "")
    {
        Texture = texture;
        Rect = rect;
        Pivot = pivot;
        Name = name;
        var size = new Vector2(rect.Width, rect.Height) / PixelsPerUnit;
        Low = -pivot * size;
        High = Low + size;
        LowUv = new(rect.X / texture.Width, rect.Y / texture.Height);
        HighUv = new(rect.Right / texture.Width, rect.Top / texture.Height);
    }

    /// <summary>The whole texture, with its pivot in the middle.</summary>
    public Sprite(Texture texture) : this(texture, new(0, 0, texture.Width, texture.Height), new(0.5f), texture.Name) { }

    /// <summary>Cuts the sprite into pictures that lie side by side in it, each with the same pivot.</summary>
    public Sprite[] Cut(int count)
    {
        var parts = new Sprite[count];
        for (var i = 0; i < count; i++)
            parts[i] = new(Texture, Rect with { X = Rect.X + Rect.Width / count * i, Width = Rect.Width / count }, Pivot, $"{Name} {i}");
        return parts;
    }

    public Texture Texture { get; }
    public Rect Rect { get; }
    public Vector2 Pivot { get; }

    internal Vector2 Low { get; }
    internal Vector2 High { get; }
    internal Vector2 LowUv { get; }
    internal Vector2 HighUv { get; }
}
