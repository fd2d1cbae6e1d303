using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;

namespace Zvk.Widgets.Sprites;

/// <summary>A picture within an atlas, in pixels from its lower left corner, and how much of each side keeps its size when it is stretched.</summary>
[OwnedData]
public sealed class AtlasSprite
{
    public string name = "";
    public int x, y, width, height;
    public int borderLeft, borderBottom, borderRight, borderTop;

    public bool hasBorder => (borderLeft | borderBottom | borderRight | borderTop) != 0;

    internal Rect Place => new(x, y, width, height);
}
