/*
 * Checks sounds in two ways. Most tests step the game with Frames and compare the position, length
 * or state of an AudioSource with the time that passed, so they need no sound device. Two tests
 * open an SDL device: one records into a file and examines the samples, the other plays a film's
 * sound on a device with large blocks. Both change settings of the whole process, so they call
 * Silence in a finally block. Tone and Wav build the input, and two Ogg files lie beside the
 * tests.
 */
using System.Runtime.InteropServices;
using SDL;
using Zvk.Engine.Audio;
using Zvk.Engine.Frame;
using Zvk.Engine.Platform;
using static SDL.SDL3;

namespace Zvk.Tests.Engine.Audio;

public class AudioTests : EngineTest
{
    private const int Rate = 8000;

    private static readonly byte[] _bell = File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "Audio", "bell.ogg"));

    private static AudioSource Source(AudioClip? clip)
    {
        var source = new SceneObject("source").Add<AudioSource>();
        source.Clip = clip;
        return source;
    }

    /// <summary>A plain tone of one channel.</summary>
    private static AudioClip Tone(float seconds, float height = 440, float loudness = 0.5f) =>
        new("tone", [.. Enumerable.Range(0, (int)(seconds * Rate)).Select(i => loudness * MathF.Sin(i * MathF.Tau * height / Rate))], 1, Rate);

    [Fact]
    public void A_sound_plays_once_by_the_clock_of_the_game()
    {
        var source = Source(Tone(1));
        source.Play();
        // Three frames reach 0.9 s of a clip of 1 s. The fourth would reach 1.2 s, so the sound
        // ends and its position returns to 0.
        Frames(3, seconds: 0.3f);
        Assert.True(source.IsPlaying);
        Assert.Equal(0.9f, source.Time, 1e-3f);
        Frames(1, seconds: 0.3f);
        Assert.False(source.IsPlaying);
        Assert.Equal(0, source.Time);
    }

    [Fact]
    public void A_sound_keeps_its_position_when_it_is_paused_or_changes_its_pitch()
    {
        var source = Source(Tone(1));
        source.Loop = true;
        source.Play();
        Frames(1, seconds: 0.5f);
        source.Pitch = 2;
        // The new pitch counts only from here: 0.5 + 0.4 × 2 = 1.3 s, which the loop turns into
        // 0.3 s.
        Frames(1, seconds: 0.4f);
        Assert.Equal(0.3f, source.Time, 1e-3f);
        source.Pause();
        Frames(5, seconds: 0.5f);
        Assert.False(source.IsPlaying);
        source.Play();
        Assert.Equal(0.3f, source.Time, 1e-3f);
        // Continues from the kept position at the doubled pitch: 0.3 + 0.1 × 2 = 0.5 s.
        Frames(1, seconds: 0.1f);
        Assert.Equal(0.5f, source.Time, 1e-3f);

        // The source was playing until now. Disabling ends that, and enabling alone must not start
        // it again.
        source.Enabled = false;
        source.Enabled = true;
        Assert.False(source.IsPlaying);
    }

    [Fact]
    public void Sound_files_are_read_and_anything_else_is_refused()
    {
        var bell = AudioClip.Read("bell", _bell)!;
        Assert.Equal(65400 / 44100f, bell.Length, 1e-4f);
        // The length is known as soon as Read returns, but the samples are decoded in the
        // background. Loudness can only be checked once they are there.
        Assert.True(BackgroundWork.Wait(TimeSpan.FromSeconds(20)));
        Assert.False(bell.IsLoading);
        var source = Source(bell);
        source.Play();
        Frames(1, seconds: 0.1f);
        Assert.InRange(source.Loudness, 0.01f, 1);

        // Six samples in two channels are three moments of sound, hence 3 / Rate seconds.
        var wav = AudioClip.Read("wav", Wav([0, 16384, -16384, 0, 32767, 0]))!;
        Assert.Equal(3f / Rate, wav.Length, 1e-6f);

        Assert.Null(AudioClip.Read("text", "Lanternport"u8.ToArray()));
        Assert.Null(AudioClip.Read("nothing", ReadOnlyMemory<byte>.Empty));
        Assert.Null(AudioClip.Read("cut", _bell.AsMemory(0, 40)));
    }

    /// <summary>Without a limit the decoder would look for the next page of this file forever.</summary>
    [Fact]
    public void A_damaged_sound_file_stays_silent_and_blocks_nothing()
    {
        var clip = AudioClip.Read("damaged", File.ReadAllBytes(Path.Combine(AppContext.BaseDirectory, "Audio", "damaged.ogg")))!;
        Assert.True(BackgroundWork.Wait(TimeSpan.FromSeconds(20)));
        Assert.False(clip.IsLoading);
    }

    /// <summary>
    /// 54785 samples are one moment of sound in 54785 channels. The count exceeds a signed short,
    /// but the cast in Wav keeps its 16 bits, so an unsigned reader sees 54785 again. The block
    /// size of 109570 doesn't fit and is stored as 44034.
    /// </summary>
    [Theory]
    [InlineData(8, true)]
    [InlineData(54785, false)]
    public void A_wav_has_up_to_8_channels(int channels, bool isSound) =>
        Assert.Equal(isSound, AudioClip.Read("wav", Wav(new short[54785], channels)) is not null);

    /// <summary>The decoder would make noise of it.</summary>
    [Fact]
    public void An_ogg_with_surround_sound_is_refused()
    {
        // Copies the bytes, because the other tests share the array. In an Ogg Vorbis file, index
        // 39 holds the number of channels: 28 bytes of page header, 7 of packet signature and 4 of
        // version come before it.
        byte[] surround = [.. _bell];
        surround[39] = 6;
        Assert.Null(AudioClip.Read("surround", surround));
    }

    /// <summary>
    /// The count is what remains behind the first sample, limited by the buffer of 500: 65400 -
    /// 65000 = 400, and nothing remains at the very end.
    /// </summary>
    [Theory]
    [InlineData(30000, 500)]
    [InlineData(65000, 400)]
    [InlineData(65400, 0)]
    public void Music_can_begin_anywhere(int first, int count)
    {
        using var whole = new OggReader(_bell, 0);
        using var tail = new OggReader(_bell, first);
        var all = new float[65400];
        // One call may return less than the span has room for, so reading goes on until it returns
        // 0. The tail, in contrast, must deliver its whole count in a single call.
        for (int done = 0, more; (more = whole.Read(all.AsSpan(done))) > 0; done += more) { }
        var part = new float[500];
        Assert.Equal(count, tail.Read(part));
        Assert.Equal(all[first..(first + count)], part[..count]);
    }

    [Fact]
    public void A_playing_sound_reaches_the_sound_device()
    {
        var file = Path.GetTempFileName();
        PlayTo(file);
        try
        {
            var source = Source(Tone(0.1f));
            // The volume is raised only after Play, so the check of the peak also shows that a
            // change reaches a sound that is already playing.
            source.Volume = 0;
            source.Pitch = 2;
            source.Loop = true;
            source.Play();
            source.Volume = 0.5f;
            // Runs no frames: the device has to be fed without the game loop. At 176,400 bytes a
            // second the file needs a little over half a second, and the loop gives up after about
            // ten.
            for (var i = 0; i < 2000 && new FileInfo(file).Length < 100_000; i++)
                Thread.Sleep(5);
            // What the file holds after this call is checked last: 882 values of two channels are
            // 10 ms, which must stay at or below 0.08 although the tone peaks at 0.25.
            source.Stop();
        }
        finally
        {
            Silence();
        }
        // Closing the device while a sound plays logs no warning: it doesn't wait for the sound to end.
        Assert.Empty(Logged);

        var heard = MemoryMarshal.Cast<byte, short>(File.ReadAllBytes(file)).ToArray();
        File.Delete(file);
        // The clip lasts 0.05 s at that pitch: the first 0.1 s tell whether the loop joins.
        var left = heard.Where((_, i) => i % 2 == 0).SkipWhile(sample => sample == 0).Take(4410).ToArray();
        // The tone's loudness of 0.5 times the volume of 0.5 gives a peak of 0.25.
        Assert.InRange(left.Max() / 32768f, 0.24f, 0.26f);
        // Pitch 2 turns 440 Hz into 880 Hz, so 0.1 s holds 88 periods with one rise through zero
        // each. One may be lost at the border. A gap or jump where the loop joins would change the
        // count.
        Assert.InRange(left.Zip(left.Skip(1)).Count(pair => pair.First < 0 && pair.Second >= 0), 87, 88);
        // A sound that is stopped fades out quickly instead of ending in a click.
        Assert.InRange(heard.Reverse().SkipWhile(static sample => sample == 0).Take(882).Max() / 32768f, 0, 0.08f);
    }

    /// <summary>The position that such a device reports stops long before the end of the film.</summary>
    [Fact]
    public void A_film_ends_on_a_device_with_large_blocks()
    {
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "dummy", SDL_HintPriority.SDL_HINT_OVERRIDE);
        SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, "8192");
        Speaker.IsOn = true;
        try
        {
            var source = Source(AudioClip.OfFilm("film", default, 0.3));
            source.Play();
            // Real time and game time advance by the same 15 ms, since the source follows both the
            // device and the frames. 200 rounds are 3 s, ten times the length of the film.
            for (var i = 0; i < 200 && source.IsPlaying; i++)
            {
                Thread.Sleep(15);
                Frames(1, 0.015f);
                source.FollowDevice();
            }
            Assert.False(source.IsPlaying);
        }
        finally
        {
            Silence();
            SDL_ResetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES);
        }
    }

    /// <summary>
    /// Builds the smallest usual WAV file: a header of 44 bytes, then the samples. The size at the
    /// start leaves out its own first 8 bytes, hence 36 plus the data. Format 1 means uncompressed
    /// samples.
    /// </summary>
    private static byte[] Wav(short[] samples, int channels = 2)
    {
        var bytes = new MemoryStream();
        var writer = new BinaryWriter(bytes);
        writer.Write("RIFF"u8);
        writer.Write(36 + samples.Length * 2);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)channels);
        writer.Write(Rate);
        writer.Write(Rate * channels * 2);
        writer.Write((short)(channels * 2));
        writer.Write((short)16);
        writer.Write("data"u8);
        writer.Write(samples.Length * 2);
        foreach (var sample in samples)
            writer.Write(sample);
        return bytes.ToArray();
    }

    /// <summary>Opens a device that writes into a file: 16 bits, two channels, 44,100 Hz.</summary>
    private static void PlayTo(string file)
    {
        // The hints must be set before the device is opened, because SDL reads them at that
        // moment. The override priority also wins over an environment variable.
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "disk", SDL_HintPriority.SDL_HINT_OVERRIDE);
        SDL_SetHint(SDL_HINT_AUDIO_DISK_OUTPUT_FILE, file);
        // COUNT lies above the priority of any message, so SDL's audio category logs nothing.
        SDL_SetLogPriority((int)SDL_LogCategory.SDL_LOG_CATEGORY_AUDIO, SDL_LogPriority.SDL_LOG_PRIORITY_COUNT);
        Speaker.IsOn = true;
    }

    /// <summary>
    /// Ends the sound of both device tests. The driver hint is reset last, after the audio
    /// subsystem has ended, so that the next start of sound chooses its driver afresh.
    /// </summary>
    private static void Silence()
    {
        Speaker.Close();
        Speaker.IsOn = false;
        // SDL may still have to tell this thread that the device is gone. After the end of sound, that would crash.
        SystemEvents.Poll();
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        SDL_ResetHint(SDL_HINT_AUDIO_DRIVER);
    }
}
