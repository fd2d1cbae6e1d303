using Zvk.Client.Content;
using Zvk.Client.Core.Logging;
using Zvk.Client.Core.Managers;
using Zvk.Client.Core.Sound;
using Zvk.Client.Core.Time;
using Zvk.Engine.Audio;
using Zvk.Engine.Frame;
using Zvk.Engine.Objects;
using Zvk.Engine.Puppets;

namespace Zvk.Client.Ui.Cartoons;

/// <summary>
/// A puppet with a voice. It plays the moves that it is given, and a looping one in between. Puppet, lips and voice are components
/// of its first child, which is created if there is none.
/// </summary>
public sealed class EmoteSequencePlayer : DelegatedBehaviour
{
    private const string Tag = "Emote";

    /// <summary>In moves whose names end like this, the voice doesn't move the mouth.</summary>
    private const string SilentEnding = "_offA";

    public string m_loopLabel = "waiting_roop";

    private LipSync _lips = null!;
    private AudioSource _voice = null!;
    private int _lastFrame;

    public PuppetPlayer? Player { get; private set; }

    /// <summary>Shows another puppet, by its path in the game.</summary>
    public void LoadEmoteFile(string emoteFilePath)
    {
        if (Player is { } player)
            player.Puppet = ResourceManager.Instance?.GetResourceByType<Puppet>(emoteFilePath);
    }

    public void PlayAnimation(string animName)
    {
        if (Player is { } player)
        {
            player.Move = animName;
            _lastFrame = GameTime.frameCount;
        }
        _lips.Enabled = !animName.EndsWith(SilentEnding, StringComparison.Ordinal);
    }

    public void StopAnimation()
    {
        if (Player is { Move: not "" } player)
            player.Stop(player.Move);
    }

    public void RandomPlayAnimation()
    {
        if (Player is { Moves: { Count: > 0 } moves } player)
            player.Move = moves[Chance.Below(moves.Count)];
    }

    public void PlayAudio(AudioClip? clip)
    {
        if (SoundManager.Instance is { } sounds)
            _voice.Volume = sounds.GetEmoteVolume();
        _voice.Stop();
        _voice.Clip = clip;
        _voice.Play();
    }

    /// <summary>Resumes the voice after a pause.</summary>
    public void PlayAudio()
    {
        if (_voice.Time != 0)
            _voice.Play();
    }

    public void PauseAudio() => _voice.Pause();

    public void StopAudio()
    {
        _voice.Stop();
        _voice.Clip = null;
    }

    public bool IsAudioPlaying() => _voice.IsPlaying;

    protected override void OnCreated()
    {
        if (Owner.Children is not [var carrier, ..])
            carrier = new SceneObject("Puppet", Owner) { Layer = Owner.Layer };
        Player = carrier.GetOrAdd<PuppetPlayer>();
        _voice = carrier.GetOrAdd<AudioSource>();
        _voice.Loop = false;
        _lips = carrier.GetOrAdd<LipSync>();
        (_lips.Player, _lips.Voice) = (Player, _voice);
    }

    protected override void OnStart()
    {
        if (!Player.IsAlive())
            GameDebug.LogError(Tag, "the player component is null");
    }

    /// <summary>Starts the looping move when another one has ended, but not in the frame in which that one began.</summary>
    protected override void OnFrame()
    {
        if (Player is { IsAnimating: false } player && player.Move != m_loopLabel && _lastFrame != GameTime.frameCount)
            player.Move = m_loopLabel;
        _lastFrame = GameTime.frameCount;
    }
}
