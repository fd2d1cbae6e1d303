using Zvk.Engine.Animation;
using Zvk.Engine.Audio;
using Zvk.Engine.Graphics;
using Zvk.Engine.Objects;
using Zvk.Engine.Templates;

namespace Zvk.Engine.Films;

public enum VideoEvent
{
    Prepared,

    /// <summary>The film begins again, or is over.</summary>
    RoundEnded,

    /// <summary>The film can't go on; the last good picture stays.</summary>
    Failed,
}

public enum VideoError
{
    None,

    /// <summary>There is no film to play.</summary>
    NoFilm,

    /// <summary>Its file is damaged, or cut short.</summary>
    Damaged,
}

/// <summary>
/// Plays a film: the sound is heard, and the pictures follow it on <see cref="Texture"/>. Like a sound it goes on while the game's time
/// stands still. Disabled, it stops.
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

    /// <summary>That is told in the next frame: whoever then tries again at once would be told again and again.</summary>
    private bool _lacksFilm;

    /// <summary>The place at which it goes on, while it doesn't play.</summary>
    private float _moment;

    // Pictures are counted on through all rounds: the one that is due, and the first of the round in which the sound was started or moved.
    private long _due;
    private long _origin;

    /// <summary>Since then, as far as they have been told of.</summary>
    private int _rounds;

    /// <summary>The film can be shown: from here on the player has a texture.</summary>
    public event EventHandler? Prepared;

    /// <summary>The film begins again, or is over.</summary>
    public event EventHandler? RoundEnded;

    /// <summary>Tells all of it, and what went wrong.</summary>
    public event PlugInEventHandler? Happened;

    /// <summary>Another one ends what is playing.</summary>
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
            var now = Time;
            _loop = value;
            _sound?.Loop = value;
            Place(now);
        }
    }

    /// <summary>2 is twice as fast, and the sound an octave up. Within 0.01 and 100.</summary>
    public float Speed
    {
        get => _speed;
        set
        {
            _speed = float.IsFinite(value) ? Math.Clamp(value, 0.01f, 100) : _speed;
            _sound?.Pitch = _speed;
        }
    }

    /// <summary>1 leaves the sound as it is.</summary>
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

    /// <summary>The picture of this moment, for widgets and materials. Null until it is prepared; the last one stays when the film stops.</summary>
    public Texture? Texture => _texture;

    /// <summary>The first picture is there, and the others follow in time.</summary>
    public bool IsPrepared { get; private set; }

    /// <summary>Also true while it is still being prepared for that.</summary>
    public bool IsPlaying { get; private set; }

    /// <summary>Where in the film it is, in seconds. Set, it goes there, playing or not.</summary>
    [Momentary]
    public float Time
    {
        get => IsPlaying && IsPrepared ? _sound!.Time : _moment;
        set
        {
            if (!float.IsFinite(value))
                return;
            Place(Math.Clamp(value, 0, Length));
            _sound?.Time = _moment;
        }
    }

    /// <summary>Decodes the first pictures, so that it begins at once when it is played.</summary>
    public void Prepare()
    {
        if (!IsActive || _projector is not null)
            return;
        if (Film is { } film)
            _projector = new(film);
        else
            _lacksFilm = true;
    }

    /// <summary>On from where it was paused, else from the beginning. Prepares it first if need be.</summary>
    public void Play()
    {
        if (IsPlaying)
            return;
        Prepare();
        if (_projector is null)
            return;
        IsPlaying = true;
        if (_moment >= Length)
            Place(0);
        if (IsPrepared)
            Start();
    }

    public void Pause()
    {
        if (IsPlaying)
            Halt(Time);
    }

    /// <summary>Back to the beginning. What it needs while it plays is given back.</summary>
    public void Stop()
    {
        Halt(0);
        _texture?.Leave();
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
            Tell(VideoEvent.Failed, VideoError.NoFilm);
        }
        else if (_projector is null)
            return;
        else if (Film is null)
            Stop();
        else if (IsPrepared)
            GoOn();
        else
            Await();
    }

    protected override void OnDisabled() => Stop();

    protected override void OnDestroyed()
    {
        _texture?.Destroy();
        if (_sound.IsAlive())
            _sound.Destroy();
    }

    private void Await()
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
        ShowNow();
        Tell(VideoEvent.Prepared);
    }

    private void GoOn()
    {
        if (IsPlaying)
            _sound!.FollowDevice();
        var isOver = IsPlaying && !_sound!.IsPlaying;
        if (isOver)
            Halt(Length);
        var isNewRound = IsPlaying && _sound!.Rounds > _rounds;
        if (isNewRound)
            _rounds = _sound!.Rounds;

        ShowNow();
        if (_texture!.IsDamaged)
            Fail(VideoError.Damaged);
        else if (isOver || isNewRound)
            Tell(VideoEvent.RoundEnded);
    }

    private void ShowNow()
    {
        var rounds = IsPlaying ? _sound!.Rounds : 0L;
        // The sound may correct itself backwards a little; pictures wait then.
        _due = Math.Max(_due, _origin + rounds * _film!.Count + _film.PictureAt(Time));
        _texture!.Show(_projector!, _due);
    }

    private void Start()
    {
        _sound = _sound.Alive() ?? Add<AudioSource>();
        (_sound.Clip, _sound.Volume, _sound.Pitch, _sound.Loop) = (_film!.Sound, _volume, _speed, _loop);
        _sound.PlayFrom(_moment);
    }

    private void Halt(float moment)
    {
        IsPlaying = false;
        _sound?.Stop();
        Place(moment);
    }

    /// <summary>Pictures go forward only: what lies behind comes in the next round.</summary>
    private void Place(float moment)
    {
        (_moment, _rounds) = (moment, 0);
        if (_film is null)
            return;
        var picture = _due % _film.Count;
        _origin = _due - picture + (_film.PictureAt(moment) < picture ? _film.Count : 0);
    }

    private void Fail(VideoError error)
    {
        Stop();
        Tell(VideoEvent.Failed, error);
    }

    /// <summary>Last in each step, since whoever hears of it may do anything.</summary>
    private void Tell(VideoEvent type, VideoError error = VideoError.None)
    {
        if (type == VideoEvent.Prepared)
            Prepared?.Invoke(this);
        else if (type == VideoEvent.RoundEnded)
            RoundEnded?.Invoke(this);
        Happened?.Invoke(this, type, error);
    }
}
