using Zvk.Engine.Audio;
using Zvk.Widgets.Motion;

namespace Zvk.Widgets.Controls;

/// <summary>Makes a sound when its object is used.</summary>
public sealed class PlaySound : PlayOnTrigger
{
    public AudioClip? audioClip;
    public float volume = 1;
    public float pitch = 1;

    public override void Play(bool forward)
    {
        if (!forward || !audioClip.IsAlive())
            return;
        var source = Owner.GetOrAdd<AudioSource>();
        (source.Clip, source.Volume, source.Pitch) = (audioClip, volume, pitch);
        source.Stop();
        source.Play();
    }
}

/// <summary>Lets the slider on its object set how loud some sources are.</summary>
public sealed class SoundVolume : Component
{
    public List<AudioSource> sources = [];

    /// <summary>Takes the slider's value over.</summary>
    public void Follow()
    {
        if (Get<ProgressBar>() is { } slider)
            sources.ForEach(source => source.Volume = slider.value);
    }

    protected override void OnStart()
    {
        Get<ProgressBar>()?.onChange.Add(Follow);
        Follow();
    }
}
