using Zvk.Client.Content;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Engine.Audio;
using Zvk.Scripting;

namespace Zvk.Client.Core.Sound;

/// <summary>
/// Plays the game's sounds and music from sources that all exist from the start. Music changes by fading one track into
/// the other.
/// </summary>
public sealed class SoundManager : SingletonBehaviour<SoundManager>
{
    public const int DefaultPriority = 128;

    private const string SoundFolder = "Audio/";
    private const string MusicFolder = "Audio/Music/";

    /// <summary>The name of a music that is no music.</summary>
    public const string Silence = "null";

    private const int OneShotSources = 24;
    private const int StateSources = 4;

    /// <summary>What the player's full volume is.</summary>
    private const float Loudest = 0.8f;

    /// <summary>Voices of puppets are recorded more softly.</summary>
    private const float VoiceGain = 1.5f;

    /// <summary>A track has faded into the next after two thirds of a second.</summary>
    private const float FadesASecond = 1.5f;

    /// <summary>How fast the music follows a change of its volume, and when it has arrived.</summary>
    private const float FollowsASecond = 0.9f;
    private const float CloseEnough = 0.05f;

    /// <summary>The music that played when the managers went. After a patch it goes on from there, as if nothing had been.</summary>
    private static (string Name, float Time) _left = ("", 0);

    private readonly Dictionary<string, AudioClip> _clips = [];
    private readonly List<AudioSource> _oneShots = [];
    private readonly List<AudioSource> _music = [];
    private readonly List<AudioSource> _states = [];
    private readonly Queue<AudioClip> _list = new();
    private readonly HashSet<string> _playedThisFrame = [];
    private AudioSource _listSource = null!;

    private int _current;
    private string _musicName = "";

    /// <summary>1 when the music has just changed, down to 0 when only the new track is left.</summary>
    private float _fade;
    private float _fadedFrom;

    private float _musicVolume;
    private float _soundVolume;
    private float _wantedRate = 1;
    private float _rate = 1;

    /// <summary>
    /// Each name once a frame: many hits in one frame sound like one. Null when nothing plays.
    /// </summary>
    /// <param name="priority">The higher may cut off the lower when all sources are taken.</param>
    public AudioSource? PlaySound(string szSoundName, float rate = 1, int priority = DefaultPriority)
    {
        if (string.IsNullOrEmpty(szSoundName) || !_playedThisFrame.Add(szSoundName))
            return null;
        return PlayClipData(GetSoundClip(szSoundName), rate, priority);
    }

    public AudioSource? PlayClipData(AudioClip? clipData, float rate = 1, int priority = DefaultPriority)
    {
        if (clipData is null || FindSource(priority) is not { } source)
            return null;
        source.Priority = priority;
        source.Enabled = true;
        Play(source, clipData, _soundVolume * rate);
        return source;
    }

    public AudioClip? GetSoundClip(string szSoundName) => FindClip(SoundFolder + szSoundName);

    public void StopSound(AudioClip? clip)
    {
        if (clip is not null && _oneShots.Find(source => source.Enabled && source.Clip == clip && source.IsPlaying) is { } playing)
            Free(playing);
    }

    public void StopSound(string szSoundName) => StopSound(_clips.GetValueOrDefault(SoundFolder + szSoundName));

    public void StopAllSound() => _oneShots.ForEach(Free);

    /// <summary>Plays several sounds, separated by commas, one after the other. A single name needs its comma too.</summary>
    public void PlaySoundList(string szSoundNameList)
    {
        if (szSoundNameList == "")
            return;
        if (szSoundNameList.Contains(','))
        {
            _list.Clear();
            foreach (var name in szSoundNameList.Split(',', StringSplitOptions.RemoveEmptyEntries))
            {
                if (GetSoundClip(name) is { } clip)
                    _list.Enqueue(clip);
            }
        }
        PlayNextOfList();
    }

    public void StopSoundList()
    {
        Silent(_listSource);
        _list.Clear();
    }

    public bool IsSoundListPlaying() => _list.Count > 0 || _listSource.IsPlaying;

    /// <summary>A sound that goes on until it is stopped, one for each index from 0 to 3.</summary>
    public AudioSource? PlayStateSound(int index, string szSoundName, float rate = 1)
    {
        if (index is < 0 or >= StateSources || string.IsNullOrEmpty(szSoundName) || GetSoundClip(szSoundName) is not { } clip)
            return null;
        Play(_states[index], clip, _soundVolume * rate);
        return _states[index];
    }

    public void StopStateSound(int index)
    {
        if (index is >= 0 and < StateSources)
            Silent(_states[index]);
    }

    public void StopAllStateSound() => _states.ForEach(Silent);

    /// <summary>Fades into another track; the same name again changes nothing.</summary>
    public void PlayMusic(string szMusicName, AudioClip? clipData = null)
    {
        if (string.IsNullOrEmpty(szMusicName) || szMusicName == _musicName)
            return;
        _musicName = szMusicName;
        // Of two that still fade into each other the louder one is heard out.
        if (_music[_current].Volume >= _music[1 - _current].Volume || !_music[1 - _current].IsPlaying)
            _current = 1 - _current;
        _fade = 1;
        _fadedFrom = _music[1 - _current].Volume;
        _music[_current].Loop = true;
        Play(_music[_current], clipData ?? (szMusicName == Silence ? null : FindClip(MusicFolder + szMusicName)), 0);
        if (_left.Name == szMusicName)
            _music[_current].Time = _left.Time;
        _left = ("", 0);
    }

    /// <summary>For a tune that ends: it is heard from its first note on, while the track before it fades.</summary>
    public void PlayMusicOnce(string szMusicName)
    {
        PlayMusic(szMusicName);
        _music[_current].Loop = false;
        _music[_current].Volume = _musicVolume;
    }

    public void StopCurrentMusic() => PlayMusic(Silence);

    public string GetCurrentMusic() => _musicName;

    public void PauseMusic() => _music[_current].Pause();

    public void UnPauseMusic()
    {
        if (!_music[_current].IsPlaying)
            _music[_current].Resume();
    }

    public void PlayMusic() => _music[_current].Play();

    /// <summary>The name stays: playing it again does nothing until another one has played.</summary>
    public void StopMusic() => _music[_current].Stop();

    /// <summary>Lowers the music to a part of its volume, or brings it back with 1.</summary>
    public void ChangeMusicVolume(float silence) => _wantedRate = silence;

    public void UpdateMusicVolume()
    {
        if (_fade != 0 || _wantedRate == _rate)
            return;
        _rate = float.Lerp(_rate, _wantedRate, Math.Clamp(GameTime.deltaTime * FollowsASecond, 0, 1));
        if (MathF.Abs(_rate - _wantedRate) < CloseEnough)
            _rate = _wantedRate;
        _music[_current].Volume = _musicVolume * _rate;
    }

    public void UpdateAllSourceVolumes()
    {
        _music.ForEach(source => source.Volume = _musicVolume);
        foreach (var source in (IEnumerable<AudioSource>)[.. _oneShots, .. _states, _listSource])
            source.Volume = _soundVolume;
    }

    public float GetEmoteVolume() => _soundVolume * VoiceGain;

    /// <summary>Forgets all clips. Single sounds and the music play on.</summary>
    public void CleanUpSoundClip()
    {
        StopSoundList();
        StopAllStateSound();
        _clips.Clear();
        _wantedRate = _rate = 1;
    }

    protected override void InitSingleton()
    {
        for (var i = 0; i < OneShotSources; i++)
        {
            _oneShots.Add(Add<AudioSource>());
            _oneShots[i].Enabled = false;
        }
        for (var i = 0; i < 2; i++)
            _music.Add(AddLooping());
        for (var i = 0; i < StateSources; i++)
            _states.Add(AddLooping());
        _listSource = Add<AudioSource>();
        BindAs<LuaTable>(ConfigDataManager.PreferencesPath, OnPreferences, autoTrigger: true);
    }

    protected override void OnDisabled() => _left = (_musicName, _music[_current].Time);

    protected override void DestroySingleton() => CleanUpSoundClip();

    protected override void OnFrame()
    {
        if (!_listSource.IsPlaying)
        {
            if (_list.Count > 0)
                PlayNextOfList();
            else
                Silent(_listSource);
        }
        foreach (var source in _oneShots)
        {
            if (source.Enabled && !source.IsPlaying)
                Free(source);
        }
        FadeMusic();
        UpdateMusicVolume();
    }

    protected override void OnLateFrame() => _playedThisFrame.Clear();

    private void OnPreferences(LuaTable? preferences)
    {
        if (preferences?.Get<LuaTable>("audioSetting") is not { } setting)
            return;
        _musicVolume = setting.Get<float>("bgmVolume") * Loudest;
        _soundVolume = setting.Get<float>("sfxVolume") * Loudest;
        UpdateAllSourceVolumes();
    }

    private void FadeMusic()
    {
        if (_fade == 0)
            return;
        var last = _music[1 - _current];
        _fade = MathF.Max(0, _fade - GameTime.deltaTime * FadesASecond);
        if (_fade == 0)
            Silent(last);
        _music[_current].Volume = _musicVolume * (_music[_current].Loop ? 1 - _fade : 1);
        last.Volume = _fadedFrom * _fade;
    }

    private void PlayNextOfList()
    {
        if (_list.TryDequeue(out var clip))
            Play(_listSource, clip, _soundVolume);
    }

    /// <summary>A free one, else one that plays something less important, else one that plays something as important.</summary>
    private AudioSource? FindSource(int priority) =>
        _oneShots.Find(static source => !source.Enabled)
        ?? _oneShots.Find(source => source.IsPlaying && source.Priority < priority)
        ?? _oneShots.Find(source => source.IsPlaying && source.Priority == priority);

    /// <summary>By the whole path: a sound and a track may have the same name.</summary>
    private AudioClip? FindClip(string path)
    {
        if (_clips.TryGetValue(path, out var known))
            return known;
        if (ResourceManager.Instance?.GetResourceByType<AudioClip>(path) is not { } clip)
            return null;
        return _clips[path] = clip;
    }

    private AudioSource AddLooping() => Owner.Add<AudioSource>(source => source.Loop = true);

    private static void Play(AudioSource source, AudioClip? clip, float volume)
    {
        source.Stop();
        source.Clip = clip;
        source.Volume = volume;
        source.Play();
    }

    private static void Silent(AudioSource source)
    {
        source.Stop();
        source.Clip = null;
    }

    private static void Free(AudioSource source)
    {
        Silent(source);
        source.Enabled = false;
    }
}
