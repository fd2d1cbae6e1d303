using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>Sprites that a template keeps at hand.</summary>
public sealed class SpriteContainer : Component
{
    public Sprite?[] sprites = [];
}
