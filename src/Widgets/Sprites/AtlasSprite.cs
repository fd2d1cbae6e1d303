using Zvk.Engine.Graphics;
using Zvk.Engine.Templates;

namespace Zvk.Widgets.Sprites;

/// <summary>
/// A sprite of an atlas: its rectangle in pixels from the lower left corner, and the borders that keep their size when it is stretched.
/// </summary>
[OwnedData]
public sealed class AtlasSprite
{
    public string name = "";
    public int x, y, width, height;
    public int borderLeft, borderBottom, borderRight, borderTop;

    public bool hasBorder => (borderLeft | borderBottom | borderRight | borderTop) != 0;

    internal Rect Place => new(x, y, width, height);
}
