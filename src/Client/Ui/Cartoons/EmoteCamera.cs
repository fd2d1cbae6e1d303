using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Start;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>On a camera in the scene of a cartoon: the plane on its first child shows what it sees.</summary>
public sealed class EmoteCamera : DelegatedBehaviour
{
    [Momentary]
    public Camera? m_camera;

    [Momentary]
    public Renderer? m_renderPlane;

    [Momentary]
    public string m_rtKey = "";

    protected override void OnCreated()
    {
        m_camera = Get<Camera>();
        m_renderPlane = Owner.Children is [var plane, ..] ? plane.Get<Renderer>() : null;
        if (m_camera is null)
            return;
        m_camera.Enabled = true;
        if (GameGlobal.g_EditMode || GameGlobal.Instance is not { } game)
            return;
        m_rtKey = $"Cartoon_{InstanceId}";
        game.AssignCameraRenderTexture(m_camera, m_rtKey);
        Follow();
    }

    protected override void OnFrame() => Follow();

    protected override void OnDestroyed()
    {
        if (m_rtKey == "")
            return;
        if (m_renderPlane.IsAlive())
            m_renderPlane.Material.MainTexture = null;
        GameGlobal.Instance?.UnassignCameraRenderTexture(m_camera, m_rtKey);
    }

    /// <summary>The picture is made anew whenever the window changes its size.</summary>
    private void Follow()
    {
        if (m_rtKey != "" && m_renderPlane.IsAlive())
            m_renderPlane.Material.MainTexture = m_camera!.TargetTexture;
    }
}
