using Zvk.Client.Scene;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>A rig: a camera that draws the puppets in front of it into a texture of its own.</summary>
public sealed class EmoteRender : Component
{
    public Camera? m_camera;
    public EmoteSequencePlayer[] m_sequencePlayer = [];

    /// <summary>The path of the puppet that each of the players shows.</summary>
    public string[] m_puppetDataPath = [];

    [Momentary]
    public string m_rtKey = "";

    public Camera? EmoteCamera => m_camera;

    /// <summary>The width of the texture, if it were 1080 high.</summary>
    public int GetWidth() => (int)MathF.Ceiling(UIBaseProcess.AdaptedAspect * UIBaseProcess.DesignHeight);

    public EmoteSequencePlayer? GetSequencePlayer(int index) => index >= 0 && index < m_sequencePlayer.Length ? m_sequencePlayer[index] : null;

    public void Load(int index, string emotePath) => GetSequencePlayer(index)?.LoadEmoteFile(emotePath);

    protected override void OnStart()
    {
        for (var i = 0; i < m_puppetDataPath.Length; i++)
            Load(i, m_puppetDataPath[i]);
        if (GameGlobal.g_EditMode || GameGlobal.Instance is not { } game)
            return;
        m_rtKey = $"Emote_{InstanceId}";
        game.AssignCameraRenderTexture(m_camera, m_rtKey);
    }

    protected override void OnDestroyed()
    {
        if (m_rtKey != "")
            GameGlobal.Instance?.UnassignCameraRenderTexture(m_camera, m_rtKey);
    }
}
