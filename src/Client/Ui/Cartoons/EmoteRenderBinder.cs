/*
 * Polls the rig's camera every frame and, when its target texture is another one, hands that to
 * the material and refits the object's width.
 */
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>Shows the texture of a rig. A new one is made whenever the window changes its size.</summary>
public sealed class EmoteRenderBinder : Component
{
    public Renderer? m_renderer;
    public EmoteRender? m_emoteRenderer;

    protected override void OnStart()
    {
        // Stays hidden until OnFrame has compared the textures for the first time.
        if (m_renderer.IsAlive() && m_emoteRenderer.IsAlive())
            m_renderer.Enabled = false;
    }

    protected override void OnFrame()
    {
        if (!m_renderer.IsAlive() || !m_emoteRenderer.IsAlive())
            return;
        var picture = m_emoteRenderer.EmoteCamera.Alive()?.TargetTexture;
        if (m_renderer.Material.MainTexture != picture)
        {
            m_renderer.Material.MainTexture = picture;
            var size = m_renderer.Transform.LocalScale;
            // Only the width follows: at an aspect of 1.5, a Y of 2 gives an X of 3.
            m_renderer.Transform.LocalScale = size with { X = UIBaseProcess.AdaptedAspect * size.Y };
        }
        m_renderer.Enabled = true;
    }
}
