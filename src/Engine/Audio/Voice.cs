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

    public volatile float Volume = 1;
    public volatile float Pitch = 1;
    public volatile bool Loops;
    public volatile bool IsPaused;
    public volatile bool IsStopped;

    /// <summary>Shared, since one thread feeds all. Whole frames fit, whether they have one channel or eight.</summary>
    private static readonly float[] _block = new float[840 * 8];

    private SampleReader? _reader;
    private SDL_AudioStream* _stream;
    private bool _bound;
    private bool _atEnd;

    /// <summary>False when it is over. On the speaker's thread, as is <see cref="Close"/>.</summary>
    public bool Feed(SDL_AudioDeviceID device)
    {
        if (IsStopped || clip.IsDestroyed)
            return false;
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
        return !_atEnd || SDL_GetAudioStreamAvailable(_stream) > 0;
    }

    public void Close()
    {
        if (_stream is not null)
            SDL_DestroyAudioStream(_stream);
        _stream = null;
        _reader?.Dispose();
    }

    private void Fill()
    {
        var enough = Ahead * Pitch * clip.Format.Rate * clip.Format.Channels * sizeof(float);
        var restarted = false;
        while (!_atEnd && SDL_GetAudioStreamQueued(_stream) < enough)
        {
            var count = _reader!.Read(_block);
            if (count > 0)
            {
                fixed (float* samples = _block)
                    SDL_PutAudioStreamData(_stream, (nint)samples, count * sizeof(float));
                restarted = false;
            }
            else if (Loops && !restarted && clip.Open(0) is { } again)
            {
                _reader.Dispose();
                _reader = again;
                restarted = true;
            }
            else
            {
                _atEnd = true;
                SDL_FlushAudioStream(_stream);
            }
        }
    }
}
