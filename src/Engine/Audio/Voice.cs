using SDL;
using static SDL.SDL3;

namespace Zvk.Engine.Audio;

/// <summary>
/// One playback of a clip. The game's thread sets the public fields; the speaker's thread follows them, feeds the device, and ends the
/// voice with its clip.
/// </summary>
internal sealed unsafe class Voice(AudioClip clip, double start)
{
    /// <summary>How much sound the device gets in advance, in seconds: more than the longest pause of the feeding thread.</summary>
    private const float Ahead = 0.1f;

    /// <summary>Stopped sounds fade out over this time, in seconds: cut off in the middle of a wave they would click.</summary>
    private const float FadeTime = 0.05f;
    private const int LongestFadeMilliseconds = 300;

    public volatile float Volume = 1;
    public volatile float Pitch = 1;
    public volatile bool Loops;
    public volatile bool IsPaused;
    public volatile bool IsStopped;

    /// <summary>Shared by all voices, since one thread feeds them. Its length can be divided by any number of channels from 1 to 8.</summary>
    private static readonly float[] _block = new float[840 * 8];

    private SampleReader? _reader;
    private SDL_AudioStream* _stream;
    private double _heard = double.NaN;
    private long _framesGiven;
    private bool _bound;
    private bool _atEnd;

    /// <summary>
    /// When the fade-out ends at the latest, in the system's milliseconds, since a device may stand still; 0 until the voice is stopped.
    /// </summary>
    private long _fadeEnd;

    /// <summary>
    /// The position that the device has played, in seconds from the beginning of the clip. While the clip loops, it goes on beyond the end. NaN
    /// before the first sound and after the last. Any thread may read it.
    /// </summary>
    public double Heard => Volatile.Read(ref _heard);

    /// <summary>
    /// Gives the device more sound, or without a device only reads it. False when the voice has ended. Only for the speaker's thread, like
    /// <see cref="Close"/>.
    /// </summary>
    public bool Feed(SDL_AudioDeviceID device)
    {
        if (IsStopped || clip.IsDestroyed)
            return FadeOut(device);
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
        if (device == 0)
            return true;
        if (_bound == IsPaused)
        {
            _bound = !IsPaused;
            if (_bound)
                SDL_BindAudioStream(device, _stream);
            else
                SDL_UnbindAudioStream(_stream);
        }
        UpdateHeard(device);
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

    /// <summary>
    /// Replaces the sound that the device was to play next by its first moment, which fades to silence. False when that is over.
    /// </summary>
    private bool FadeOut(SDL_AudioDeviceID device)
    {
        if (!_bound)
            return false;
        if (_fadeEnd == 0)
        {
            _fadeEnd = Environment.TickCount64 + LongestFadeMilliseconds;
            SDL_UnbindAudioStream(_stream);
            SDL_AudioSpec format;
            SDL_GetAudioStreamFormat(_stream, null, &format);
            format.format = SDL_AUDIO_F32;
            SDL_SetAudioStreamFormat(_stream, null, &format);
            var frames = Math.Min((int)(FadeTime * format.freq), _block.Length / format.channels);
            fixed (float* samples = _block)
            {
                var count = Math.Max(0, SDL_GetAudioStreamData(_stream, (nint)samples, frames * format.channels * sizeof(float)) / sizeof(float));
                for (var i = 0; i < count; i++)
                    samples[i] *= 1 - (float)i / count;
                SDL_ClearAudioStream(_stream);
                SDL_SetAudioStreamGain(_stream, 1);
                SDL_SetAudioStreamFrequencyRatio(_stream, 1);
                SDL_SetAudioStreamFormat(_stream, &format, null);
                SDL_PutAudioStreamData(_stream, (nint)samples, count * sizeof(float));
            }
            SDL_FlushAudioStream(_stream);
            SDL_BindAudioStream(device, _stream);
        }
        return Environment.TickCount64 < _fadeEnd && SDL_GetAudioStreamAvailable(_stream) > 0;
    }

    /// <summary>Updates <see cref="Heard"/>. What the device has taken is heard later: on average after one and a half of its blocks.</summary>
    private void UpdateHeard(SDL_AudioDeviceID device)
    {
        var taken = FramesTaken;
        if (taken <= 0 || IsPaused)
            return;
        SDL_AudioSpec format;
        int block;
        var waiting = SDL_GetAudioDeviceFormat(device, &format, &block) ? 1.5 * block / format.freq * Pitch : 0;
        Volatile.Write(ref _heard, Math.Max(start, start + (double)taken / clip.Format.Rate - waiting));
    }

    private long FramesTaken => _framesGiven - SDL_GetAudioStreamQueued(_stream) / (clip.Format.Channels * sizeof(float));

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
                _framesGiven += count / clip.Format.Channels;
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
