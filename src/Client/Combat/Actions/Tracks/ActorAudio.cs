using Zvk.Client.Core.Sound;
using Zvk.Engine.Frame;
using Zvk.Schema;

namespace Zvk.Client.Combat.Actions.Tracks;

/// <summary>Plays the sounds of an action. Of those that start with the action, only one is played, chosen at random.</summary>
public sealed class ActorAudio : ActorLogicImpl
{
    private readonly List<AudioData> _startSounds = [];

    /// <summary>A bit for each sound that has been played.</summary>
    private int _played;

    /// <summary>Mutes the sounds of the actor's reactions. The action of its attacker decides it.</summary>
    public bool mutePassiveAudio { get; set; }

    protected override void Init() => _played = 0;

    protected override void Tick(float time, float delta)
    {
        if (mutePassiveAudio && ActionLogicHelper.IsPassiveAction(mLogicData))
            return;
        var sounds = mLogicData.audioVec;
        for (var i = 0; i < Math.Min(sounds.Count, GameDefine.MAX_AUDIO_PER_ACTION); i++)
        {
            if ((_played & 1 << i) != 0 || time < sounds[i].Start)
                continue;
            _played |= 1 << i;
            if (sounds[i].Start <= 0)
                _startSounds.Add(sounds[i]);
            else
                Play(sounds[i]);
        }
        if (_startSounds.Count > 0)
            Play(_startSounds[Chance.Below(_startSounds.Count)]);
        _startSounds.Clear();
    }

    private void Play(AudioData sound)
    {
        var name = mManager.GetAudioName(sound);
        mManager.PlaySound(name == "" ? sound.Name : name, sound.Volume, SoundManager.DefaultPriority);
    }
}
