using Zvk.Client.Content;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Time;
using Zvk.Engine.Audio;
using Zvk.Scripting;

namespace Zvk.Client.Core.Sound;

/// <summary>Plays the game's sounds and music on a fixed set of audio sources. A change of music is a cross-fade.</summary>
public sealed class SoundManager : SingletonBehaviour<SoundManager>
{
    public const int DefaultPriority = 128;

    private const string SoundFolder = "Audio/";
    private const string MusicFolder = "Audio/Music/";

    /// <summary>The name to play for no music.</summary>
    public const string Silence = "null";

    private const int OneShotSources = 24;
    private const int StateSources = 4;

    /// <summary>The volume of a source when the player has chosen the full one.</summary>
    private const float MaxVolume = 0.8f;

    /// <summary>Makes up for the voices of puppets, which are recorded at a lower volume.</summary>
    private const float VoiceGain = 1.5f;

    /// <summary>Speed of a cross-fade: it takes two thirds of a second.</summary>
    private const float FadesPerSecond = 1.5f;

    /// <summary>
    /// The share of the difference to a new volume by which the music changes in a second. Once the difference is below
    /// <see cref="CloseEnough"/>, the music takes the new volume.
    /// </summary>
    private const float ApproachPerSecond = 0.9f;
    private const float CloseEnough = 0.05f;

    private readonly Dictionary<string, AudioClip> _clips = [];
    private readonly List<AudioSource> _oneShots = [];
    private readonly List<AudioSource> _music = [];
    private readonly List<AudioSource> _stateSources = [];
    private readonly Queue<AudioClip> _soundList = new();
    private readonly HashSet<string> _playedThisFrame = [];
    private AudioSource _listSource = null!;

    private int _current;
    private string _musicName = "";

    /// <summary>Progress of a cross-fade: 1 when the music has just changed, 0 when only the new track is left.</summary>
    private float _fade;
    private float _fadeStartVolume;

    private float _musicVolume;
    private float _soundVolume;
    private float _targetRate = 1;
    private float _rate = 1;

    /// <summary>
    /// Plays a sound, but each name only once a frame: many hits in one frame sound like one. Null when nothing is played.
    /// </summary>
    /// <param name="priority">When all sources are busy, a sound replaces one of a lower priority, or else of the same.</param>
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

    /// <summary>Plays several sounds, separated by commas, one after the other. A single name needs a comma too.</summary>
    public void PlaySoundList(string szSoundNameList)
    {
        if (szSoundNameList == "")
            return;
        if (szSoundNameList.Contains(','))
        {
            _soundList.Clear();
            foreach (var name in szSoundNameList.Split(',', StringSplitOptions.RemoveEmptyEntries))
            {
                if (GetSoundClip(name) is { } clip)
                    _soundList.Enqueue(clip);
            }
        }
        PlayNextOfList();
    }

    public void StopSoundList()
    {
        Clear(_listSource);
        _soundList.Clear();
    }

    public bool IsSoundListPlaying() => _soundList.Count > 0 || _listSource.IsPlaying;

    /// <summary>Repeats a sound until it is stopped. There can be one for each index from 0 to 3.</summary>
    public AudioSource? PlayStateSound(int index, string szSoundName, float rate = 1)
    {
        if (index is < 0 or >= StateSources || string.IsNullOrEmpty(szSoundName) || GetSoundClip(szSoundName) is not { } clip)
            return null;
        Play(_stateSources[index], clip, _soundVolume * rate);
        return _stateSources[index];
    }

    public void StopStateSound(int index)
    {
        if (index is >= 0 and < StateSources)
            Clear(_stateSources[index]);
    }

    public void StopAllStateSound() => _stateSources.ForEach(Clear);

    /// <summary>Fades into another track; the same name again changes nothing.</summary>
    public void PlayMusic(string szMusicName, AudioClip? clipData = null)
    {
        if (string.IsNullOrEmpty(szMusicName) || szMusicName == _musicName)
            return;
        _musicName = szMusicName;
        // If two tracks still fade into each other, the new one replaces the quieter.
        if (_music[_current].Volume >= _music[1 - _current].Volume || !_music[1 - _current].IsPlaying)
            _current = 1 - _current;
        _fade = 1;
        _fadeStartVolume = _music[1 - _current].Volume;
        _music[_current].Loop = true;
        Play(_music[_current], clipData ?? (szMusicName == Silence ? null : FindClip(MusicFolder + szMusicName)), 0);
    }

    /// <summary>Plays a track once, at its full volume from the start, while the track before it fades out.</summary>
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

    /// <summary>The name of the track stays, so playing the same one again does nothing until another one has played.</summary>
    public void StopMusic() => _music[_current].Stop();

    /// <summary>Lowers the music to a fraction of its volume; 1 restores it.</summary>
    public void ChangeMusicVolume(float silence) => _targetRate = silence;

    public void UpdateMusicVolume()
    {
        if (_fade != 0 || _targetRate == _rate)
            return;
        _rate = float.Lerp(_rate, _targetRate, Math.Clamp(GameTime.deltaTime * ApproachPerSecond, 0, 1));
        if (MathF.Abs(_rate - _targetRate) < CloseEnough)
            _rate = _targetRate;
        _music[_current].Volume = _musicVolume * _rate;
    }

    public void UpdateAllSourceVolumes()
    {
        _music.ForEach(source => source.Volume = _musicVolume);
        foreach (var source in (IEnumerable<AudioSource>)[.. _oneShots, .. _stateSources, _listSource])
            source.Volume = _soundVolume;
    }

    public float GetEmoteVolume() => _soundVolume * VoiceGain;

    /// <summary>Releases all clips. Single sounds and the music play on.</summary>
    public void CleanUpSoundClip()
    {
        StopSoundList();
        StopAllStateSound();
        _clips.Clear();
        _targetRate = _rate = 1;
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
            _stateSources.Add(AddLooping());
        _listSource = Add<AudioSource>();
        BindAs<LuaTable>(ConfigDataManager.PreferencesPath, OnPreferences, autoTrigger: true);
    }

    protected override void DestroySingleton() => CleanUpSoundClip();

    protected override void OnFrame()
    {
        if (!_listSource.IsPlaying)
        {
            if (_soundList.Count > 0)
                PlayNextOfList();
            else
                Clear(_listSource);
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
        _musicVolume = setting.Get<float>("bgmVolume") * MaxVolume;
        _soundVolume = setting.Get<float>("sfxVolume") * MaxVolume;
        UpdateAllSourceVolumes();
    }

    private void FadeMusic()
    {
        if (_fade == 0)
            return;
        var last = _music[1 - _current];
        _fade = MathF.Max(0, _fade - GameTime.deltaTime * FadesPerSecond);
        if (_fade == 0)
            Clear(last);
        _music[_current].Volume = _musicVolume * (_music[_current].Loop ? 1 - _fade : 1);
        last.Volume = _fadeStartVolume * _fade;
    }

    private void PlayNextOfList()
    {
        if (_soundList.TryDequeue(out var clip))
            Play(_listSource, clip, _soundVolume);
    }

    /// <summary>A free source, or else one that plays a sound of lower priority, or else one of the same priority.</summary>
    private AudioSource? FindSource(int priority) =>
        _oneShots.Find(static source => !source.Enabled)
        ?? _oneShots.Find(source => source.IsPlaying && source.Priority < priority)
        ?? _oneShots.Find(source => source.IsPlaying && source.Priority == priority);

    /// <summary>Clips are cached by their whole path: a sound and a track may have the same name.</summary>
    private AudioClip? FindClip(string path)
    {
        if (_clips.TryGetValue(path, out var cached))
            return cached;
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

    private static void Clear(AudioSource source)
    {
        source.Stop();
        source.Clip = null;
    }

    private static void Free(AudioSource source)
    {
        Clear(source);
        source.Enabled = false;
    }
}
