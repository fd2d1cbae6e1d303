using Zvk.Client.Core.Managers;
using Zvk.Client.Scene;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>Belongs on a camera in the scene of a cartoon: shows the camera's picture on the plane that is its first child.</summary>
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
        ShowTexture();
    }

    protected override void OnFrame() => ShowTexture();

    protected override void OnDestroyed()
    {
        if (m_rtKey == "")
            return;
        if (m_renderPlane.IsAlive())
            m_renderPlane.Material.MainTexture = null;
        GameGlobal.Instance?.UnassignCameraRenderTexture(m_camera, m_rtKey);
    }

    /// <summary>Gives the plane the camera's present texture: a new one is made whenever the window changes its size.</summary>
    private void ShowTexture()
    {
        if (m_rtKey != "" && m_renderPlane.IsAlive())
            m_renderPlane.Material.MainTexture = m_camera!.TargetTexture;
    }
}
