/*
 * Turns a whole WAV file into interleaved float samples: SDL parses it and converts the sample
 * format, while channels and rate stay as they are.
 */
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Zvk.Engine.Audio;

internal static unsafe class WavFile
{
    /// <summary>Null for anything but a WAV file.</summary>
    public static (float[] Samples, int Channels, int Rate)? Read(ReadOnlySpan<byte> file)
    {
        SDL_AudioSpec spec;
        byte* raw;
        byte* samples;
        uint length;
        int wanted;
        fixed (byte* bytes = file)
        {
            if (file.IsEmpty || !SDL_LoadWAV_IO(SDL_IOFromConstMem((nint)bytes, (nuint)file.Length), true, &spec, &raw, &length))
                return null;
        }
        // The length is in bytes: 400 bytes of 16-bit stereo, at 4 per frame, make 100 frames.
        // Checked before converting, since 8-bit samples grow fourfold as floats.
        if (!new AudioFormat(spec.channels, spec.freq, length / Math.Max(1, (int)SDL_AUDIO_FRAMESIZE(spec))).IsSound)
        {
            SDL_free(raw);
            return null;
        }
        var floats = spec with { format = SDL_AUDIO_F32 };
        var converted = SDL_ConvertAudioSamples(&spec, raw, (int)length, &floats, &samples, &wanted);
        SDL_free(raw);
        if (!converted)
            return null;
        // Here wanted counts bytes, four per float. The managed copy must exist before SDL's
        // buffer is freed.
        var result = MemoryMarshal.Cast<byte, float>(new ReadOnlySpan<byte>(samples, wanted)).ToArray();
        SDL_free(samples);
        return (result, spec.channels, spec.freq);
    }
}
