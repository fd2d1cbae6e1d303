using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Audio;

/// <summary>
/// Plays one clip at a time, equally loud wherever its object stands. Disabled, it is silent and costs nothing.
/// </summary>
public sealed class AudioSource : Component
{
    private enum State
    {
        Stopped,
        Playing,
        Paused,
    }

    /// <summary>So far from what is heard, in seconds, the place leaps there; else it goes there bit by bit, for the device takes whole blocks.</summary>
    private const double Apart = 0.1;
    private const double Approach = 0.05;

    private AudioClip? _clip;
    private Voice? _voice;
    private State _state;
    private float _volume = 1;
    private float _pitch = 1;
    private bool _loop;

    // The place in the clip at some moment of the game's clock, each round of a loop added to those before.
    private double _from;
    private double _since;

    /// <summary>Another one ends what is playing.</summary>
    public AudioClip? Clip
    {
        get => _clip.Alive();
        set
        {
            if (value == _clip)
                return;
            Stop();
            _clip = value;
        }
    }

    /// <summary>1 leaves the clip as it is; more is allowed.</summary>
    public float Volume
    {
        get => _volume;
        set
        {
            _volume = Math.Max(0, value);
            Tell();
        }
    }

    /// <summary>Speed and height of the sound: 2 is twice as fast and an octave up. Within 0.01 and 100.</summary>
    public float Pitch
    {
        get => _pitch;
        set
        {
            var now = Way;
            _pitch = Math.Clamp(value, 0.01f, 100);
            Mark(now);
            Tell();
        }
    }

    public bool Loop
    {
        get => _loop;
        set
        {
            var now = Position;
            _loop = value;
            Mark(now);
            Tell();
        }
    }

    /// <summary>For whoever shares out few sources among many sounds; nothing here reads it.</summary>
    public int Priority { get; set; } = 128;

    public bool IsPlaying => Follow() == State.Playing;

    /// <summary>Where in the clip it is, in seconds; 0 before and after.</summary>
    [Momentary]
    public float Time
    {
        get => Follow() == State.Stopped ? 0 : (float)Position;
        set
        {
            if (Follow() != State.Stopped)
                Start(Math.Clamp(value, 0, Clip?.Length ?? 0));
        }
    }

    /// <summary>How loud the clip itself is now, 0 to 1: a speaking puppet opens its mouth by it.</summary>
    public float Loudness => IsPlaying ? _clip!.LoudnessAt(Position) : 0;

    /// <summary>From the beginning, or on from where it was paused.</summary>
    public void Play()
    {
        if (_state == State.Paused)
            Resume();
        else
            Start(0);
    }

    /// <summary>Played and then moved, its beginning might be heard for a moment.</summary>
    internal void PlayFrom(double seconds)
    {
        Stop();
        Start(seconds);
    }

    public void Pause()
    {
        if (Follow() != State.Playing)
            return;
        Mark(Position);
        _state = State.Paused;
        Tell();
    }

    public void Resume()
    {
        if (_state != State.Paused)
            return;
        _state = State.Playing;
        Mark(_from);
        Tell();
    }

    public void Stop()
    {
        _state = State.Stopped;
        if (_voice is null)
            return;
        _voice.IsStopped = true;
        _voice = null;
        Speaker.Hurry();
    }

    /// <summary>How often it has begun again since it was started or moved.</summary>
    internal int Rounds => _loop && _clip is { Length: > 0 } clip ? (int)(Way / clip.Length) : 0;

    /// <summary>
    /// Goes by what is heard, which has a clock of its own: for pictures that belong to the sound, once a frame. A stepped game goes
    /// by its own clock alone.
    /// </summary>
    internal void FollowDevice()
    {
        if (GameLoop.Stepped || Follow() != State.Playing || _voice is not { } voice || double.IsNaN(voice.Heard))
            return;
        var off = Math.IEEERemainder(voice.Heard - Way, _clip!.Length);
        Mark(Way + (Math.Abs(off) > Apart ? off : off * Approach));
    }

    protected override void OnDisabled() => Stop();

    private double Way => _state == State.Playing ? _from + (Clock.ExactUnscaledTime - _since) * _pitch : _from;

    private double Position => _loop && _clip is { Length: > 0 } clip ? Way % clip.Length : Way;

    private void Start(double from)
    {
        var paused = _state == State.Paused;
        Stop();
        if (!IsActive || Clip is not { } clip)
            return;
        _state = paused ? State.Paused : State.Playing;
        Mark(from);
        _voice = new Voice(clip, from);
        Tell();
        Speaker.Play(_voice);
    }

    private void Mark(double position) => (_from, _since) = (position, Clock.ExactUnscaledTime);

    /// <summary>Notices the end of the clip. The voice is left to fade out by itself: the device is always a little late.</summary>
    private State Follow()
    {
        if (_state == State.Playing && (!_clip.IsAlive() || !_loop && Position >= _clip.Length))
        {
            _state = State.Stopped;
            _voice = null;
        }
        return _state;
    }

    private void Tell()
    {
        if (_voice is not { } voice)
            return;
        voice.Volume = _volume * _clip!.Volume;
        voice.Pitch = _pitch;
        voice.Loops = _loop;
        voice.IsPaused = _state == State.Paused;
        Speaker.Hurry();
    }
}
