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
/// Plays a scene with puppets along the animation on its object, whose events say who moves and who speaks. A clip of a cartoon
/// drives it; alone it runs by itself. Its children are the puppets, and the sound "21_mira" is spoken by the child "mira".
/// </summary>
public sealed class EmoteActor : DelegatedBehaviour
{
    private const string Tag = "Emote";

    /// <summary>From the last event of a talk until it waits for one more tap.</summary>
    private const float LastPause = 0.5f;

    /// <summary>What was said stays to be read for so long.</summary>
    private const float ReadingTime = 1;

    /// <summary>Real seconds to the next voice when a line is skipped, and how fast the game may run for it.</summary>
    private const float TimeToNextVoice = 0.1f;
    private const float TopSpeed = 50;
    private const float SpeedShare = 0.95f;

    private static readonly Color _silent = new(0.35f, 0.35f, 0.35f);

    /// <summary>Leaves the picture as it is.</summary>
    private static readonly Color _speaking = new(0.5f, 0.5f, 0.5f);

    /// <summary>The timeline waits for a tap before each line but the first.</summary>
    public bool mBlock;

    private readonly List<EmoteAnimEvent> _events = [];
    private readonly List<AudioSource> _sounds = [];

    /// <summary>When voices and sounds begin.</summary>
    private readonly List<float> _beginnings = [];

    private ClipAnimation? _animation;
    private ClipState? _state;
    private EmoteSequencePlayer? _speaker;
    private EmoteSequencePlayer? _lastSpeaker;
    private EmoteAnimEvent? _waiting;
    private float _time;
    private float _hideAt;
    private bool _isDriven;

    /// <summary>The clip stands still until the player taps.</summary>
    public bool IsWaiting => _waiting is not null;

    /// <summary>From now on a clip of a cartoon drives it.</summary>
    public void InitAnim()
    {
        _isDriven = true;
        if (!mBlock || _events is not [.., var last])
            return;
        _events.Add(new(last.startTime + LastPause, nameof(PlayClip)) { block = true });
        _beginnings.Add(last.startTime + LastPause);
    }

    /// <summary>Plays on, and returns how much of the time was not spent waiting.</summary>
    public float ManualUpdate(float delta)
    {
        _waiting = null;
        var used = delta;
        var until = _time + delta;
        for (var i = 0; i < _events.Count; i++)
        {
            var it = _events[i];
            if (it.trigger || it.startTime > until)
                continue;
            if (_isDriven && it.block)
            {
                used = delta - (until - it.startTime);
                _time = it.startTime;
                // Here the hurry ends, but not a pause.
                if (GameTime.timeScale > 0)
                    GameTime.timeScale = 1;
                _waiting = it;
                break;
            }
            it.trigger = true;
            if (it.function == nameof(PlayAnim))
                Move(it.anim);
            else
                Sound(it.clip);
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

    /// <summary>A tap: brings the line that waits, or hurries on to the next.</summary>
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
            var next = _beginnings.FindIndex(time => time > _time);
            var speed = next > 0 ? (_beginnings[next] - _time) / TimeToNextVoice : TopSpeed;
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

    // The animation's own calls come here when somebody plays it as it is.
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
            foreach (var it in clip.Events)
                Read(it);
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

    private void Read(AnimationEvent it)
    {
        switch (it.Function)
        {
            case nameof(PlayAnim):
                _events.Add(new(it.Time, it.Function) { anim = it.Text });
                break;
            case nameof(PlayClip):
                var clip = it.Object as AudioClip;
                if (clip is null)
                    GameDebug.LogWarning(Tag, $"miss clip time = {it.Time}");
                // Nobody taps for the first line.
                var blocks = mBlock && SpeakerOf(clip) is not null && _events.Exists(earlier => SpeakerOf(earlier.clip) is not null);
                _beginnings.Add(it.Time);
                _events.Add(new(it.Time, it.Function) { clip = clip, block = blocks });
                break;
            default:
                GameDebug.LogWarning(Tag, $"{it.Function} {it.Time}");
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

    private void Move(string what)
    {
        if (what.Split(',') is [var who, var move])
            Owner.Child(who)?.Get<EmoteSequencePlayer>()?.PlayAnimation(move);
    }

    private void Sound(AudioClip? clip)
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
