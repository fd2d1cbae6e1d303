using System.Globalization;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Sound;
using Zvk.Client.Core.Time;
using Zvk.Engine.Animation;
using Zvk.Engine.Audio;
using Zvk.Engine.Objects;
using Zvk.Engine.Puppets;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>
/// Plays a scene with puppets, which are its children. Events of the animation on its object tell which puppet moves and which
/// sound plays; the sound "21_mira" is spoken by the child "mira". In a cartoon the clip updates it, otherwise it updates itself.
/// </summary>
public sealed class EmoteActor : DelegatedBehaviour
{
    private const string Tag = "Emote";

    /// <summary>Seconds from the last event of a talk until it waits for one more tap.</summary>
    private const float LastPause = 0.5f;

    /// <summary>Seconds for which a subtitle stays after its voice has ended.</summary>
    private const float ReadingTime = 1;

    /// <summary>When a line is skipped: real seconds until the next voice, and the highest time scale for getting there.</summary>
    private const float TimeToNextVoice = 0.1f;
    private const float TopSpeed = 50;
    private const float SpeedShare = 0.95f;

    private static readonly Color _silent = new(0.35f, 0.35f, 0.35f);

    /// <summary>The neutral colour: the puppet shows as it was drawn.</summary>
    private static readonly Color _speaking = new(0.5f, 0.5f, 0.5f);

    /// <summary>Whether the scene waits for a tap before each line but the first.</summary>
    public bool mBlock;

    private readonly List<EmoteAnimEvent> _events = [];
    private readonly List<AudioSource> _sounds = [];

    /// <summary>The start times of all voices and sounds.</summary>
    private readonly List<float> _soundTimes = [];

    private ClipAnimation? _animation;
    private ClipState? _state;
    private EmoteSequencePlayer? _speaker;
    private EmoteSequencePlayer? _lastSpeaker;
    private EmoteAnimEvent? _waiting;
    private float _time;
    private float _hideAt;
    private bool _isDriven;

    /// <summary>The scene stands still until the player taps.</summary>
    public bool IsWaiting => _waiting is not null;

    /// <summary>Called by the clip of a cartoon, which updates the scene from now on.</summary>
    public void InitAnim()
    {
        _isDriven = true;
        if (!mBlock || _events is not [.., var last])
            return;
        _events.Add(new(last.startTime + LastPause, nameof(PlayClip)) { block = true });
        _soundTimes.Add(last.startTime + LastPause);
    }

    /// <summary>Advances the scene. Returns how much time has passed before it had to wait for a tap, or all of it.</summary>
    public float ManualUpdate(float delta)
    {
        _waiting = null;
        var used = delta;
        var until = _time + delta;
        for (var i = 0; i < _events.Count; i++)
        {
            var cue = _events[i];
            if (cue.trigger || cue.startTime > until)
                continue;
            if (_isDriven && cue.block)
            {
                used = delta - (until - cue.startTime);
                _time = cue.startTime;
                // This ends a fast-forward, but not a pause.
                if (GameTime.timeScale > 0)
                    GameTime.timeScale = 1;
                _waiting = cue;
                break;
            }
            cue.trigger = true;
            if (cue.function == nameof(PlayAnim))
                PlayMove(cue.anim);
            else
                PlaySound(cue.clip);
        }
        ShowPose();
        if (_waiting is null)
            _time = until;
        if (!mBlock && _hideAt != 0 && _hideAt <= _time)
        {
            _speaker = null;
            _hideAt = 0;
            ShowSubtitle("");
        }
        return used;
    }

    /// <summary>Handles a tap: starts the line that is waiting, or fast-forwards to the next one.</summary>
    public void SkipAnim()
    {
        if (_waiting is { } waiting)
        {
            waiting.block = false;
            _waiting = null;
        }
        else if (_speaker.Alive() is { } speaker)
        {
            speaker.StopAudio();
            _speaker = null;
            var next = _soundTimes.FindIndex(time => time > _time);
            var speed = next > 0 ? (_soundTimes[next] - _time) / TimeToNextVoice : TopSpeed;
            GameTime.timeScale = Math.Clamp(speed, 1, TopSpeed) * SpeedShare;
        }
    }

    public void SetAnimPause(bool pause)
    {
        if (_speaker.Alive() is not { } speaker)
            return;
        if (pause)
            speaker.PauseAudio();
        else
            speaker.PlayAudio();
    }

    // The events of the animation call these if it is played on its own. This class reads the events instead.
    public void PlayAnim(string param) { }
    public void PlayClip(AudioClip clip) { }

    protected override void OnCreated()
    {
        GameTime.timeScale = 1;
        _animation = Get<ClipAnimation>();
        if (_animation is { PlayAutomatically: true })
            GameDebug.LogWarning(Tag, "playAutomatically");
        if (_animation?.Clip is { } clip)
        {
            _animation.Play();
            _animation.Sample();
            _animation.Stop();
            _state = _animation.States[0];
            _state.Wrap = WrapMode.Once;
            foreach (var cue in clip.Events)
                AddEvent(cue);
        }
        if (!mBlock)
            return;
        foreach (var puppet in Owner.GetAllBelow<PuppetPlayer>(includeInactive: true))
            puppet.Color = _silent;
    }

    protected override void OnFrame()
    {
        if (!_isDriven)
            ManualUpdate(GameTime.deltaTime);
    }

    protected override void OnDisabled()
    {
        GameTime.timeScale = 1;
        foreach (var source in _sounds)
        {
            source.Volume = 0;
            SoundManager.Instance?.StopSound(source.Clip);
        }
        _sounds.Clear();
        _events.Clear();
    }

    private void AddEvent(AnimationEvent cue)
    {
        switch (cue.Function)
        {
            case nameof(PlayAnim):
                _events.Add(new(cue.Time, cue.Function) { anim = cue.Text });
                break;
            case nameof(PlayClip):
                var clip = cue.Object as AudioClip;
                if (clip is null)
                    GameDebug.LogWarning(Tag, $"miss clip time = {cue.Time}");
                // The first line starts without a tap.
                var blocks = mBlock && SpeakerOf(clip) is not null && _events.Exists(earlier => SpeakerOf(earlier.clip) is not null);
                _soundTimes.Add(cue.Time);
                _events.Add(new(cue.Time, cue.Function) { clip = clip, block = blocks });
                break;
            default:
                GameDebug.LogWarning(Tag, $"{cue.Function} {cue.Time}");
                break;
        }
    }

    private void ShowPose()
    {
        if (_state is not { } state)
            return;
        state.Enabled = true;
        state.Time = _time;
        _animation!.Sample();
        state.Enabled = false;
    }

    private void PlayMove(string puppetAndMove)
    {
        if (puppetAndMove.Split(',') is [var puppet, var move])
            Owner.Child(puppet)?.Get<EmoteSequencePlayer>()?.PlayAnimation(move);
    }

    private void PlaySound(AudioClip? clip)
    {
        if (clip is null)
            return;
        _speaker = SpeakerOf(clip);
        if (_speaker is { } speaker)
            Speak(speaker, clip);
        else
            Play(clip);
    }

    private void Speak(EmoteSequencePlayer speaker, AudioClip clip)
    {
        GameTime.timeScale = 1;
        speaker.PlayAudio(clip);
        ShowSubtitle($"{speaker.Name},{clip.Name}");
        if (mBlock)
        {
            _lastSpeaker.Alive()?.Player?.Color = _silent;
            speaker.Player?.Color = _speaking;
            _lastSpeaker = speaker;
        }
        _hideAt = _time + clip.Length + ReadingTime;
    }

    private void Play(AudioClip clip)
    {
        if (clip.Name.Split('_') is [var number, _, ..] && int.TryParse(number, CultureInfo.InvariantCulture, out _))
        {
            ShowSubtitle(clip.Name);
            _hideAt = _time + clip.Length + ReadingTime;
        }
        if (SoundManager.Instance is not { } sounds)
            return;
        if (clip.Name.StartsWith("bgm_", StringComparison.Ordinal))
            sounds.PlayMusic(clip.Name, clip);
        else if (sounds.PlayClipData(clip) is { } source)
            _sounds.Add(source);
    }

    private void ShowSubtitle(string text) => Owner.SendUp(nameof(CartoonClip.ShowSubtitle), text);

    private EmoteSequencePlayer? SpeakerOf(AudioClip? clip) =>
        clip?.Name.Split('_') is [_, var name, ..] && name != "" ? Owner.Child(name)?.Get<EmoteSequencePlayer>() : null;
}
