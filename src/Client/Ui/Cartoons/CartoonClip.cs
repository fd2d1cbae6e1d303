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

    /// <summary>Seconds that are left of a clip when it is skipped.</summary>
    private const float Remainder = 0.001f;

    /// <summary>How much the cover's alpha changes in a second.</summary>
    private const float FadeSpeed = 2.5f;

    /// <summary>Empty leaves the music as it is.</summary>
    public string m_BGM = "";

    /// <summary>The length of the clip in seconds, without the time in which it waits for a tap.</summary>
    public float m_Time = 2;

    /// <summary>Begins under a black cover.</summary>
    public bool m_FadeOut = true;

    /// <summary>Ends under a black cover.</summary>
    public bool m_FadeIn = true;

    public Template? m_EffectTemplate;
    public List<CartoonTextInfo> m_InfoList = [];

    private readonly List<AudioSource> _voices = [];
    private readonly List<EffectAttacher> _attachers = [];

    private Action? _end;
    private Cover _coverMoves;
    private float _coverAlpha;
    private float _timeLeft;
    private float _cueTime;
    private int _nextCue;
    private bool _isOver;
    private bool _isPaused;
    private bool _anchorsAreFixed;

    /// <summary>What moves the puppets; null for a scene without any.</summary>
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
        if (!_isOver)
        {
            time = m_EmoteActor.Alive()?.ManualUpdate(delta) ?? delta;
            foreach (var attacher in _attachers)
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
        if (_isOver)
            return true;
        _isPaused = !_isPaused;
        m_EmoteActor.Alive()?.SetAnimPause(_isPaused);
        GameTime.timeScale = _isPaused ? 0 : 1;
        return _isPaused;
    }

    /// <summary>Whether it waits for taps between its lines.</summary>
    public bool IsBlock() => m_EmoteActor.Alive() is { mBlock: true };

    /// <summary>Shows a text by its key, which may stand behind the speaker and a comma. An empty one fades the last away.</summary>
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

    /// <summary>Nobody else would let the time go on.</summary>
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

    /// <summary>Switches anchors on once there is something to follow.</summary>
    private void FixAnchors()
    {
        if (_anchorsAreFixed)
            return;
        _anchorsAreFixed = true;
        foreach (var anchor in Owner.GetAllBelow<Anchor>(includeInactive: true))
            anchor.Enabled = true;
    }

    /// <summary>False when the clip is over with it.</summary>
    private bool Fade(float delta)
    {
        if (_coverMoves == Cover.Rests)
            return true;
        SetCover(_coverMoves, _coverAlpha + FadeSpeed * (int)_coverMoves * delta);
        if (_coverMoves == Cover.Comes && _coverAlpha >= 1)
        {
            _coverMoves = Cover.Rests;
            End();
            return false;
        }
        if (_coverMoves == Cover.GoesAway && _coverAlpha <= 0)
        {
            _coverMoves = Cover.Rests;
            StartCues();
        }
        return true;
    }

    private void SetCover(Cover direction, float alpha)
    {
        (_coverMoves, _coverAlpha) = (direction, alpha);
        UIWindowHelp.ChangeWidgetAlpha(_cover, alpha);
    }

    private void StartCues()
    {
        _timeLeft = Math.Max(ShortestTime, m_Time);
        _nextCue = 0;
        _cueTime = 0;
        _voices.Clear();
    }

    private void Live(float time)
    {
        if (_timeLeft == 0)
            return;
        _timeLeft -= time;
        _cueTime += time;
        if (_timeLeft > 0)
        {
            // One a frame at the most.
            if (_nextCue < m_InfoList.Count && _cueTime >= m_InfoList[_nextCue].startTime)
                Show(m_InfoList[_nextCue++]);
            return;
        }
        _timeLeft = 0;
        _isOver = true;
        GameTime.timeScale = 1;
        if (m_FadeIn)
            SetCover(Cover.Comes, 0);
        else
            End();
    }

    private void Show(CartoonTextInfo cue)
    {
        if (SoundManager.Instance?.PlayClipData(cue.clip) is { } voice)
            _voices.Add(voice);
        ShowSubtitle(cue.textTag);
    }

    /// <summary>The clip may be gone after it.</summary>
    private void End()
    {
        var action = _end;
        _end = null;
        action?.Invoke();
    }

    /// <summary>Ends this clip; the cartoon goes on with the next one. One that stands still under its cover goes on first.</summary>
    private void SkipClip()
    {
        if (_coverMoves != Cover.Rests && _isPaused)
            SetPlayOrPause();
        if (_coverMoves != Cover.Rests || _isOver)
            return;
        _isOver = true;
        _timeLeft = Remainder;
        GameTime.timeScale = 1;
        if (m_EffectTemplate is { } scene)
            Tutorial.Broadcast("stop" + scene.Name);
    }

    /// <summary>Brings the next line, or hurries on to it.</summary>
    private void SkipLine()
    {
        if (_coverMoves != Cover.Rests || _isPaused)
            return;
        if (m_EmoteActor.Alive() is { } actor)
            actor.SkipAnim();
        else
            Owner.SendDown(nameof(EmoteActor.SkipAnim));
    }
}
