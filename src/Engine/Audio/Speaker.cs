using System.Collections.Concurrent;
using SDL;
using Zvk.Engine.Platform;
using static SDL.SDL3;

namespace Zvk.Engine.Audio;

/// <summary>
/// The thread that feeds the sound device. Whether a clip is playing depends on the game's clock, so the game behaves the same with a
/// device, without one, and while this is off. Only films follow the clock of the device.
/// </summary>
public static class Speaker
{
    private static readonly TimeSpan _interval = TimeSpan.FromMilliseconds(10);
    private static readonly TimeSpan _longestBlock = TimeSpan.FromSeconds(2);
    private static readonly ConcurrentQueue<Voice> _new = new();
    private static readonly AutoResetEvent _wake = new(false);
    private static Thread? _thread;
    private static volatile bool _closing;

    /// <summary>Whether sounds are sent to the device. The program turns it on when somebody may be listening.</summary>
    public static bool IsOn { get; set; }

    /// <summary>Stops all sounds and closes the device; the next sound opens it again.</summary>
    public static void Close()
    {
        _closing = true;
        _wake.Set();
        if (_thread?.Join(_longestBlock) == false)
        {
            // The thread hangs in a damaged file or in the device. Nothing may wait for that, least of all the end of the program.
            Log.Warning("The sound thread doesn't respond any more");
            IsOn = false;
            return;
        }
        _thread = null;
        _closing = false;
        _new.Clear();
    }

    internal static void Play(Voice voice)
    {
        if (!IsOn)
            return;
        _new.Enqueue(voice);
        if (_thread is null)
        {
            SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
            _thread = new Thread(Feed) { IsBackground = true, Name = "Speaker", Priority = ThreadPriority.AboveNormal };
            _thread.Start();
        }
        _wake.Set();
    }

    /// <summary>Wakes the thread, so that a change is heard at once.</summary>
    internal static void Wake() => _wake.Set();

    private static unsafe void Feed()
    {
        var device = SDL_OpenAudioDevice(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, null);
        if (device == 0)
            Log.Info($"The game plays on without sound: {SDL_GetError()}");
        var voices = new List<Voice>();
        while (!_closing || voices.Count > 0)
        {
            // Opening a file takes a while. All new ones are opened before any of them is heard, so that layers of music run in step.
            while (_new.TryDequeue(out var voice))
            {
                if (device != 0 && TryFeed(voice, default))
                    voices.Add(voice);
                else
                    voice.Close();
            }
            for (var i = voices.Count - 1; i >= 0; i--)
            {
                // Never written as false: that could undo a stop that the game's thread sets at this moment.
                if (_closing)
                    voices[i].IsStopped = true;
                if (TryFeed(voices[i], device))
                    continue;
                voices[i].Close();
                voices.RemoveAt(i);
            }
            _wake.WaitOne(voices.Count > 0 || _closing ? _interval : Timeout.InfiniteTimeSpan);
        }
        if (device != 0)
            SDL_CloseAudioDevice(device);
    }

    /// <summary>False when the voice has ended.</summary>
    private static bool TryFeed(Voice voice, SDL_AudioDeviceID device)
    {
        try
        {
            return voice.Feed(device);
        }
        catch (Exception error)
        {
            // A damaged file only ends its own sound.
            Log.Exception(error);
            return false;
        }
    }
}
