using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;

namespace Zvk.Widgets;

/// <summary>Brings a panel's batches to the cameras. Panels add it by themselves.</summary>
public sealed class PanelRenderer : Renderer
{
    internal Panel? Panel;

    protected override bool ComesFirst => true;

    protected override void Draw(DrawList list) => Panel?.Draw(list);
}
