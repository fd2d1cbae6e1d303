using Zvk.Engine.Animation;
using Zvk.Engine.Audio;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Films;

public enum VideoEvent
{
    Prepared,

    /// <summary>The film has ended, or starts over.</summary>
    RoundEnded,

    /// <summary>The film can't go on; the last good picture stays.</summary>
    Failed,
}

public enum VideoError
{
    None,

    /// <summary>There is no film to play.</summary>
    NoFilm,

    /// <summary>The film's file is damaged or truncated.</summary>
    Damaged,
}

/// <summary>
/// Plays a film: its sound, and in time with it the pictures on <see cref="Texture"/>. Like sounds, films go on while the game's time
/// stands still. Disabling the player stops the film.
/// </summary>
public sealed class VideoPlayer : Animated
{
    public delegate void EventHandler(VideoPlayer player);

    public delegate void PlugInEventHandler(VideoPlayer player, VideoEvent type, VideoError error);

    private Film? _film;
    private Projector? _projector;
    private FilmTexture? _texture;
    private AudioSource? _sound;
    private float _volume = 1;
    private float _speed = 1;
    private bool _loop;

    /// <summary>
    /// Playing was tried without a film. The event is raised in the next frame, since a listener may try again at once, without end.
    /// </summary>
    private bool _lacksFilm;

    /// <summary>While the film doesn't play: the position from which it will continue, in seconds.</summary>
    private float _position;

    // Picture numbers, which go on increasing when the film loops: that of the current picture, and that of the first picture in the loop in
    // which the sound was started or its time was set.
    private long _due;
    private long _origin;

    /// <summary>The loops since then for which the event was raised.</summary>
    private int _rounds;

    /// <summary>Raised when the film can be shown. From then on the player has a texture.</summary>
    public event EventHandler? Prepared;

    /// <summary>Raised when the film has ended or starts over.</summary>
    public event EventHandler? RoundEnded;

    /// <summary>Raised for every event, with the error if there is one.</summary>
    public event PlugInEventHandler? Happened;

    /// <summary>Setting another film stops the one that is playing.</summary>
    public Film? Film
    {
        get => _film.Alive();
        set
        {
            if (value == _film)
                return;
            Stop();
            _texture?.Destroy();
            _texture = null;
            _film = value;
        }
    }

    public bool Loop
    {
        get => _loop;
        set
        {
            var time = Time;
            _loop = value;
            _sound?.Loop = value;
            SetPosition(time);
        }
    }

    /// <summary>2 is twice as fast, with the sound an octave higher. Limited to 0.01 to 100.</summary>
    public float Speed
    {
        get => _speed;
        set
        {
            _speed = float.IsFinite(value) ? Math.Clamp(value, 0.01f, 100) : _speed;
            _sound?.Pitch = _speed;
        }
    }

    /// <summary>1 plays the sound at its own volume.</summary>
    public float Volume
    {
        get => _volume;
        set
        {
            _volume = float.IsFinite(value) ? Math.Max(0, value) : _volume;
            _sound?.Volume = _volume;
        }
    }

    /// <summary>In seconds. Length, width and height are 0 without a film.</summary>
    public float Length => Film?.Length ?? 0;
    public int Width => Film?.Width ?? 0;
    public int Height => Film?.Height ?? 0;

    /// <summary>
    /// Shows the current picture, for widgets and materials. Null until the film is prepared; the last picture stays when it stops.
    /// </summary>
    public Texture? Texture => _texture;

    /// <summary>Whether the first picture is decoded, so that the film can start at once.</summary>
    public bool IsPrepared { get; private set; }

    /// <summary>Also true while the film is still being prepared in order to play.</summary>
    public bool IsPlaying { get; private set; }

    /// <summary>The position in the film, in seconds. It can be set whether the film is playing or not.</summary>
    [Momentary]
    public float Time
    {
        get => IsPlaying && IsPrepared ? _sound!.Time : _position;
        set
        {
            if (!float.IsFinite(value))
                return;
            SetPosition(Math.Clamp(value, 0, Length));
            _sound?.Time = _position;
        }
    }

    /// <summary>Decodes the first pictures, so that the film starts at once when it is played.</summary>
    public void Prepare()
    {
        if (!IsActive || _projector is not null)
            return;
        if (Film is { } film)
            _projector = new(film);
        else
            _lacksFilm = true;
    }

    /// <summary>Continues the film after a pause, or else starts it from the beginning. If necessary it is prepared first.</summary>
    public void Play()
    {
        if (IsPlaying)
            return;
        Prepare();
        if (_projector is null)
            return;
        IsPlaying = true;
        if (_position >= Length)
            SetPosition(0);
        if (IsPrepared)
            Start();
    }

    public void Pause()
    {
        if (IsPlaying)
            StopAt(Time);
    }

    /// <summary>Stops the film, returns to its beginning, and frees what is only needed for playing.</summary>
    public void Stop()
    {
        StopAt(0);
        _texture?.Disconnect();
        _projector?.Dispose();
        _projector = null;
        _origin = _due = 0;
        IsPrepared = false;
    }

    public override void Advance(float seconds)
    {
        if (_lacksFilm)
        {
            _lacksFilm = false;
            Raise(VideoEvent.Failed, VideoError.NoFilm);
        }
        else if (_projector is null)
            return;
        else if (Film is null)
            Stop();
        else if (IsPrepared)
            Continue();
        else
            FinishPreparing();
    }

    protected override void OnDisabled() => Stop();

    protected override void OnDestroyed()
    {
        _texture?.Destroy();
        if (_sound.IsAlive())
            _sound.Destroy();
    }

    private void FinishPreparing()
    {
        if (_projector!.Show(0, out var isDamaged) < 0)
        {
            if (isDamaged)
                Fail(VideoError.Damaged);
            return;
        }
        _texture = _texture.Alive() ?? new(Width, Height) { Name = Film!.Name };
        IsPrepared = true;
        if (IsPlaying)
            Start();
        ShowCurrentPicture();
        Raise(VideoEvent.Prepared);
    }

    private void Continue()
    {
        if (IsPlaying)
            _sound!.FollowDevice();
        var isOver = IsPlaying && !_sound!.IsPlaying;
        if (isOver)
            StopAt(Length);
        var isNewRound = IsPlaying && _sound!.Rounds > _rounds;
        if (isNewRound)
            _rounds = _sound!.Rounds;

        ShowCurrentPicture();
        if (_texture!.IsDamaged)
            Fail(VideoError.Damaged);
        else if (isOver || isNewRound)
            Raise(VideoEvent.RoundEnded);
    }

    private void ShowCurrentPicture()
    {
        var rounds = IsPlaying ? _sound!.Rounds : 0L;
        // The sound's position may be corrected backwards a little: the pictures wait then.
        _due = Math.Max(_due, _origin + rounds * _film!.Count + _film.PictureAt(Time));
        _texture!.Show(_projector!, _due);
    }

    private void Start()
    {
        _sound = _sound.Alive() ?? Add<AudioSource>();
        (_sound.Clip, _sound.Volume, _sound.Pitch, _sound.Loop) = (_film!.Sound, _volume, _speed, _loop);
        _sound.PlayFrom(_position);
    }

    private void StopAt(float position)
    {
        IsPlaying = false;
        _sound?.Stop();
        SetPosition(position);
    }

    /// <summary>Sets the position. Picture numbers only increase, so an earlier picture gets its number in the next loop.</summary>
    private void SetPosition(float position)
    {
        (_position, _rounds) = (position, 0);
        if (_film is null)
            return;
        var picture = _due % _film.Count;
        _origin = _due - picture + (_film.PictureAt(position) < picture ? _film.Count : 0);
    }

    private void Fail(VideoError error)
    {
        Stop();
        Raise(VideoEvent.Failed, error);
    }

    /// <summary>Must be the last call of each step, since listeners may do anything with the player.</summary>
    private void Raise(VideoEvent type, VideoError error = VideoError.None)
    {
        if (type == VideoEvent.Prepared)
            Prepared?.Invoke(this);
        else if (type == VideoEvent.RoundEnded)
            RoundEnded?.Invoke(this);
        Happened?.Invoke(this, type, error);
    }
}
