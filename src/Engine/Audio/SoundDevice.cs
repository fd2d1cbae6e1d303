using System.Diagnostics;
using SDL;
using Zvk.Engine.Platform;
using static SDL.SDL3;

namespace Zvk.Engine.Audio;

/// <summary>
/// The device that plays the game's sounds. When it is unplugged, SDL changes to another one by itself. But SDL never connects to a sound
/// server twice: after the server has ended, all of SDL's sound must be started again. Only for the speaker's thread.
/// </summary>
internal sealed unsafe class SoundDevice
{
    /// <summary>How often this looks whether the server is still there, and then whether it is back.</summary>
    public static readonly TimeSpan LookInterval = TimeSpan.FromSeconds(1);

    /// <summary>If a device is opened before PipeWire has found its devices, the call blocks for 30 seconds and fails.</summary>
    private static readonly TimeSpan _startOfServer = TimeSpan.FromSeconds(1);

    /// <summary>
    /// SDL's name of the server that plays the sound, or a list of those that may be started later. Null without one: SDL then finds a
    /// device that comes back by itself.
    /// </summary>
    private string? _server;
    private long _lastLook;
    private long _closedAt;
    private bool _isSilent;
    private bool _hasPlayed;

    public SoundDevice()
    {
        if (TryOpen())
            return;
        Log.Info($"The game plays on without sound: {SDL_GetError()}");
        if (OperatingSystem.IsLinux() && SDL_GetHint(SDL_HINT_AUDIO_DRIVER) is null)
            _server = string.Join(',', Servers);
    }

    /// <summary>SDL's names of all sound servers.</summary>
    internal static List<string> Servers { get; } = ["pipewire", "pulseaudio"];

    /// <summary>0 while there is none.</summary>
    public SDL_AudioDeviceID Id { get; private set; }

    /// <summary>Whether there is no device now, but a sound server may bring one.</summary>
    public bool MayComeBack => Id == 0 && _server is not null;

    /// <summary>
    /// Whether the sound server has ended. It takes two looks to be sure, since SDL needs a moment to change to another device.
    /// </summary>
    public bool IsLost(List<Voice> voices)
    {
        if (_server is null || Stopwatch.GetElapsedTime(_lastLook) < LookInterval)
            return false;
        _lastLook = Stopwatch.GetTimestamp();
        var wasSilent = _isSilent;
        // After the end of PulseAudio, SDL seems to play on, but no longer lists the device. After that of PipeWire, all sounds stand still.
        _isSilent = Id == 0 || (_server == "pipewire" ? StandsStill(voices) : !IsListed());
        return _isSilent && wasSilent;
    }

    /// <summary>
    /// Connects to the sound server again; false if it isn't back yet, or the game's thread hasn't dealt with its end. All voices must be closed.
    /// </summary>
    public bool TryReconnect()
    {
        if (Id != 0)
        {
            Close();
            _closedAt = Stopwatch.GetTimestamp();
            Log.Info("The sound server has ended. The game plays on without sound until the server is back");
        }
        // SDL still has to tell the game's thread that the device is gone, when that thread next collects events. If sound had ended by
        // then, this would crash.
        if (SystemEvents.LastCollected < _closedAt)
            return false;
        // Otherwise SDL would open the sound card itself, and the server couldn't use it when it starts.
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, _server!);
        lock (SystemEvents.Collecting)
        {
            if (SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO) != 0)
                SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
            if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
                return false;
        }
        Thread.Sleep(_startOfServer);
        return TryOpen();
    }

    public void Close()
    {
        if (Id != 0)
            SDL_CloseAudioDevice(Id);
        Id = 0;
    }

    private bool TryOpen()
    {
        Id = SDL_OpenAudioDevice(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, null);
        if (Id == 0)
            return false;
        _server = Servers.Find(static server => server == SDL_GetCurrentAudioDriver());
        _isSilent = _hasPlayed = false;
        return true;
    }

    private bool IsListed()
    {
        var name = SDL_GetAudioDeviceName(Id);
        using var devices = SDL_GetAudioPlaybackDevices();
        for (var i = 0; i < (devices?.Count ?? 0); i++)
        {
            if (SDL_GetAudioDeviceName(devices![i]) == name)
                return true;
        }
        return false;
    }

    /// <summary>
    /// Whether the device has stopped in the middle of playing. One that hasn't played since it was opened may only be suspended.
    /// </summary>
    private bool StandsStill(List<Voice> voices)
    {
        var most = -1L;
        foreach (var voice in voices)
            most = Math.Max(most, voice.CountTaken());
        _hasPlayed |= most > 0;
        return _hasPlayed && most == 0;
    }
}
