using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Objects;
using Zvk.Client.Core.Time;
using Zvk.Client.Ui.Hud;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>A cartoon: plays its clips one after the other.</summary>
public sealed class CartoonProcess : DelegatedBehaviour
{
    public List<Template?> m_ClipList = [];

    private CartoonClip? m_CurClip;
    private bool m_Start;
    private bool m_Stop;

    /// <summary>Clips begun so far.</summary>
    private int m_Index;

    public void Play(bool fade = true)
    {
        if (m_ClipList.Count == 0)
        {
            GameDebug.LogWarning(CartoonManager.Tag, "run here?");
            return;
        }
        (m_Stop, m_Index, m_CurClip, m_Start) = (false, 0, null, true);
        SoundManager.Instance?.StopCurrentMusic();
        DanmukuManager.Instance?.StopDanmuRoutine();
        if (!fade || UIBaseProcess.Instance is not { } root)
        {
            NextClip();
            return;
        }
        root.FadeIn(() =>
        {
            // The first clip begins under a cover of its own.
            root.SetFadeVisible(false);
            NextClip();
        });
    }

    public void Stop()
    {
        m_Stop = true;
        DanmukuManager.Instance?.StopDanmuRoutine();
    }

    /// <summary>Ends the cartoon after the last one.</summary>
    public void NextClip()
    {
        if (m_Stop)
            return;
        m_CurClip.Alive()?.ClipEnd();
        m_CurClip = null;
        while (m_Index < m_ClipList.Count)
        {
            var template = m_ClipList[m_Index++];
            if (template.IsAlive())
            {
                Begin(template);
                return;
            }
            GameDebug.LogWarning(CartoonManager.Tag, "run here?");
        }
        CartoonManager.Instance?.StopCartoon();
    }

    public void ManualUpdate(float delta)
    {
        if (m_Stop)
            return;
        if (m_Start)
            m_CurClip.Alive()?.ClipUpdate(delta);
        else
            CartoonManager.Instance?.StopCartoon();
    }

    /// <summary>True when it stands still now.</summary>
    public bool ChangeClipPauseState() => m_CurClip.Alive()?.SetPlayOrPause() ?? true;

    public bool IsBlockClip() => m_CurClip.Alive()?.IsBlock() ?? false;

    protected override void OnFrame() => ManualUpdate(GameTime.deltaTime);

    private void Begin(Template template)
    {
        var place = template.Instantiate();
        place.Name = template.Name;
        GameUtility.InitLocalPosition(place.Transform, Transform);
        if (place.Get<CartoonClip>() is not { } clip)
        {
            GameDebug.LogWarning(CartoonManager.Tag, $"{place.Name} is no clip");
            place.DestroyNow();
            NextClip();
            return;
        }
        m_CurClip = clip;
        clip.m_FadeOut |= m_Index == 1;
        clip.m_FadeIn |= m_Index == m_ClipList.Count;
        clip.ClipStart(NextClip);
    }
}
