using Zvk.Engine.Graphics;
using Zvk.Engine.Graphics.Drawing;

namespace Zvk.Widgets;

/// <summary>Draws a panel's batches for the cameras. Each panel adds one to its object.</summary>
public sealed class PanelRenderer : Renderer
{
    internal Panel? Panel;

    protected override bool ComesFirst => true;

    /// <summary>A destroyed renderer stays listed for a while. That must not keep the pictures of a whole window in memory.</summary>
    protected override void OnDestroyed() => Panel = null;

    protected override void Draw(DrawList list) => Panel?.Draw(list);
}
