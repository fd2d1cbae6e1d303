using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;

namespace Zvk.Widgets;

/// <summary>Draws a panel's batches for the cameras. Each panel adds one to its object.</summary>
public sealed class PanelRenderer : Renderer
{
    internal Panel? Panel;

    protected override bool ComesFirst => true;

    protected override void Draw(DrawList list) => Panel?.Draw(list);
}
