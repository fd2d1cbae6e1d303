using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Audio;

/// <summary>
/// Plays one clip at a time, equally loud wherever its object is. It is silent while disabled.
/// </summary>
public sealed class AudioSource : Component
{
    private enum State
    {
        Stopped,
        Playing,
        Paused,
    }

    /// <summary>
    /// If the position is further than this from what the device plays, in seconds, it jumps there. Smaller differences are corrected by a
    /// fraction in each frame, since the device only reports whole blocks.
    /// </summary>
    private const double LargestDrift = 0.1;
    private const double DriftCorrection = 0.05;

    private AudioClip? _clip;
    private Voice? _voice;
    private State _state;
    private float _volume = 1;
    private float _pitch = 1;
    private bool _loop;

    // The position in seconds at the time _since of the game's clock. While the clip loops, it goes on beyond the clip's length.
    private double _from;
    private double _since;

    /// <summary>Setting another clip stops the one that is playing.</summary>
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

    /// <summary>1 plays the clip at its own volume; more is allowed.</summary>
    public float Volume
    {
        get => _volume;
        set
        {
            _volume = Math.Max(0, value);
            UpdateVoice();
        }
    }

    /// <summary>The speed, and with it the height of the sound: 2 is twice as fast and an octave higher. Limited to 0.01 to 100.</summary>
    public float Pitch
    {
        get => _pitch;
        set
        {
            var position = TotalPosition;
            _pitch = Math.Clamp(value, 0.01f, 100);
            SetPosition(position);
            UpdateVoice();
        }
    }

    public bool Loop
    {
        get => _loop;
        set
        {
            var position = Position;
            _loop = value;
            SetPosition(position);
            UpdateVoice();
        }
    }

    /// <summary>For code that shares few sources among many sounds. The engine itself doesn't use it.</summary>
    public int Priority { get; set; } = 128;

    public bool IsPlaying => UpdateState() == State.Playing;

    /// <summary>The position in the clip, in seconds; 0 while it is stopped.</summary>
    [Momentary]
    public float Time
    {
        get => UpdateState() == State.Stopped ? 0 : (float)Position;
        set
        {
            if (UpdateState() != State.Stopped)
                Start(Math.Clamp(value, 0, Clip?.Length ?? 0));
        }
    }

    /// <summary>How loud the clip is at this moment, 0 to 1, whatever the source's volume. A speaking puppet opens its mouth by it.</summary>
    public float Loudness => IsPlaying ? _clip!.LoudnessAt(Position) : 0;

    /// <summary>Plays the clip from the beginning, or continues it after a pause.</summary>
    public void Play()
    {
        if (_state == State.Paused)
            Resume();
        else
            Start(0);
    }

    /// <summary>Plays the clip from this time on. With Play and then Time, its beginning might be heard for a moment.</summary>
    internal void PlayFrom(double seconds)
    {
        Stop();
        Start(seconds);
    }

    public void Pause()
    {
        if (UpdateState() != State.Playing)
            return;
        SetPosition(Position);
        _state = State.Paused;
        UpdateVoice();
    }

    public void Resume()
    {
        if (_state != State.Paused)
            return;
        _state = State.Playing;
        SetPosition(_from);
        UpdateVoice();
    }

    public void Stop()
    {
        _state = State.Stopped;
        if (_voice is null)
            return;
        _voice.IsStopped = true;
        _voice = null;
        Speaker.Wake();
    }

    /// <summary>How often the clip has looped since it was started or its time was set.</summary>
    internal int Rounds => _loop && _clip is { Length: > 0 } clip ? (int)(TotalPosition / clip.Length) : 0;

    /// <summary>
    /// Corrects the position by what the device has really played, since the device has its own clock. Called once a frame for pictures that
    /// belong to the sound. A stepped game goes by its own clock alone.
    /// </summary>
    internal void FollowDevice()
    {
        if (GameLoop.Stepped || UpdateState() != State.Playing)
            return;
        // Read only once: the speaker's thread may set it to NaN at any time.
        var heard = _voice?.Heard ?? double.NaN;
        if (double.IsNaN(heard))
            return;
        var drift = Math.IEEERemainder(heard - TotalPosition, _clip!.Length);
        SetPosition(TotalPosition + (Math.Abs(drift) > LargestDrift ? drift : drift * DriftCorrection));
    }

    protected override void OnDisabled() => Stop();

    private double TotalPosition => _state == State.Playing ? _from + (Clock.ExactUnscaledTime - _since) * _pitch : _from;

    private double Position => _loop && _clip is { Length: > 0 } clip ? TotalPosition % clip.Length : TotalPosition;

    private void Start(double from)
    {
        var paused = _state == State.Paused;
        Stop();
        if (!IsActive || Clip is null)
            return;
        _state = paused ? State.Paused : State.Playing;
        SetPosition(from);
        _voice = new Voice(_clip!, from);
        UpdateVoice();
        Speaker.Play(_voice);
    }

    private void SetPosition(double position) => (_from, _since) = (position, Clock.ExactUnscaledTime);

    /// <summary>
    /// The current state, after noticing whether the clip has ended. Its voice isn't stopped then: the device is a little late and plays the
    /// rest.
    /// </summary>
    private State UpdateState()
    {
        if (_state == State.Playing && (!_clip.IsAlive() || !_loop && Position >= _clip.Length))
        {
            _state = State.Stopped;
            _voice = null;
        }
        return _state;
    }

    private void UpdateVoice()
    {
        if (_voice is not { } voice)
            return;
        voice.Volume = _volume * _clip!.Volume;
        voice.Pitch = _pitch;
        voice.Loops = _loop;
        voice.IsPaused = _state == State.Paused;
        Speaker.Wake();
    }
}
