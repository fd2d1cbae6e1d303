using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Client.Tables;
using Zvk.Client.Ui.Hud;
using Zvk.Engine.Audio;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;
using Zvk.Engine.Templates;
using Zvk.Widgets.Motion;
using Zvk.Widgets.Screens;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>
/// One clip of a cartoon: a scene below an overlay with subtitles, speech and buttons. It runs on game time, which a pause stops
/// and a skipped line hurries.
/// </summary>
public sealed partial class CartoonClip : DelegatedBehaviour
{
    private enum Cover
    {
        GoesAway = -1,
        Rests = 0,
        Comes = 1,
    }

    /// <summary>A scene begins, or is skipped: its name behind "start" or "stop".</summary>
    internal static readonly NamedEvent<string> Tutorial = new("TutorialMervy");

    private const float ShortestTime = 1;

    /// <summary>So little is left of a clip that is skipped.</summary>
    private const float Remainder = 0.001f;

    /// <summary>Of the cover's alpha, a second.</summary>
    private const float m_FadeSpeed = 2.5f;

    /// <summary>Empty leaves the music as it is.</summary>
    public string m_BGM = "";

    /// <summary>In seconds, without those that wait for a tap.</summary>
    public float m_Time = 2;

    /// <summary>Begins under a black cover.</summary>
    public bool m_FadeOut = true;

    /// <summary>Ends under one.</summary>
    public bool m_FadeIn = true;

    public Template? m_EffectTemplate;
    public List<CartoonTextInfo> m_InfoList = [];

    private readonly List<AudioSource> m_AudioList = [];
    private readonly List<EffectAttacher> m_AttachList = [];

    private Action? m_EndAction;
    private Cover m_FadeDir;
    private float m_Alpha;
    private float m_LifeTime;
    private float m_InfoTime;
    private int m_InfoIndex;
    private bool m_IsEnd;
    private bool m_IsPause;
    private bool m_AnchorUpdate;

    /// <summary>What moves the puppets; null for a scene without any.</summary>
    [Momentary]
    public EmoteActor? m_EmoteActor { get; private set; }

    /// <param name="action">Called once, when the clip is over.</param>
    public void ClipStart(Action action)
    {
        m_EndAction = action;
        SoundManager.Instance?.PlayMusic(m_BGM);
        BuildOverlay();
        if (m_EffectTemplate is { } scene)
            BuildScene(scene);
        ShowTalk();
        if (m_FadeOut)
            SetCover(Cover.GoesAway, 1);
        else
            StartCues();
    }

    public void ClipUpdate(float delta)
    {
        FixAnchors();
        if (!Fade(delta))
            return;
        var time = delta;
        if (!m_IsEnd)
        {
            time = m_EmoteActor.Alive()?.ManualUpdate(delta) ?? delta;
            foreach (var attacher in m_AttachList)
                attacher.UpdateInCartoon(time);
        }
        Live(time);
    }

    public void ClipEnd()
    {
        DanmukuManager.Instance?.StopDanmuRoutine();
        Owner.DestroyNow();
    }

    /// <summary>True when the clip stands still now, or is over.</summary>
    public bool SetPlayOrPause()
    {
        if (m_IsEnd)
            return true;
        m_IsPause = !m_IsPause;
        m_EmoteActor.Alive()?.SetAnimPause(m_IsPause);
        GameTime.timeScale = m_IsPause ? 0 : 1;
        return m_IsPause;
    }

    /// <summary>Whether it waits for taps between its lines.</summary>
    public bool IsBlock() => m_EmoteActor.Alive() is { mBlock: true };

    /// <summary>Shows a text by its key, which may stand behind the speaker and a comma. An empty one fades the last away.</summary>
    public void ShowSubtitle(string? txt)
    {
        if (m_Label is not { } label)
            return;
        if (!string.IsNullOrEmpty(txt))
        {
            var parts = txt.Split(',');
            if (parts.Length > 1 && IsBlock())
                ShowSpeaker(parts[0]);
            label.text = LocaleManager.Instance?.GetString(parts.Length > 1 ? parts[1] : txt) ?? "";
        }
        label.Get<TweenAlpha>()?.Play(!string.IsNullOrEmpty(txt));
    }

    protected override void OnDisabled()
    {
        foreach (var voice in m_AudioList)
            voice.Volume = 0;
        m_AudioList.Clear();
    }

    /// <summary>Nobody else would let the time go on.</summary>
    protected override void OnDestroyed()
    {
        if (m_IsPause)
            GameTime.timeScale = 1;
    }

    private void ShowSpeaker(string name)
    {
        if (m_TalkBG is { } speech)
            speech.Active = true;
        if (m_ActorName is not { } sign)
            return;
        var row = XlsxDataManager.Data?.CartoonActorName.FirstOrDefault(row => row.EmoteActor == name);
        sign.Owner.Active = row is not null;
        if (row is null)
            return;
        sign.spriteName = $"actor_name_outline_{row.EmoteName}";
        sign.SetNativeSize();
    }

    /// <summary>They were switched off until there is something to follow.</summary>
    private void FixAnchors()
    {
        if (m_AnchorUpdate)
            return;
        m_AnchorUpdate = true;
        foreach (var anchor in Owner.GetAllBelow<Anchor>(includeInactive: true))
            anchor.Enabled = true;
    }

    /// <summary>False when the clip is over with it.</summary>
    private bool Fade(float delta)
    {
        if (m_FadeDir == Cover.Rests)
            return true;
        SetCover(m_FadeDir, m_Alpha + m_FadeSpeed * (int)m_FadeDir * delta);
        if (m_FadeDir == Cover.Comes && m_Alpha >= 1)
        {
            m_FadeDir = Cover.Rests;
            End();
            return false;
        }
        if (m_FadeDir == Cover.GoesAway && m_Alpha <= 0)
        {
            m_FadeDir = Cover.Rests;
            StartCues();
        }
        return true;
    }

    private void SetCover(Cover direction, float alpha)
    {
        (m_FadeDir, m_Alpha) = (direction, alpha);
        UIWindowHelp.ChangeWidgetAlpha(m_FadeBlack, alpha);
    }

    private void StartCues()
    {
        m_LifeTime = Math.Max(ShortestTime, m_Time);
        m_InfoIndex = 0;
        m_InfoTime = 0;
        m_AudioList.Clear();
    }

    private void Live(float time)
    {
        if (m_LifeTime == 0)
            return;
        m_LifeTime -= time;
        m_InfoTime += time;
        if (m_LifeTime > 0)
        {
            // One a frame at the most.
            if (m_InfoIndex < m_InfoList.Count && m_InfoTime >= m_InfoList[m_InfoIndex].startTime)
                Show(m_InfoList[m_InfoIndex++]);
            return;
        }
        m_LifeTime = 0;
        m_IsEnd = true;
        GameTime.timeScale = 1;
        if (m_FadeIn)
            SetCover(Cover.Comes, 0);
        else
            End();
    }

    private void Show(CartoonTextInfo cue)
    {
        if (SoundManager.Instance?.PlayClipData(cue.clip) is { } voice)
            m_AudioList.Add(voice);
        ShowSubtitle(cue.textTag);
    }

    /// <summary>The clip may be gone after it.</summary>
    private void End()
    {
        var action = m_EndAction;
        m_EndAction = null;
        action?.Invoke();
    }

    /// <summary>Ends this clip; the cartoon goes on with the next one. One that stands still under its cover goes on first.</summary>
    private void SkipClip()
    {
        if (m_FadeDir != Cover.Rests && m_IsPause)
            SetPlayOrPause();
        if (m_FadeDir != Cover.Rests || m_IsEnd)
            return;
        m_IsEnd = true;
        m_LifeTime = Remainder;
        GameTime.timeScale = 1;
        if (m_EffectTemplate is { } scene)
            Tutorial.Broadcast("stop" + scene.Name);
    }

    /// <summary>Brings the next line, or hurries on to it.</summary>
    private void SkipLine()
    {
        if (m_FadeDir != Cover.Rests || m_IsPause)
            return;
        if (m_EmoteActor.Alive() is { } actor)
            actor.SkipAnim();
        else
            Owner.SendDown(nameof(EmoteActor.SkipAnim));
    }
}
