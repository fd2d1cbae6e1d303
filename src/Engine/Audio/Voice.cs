using SDL;
using static SDL.SDL3;

namespace Zvk.Engine.Audio;

/// <summary>
/// One playing of a clip. The game sets how it should sound; the speaker's thread does the rest and ends it with its clip.
/// </summary>
internal sealed unsafe class Voice(AudioClip clip, double start)
{
    /// <summary>Sound ready for the device: longer than any pause of the feeding thread, in seconds.</summary>
    private const float Ahead = 0.1f;

    /// <summary>What is stopped sinks for so long, in seconds: broken off in the middle of a wave it would click.</summary>
    private const float Sinking = 0.05f;
    private const int LongestSinking = 300;

    /// <summary>In milliseconds. A short clip that begins anew takes longer to open than to play, and others wait for their turn.</summary>
    private const int LongestTurn = 20;

    public volatile float Volume = 1;
    public volatile float Pitch = 1;
    public volatile bool Loops;
    public volatile bool IsPaused;
    public volatile bool IsStopped;

    /// <summary>Shared, since one thread feeds all. Whole frames fit, whether they have one channel or eight.</summary>
    private static readonly float[] _block = new float[840 * 8];

    private SampleReader? _reader;
    private SDL_AudioStream* _stream;
    private double _heard = double.NaN;
    private long _framesGiven;
    private bool _bound;
    private bool _atEnd;

    /// <summary>When it is over at the latest, in the system's milliseconds, since a device may stand still; 0 until it is stopped.</summary>
    private long _over;

    /// <summary>
    /// How far the device has come, in seconds from the beginning of the clip, and on beyond its end while it loops. Not a number before the
    /// first sound and after the last. Any thread.
    /// </summary>
    public double Heard => Volatile.Read(ref _heard);

    /// <summary>False when it is over. On the speaker's thread, as is <see cref="Close"/>.</summary>
    public bool Feed(SDL_AudioDeviceID device)
    {
        if (IsStopped || clip.IsDestroyed)
            return Sink(device);
        if (_reader is null && (_reader = clip.Open(start)) is null)
            return true;
        if (_stream is null)
        {
            var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = clip.Format.Channels, freq = clip.Format.Rate };
            _stream = SDL_CreateAudioStream(&format, &format);
        }
        SDL_SetAudioStreamGain(_stream, Volume);
        SDL_SetAudioStreamFrequencyRatio(_stream, Pitch);
        Fill();
        if (_bound == IsPaused)
        {
            _bound = !IsPaused;
            if (_bound)
                SDL_BindAudioStream(device, _stream);
            else
                SDL_UnbindAudioStream(_stream);
        }
        Listen(device);
        return !_atEnd || SDL_GetAudioStreamAvailable(_stream) > 0;
    }

    public void Close()
    {
        if (_stream is not null)
            SDL_DestroyAudioStream(_stream);
        _stream = null;
        _reader?.Dispose();
        Volatile.Write(ref _heard, double.NaN);
    }

    /// <summary>The next moment of what the device would have heard is all that is left, and it grows silent.</summary>
    private bool Sink(SDL_AudioDeviceID device)
    {
        if (!_bound)
            return false;
        if (_over == 0)
        {
            _over = Environment.TickCount64 + LongestSinking;
            SDL_UnbindAudioStream(_stream);
            SDL_AudioSpec heard;
            SDL_GetAudioStreamFormat(_stream, null, &heard);
            heard.format = SDL_AUDIO_F32;
            SDL_SetAudioStreamFormat(_stream, null, &heard);
            var frames = Math.Min((int)(Sinking * heard.freq), _block.Length / heard.channels);
            fixed (float* samples = _block)
            {
                var count = Math.Max(0, SDL_GetAudioStreamData(_stream, (nint)samples, frames * heard.channels * sizeof(float)) / sizeof(float));
                for (var i = 0; i < count; i++)
                    samples[i] *= 1 - (float)i / count;
                SDL_ClearAudioStream(_stream);
                SDL_SetAudioStreamGain(_stream, 1);
                SDL_SetAudioStreamFrequencyRatio(_stream, 1);
                SDL_SetAudioStreamFormat(_stream, &heard, null);
                SDL_PutAudioStreamData(_stream, (nint)samples, count * sizeof(float));
            }
            SDL_FlushAudioStream(_stream);
            SDL_BindAudioStream(device, _stream);
        }
        return Environment.TickCount64 < _over && SDL_GetAudioStreamAvailable(_stream) > 0;
    }

    /// <summary>What the device has taken waits there for its turn, on average as long as one and a half of its blocks last.</summary>
    private void Listen(SDL_AudioDeviceID device)
    {
        var taken = _framesGiven - SDL_GetAudioStreamQueued(_stream) / (clip.Format.Channels * sizeof(float));
        if (taken <= 0 || IsPaused)
            return;
        SDL_AudioSpec heard;
        int block;
        var waiting = SDL_GetAudioDeviceFormat(device, &heard, &block) ? 1.5 * block / heard.freq * Pitch : 0;
        Volatile.Write(ref _heard, Math.Max(start, start + (double)taken / clip.Format.Rate - waiting));
    }

    private void Fill()
    {
        var enough = Ahead * Pitch * clip.Format.Rate * clip.Format.Channels * sizeof(float);
        var restarted = false;
        var end = Environment.TickCount64 + LongestTurn;
        while (!_atEnd && SDL_GetAudioStreamQueued(_stream) < enough)
        {
            var count = _reader!.Read(_block);
            if (count > 0)
            {
                fixed (float* samples = _block)
                    SDL_PutAudioStreamData(_stream, (nint)samples, count * sizeof(float));
                _framesGiven += count / clip.Format.Channels;
                restarted = false;
            }
            else if (Loops && !restarted && clip.Open(0) is { } again)
            {
                _reader.Dispose();
                _reader = again;
                restarted = true;
                if (Environment.TickCount64 > end)
                    return;
            }
            else
            {
                _atEnd = true;
                SDL_FlushAudioStream(_stream);
            }
        }
    }
}
