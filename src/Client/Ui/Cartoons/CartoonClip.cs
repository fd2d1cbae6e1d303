using Zvk.Client.Content;
using Zvk.Client.Core.Events;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Sound;
using Zvk.Client.Core.Time;
using Zvk.Client.Tables;
using Zvk.Client.Ui.Hud;
using Zvk.Client.Ui.Windows;
using Zvk.Engine.Audio;
using Zvk.Engine.Objects;
using Zvk.Engine.Particles;
using Zvk.Engine.Templates;
using Zvk.Widgets.Motion;
using Zvk.Widgets.Screens;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>
/// One clip of a cartoon: a scene below an overlay with subtitles, speech and buttons. It runs on game time, which stops when it
/// is paused and runs faster when a line is skipped.
/// </summary>
public sealed partial class CartoonClip : DelegatedBehaviour
{
    private enum CoverFade
    {
        Out = -1,
        None = 0,
        In = 1,
    }

    /// <summary>Broadcast when a scene begins or is skipped, with its name after "start" or "stop".</summary>
    internal static readonly NamedEvent<string> Tutorial = new("TutorialMervy");

    private const float ShortestTime = 1;

    /// <summary>How many seconds of a clip are left to play when it is skipped.</summary>
    private const float Remainder = 0.001f;

    /// <summary>How much the cover's alpha changes in a second.</summary>
    private const float FadeSpeed = 2.5f;

    /// <summary>The music of the clip; empty keeps the music that is playing.</summary>
    public string m_BGM = "";

    /// <summary>The length of the clip in seconds, without the time in which it waits for a tap.</summary>
    public float m_Time = 2;

    /// <summary>Whether the clip begins under a black cover, which fades out.</summary>
    public bool m_FadeOut = true;

    /// <summary>Whether a black cover fades in at the end of the clip.</summary>
    public bool m_FadeIn = true;

    public Template? m_EffectTemplate;
    public List<CartoonTextInfo> m_InfoList = [];

    private readonly List<AudioSource> _voices = [];
    private readonly List<EffectAttacher> _attachers = [];

    private Action? _end;
    private CoverFade _coverFade;
    private float _coverAlpha;
    private float _timeLeft;
    private float _cueTime;
    private int _nextCue;
    private bool _isOver;
    private bool _isPaused;
    private bool _anchorsAreFixed;

    /// <summary>Moves the puppets; null for a scene without any.</summary>
    [Momentary]
    public EmoteActor? m_EmoteActor { get; private set; }

    /// <param name="action">Called once, when the clip is over.</param>
    public void ClipStart(Action action)
    {
        _end = action;
        SoundManager.Instance?.PlayMusic(m_BGM);
        BuildOverlay();
        if (m_EffectTemplate is { } scene)
            BuildScene(scene);
        ShowTalk();
        if (m_FadeOut)
            SetCover(CoverFade.Out, 1);
        else
            StartCues();
    }

    public void ClipUpdate(float delta)
    {
        FixAnchors();
        if (!Fade(delta))
            return;
        var time = delta;
        if (!_isOver)
        {
            time = m_EmoteActor.Alive()?.ManualUpdate(delta) ?? delta;
            foreach (var attacher in _attachers)
                attacher.UpdateInCartoon(time);
        }
        AdvanceCues(time);
    }

    public void ClipEnd()
    {
        DanmukuManager.Instance?.StopDanmuRoutine();
        Owner.DestroyNow();
    }

    /// <summary>Pauses the clip or resumes it. Returns true if it is paused now, or over.</summary>
    public bool SetPlayOrPause()
    {
        if (_isOver)
            return true;
        _isPaused = !_isPaused;
        m_EmoteActor.Alive()?.SetAnimPause(_isPaused);
        GameTime.timeScale = _isPaused ? 0 : 1;
        return _isPaused;
    }

    /// <summary>Whether the clip waits for a tap before each line.</summary>
    public bool IsBlock() => m_EmoteActor.Alive() is { mBlock: true };

    /// <summary>
    /// Shows the text with this key as subtitle. The speaker and a comma may stand before the key. An empty string fades the subtitle out.
    /// </summary>
    public void ShowSubtitle(string? txt)
    {
        if (_label is not { } label)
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
        foreach (var voice in _voices)
            voice.Volume = 0;
        _voices.Clear();
    }

    /// <summary>A paused clip has stopped the game's time, so it starts it again.</summary>
    protected override void OnDestroyed()
    {
        if (_isPaused)
            GameTime.timeScale = 1;
    }

    private void ShowSpeaker(string name)
    {
        if (_speech is { } speech)
            speech.Active = true;
        if (_speakerSign is not { } sign)
            return;
        var row = XlsxDataManager.Data?.CartoonActorName.FirstOrDefault(row => row.EmoteActor == name);
        sign.Owner.Active = row is not null;
        if (row is null)
            return;
        sign.spriteName = $"actor_name_outline_{row.EmoteName}";
        sign.SetNativeSize();
    }

    /// <summary>Enables the anchors in the first update, when all that they are anchored to exists.</summary>
    private void FixAnchors()
    {
        if (_anchorsAreFixed)
            return;
        _anchorsAreFixed = true;
        foreach (var anchor in Owner.GetAllBelow<Anchor>(includeInactive: true))
            anchor.Enabled = true;
    }

    /// <summary>Fades the cover in or out. Returns false if that has ended the clip.</summary>
    private bool Fade(float delta)
    {
        if (_coverFade == CoverFade.None)
            return true;
        SetCover(_coverFade, _coverAlpha + FadeSpeed * (int)_coverFade * delta);
        if (_coverFade == CoverFade.In && _coverAlpha >= 1)
        {
            _coverFade = CoverFade.None;
            End();
            return false;
        }
        if (_coverFade == CoverFade.Out && _coverAlpha <= 0)
        {
            _coverFade = CoverFade.None;
            StartCues();
        }
        return true;
    }

    private void SetCover(CoverFade direction, float alpha)
    {
        (_coverFade, _coverAlpha) = (direction, alpha);
        UIWindowHelp.ChangeWidgetAlpha(_cover, alpha);
    }

    private void StartCues()
    {
        _timeLeft = Math.Max(ShortestTime, m_Time);
        _nextCue = 0;
        _cueTime = 0;
        _voices.Clear();
    }

    private void AdvanceCues(float time)
    {
        if (_timeLeft == 0)
            return;
        _timeLeft -= time;
        _cueTime += time;
        if (_timeLeft > 0)
        {
            // At most one cue starts in each frame.
            if (_nextCue < m_InfoList.Count && _cueTime >= m_InfoList[_nextCue].startTime)
                ShowCue(m_InfoList[_nextCue++]);
            return;
        }
        _timeLeft = 0;
        _isOver = true;
        GameTime.timeScale = 1;
        if (m_FadeIn)
            SetCover(CoverFade.In, 0);
        else
            End();
    }

    private void ShowCue(CartoonTextInfo cue)
    {
        if (SoundManager.Instance?.PlayClipData(cue.clip) is { } voice)
            _voices.Add(voice);
        ShowSubtitle(cue.textTag);
    }

    /// <summary>Runs the callback for the end of the clip, which may destroy this object.</summary>
    private void End()
    {
        var action = _end;
        _end = null;
        action?.Invoke();
    }

    /// <summary>Ends this clip, and the cartoon goes on with the next one.</summary>
    private void SkipClip()
    {
        if (_coverFade != CoverFade.None || _isOver)
            return;
        _isOver = true;
        _timeLeft = Remainder;
        GameTime.timeScale = 1;
        if (m_EffectTemplate is { } scene)
            Tutorial.Broadcast("stop" + scene.Name);
    }

    /// <summary>Starts the next line, or fast-forwards to it.</summary>
    private void SkipLine()
    {
        if (_coverFade != CoverFade.None || _isPaused)
            return;
        if (m_EmoteActor.Alive() is { } actor)
            actor.SkipAnim();
        else
            Owner.SendDown(nameof(EmoteActor.SkipAnim));
    }
}
