using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Stage.Figures;

/// <summary>Keeps a list of sprites in a template, for scripts.</summary>
public sealed class SpriteContainer : Component
{
    public Sprite?[] sprites = [];
}
